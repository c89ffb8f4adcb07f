// ILU(0) of the diagonal blocks of the block lower triangular form.
#include "kx4/catalogue/computation_reports.h"
#include "kx4/driver/preconditioners/sequences.h"
#include "kx4/incomplete/ilu0.h"

namespace torvenix {

void build_block_ilu0(Build& build) {
    prcobj& p = build.preconditioner;
    order_blocks(build);
    int modifications, size, size_l;
    ilu0(build.n, p.pcbdptr, p.pcbdind, p.pcbdval, p.pcptr, p.pcdpos, p.pcind, p.pcval, default_pivot_tolerance,
         modifications, size, size_l);
    build.built(apply_block_ilu, by_solves, modifications, size);
    build.summary.sszl = size_l;
    build.summary.sszu = size - size_l;
    prcbilu(build.summary, build.reals);
}

}  // namespace torvenix

// Incomplete Gauss-Jordan inverse.
#include "kx4/catalogue/computation_reports.h"
#include "kx4/driver/preconditioners/sequences.h"
#include "kx4/inverse/gauss_jordan.h"

namespace torvenix {

void build_gauss_jordan(Build& build) {
    const matrec& m = build.matrix;
    const precpar& asked = build.parameters;
    prcobj& p = build.preconditioner;
    int modifications;
    p.pcdssz = announced_room;
    igjordan(build.n, m.mrowp, m.mcoli, m.mvals, p.pcptr, p.pcind, p.pcval, p.pcdssz, modifications,
             default_pivot_tolerance, asked.plsize, asked.pdrop);
    // The pointers count from 1, so the last one less 1 is the number of stored entries: with
    // pointers 1, 3, 4 for two rows the size passed on is 3.
    build.built(apply_rows, by_products, modifications, p.pcptr(build.n + 1) - 1);
    prcbilu(build.summary, build.reals);
}

}  // namespace torvenix

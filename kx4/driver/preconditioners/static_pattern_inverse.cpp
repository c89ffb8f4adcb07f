// Approximate inverse by biconjugation on the pattern of the matrix.
#include "kx4/ainv/static_pattern.h"
#include "kx4/catalogue/computation_reports.h"
#include "kx4/driver/preconditioners/sequences.h"

namespace torvenix {

void build_ainv_static(Build& build) {
    const matrec& m = build.matrix;
    prcobj& p = build.preconditioner;
    // The builder takes the matrix both by rows and by columns, so the second form is made first.
    const Columns columns = sorted_columns(build.n, m.mrowp, m.mcoli, m.mvals);
    int modifications_z, modifications_w;
    // The pattern is fixed to that of the matrix, so no drop tolerances are passed. The pivots are
    // kept in the columns, which is why apply_wz fits below, as in the right-looking builder.
    ainvnls1(session().levels.scrlev, build.n, m.mrowp, m.mcoli, m.mvals, columns.ptr, columns.ind, columns.val,
             announced_room, p.pcptr, p.pcind, p.pcval, p.pcptrw, p.pcindw, p.pcvalw, own_pattern,
             pivots_in_columns, modifications_z, modifications_w);
    build.built_pair(apply_wz, modifications_z, modifications_w);
    prcbainv(build.summary, build.reals);
}

}  // namespace torvenix

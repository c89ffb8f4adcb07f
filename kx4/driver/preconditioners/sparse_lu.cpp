// The complete factorization: the driver solves with it directly.
#include "kx4/incomplete/sparse_lu.h"
#include "kx4/driver/preconditioners/sequences.h"

namespace torvenix {

void build_sparse_lu(Build& build) {
    const matrec& m = build.matrix;
    ludfsbld(build.n, build.n, m.mrowp, m.mcoli, m.mvals, build.preconditioner, build.info);
}

}  // namespace torvenix

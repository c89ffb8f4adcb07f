// Factorized sparse approximate inverse.
#include "kx4/driver/preconditioners/sequences.h"
#include "kx4/inverse/factorized.h"

namespace torvenix {

// Lets fsain1 write both factors straight into the record and registers them as a pair for
// apply_wz. `set` is a reference, so the sizes passed are the parameters' own fields.
void build_fsai(Build& build) {
    const matrec& m = build.matrix;
    prcobj& p = build.preconditioner;
    auto& set = build.parameters.pfsaiset;
    fsain1(build.n, m.mrowp, m.mcoli, m.mvals, p.pcptr, p.pcind, p.pcval, p.pcptrw, p.pcindw, p.pcvalw,
           build.parameters.pdensz, set.pattern, set.filter, set.unit_rows_l, set.unit_rows_u, set.size_l,
           set.size_u);
    build.built_pair(apply_wz, set.unit_rows_l, set.unit_rows_u);
}

}  // namespace torvenix

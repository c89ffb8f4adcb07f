// SPAI.
#include "kx4/driver/preconditioners/sequences.h"
#include "kx4/inverse/adaptive_pattern.h"

namespace torvenix {

// Builds a sparse approximate inverse whose rows are applied by a plain product. spai gets the
// matrix twice, as sorted columns with values and as its row pattern. The entry count comes from
// the last pointer, so 13 there means 12 entries.
void build_spai(Build& build) {
    const matrec& m = build.matrix;
    prcobj& p = build.preconditioner;
    const SpaiLimits limits(build.parameters);
    pspaiin(build.level(), build.unit(), by_columns, announced_room, limits.precision, limits.growth, limits.steps);
    const Columns columns = sorted_columns(build.n, m.mrowp, m.mcoli, m.mvals);
    const int unsatisfied = spai(0, build.n, columns.ptr, columns.ind, columns.val, m.mrowp, m.mcoli, p.pcptr,
                                 p.pcind, p.pcval, limits.precision, limits.growth, limits.steps);
    build.built(apply_rows, by_products, 0, p.pcptr(build.n + 1) - 1);
    pspaiout(build.level(), build.unit(), p.precapp, p.pcclass, p.pcsize, announced_room, unsatisfied);
}

}  // namespace torvenix

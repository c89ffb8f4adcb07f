// SPAI.
#include "kx4/driver/preconditioners/sequences.h"
#include "kx4/inverse/adaptive_pattern.h"

namespace torvenix {

void build_spai(Build& build) {
    const matrec& m = build.matrix;
    const precpar& asked = build.parameters;
    prcobj& p = build.preconditioner;
    const double precision = asked.pcoltol > 0 ? asked.pcoltol : 0.4;  // what a caller leaves open
    const int growth = asked.pmaxinc > 0 ? asked.pmaxinc : 5, steps = asked.pmaxstp > 0 ? asked.pmaxstp : 5;
    constexpr int columns_format = 12;
    pspaiin(build.level(), build.unit(), columns_format, announced_room, precision, growth, steps);
    const Columns columns = by_columns(build.n, m.mrowp, m.mcoli, m.mvals);
    const int unsatisfied = spai(0, build.n, columns.ptr, columns.ind, columns.val, m.mrowp, m.mcoli, p.pcptr,
                                 p.pcind, p.pcval, precision, growth, steps);
    build.built(apply_rows, by_products, 0, p.pcptr(build.n + 1) - 1);
    pspaiout(build.level(), build.unit(), p.precapp, p.pcclass, p.pcsize, announced_room, unsatisfied);
}

}  // namespace torvenix

// ILU(k): the entries within graph distance k of each row stay.
#include "kx4/driver/preconditioners/sequences.h"
#include "kx4/incomplete/ilu0.h"
#include "kx4/incomplete/level_pattern.h"
#include "kx4/sparse/diagonal.h"
#include "kx4/sparse/submatrices.h"
#include "kx4/sparse/transpose.h"

namespace torvenix {

void build_ilu_levels(Build& build) {
    const matrec& m = build.matrix;
    const int n = build.n;
    prcobj& p = build.preconditioner;
    {
        // The transposed pattern is needed only while patlev works out the levels. The inner scope
        // releases it before the values of the factor get their room.
        Array<int> iat(n + 1), jat(m.mrowp(n + 1) - 1);
        trnrecp(n, n, m.mrowp, m.mcoli, iat, jat);
        patlev(n, m.mrowp, m.mcoli, iat, jat, build.parameters.plevel, p.pcptr, p.pcind);
    }
    p.pcval = Array<double>(p.pcptr(n + 1) - 1);
    p.pcdpos = Array<int>(n);
    // ilu0a sees nothing but the factor's own arrays, so the order counts: patlev fixes the
    // pattern, patfill brings the values of the matrix into it, and getdgps finds the diagonal
    // places that ilu0a is given.
    patfill(n, m.mrowp, m.mcoli, m.mvals, p.pcptr, p.pcind, p.pcval);
    getdgps(n, p.pcptr, p.pcind, p.pcdpos);

    int modifications, size, size_l;
    ilu0a(n, p.pcptr, p.pcdpos, p.pcind, p.pcval, 1e-16, modifications, size, size_l);
    build.built(apply_ilu, by_solves, modifications, size);
    poutilu(build.level(), build.unit(), p.precapp, p.pcclass, modifications, size, size_l, build.info);
}

}  // namespace torvenix

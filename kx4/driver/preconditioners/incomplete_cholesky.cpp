// Threshold incomplete Cholesky factorization, applied by inner conjugate gradients.
#include "kx4/driver/preconditioners/sequences.h"
#include "kx4/incomplete/ict.h"
#include "kx4/sparse/diagonal.h"

namespace torvenix {

void build_ict(Build& build) {
    const precpar& asked = build.parameters;
    const int n = build.n;
    prcobj& p = build.preconditioner;
    // The upper triangle stands for a symmetric matrix. The system itself keeps both.
    Array<int> ia(build.matrix.mrowp), ja(build.matrix.mcoli);
    Array<double> a(build.matrix.mvals);
    getup1(n, ia, ja, a);

    const struct iolev& levels = session().levels;
    int diagonal_status, dropping, gill_murray, size, modifications = asked.pndmod;
    double tolerance;
    pinict(levels.filelev, levels.outunit, asked.pdrop, asked.plsize, diagonal_status, tolerance, dropping,
           default_pivot_tolerance, gill_murray);
    ICT(n, ia, ja, a, p.pcptr, p.pcind, p.pcval, p.pcdssz, tolerance, gill_murray, modifications, asked.pdrop,
        asked.plsize, diagonal_status, dropping, size, build.info);
    build.built(apply_ict, by_solves, modifications, size);
    poutict(levels.filelev, levels.outunit, p.precapp, p.pcclass, p.pcdssz, modifications, size, build.info,
            build.summary);
}

}  // namespace torvenix

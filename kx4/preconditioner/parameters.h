// The choice of a preconditioner and its parameters.
#pragma once

#include "kx4/common/text.h"
#include "kx4/platform/array.h"

namespace torvenix {

/// What an incomplete Cholesky factorization of a shifted matrix does when too many pivots are too small.
enum shiftstrategy : int { one_shift = 0, growing_shift = 1 };

/// What a caller asks of the preconditioner.
struct precpar {
    int ptype = 0;      ///< type code
    double pdrop = 0;   ///< drop tolerance (the first factor's, of two)
    double pdrop2 = 0;  ///< drop tolerance of the second factor
    int plsize = 0;     ///< extra room per row or column
    int pdtype = 0;     ///< dropping, a `droprule`
    int pndmod = 0;     ///< start of the count of diagonal modifications
    int pbldset = 0;
    int plevel = 0;       ///< level of fill; of a symmetric type, also the degree or a `shiftstrategy`
    int plevel2 = 0;      ///< levels of the inverse of L; critical number of modifications
    int pdegree = 0;      ///< of a Neumann series
    int pparts = 0;       ///< parts of a support tree
    double pshift = 0;    ///< of the diagonal
    double pthresh = 0;   ///< pivoting threshold
    int ptested = 0;      ///< pivots that are tested in a step
    double pdensity = 0;  ///< desired entries of the preconditioner, as a share
    int psympat = 0;      ///< pattern selector of the symmetric factorized inverse
    int pmaxout = 0;      ///< outer iterations of the minimal-residual inverses
    int pmaxinc = 0;      ///< entries that SPAI may add to a column in one step
    int pmaxstp = 0;      ///< inner steps of SPAI and of the minimal-residual inverses
    double pintol = 0;    ///< inner iterations: residual decrease, limit, restart of the inner GMRES
    int pinmax = 0;
    int pinrst = 0;
    int pfsmw = 0;  ///< file-based types: setting of the rank-one correction, matrix and factor files
    Text pfnmat;
    Text pfnprc;
    double pomega = 0;  ///< SSOR: relaxation parameter, number of sweeps
    int psweep = 0;
    int pdensz = 0;      ///< dense workspace of the least-squares builders
    double pcoltol = 0;  ///< residual that each column must reach
    int pkeep = 0;       ///< not 0: the rank-one corrected form survives the release of the object
    /// Pattern and size settings of the nonsymmetric factorized inverse: pattern selector (read by the
    /// least-squares inverse too), unit rows and entries of each factor.
    struct {
        int pattern = 0;
        double filter = 0;
        int unit_rows_l = 0, unit_rows_u = 0;
        int size_l = 0, size_u = 0;
    } pfsaiset;
    Array<int> plspat1, plspat2;  ///< pattern of the least-squares inverse
    Array<double> psmwu, psmwv;   ///< vectors of the rank-one correction
};

inline void ppfree(precpar& p) { release(p.plspat1, p.plspat2, p.psmwu, p.psmwv); }

}  // namespace torvenix

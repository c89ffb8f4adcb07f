// What a solve asks of its Krylov method, and how the run ended.
#pragma once

namespace torvenix {

/// The Krylov method's parameters and, on return, its outcome.
struct krypar {
    int kchg = 0;    ///< the stand-alone driver offers these parameters for change
    int maxit = 0;   ///< iteration limit
    int truers = 0;  ///< 1: check the true residual b - A x after each iteration
    int icrit = 0;   ///< stopping criterion: 1 absolute, 11 relative plus absolute
    int iapp = 0;    ///< initial approximation: 0 the zero vector
    int nrest = 0;   ///< restart length of the GMRES methods
    double atol = 0;
    double rtol = 0;
    double resfin = 0;  ///< out: final residual norm
    int kstatus = 0;    ///< out: why the run stopped, 0 when the criterion was met
    int niter = 0;      ///< out: iterations done
};

}  // namespace torvenix

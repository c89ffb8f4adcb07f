// What a solve asks of its Krylov method, and how the run ended.
#pragma once

namespace torvenix {

/// The Krylov methods of a solve.
enum krymeth : int {
    method_gmres_householder = 20,
    method_gmres_mgs = 21,   ///< modified Gram-Schmidt
    method_gmres_cgs = 22,   ///< classical Gram-Schmidt
    method_gmres_cgsr = 23,  ///< the same, repeated for each vector
    method_flexible_gmres = 26,
    method_bicgstab = 35,
    method_tfqmr = 45,
    method_cycle = 100,  ///< BiCGStab, GMRES and TFQMR, one after another
};

/// What a stopping test holds against atol, or against rtol times a reference plus atol. The norms 21, 23 and 30
/// are the caller's own (`kryrst`).
enum stopcrit : int {
    absolute_residual = 1,
    residual_by_size = 2,  ///< of the iterate and of the system
    absolute_norm23 = 3,
    absolute_norm21 = 4,
    absolute_true_residual = 5,
    residual_by_iterate = 6,
    relative_residual = 11,  ///< to that at the start
    relative_norm23 = 13,    ///< to itself
    relative_norm21 = 14,
    relative_change = 21,  ///< of the iterate
    symmlq_estimates = 40,
};

/// The Krylov method's parameters and, on return, its outcome.
struct krypar {
    int kchg = 0;    ///< the stand-alone driver offers these parameters for change
    int maxit = 0;   ///< iteration limit
    int truers = 0;  ///< 1: check the true residual b - A x after each iteration
    int icrit = 0;   ///< stopping criterion: a `stopcrit`
    int iapp = 0;    ///< initial approximation: 0 the zero vector
    int nrest = 0;   ///< restart length of the GMRES methods
    double atol = 0;
    double rtol = 0;
    double resfin = 0;  ///< out: final residual norm
    int kstatus = 0;    ///< out: why the run stopped, 0 when the criterion was met
    int niter = 0;      ///< out: iterations done
};

}  // namespace torvenix

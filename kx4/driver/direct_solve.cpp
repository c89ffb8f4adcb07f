/*
 * Solves each right-hand side by applying finished LU factors and then refining the result. The
 * factors reach Solution as a callback, and its test of the criterion, not the outcome of the
 * factorization, decides the status. No iterations are counted.
 */
#include "kx4/driver/direct_solve.h"

#include "kx4/common/session.h"
#include "kx4/driver/refinement.h"
#include "kx4/incomplete/sparse_lu.h"
#include "kx4/krylov/state.h"
#include "kx4/platform/blas.h"
#include "kx4/platform/channels.h"

namespace torvenix {

void solve_directly(int n, const matrec& matrix, int nrhs, creals b, reals x, const UnknownScaling& scaling,
                    int info, krypar& krylov, prcobj& preconditioner) {
    prcobj& p = preconditioner;
    const int report = session().levels.outunit;
    krylov.niter = 0;
    krylov.kstatus = 0;

    // Copies r first, because ludfssl is given d alone to work on. pclust holds the time of the
    // latest application, not a sum.
    const auto apply_factors = [&](creals r, reals d) {
        const double start = ludfstm();
        dcopy(n, r, d);
        ludfssl(n, p.pcluval, p.pcluind, p.pclui1, p.pcluptr, p.pclui2, d);
        p.pclust = ludfstm() - start;
        return stop_converged;
    };
    const Guesses guesses(n, nrhs, matrix, p, scaling, krylov, x);
    for (int k = 0; k < nrhs; ++k) {
        const std::int64_t first = std::int64_t{k} * n + 1;
        Solution solution(n, matrix, krylov, b.part(first, n), guesses.at(first), x.part(first, n));
        // A guess that already meets the criterion skips the factors; a zero start that meets it
        // still goes through them.
        const bool guessed = krylov.iapp != 0 && solution.met();
        if (info == 0 && !guessed && solution.advance(apply_factors)) solution.refine(apply_factors);
        // Overwritten for each right-hand side, so the norm of the last one remains.
        krylov.resfin = solution.norm();
        if (!solution.met()) krylov.kstatus = stop_breakdown;
        to_caller(n, matrix, p, scaling, x.part(first, n));
    }
    if (info == 0) ludfsst(report, n, n, p);
    else
        write_line(report, info == 2 ? " the factorization ran out of space, the system is not solved"
                                     : " the matrix is singular, the system is not solved");
}

}  // namespace torvenix

#include "kx4/driver/direct_solve.h"

#include "kx4/common/session.h"
#include "kx4/common/vectors.h"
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

    for (int k = 0; k < nrhs; ++k) {
        const creals rhs = b.part(std::int64_t{k} * n + 1, n);
        const reals solution = x.part(std::int64_t{k} * n + 1, n);
        const double reference = dmaxab(n, rhs);
        const double target = krylov.atol + (krylov.icrit == 11 ? krylov.rtol * reference : 0);
        if (info != 0) {
            dfill1(n, 0, solution);
            krylov.resfin = reference;
            if (!(reference <= target)) krylov.kstatus = stop_breakdown;
            continue;
        }
        const auto apply_factors = [&](creals r, reals d) {
            dcopy(n, r, d);
            ludfssl(n, p.pcluval, p.pcluind, p.pclui1, p.pcluptr, p.pclui2, d);
            return true;
        };
        const double start = ludfstm();
        apply_factors(rhs, solution);
        p.pclust = ludfstm() - start;

        const Refined refined = refine(n, matrix, rhs, solution, {target, reference}, apply_factors);
        krylov.resfin = refined.norm;
        if (!refined.met) krylov.kstatus = stop_breakdown;
        to_caller(n, matrix, p, scaling, solution);
    }
    if (info == 0) ludfsst(report, n, n, p);
    else
        write_line(report, info == 2 ? " the factorization ran out of space, the system is not solved"
                                     : " the matrix is singular, the system is not solved");
}

}  // namespace torvenix

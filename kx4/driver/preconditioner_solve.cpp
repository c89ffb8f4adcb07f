/*
 * Applies a built preconditioner to a vector, in the form that precapp names. The constructor
 * prepares once what that form needs beyond the record: a level order, the part beside the
 * diagonal blocks, or the arrays of A. Each call then picks the matching kernel, or runs a short
 * CG or GMRES iteration with the caller's limits or the defaults here. The record and the
 * parameters are held by reference, so they must outlive this object, and the record's precapp
 * must still fit what was prepared.
 */
#include "kx4/driver/preconditioner_solve.h"

#include <algorithm>
#include <utility>

#include "kx4/common/session.h"
#include "kx4/common/vectors.h"
#include "kx4/driver/block_diagonal.h"
#include "kx4/krylov/inner_iterations.h"
#include "kx4/krylov/ssor.h"
#include "kx4/platform/blas.h"
#include "kx4/preconditioner/application.h"
#include "kx4/sparse/jagged_forms.h"
#include "kx4/sparse/products.h"

namespace torvenix {

namespace {

/// Limit, tolerance and restart length of an inner iteration where the caller left them open.
constexpr int inner_steps = 10;
constexpr int inner_steps_on_factor = 30;
constexpr double inner_tolerance = 1e-2;
constexpr int inner_restart = 10;
/// Share of ||r|| that counts as solved whatever the tolerance is.
constexpr double inner_floor = 1e-9;

/// The part of the matrix left of the diagonal blocks, which the block preconditioners apply beside their factors.
void split_off_blocks(int n, const matrec& matrix, prcobj& p) {
    // Counts first, so that the arrays have their exact size before blodiag fills them from the
    // same blocks.
    const int entries = BLODIAGS(p.pcndblk, p.pcdblkb, matrix.mrowp, matrix.mcoli);
    p.pcloptr = Array<int>(n + 1);
    p.pcloind = Array<int>(entries);
    p.pcloval = Array<double>(entries);
    blodiag(p.pcndblk, p.pcdblkb, matrix.mrowp, matrix.mcoli, matrix.mvals, p.pcloptr, p.pcloind, p.pcloval);
}

}  // namespace

PreconditionerSolve::PreconditionerSolve(int n, const matrec& matrix, const precpar& parameters,
                                         prcobj& preconditioner, const LevelLimits& limits)
    : n_(n), parameters_(parameters), preconditioner_(preconditioner) {
    prcobj& p = preconditioner;
    // Tried before the switch, because a level order replaces the plain arrays. The factor's
    // arrays are moved out of the record and pcptr is released once the levels are built, so from
    // here on the factor can be applied through levels_ alone.
    if (p.precapp == apply_ilu && level_order_pays(n, p.pcptr, p.pcdpos, p.pcind, limits)) {
        levels_.emplace(n, p.pcptr, std::move(p.pcdpos), std::move(p.pcind), std::move(p.pcval), limits);
        p.pcptr.release();
        return;
    }
    // The matrix is const here, so of the arrays just the diagonal positions are moved out. The
    // early return leaves ia_, ja_ and a_ empty.
    if (p.precapp == apply_ssor && level_order_pays(n, matrix.mrowp, p.pcdpos, matrix.mcoli, limits)) {
        levels_.emplace(n, matrix.mrowp, std::move(p.pcdpos), matrix.mcoli, matrix.mvals, limits);
        return;
    }
    // Forms without a case find all they need in the record or the parameters.
    switch (p.precapp) {
        case apply_block_ilu:
        case apply_block_wz:
        case apply_block_wz_jagged: split_off_blocks(n, matrix, p); break;
        case apply_ssor:
        case apply_ssor_steps:
        case apply_inner_cg:
        case apply_inner_cg2:
        case apply_inner_cg3:
        case apply_inner_gmres:
            // These members own their entries, so a later change of order in the matrix does not
            // reach them.
            ia_ = matrix.mrowp;
            ja_ = matrix.mcoli;
            a_ = matrix.mvals;
    }
}

void PreconditionerSolve::operator()(creals r, reals z) {
    const prcobj& p = preconditioner_;
    const int n = n_, code = p.precapp;
    switch (code) {
        case apply_rows: return csrmvy(n, p.pcptr, p.pcind, p.pcval, r, z);
        // Columns read as if they were rows describe the transpose; the transposed product
        // therefore gives the plain one.
        case apply_columns: return csrtmv(n, n, p.pcptr, p.pcind, p.pcval, r, z);
        case apply_jagged: return jagged_product(n, p.pcnjdz, p.pcptr, p.pcind, p.pcval, p.pcpermz, r, z);
        case apply_modified_jagged:
            return modified_jagged_product(n, p.pcnjdz, p.pcptr, p.pcind, p.pcval, p.pcpermz, r, z);
        case apply_partitioned_jagged:
            return partitioned_jagged_product(p.pcnrbz, p.pcrbpz, p.pcrbrz, p.pcptr, p.pcind, p.pcval, p.pcpermz, r,
                                              z);
        case apply_jacobi: return dvmul(n, p.pcdval, r, z);
        case apply_ssor:
            // The test must come first: with levels_ set, ia_, ja_ and a_ were never filled and
            // pcdpos was moved away.
            if (levels_) return ssorapp_by_levels(n, *levels_, p.pcomega, p.pcdval, r, z);
            return ssorapp(n, ia_, p.pcdpos, ja_, a_, p.pcomega, p.pcdval, r, z);
        case apply_ssor_steps: return ssorstp(p.pcnswp, p.pcomega, n, ia_, p.pcdpos, ja_, a_, r, z);
        case apply_ilu:
            // Here too the record's arrays are gone once levels_ exists.
            if (levels_) return iluapp_by_levels(*levels_, r, z);
            return iluapp(n, p.pcptr, p.pcind, p.pcval, p.pcdpos, r, z, with_lu);
        case apply_wz:
        case apply_wz_diagonal:
            // Both forms share this call, and the code goes along to tell them apart.
            return wzapp(n, p.pcptr, p.pcind, p.pcval, p.pcptrw, p.pcindw, p.pcvalw, r, z, scratch(), code);
        case apply_wz_jagged:
            return wzjapp(n, p.pcnjdz, p.pcptr, p.pcind, p.pcval, p.pcpermz, p.pcnjdw, p.pcptrw, p.pcindw, p.pcvalw,
                          p.pcpermw, r, z, scratch(), code);
        case apply_wz_modified_jagged:
            return wzmapp(n, p.pcnjdz, p.pcptr, p.pcind, p.pcval, p.pcpermz, p.pcnjdw, p.pcptrw, p.pcindw, p.pcvalw,
                          p.pcpermw, r, z, scratch(), code);
        case apply_wz_partitioned_jagged:
            return wzpapp(n, p.pcnrbz, p.pcrbpz, p.pcrbrz, p.pcptr, p.pcind, p.pcval, p.pcpermz, p.pcnrbw, p.pcrbpw,
                          p.pcrbrw, p.pcptrw, p.pcindw, p.pcvalw, p.pcpermw, r, z, scratch(), code);
        case apply_block_ilu:
            return biluapp(p.pcptr, p.pcind, p.pcval, p.pcdpos, r, z, p.pcndblk, p.pcdblkb, p.pcloptr, p.pcloind,
                           p.pcloval);
        case apply_block_wz:
            return bwzapp(n, p.pcptr, p.pcind, p.pcval, p.pcptrw, p.pcindw, p.pcvalw, r, z, p.pcndblk, p.pcdblkb,
                          p.pcloptr, p.pcloind, p.pcloval, scratch(), code);
        case apply_block_wz_jagged:
            return bwzmapp(n, p.pcptr, p.pcind, p.pcval, p.pcrbpz, p.pcpermz, p.pcptrw, p.pcindw, p.pcvalw,
                           p.pcrbpw, p.pcpermw, r, z, p.pcndblk, p.pcdblkb, p.pcloptr, p.pcloind, p.pcloval,
                           scratch(), code);
        case apply_zdz:
            // The same arrays serve twice: with P for the stored rows, P r goes to scratch and P^T
            // (P r) to z. That makes the operator symmetric, and one stored factor is enough.
            csrmvy(n, p.pcptr, p.pcind, p.pcval, r, scratch());
            return csrtmv(n, n, p.pcptr, p.pcind, p.pcval, scratch(), z);
        case apply_inner_cg:
        case apply_inner_cg2:
        case apply_inner_cg3: return inner_cg(ia_, ja_, a_, by_rows, r, z);
        // Runs on the incomplete factor in the record instead of on A; the format tells the
        // iteration so and selects the larger default limit.
        case apply_inner_ict: return inner_cg(p.pcptr, p.pcind, p.pcval, factored_symmetric, r, z);
        case apply_inner_gmres: return inner_gmres(r, z);
        case apply_rank_one: return smwapp(n, p, parameters_.psmwu, parameters_.psmwv, r, z, scratch());
        // Any form without a case acts as the identity, so a new application code needs its own
        // case above.
        default: return dcopy(n, r, z);
    }
}

/// Taken at its first use: most forms need none.
reals PreconditionerSolve::scratch() {
    // Every call hands out the same storage, so an application can hold one temporary vector at a
    // time. The apply_zdz case asks for it twice and relies on the contents surviving the second
    // call.
    scratch_.resize(n_);
    return scratch_;
}

// An inner iteration stops by a tolerance, so its number of steps depends on r. An outer method
// that assumes one fixed operator cannot build on it.
bool PreconditionerSolve::varies() const {
    const int code = preconditioner_.precapp;
    return is_inner_cg(code) || code == apply_inner_gmres;
}

void PreconditionerSolve::inner_cg(cints ia, cints ja, creals a, int format, creals r, reals z) const {
    const struct iolev& levels = session().levels;
    const int steps_wanted = format == factored_symmetric ? inner_steps_on_factor : inner_steps;
    // A pinmax of 0 or less means open: the limit is then 30 steps on a factor and 10 on A.
    const int limit = parameters_.pinmax > 0 ? parameters_.pinmax : steps_wanted;
    const double tolerance = parameters_.pintol > 0 ? parameters_.pintol : inner_tolerance;
    // These results are not looked at: z is taken as it stands, even when the limit ended the
    // iteration before the tolerance was met.
    int status, reason, steps;
    // The absolute bound scales with r: a largest entry of 200 gives 200 * 1e-9 = 2e-7. The vector
    // z comes before r in this call.
    pcgprec(levels.scrlev, levels.filelev, levels.outunit, n_, z, r, ia, ja, a, 0, 3, status, reason, 0, limit,
            inner_floor * dmaxab(n_, r), tolerance, steps, format);
}

void PreconditionerSolve::inner_gmres(creals r, reals z) const {
    const struct iolev& levels = session().levels;
    const int limit = parameters_.pinmax > 0 ? parameters_.pinmax : inner_steps;
    // The restart length is cut to n_ in the call below: an open pinrst gives 10, but a system of
    // order 6 restarts after 6.
    const int restart = parameters_.pinrst > 0 ? parameters_.pinrst : inner_restart;
    const double tolerance = parameters_.pintol > 0 ? parameters_.pintol : inner_tolerance;
    // As with CG, the outcome is not examined and z is used as it is.
    int reason, steps, cycles;
    pgmprec(levels.scrlev, levels.filelev, levels.outunit, n_, z, r, ia_, ja_, a_, 0, 2, method_gmres_mgs,
            std::min(restart, n_), limit, reason, 0, limit, inner_floor * dmaxab(n_, r), tolerance, steps, cycles);
}

}  // namespace torvenix

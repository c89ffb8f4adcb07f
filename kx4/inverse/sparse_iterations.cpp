/*
 * Improves the columns of a sparse X in place so that A X comes closer to B. `spgminv` checks the
 * arguments and bundles A, X and the limits; `spgmdrv` then loads a column into a work vector,
 * runs the chosen variant on it and stores it back. With `own` set, X also preconditions the
 * directions, so a stored column influences the ones solved after it, in the same sweep already.
 * The work vectors and the marker are shared by all columns, which therefore have to be solved one
 * at a time.
 */
#include "kx4/inverse/sparse_iterations.h"

#include <cmath>
#include <vector>

#include "kx4/common/errors.h"
#include "kx4/inverse/minimal_residual_step.h"
#include "kx4/platform/channels.h"
#include "kx4/platform/process.h"

namespace torvenix {

namespace {

/// X by columns, each in a block of lfil places.
struct BlockColumns {
    int lfil;
    ints cnt, ind;
    reals val;

    void load(int j, packedvec& x) const { x.load(ind.from(first(j)), val.from(first(j)), cnt(j)); }
    // Copies x.count entries without a check: more than `lfil` would run into the block of the
    // next column, so the variants must limit x before they return.
    void store(int j, const packedvec& x) const {
        std::copy_n(x.index.begin(), x.count, ind.from(first(j)).begin());
        std::copy_n(x.value.begin(), x.count, val.from(first(j)).begin());
        cnt(j) = x.count;
    }
    // One-based start of block j, in 64 bits because the product may exceed an int. With `lfil`
    // 10, column 3 starts at 21.
    std::int64_t first(int j) const { return std::int64_t{j - 1} * lfil + 1; }
};

/// What the variants share: A, X, and the limits of a column.
struct ColumnSolver {
    MinimalResidual a;
    BlockColumns all;
    double drop;
    int steps;
    bool own;

    /// z := X v, or v itself.
    void precondition(const packedvec& v, packedvec& z) {
        if (own) spcombb(all.lfil, all.cnt, all.ind, all.val, v, z, a.marker);
        else z.load(v.index, v.value, v.count);
    }
};

void spmr1(ColumnSolver& s, const packedvec& b, packedvec& x, packedvec& z) {
    for (int step = 1; step <= s.steps; ++step) {
        // The residual is formed anew in every step because the truncation below changes x behind
        // the back of any updated one.
        s.a.residual(b, x);
        s.precondition(s.a.r, z);
        if (!s.a.improve(x, z)) return;
        sptrunc(x, s.drop, s.all.lfil);
    }
}

void spmr2(ColumnSolver& s, const packedvec& b, packedvec& x, packedvec& z) {
    s.a.residual(b, x);
    for (int step = 1; step <= s.steps; ++step) {
        s.precondition(s.a.r, z);
        // Restricting z to the pattern x may have keeps x within `lfil`, so x needs no truncation.
        // The residual can then be carried along by `follow` instead of being recomputed.
        sprestr(z, x, s.all.lfil, s.a.marker);
        if (!s.a.improve(x, z)) return;
        s.a.follow();
    }
}

/// One cycle of GMRES on sparse vectors. Its directions are cut, so the products with them are kept as well.
class SparseGmres {
public:
    // With 0 steps, as for the other variants, only a single basis vector is made.
    SparseGmres(int n, int steps) : steps_(steps), h_(steps * steps), cos_(steps), sin_(steps), rhs_(steps + 1) {
        for (int i = 0; i <= steps; ++i) basis_.emplace_back(n);
        for (int i = 0; i < steps; ++i) directions_.emplace_back(n);
    }

    void spgmres(ColumnSolver& s, const packedvec& b, packedvec& x) {
        s.a.residual(b, x);
        const double norm = spnorm(s.a.r);
        if (norm != 0) {
            basis_[0].load(s.a.r.index, s.a.r.value, s.a.r.count);
            basis_[0].scale(1 / norm);
            rhs_(1) = norm;
            // `extend` runs at least once. `last` ends as the number of directions built, at most
            // `steps_`.
            int last = 1;
            while (extend(s, last) > 1e-7 * norm && last < steps_) ++last;
            // Back substitution in the triangular system. A zero on the diagonal gives its
            // direction the coefficient 0 instead of a division by zero.
            for (int k = last; k >= 1; --k) {
                for (int l = k + 1; l <= last; ++l) rhs_(k) -= h(k, l) * rhs_(l);
                rhs_(k) = h(k, k) != 0 ? rhs_(k) / h(k, k) : 0;
            }
            // The sum runs over the directions, not the basis, because they are already
            // preconditioned and cut; x needs no further product with X.
            for (int k = 1; k <= last; ++k) spsaxpy(x, directions_[k - 1], rhs_(k), s.a.marker);
        }
        sptrunc(x, s.drop, s.all.lfil);
    }

private:
    // Stored by columns with `steps_` rows: with 5 steps h(2, 3) is element 12. There is no row
    // for the entry below the last diagonal, which is why `extend` keeps that one in `below`.
    double& h(int i, int j) { return h_((j - 1) * steps_ + i); }

    /// Adds direction i and the next vector of the basis; returns the norm of the residual.
    double extend(ColumnSolver& s, int i) {
        packedvec &z = directions_[i - 1], &w = basis_[i];
        s.precondition(basis_[i - 1], z);
        // The direction is cut before it is multiplied, so that w is the product with exactly the
        // vector that is later added to x.
        const double least = s.drop * spnorm(z);
        z.filter([&](int k) { return std::abs(z.value(k)) > least; });
        sptrunc(z, 0, s.all.lfil);
        s.a.multiply(z, w);
        // Each coefficient is taken from w as the earlier ones left it, which loses less
        // orthogonality than taking all from the original w.
        for (int k = 1; k <= i; ++k) {
            h(k, i) = spsdot(basis_[k - 1], w, s.a.marker);
            spsaxpy(w, basis_[k - 1], -h(k, i), s.a.marker);
        }
        const double below = spnorm(w);
        if (below != 0) w.scale(1 / below);

        for (int k = 1; k < i; ++k) {
            const double above = h(k, i);
            h(k, i) = cos_(k) * above + sin_(k) * h(k + 1, i);
            h(k + 1, i) = -sin_(k) * above + cos_(k) * h(k + 1, i);
        }
        // The new rotation removes `below`. With h(i, i) = 3, below = 4 and rhs_(i) = 10, length
        // is 5, h(i, i) becomes 5, rhs_(i) becomes 6 and the returned norm is 8.
        double length = std::sqrt(h(i, i) * h(i, i) + below * below);
        // When both entries are zero this only prevents 0 / 0: sine and cosine become 0, and so
        // does the returned norm, which ends the cycle.
        if (length == 0) length = 1e-16;
        cos_(i) = h(i, i) / length;
        sin_(i) = below / length;
        h(i, i) = cos_(i) * h(i, i) + sin_(i) * below;
        // Must come before the next line, which overwrites the rhs_(i) it reads.
        rhs_(i + 1) = -sin_(i) * rhs_(i);
        rhs_(i) *= cos_(i);
        return std::abs(rhs_(i + 1));
    }

    int steps_;
    std::vector<packedvec> basis_, directions_;
    Array<double> h_, cos_, sin_, rhs_;  // the triangular system, and the rotations that made it
};

void spgmdrv(int n, int nc, ColumnSolver& s, cints bp, cints bi, creals bv, int sweeps, int variant) {
    packedvec x(n), b(n), z(n);
    SparseGmres krylov(n, variant == spg_gmres ? s.steps : 0);
    for (int sweep = 1; sweep <= sweeps; ++sweep)
        for (int j = 1; j <= nc; ++j) {
            s.all.load(j, x);
            b.load(bi.from(bp(j)), bv.from(bp(j)), bp(j + 1) - bp(j));
            if (variant == spg_gmres) krylov.spgmres(s, b, x);
            if (variant == spg_minimal_residuals) spmr1(s, b, x, z);
            if (variant == spg_growing_pattern) spmr2(s, b, x, z);
            s.all.store(j, x);
        }
}

}  // namespace

int spgminv(int n, int nc, cints ic, cints jc, creals ac, ints cnt, ints xi, reals xv, cints bp, cints bi,
            creals bv, int lfil, double drop, int sweeps, int steps, int variant, int own) try {
    if (variant < spg_gmres || variant > spg_growing_pattern) return -2;
    // Without steps X stays as it is, and that counts as success.
    if (steps < 1) return 0;
    if (variant == spg_gmres && steps > 50) {
        write_line(screen, "spgmres: im .gt. 50, im =", steps);
        end_process();
    }
    ColumnSolver solver{MinimalResidual(n, ic, jc, ac), {lfil, cnt, xi, xv}, drop, steps, own == 1};
    spgmdrv(n, nc, solver, bp, bi, bv, sweeps, variant);
    return 0;
} catch (const std::bad_alloc&) { fail_to_allocate("spgminv"); }

}  // namespace torvenix

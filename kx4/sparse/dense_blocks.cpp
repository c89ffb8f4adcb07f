/*
 * Multiplies, factorizes, inverts and solves with small dense blocks stored by columns. The
 * product routines only shift to their blocks and choose a sign or a way of storing;
 * transposed_product and add_product do the work. Both Cholesky variants share factorize and
 * differ in the pivot rule they pass to it. The factor overwrites the upper triangle, and DPODI
 * and dposlj expect it there, so a factorization has to come before either.
 */
#include "kx4/sparse/dense_blocks.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "kx4/common/errors.h"
#include "kx4/common/vectors.h"

namespace torvenix {

namespace {

/// Each entry of B^T X is one sum, which `store` puts into Y. Column s of X begins at x(1 + s next), its entries
/// are `stride` apart.
template <class Store>
void transposed_product(int m1, int n, int m3, creals b, creals x, std::int64_t next, std::int64_t stride, reals y,
                        const Store& store) {
    for (int s = 0; s < n; ++s)
        for (int r = 0; r < m1; ++r) {
            double sum = 0;
            for (int k = 0; k < m3; ++k) sum += b(1 + std::int64_t{r} * m3 + k) * x(1 + s * next + k * stride);
            // Column r of B has m3 entries, and so has the run of X it meets: a column when stride
            // is 1, a row of an n-by-m3 X when next is 1 and stride is n.
            store(y(1 + std::int64_t{s} * m1 + r), sum);
        }
}

constexpr auto set = [](double& y, double sum) { y = sum; };
constexpr auto add = [](double& y, double sum) { y += sum; };
constexpr auto subtract = [](double& y, double sum) { y -= sum; };

/// One column of Y += sign B X. With a fixed size the column stays in registers while those of B pass.
template <int size>
void add_column(double sign, creals b, creals x, reals y) {
    double sum[size];
    for (int i = 0; i < size; ++i) sum[i] = y(1 + i);
    for (int k = 0; k < size; ++k) {
        const double factor = sign * x(1 + k);
        for (int i = 0; i < size; ++i) sum[i] += factor * b(1 + k * size + i);
    }
    // Y is written only after all of x and b has been read.
    for (int i = 0; i < size; ++i) y(1 + i) = sum[i];
}

void add_product(double sign, int m1, int n, int m3, creals b, creals x, reals y) {
    for (int s = 0; s < n; ++s) {
        const creals xs = x.from(1 + std::int64_t{s} * m3);
        const reals ys = y.from(1 + std::int64_t{s} * m1);
        if (m1 == 6 && m3 == 6) {
            add_column<6>(sign, b, xs, ys);
            continue;
        }
        // B is passed by columns, each scaled by one entry of X, so that memory is read in
        // sequence.
        for (int k = 1; k <= m3; ++k) {
            const double factor = sign * xs(k);
            const creals bk = b.from(1 + std::int64_t{k - 1} * m1);
            for (int i = 1; i <= m1; ++i) ys(i) += factor * bk(i);
        }
    }
}

}  // namespace

void bkmtn0(int m1, int n, int m3, creals b, creals x, reals y, int jb, int ix, int iy) {
    transposed_product(m1, n, m3, b.from(jb), x.from(ix), m3, 1, y.from(iy), set);
}
void bkmtna(int m1, int n, int m3, creals b, creals x, reals y, int jb, int ix, int iy) {
    transposed_product(m1, n, m3, b.from(jb), x.from(ix), m3, 1, y.from(iy), add);
}
void bkmtns(int m1, int n, int m3, creals b, creals x, reals y, int jb, int ix, int iy) {
    transposed_product(m1, n, m3, b.from(jb), x.from(ix), m3, 1, y.from(iy), subtract);
}
void bkmtta(int m1, int n, int m3, creals b, creals x, reals y, int jb, int ix, int iy) {
    transposed_product(m1, n, m3, b.from(jb), x.from(ix), 1, n, y.from(iy), add);
}
void bkmnns(int m1, int n, int m3, creals b, creals x, reals y, int jb, int ix, int iy) {
    add_product(-1, m1, n, m3, b.from(jb), x.from(ix), y.from(iy));
}
void bkmnnz(int m1, int n, int m3, creals b, creals x, reals y, int jb, int ix, int iy) {
    // Y is cleared before X is read, so the two must not overlap even in part.
    for (std::int64_t k = 0; k < std::int64_t{m1} * n; ++k) y(iy + k) = 0;
    bkmnns(m1, n, m3, b, x, y, jb, ix, iy);
}
void bkmnna(int m1, int n, int m3, creals b, creals x, reals y, int jb, int ix, int iy) {
    add_product(1, m1, n, m3, b.from(jb), x.from(ix), y.from(iy));
}

void dgdset(int lda, int n, double value, reals a) {
    // Neighbours on the diagonal are lda + 1 apart: with lda = 3 they are elements 1, 5 and 9.
    for (int k = 0; k < n; ++k) a(1 + std::int64_t{k} * (lda + 1)) = value;
}

void dgdadd(int lda, int n, double value, reals a) {
    for (int k = 0; k < n; ++k) a(1 + std::int64_t{k} * (lda + 1)) += value;
}

void dgdid(int n, double value, reals a, int lda) {
    for (int j = 0; j < n; ++j)
        for (int i = 1; i <= n; ++i) a(i + std::int64_t{j} * lda) = 0;
    dgdset(lda, n, value, a);
}

void dtrnsp(int m, int n, creals r, reals s) {
    // R and S must be separate arrays, because entries are overwritten in an order that would
    // destroy unread ones. For a 2-by-3 R, r(3), in row 1 and column 2, goes to s(2).
    for (int k = 0; k < n; ++k)
        for (int i = 0; i < m; ++i) s(1 + k + std::int64_t{i} * n) = r(1 + i + std::int64_t{k} * m);
}

namespace {

constexpr double no_cap = std::numeric_limits<double>::infinity();

/// Column j of a block.
template <class Values>
Values column(Values a, int lda, int j) {
    return a.from(std::int64_t{j - 1} * lda + 1);
}

/// Cholesky factorization by columns. No entry of R exceeds entry_cap, no square that a diagonal loses square_cap.
/// pivot(j, d) sees what is left of diagonal j, may replace it, and tells whether to go on.
template <class Pivot>
void factorize(reals a, int lda, int n, double entry_cap, double square_cap, const Pivot& pivot) {
    for (int j = 1; j <= n; ++j) {
        const reals aj = column(a, lda, j);
        double sum = 0;
        for (int k = 1; k < j; ++k) {
            const reals ak = column(a, lda, k);
            // Entry k of the column needs the entries above it in final form, hence the ascending
            // order. For the matrix with rows 4, 2 and 2, 5 the first column gives 2, the second 2
            // / 2 = 1, and 5 - 1 = 4 is left for its diagonal, whose root is 2.
            aj(k) = std::min((aj(k) - ddot1(k - 1, ak, aj)) / ak(k), entry_cap);
            sum += std::min(aj(k) * aj(k), square_cap);
        }
        double rest = aj(j) - sum;
        if (!pivot(j, rest)) return;
        aj(j) = std::sqrt(rest);
    }
}

}  // namespace

void DPOFA(reals a, int lda, int n, int& info) {
    info = 0;
    factorize(a, lda, n, no_cap, no_cap, [&](int j, double d) {
        // The negated comparison also catches a pivot that is not a number.
        if (!(d > 0)) info = j;
        return info == 0;
    });
}

void dpofas(reals a, int lda, int n, int mode, int& info, double cap, double tol, double repl) {
    info = 0;
    if (mode == replace_pivot)
        factorize(a, lda, n, no_cap, cap, [&](int, double& d) {
            // The factorization goes on with repl in place of the pivot, so the root of repl ends
            // up on the diagonal of R.
            if (!(d > tol)) {
                info = 1;
                d = repl;
            }
            return true;
        });
    if (mode == replace_block)
        factorize(a, lda, n, cap, no_cap, [&](int, double d) {
            if (!(d > tol)) {
                info = 1;
                // By now the columns before this one hold R, and the largest value is sought among
                // these mixed entries. The block is then given up for the diagonal matrix, and
                // returning false keeps factorize from taking a root of it.
                const double largest = dmaxa(n * n, a);
                dgdid(n, largest > 0 && std::isfinite(largest) ? largest : 1, a, lda);
            }
            return info == 0;
        });
}

void dpofad(int n, reals a) {
    int replaced;
    // A pivot of at most 2.2e-16 becomes 1e-3, which puts about 0.0316 on the diagonal of R. The
    // caller does not learn of it.
    dpofas(a, n, n, replace_pivot, replaced, 1e20, 2.2e-16, 1e-3);
}

void DPODI(reals a, int lda, int n, reals det, int job) {
    if (job / 10 != 0) {
        det(1) = 1;
        det(2) = 0;
        // The determinant is the product of the squared diagonal of R, scaled after each factor so
        // that 1 <= det(1) < 10. Diagonal entries 2 and 5 give 4, then 100, stored as 1 and 2.
        // Zero and infinity must end the loops, since scaling by 10 does not change them.
        for (int i = 1; i <= n && det(1) != 0 && std::isfinite(det(1)); ++i) {
            det(1) *= column(a, lda, i)(i) * column(a, lda, i)(i);
            for (; det(1) != 0 && det(1) < 1; det(2) -= 1) det(1) *= 10;
            for (; det(1) >= 10 && std::isfinite(det(1)); det(2) += 1) det(1) /= 10;
        }
    }
    if (job % 10 == 0) return;

    for (int k = 1; k <= n; ++k) {  // R := R^-1
        const reals ak = column(a, lda, k);
        ak(k) = 1 / ak(k);
        for (int i = 1; i < k; ++i) ak(i) *= -ak(k);
        // Later columns take up column k of the inverse as soon as it is finished. The factor 2,
        // 1, 2 from above, by columns, becomes 0.5, -0.25, 0.5.
        for (int j = k + 1; j <= n; ++j) {
            const reals aj = column(a, lda, j);
            const double factor = aj(k);
            aj(k) = 0;
            for (int i = 1; i <= k; ++i) aj(i) += factor * ak(i);
        }
    }
    for (int j = 1; j <= n; ++j) {  // R^-1 R^-T
        const reals aj = column(a, lda, j);
        // Column j is added to the earlier columns before it is scaled by its own diagonal, for
        // they need it unscaled. The example ends with 0.3125, -0.125, 0.25, the upper triangle of
        // the inverse.
        for (int k = 1; k < j; ++k) {
            const reals ak = column(a, lda, k);
            for (int i = 1; i <= k; ++i) ak(i) += aj(k) * aj(i);
        }
        const double factor = aj(j);
        for (int i = 1; i <= j; ++i) aj(i) *= factor;
    }
}

void dposlj(creals a, int lda, int n, reals b, int job) {
    // Row k of R^T is column k of R, so the first half uses dot products and the second subtracts
    // columns; both run along stored columns. With the factor 2, 1, 2 the right side 8, 12 becomes
    // 4, 4 and then 1, 2.
    if (job >= 0)
        for (int k = 1; k <= n; ++k) {
            const creals ak = column(a, lda, k);
            b(k) = (b(k) - ddot1(k - 1, ak, b)) / ak(k);
        }
    if (job <= 0)
        for (int k = n; k >= 1; --k) {
            const creals ak = column(a, lda, k);
            b(k) /= ak(k);
            for (int i = 1; i < k; ++i) b(i) -= b(k) * ak(i);
        }
}

void dposl(creals a, int lda, int n, reals b) { dposlj(a, lda, n, b, both_halves); }

void TORVSI2(int n, reals a) {
    int info;
    DPOFA(a, n, n, info);
    if (info != 0) fail("TORVSI2", " LINPACK DPOFA error", 8001, "TORVENIX");
    DPODI(a, n, n, {}, 1);
    // DPODI leaves the inverse in the upper triangle only, so the lower one is copied from it.
    for (int j = 1; j <= n; ++j)
        for (int i = j + 1; i <= n; ++i) column(a, n, j)(i) = column(a, n, i)(j);
}

void mhldlt(int n, reals a) {
    for (int c = 1; c <= n; ++c) {
        const reals l = column(a, n, c);
        // The pivot is kept as D and must not be zero; a negative one is allowed, as no root is
        // taken. For the lower triangle 4, 2, 5, L gets 2 / 4 = 0.5 and the next pivot is 5 - 0.5
        // * 0.5 * 4 = 4.
        const double pivot = l(c);
        for (int i = c + 1; i <= n; ++i) l(i) /= pivot;
        for (int j = c + 1; j <= n; ++j)
            for (int i = j; i <= n; ++i) column(a, n, j)(i) -= l(i) * l(j) * pivot;
    }
}

}  // namespace torvenix

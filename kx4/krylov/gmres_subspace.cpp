/*
 * Keeps the basis of a GMRES cycle and solves its least-squares problem by rotations. After begin,
 * extend must be called for j = 1, 2, .. in order: it applies the earlier rotations to the new
 * column, adds one of its own and turns g_ along. correct then solves the triangular system
 * backwards and adds the combination of vectors to x.
 */
#include "kx4/krylov/gmres_subspace.h"

#include <cmath>
#include <limits>

#include "kx4/common/vectors.h"
#include "kx4/krylov/requests.h"

namespace torvenix {

namespace {

/// The rotation that clears b; an exchange of the pair is one, too.
void clear_second(double& a, double& b, double& cosine, double& sine) {
    int kind;
    grotgen(a, b, cosine, sine, kind);
    if (kind == exchange_pair) {
        cosine = 0;
        sine = 1;
    }
}

void rotate(double& a, double& b, double cosine, double sine) { grotap(a, b, cosine, sine, rotate_pair); }

}  // namespace

GmresSubspace::GmresSubspace(int n, int restart, reals w, bool varying, bool long_columns)
    : n_(n),
      m_(std::max(std::min(restart, n), 1)),
      column_length_(long_columns ? n : m_),
      w_(w),
      varying_(varying),
      y_(slot(w, n, 3)) {
    // Slots 0 to m + 4 hold the four leading vectors and m + 1 basis vectors, and a varying
    // preconditioner adds m more. With n = 100, m = 10 and no such extra, the short arrays start
    // at entry 1501 and the columns at 1534.
    const reals rest = w.from(std::int64_t{n} * (m_ + 5 + (varying ? m_ : 0)) + 1);
    const int length = std::min(m_ + 1, n);
    g_ = slot(rest, length, 0);
    cosine_ = slot(rest, length, 1);
    sine_ = slot(rest, length, 2);
    columns_ = rest.from(3 * std::int64_t{length} + 1);
}

reals GmresSubspace::basis(int k) const { return slot(w_, n_, 3 + k); }
reals GmresSubspace::solved(int k) const { return slot(w_, n_, m_ + 4 + k); }
reals GmresSubspace::column(int j) const { return slot(columns_, column_length_, j - 1); }

void GmresSubspace::begin(double beta) {
    g_(1) = beta;
    // beta may come with a sign, while start_ is compared as a norm.
    start_ = std::abs(beta);
}

double GmresSubspace::extend(int j, double below) {
    const reals h = column(j);
    const double largest = std::max(dmaxa(j, h), std::abs(below));
    scale_ = std::max(scale_, largest);
    // The negated comparisons also count a NaN in below as exhausted. With largest = 4, a below of
    // 1e-13 lies under 4e-12 and ends the space.
    exhausted_ = j == n_ || !(std::abs(below) > 1e-12 * largest) || !(largest > 1e-14 * scale_);
    for (int k = 1; k < j; ++k) rotate(h(k), h(k + 1), cosine_(k), sine_(k));
    if (j == n_) {  // nothing is left but rounding, unless the basis is no longer orthogonal
        const double rounding = n_ * std::numeric_limits<double>::epsilon();
        if (std::abs(below * g_(j)) <= rounding * start_ * std::abs(h(j))) below = 0;
        if (std::hypot(h(j), below) <= rounding * scale_) h(j) = below = 0;  // A is singular
    }
    clear_second(h(j), below, cosine_(j), sine_(j));
    double next = 0;
    // For h(j) = 3, below = 4 and g_(j) = 5, the rotation leaves 3 in g_(j) and a residual norm of
    // 4.
    rotate(g_(j), next, cosine_(j), sine_(j));
    // g_ has no entry n + 1.
    if (j < n_) g_(j + 1) = next;
    return rest_ = std::abs(next);
}

// g_ and the columns are only read, so this may be called in mid-cycle on a copy of x.
double GmresSubspace::correct(int j, reals x) {
    const double bound = 1e-3 * start_ / (std::numeric_limits<double>::epsilon() * scale_);
    double left = rest_;
    int used = j;
    for (; used > 0; --used) {
        double size = 0;
        for (int k = used; k >= 1; --k) {
            double sum = g_(k);
            for (int l = k + 1; l <= used; ++l) sum -= column(l)(k) * y_(l);
            y_(k) = sum / column(k)(k);
            size = std::hypot(size, y_(k));
        }
        // A zero on the diagonal makes size infinite or NaN, which fails this test as well, so the
        // last column is dropped and the smaller system solved anew.
        if (size < bound) break;
        // A dropped column returns its part to the residual: 3 left and g_ = 4 make 5.
        left = std::hypot(left, g_(used));
    }
    stuck_ = used < j && !(left < 0.99 * start_);
    combine(varying_ ? &GmresSubspace::solved : &GmresSubspace::basis, used, y_, 1, x);
    return left;
}

void GmresSubspace::combine(Vectors vectors, int j, creals factor, double sign, reals y) const {
    const auto vector = [&](int k) { return (this->*vectors)(k); };
    int k = 1;
    for (; k + 3 <= j; k += 4) {  // four vectors in one pass over y, since the traffic is what it costs
        const reals v1 = vector(k), v2 = vector(k + 1), v3 = vector(k + 2), v4 = vector(k + 3);
        const double f1 = sign * factor(k), f2 = sign * factor(k + 1), f3 = sign * factor(k + 2),
                     f4 = sign * factor(k + 3);
        each(n_, [=](int i) { y(i) = y(i) + f1 * v1(i) + f2 * v2(i) + f3 * v3(i) + f4 * v4(i); });
    }
    for (; k <= j; ++k) {
        const reals v = vector(k);
        const double f = sign * factor(k);
        each(n_, [=](int i) { y(i) = y(i) + f * v(i); });
    }
}

}  // namespace torvenix

#include "kx4/krylov/gmres_subspace.h"

#include <cmath>

#include "kx4/common/vectors.h"
#include "kx4/krylov/requests.h"

namespace torvenix {

namespace {

/// The rotation that clears b; an exchange of the pair is one, too.
void clear_second(double& a, double& b, double& cosine, double& sine) {
    constexpr int exchange = 1;
    int kind;
    grotgen(a, b, cosine, sine, kind);
    if (kind == exchange) {
        cosine = 0;
        sine = 1;
    }
}

void rotate(double& a, double& b, double cosine, double sine) { grotap(a, b, cosine, sine, 0); }

}  // namespace

GmresSubspace::GmresSubspace(int n, int restart, reals w)
    : n_(n),
      m_(std::max(std::min(restart, n), 1)),
      w_(w),
      y_(slot(w, n, 3)),
      g_(slot(w, n, 4)),
      cosine_(slot(w, n, 5)),
      sine_(slot(w, n, 6)) {}

reals GmresSubspace::basis(int k) const { return slot(w_, n_, 6 + k); }
reals GmresSubspace::column(int j) const { return slot(w_, n_, m_ + 7 + j); }

void GmresSubspace::begin(double beta) { g_(1) = beta; }

double GmresSubspace::extend(int j, double below) {
    constexpr double negligible = 1e-12;
    const reals h = column(j);
    const double largest = dmaxa(j, h);
    for (int k = 1; k < j; ++k) rotate(h(k), h(k + 1), cosine_(k), sine_(k));

    exhausted_ = j == n_ || !(std::abs(below) > negligible * largest);
    singular_ = exhausted_ && !(std::abs(h(j)) > negligible * largest);
    if (exhausted_) return 0;
    clear_second(h(j), below, cosine_(j), sine_(j));
    g_(j + 1) = 0;
    rotate(g_(j), g_(j + 1), cosine_(j), sine_(j));
    return std::abs(g_(j + 1));
}

void GmresSubspace::correct(int j, reals x) const {
    for (int k = j; k >= 1; --k) {
        double sum = g_(k);
        for (int l = k + 1; l <= j; ++l) sum -= column(l)(k) * y_(l);
        y_(k) = sum / column(k)(k);
    }
    combine(j, y_, 1, x);
}

void GmresSubspace::combine(int j, creals factor, double sign, reals y) const {
    int k = 1;
    for (; k + 3 <= j; k += 4) {  // four vectors in one pass over y, since the traffic is what it costs
        const reals v1 = basis(k), v2 = basis(k + 1), v3 = basis(k + 2), v4 = basis(k + 3);
        const double f1 = sign * factor(k), f2 = sign * factor(k + 1), f3 = sign * factor(k + 2),
                     f4 = sign * factor(k + 3);
        each(n_, [=](int i) { y(i) = y(i) + f1 * v1(i) + f2 * v2(i) + f3 * v3(i) + f4 * v4(i); });
    }
    for (; k <= j; ++k) {
        const reals v = basis(k);
        const double f = sign * factor(k);
        each(n_, [=](int i) { y(i) = y(i) + f * v(i); });
    }
}

}  // namespace torvenix

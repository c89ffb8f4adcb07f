/*
 * Solves triangular systems while storing just the unknowns that receive an entry. trsvsps picks a
 * forward solve by rows for L, or for L^T a solve that spreads finished unknowns along the rows of
 * L. Both use pos as the map from an unknown to its place in ix and vx, with 0 for no entry, and
 * trsvsps clears it through ix at the end.
 */
#include "kx4/sparse/sparse_triangular_solve.h"

#include <algorithm>
#include <vector>

namespace torvenix {

namespace {

void solve_lower(int n, cints ia, cints ja, creals a, int nb, cints ib, creals vb, int& nx, ints ix, reals vx,
                 ints pos, ints mark) {
    for (int k = 1; k <= nb; ++k) mark(ib(k)) = k;
    // Unknowns before the first index of b are zero, so the solve can start there; this is why ib
    // must be increasing.
    for (int j = ib(1); j <= n; ++j) {
        const int pivot = ia(j + 1) - 1;
        double sum = 0;
        for (int k = ia(j); k < pivot; ++k)
            if (const int p = pos(ja(k)); p > 0) sum += a(k) * vx(p);
        const double value = mark(j) > 0 ? vb(mark(j)) - sum : -sum;
        // A value of exactly 0, also one from cancellation, is not stored, and pos(j) stays 0 for
        // the later rows.
        if (value == 0) continue;
        ix(++nx) = j;
        pos(j) = nx;
        vx(nx) = value / a(pivot);
    }
    for (int k = 1; k <= nb; ++k) mark(ib(k)) = 0;
}

void solve_transposed(cints ia, cints ja, creals a, int nb, cints ib, creals vb, int& nx, ints ix, reals vx,
                      ints pos) {
    std::vector<int> waiting(ib.begin(), ib.begin() + nb);  // a heap of the rows with an entry, the last one on top
    std::make_heap(waiting.begin(), waiting.end());
    for (int k = 1; k <= nb; ++k) {
        ix(k) = ib(k);
        vx(k) = vb(k);
        pos(ib(k)) = k;
    }
    nx = nb;
    while (!waiting.empty()) {
        std::pop_heap(waiting.begin(), waiting.end());
        const int i = waiting.back(), pivot = ia(i + 1) - 1;
        waiting.pop_back();
        // Row i is the largest one waiting and updates come from larger rows, so its value is
        // complete and can be divided by the pivot.
        const double value = vx(pos(i)) /= a(pivot);
        for (int k = ia(i); k < pivot; ++k) {
            const int column = ja(k);
            if (pos(column) > 0) {
                vx(pos(column)) -= a(k) * value;
                continue;
            }
            // A new unknown enters the heap once, when it gets its place; later updates find pos
            // set and change just the value.
            ix(++nx) = column;
            pos(column) = nx;
            vx(nx) = -a(k) * value;
            waiting.push_back(column);
            std::push_heap(waiting.begin(), waiting.end());
        }
    }
}

}  // namespace

void trsvsps(char uplo, int n, cints ia, cints ja, creals a, int nb, cints ib, creals vb, int& nx, ints ix,
             reals vx, ints pos, ints mark) {
    const bool lower = uplo == 'L' || uplo == 'l';
    if (!lower && uplo != 'U' && uplo != 'u') return;
    nx = 0;
    if (n <= 0 || nb == 0) return;
    if (lower) solve_lower(n, ia, ja, a, nb, ib, vb, nx, ix, vx, pos, mark);
    else solve_transposed(ia, ja, a, nb, ib, vb, nx, ix, vx, pos);
    for (int k = 1; k <= nx; ++k) pos(ix(k)) = 0;
}

}  // namespace torvenix

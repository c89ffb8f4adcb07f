/*
 * Solves lower and upper triangular systems by substitution, forward for lower and backward for
 * upper ones. With rows stored, an unknown is computed from those already known; with columns
 * stored, x starts as a copy of y and each finished unknown is taken out of the others. Where
 * there is no separate pointer array, the leading elements hold the inverted diagonal and one
 * integer array serves as both pointers and indices; otherwise the diagonal is taken as 1.
 */
#include "kx4/sparse/toolkit/triangular_solves.h"

#include "kx4/common/vectors.h"

namespace torvenix {

namespace {

/// y(i) without the entries of row i, all but the diagonal.
double rest(int i, creals x, creals y, creals a, cints ja, cints ia) {
    double value = y(i);
    // Every x named by the row must be final already, which the order of the calls ensures.
    for (int k = ia(i), end = ia(i + 1); k < end; ++k) value -= a(k) * x(ja(k));
    return value;
}

/// Takes x(i) out of the unknowns of its column.
void eliminate(int i, reals x, creals a, cints ja, cints ia) {
    const double known = x(i);
    for (int k = ia(i), end = ia(i + 1); k < end; ++k) x(ja(k)) -= known * a(k);
}

}  // namespace

// The first unknown stands alone in its row: entries that may be stored there are not read.

void trlur(int n, reals x, creals y, creals al, cints jal, cints ial) {
    if (n < 1) return;
    x(1) = y(1);
    for (int i = 2; i <= n; ++i) x(i) = rest(i, x, y, al, jal, ial);
}
void truur(int n, reals x, creals y, creals au, cints jau, cints iau) {
    if (n < 1) return;
    x(n) = y(n);
    for (int i = n - 1; i >= 1; --i) x(i) = rest(i, x, y, au, jau, iau);
}

void trldr(int n, reals x, creals y, creals alu, cints jlu) {
    if (n < 1) return;
    x(1) = alu(1) * y(1);
    // The diagonal is stored inverted, so it multiplies. With alu(2) = 0.5, y(2) = 7 and an entry
    // 3 beside x(1) = 1, x(2) is 0.5 * (7 - 3) = 2.
    for (int i = 2; i <= n; ++i) x(i) = alu(i) * rest(i, x, y, alu, jlu, jlu);
}
void trudr(int n, reals x, creals y, creals au, cints jau) {
    if (n < 1) return;
    x(n) = au(n) * y(n);
    for (int i = n - 1; i >= 1; --i) x(i) = au(i) * rest(i, x, y, au, jau, jau);
}
void trldv(int, reals x, creals y, creals al, cints jal, int nlev, cints lev, cints lptr) {
    // The rows go level by level, as lev and lptr list them. A row must name only rows of earlier
    // levels, so the order within a level does not matter.
    for (int k = lptr(1); k < lptr(nlev + 1); ++k) x(lev(k)) = al(lev(k)) * rest(lev(k), x, y, al, jal, jal);
}

void trluc(int n, reals x, creals y, creals al, cints jal, cints ial) {
    dcopy1(n, y, x);
    // The last unknown has none after it to correct, so column n is not read.
    for (int k = 1; k < n; ++k) eliminate(k, x, al, jal, ial);
}
void truuc(int n, reals x, creals y, creals au, cints jau, cints iau) {
    dcopy1(n, y, x);
    for (int k = n; k >= 1; --k) eliminate(k, x, au, jau, iau);
}
void trldc(int n, reals x, creals y, creals al, cints jal) {
    dcopy1(n, y, x);
    for (int k = 1; k <= n; ++k) {
        // The unknown must have its final value, scaled by the inverted diagonal, before it is
        // taken out of the others.
        x(k) *= al(k);
        eliminate(k, x, al, jal, jal);
    }
}
void trudc(int n, reals x, creals y, creals au, cints jau) {
    dcopy1(n, y, x);
    // Backward, since column k of an upper triangle corrects only the unknowns before k.
    for (int k = n; k >= 1; --k) {
        x(k) *= au(k);
        eliminate(k, x, au, jau, jau);
    }
}

}  // namespace torvenix

/*
 * Marks entries of compressed rows through the sign of their column index, and counts, extracts or
 * transposes by that sign. mkdiag, mkbig and mksmall set marks, the transposes and cntmk only read
 * them, and splmk removes them as it copies. Indices must start at 1, since 0 could not carry a
 * mark.
 */
#include "kx4/sparse/marks.h"

#include <cmath>

namespace torvenix {

namespace {

// A marked index is negative and fails the test, so a row must be measured before it is marked.
double largest_right_of_diagonal(int i, cints ia, cints ja, creals a) {
    double largest = 0;
    for (int k = ia(i); k < ia(i + 1); ++k)
        if (ja(k) > i) largest = std::max(largest, std::abs(a(k)));
    return largest;
}

enum class Marked { kept, left_out };

void transpose(Marked marked, int m, int n, cints ia, cints ja, creals a, ints iat, ints jat, reals at) {
    const auto wanted = [&](int k) { return ja(k) > 0 || marked == Marked::kept; };
    Array<int> next(n, 0);  // the length of each column, then its next free place
    for (int k = ia(1); k < ia(m + 1); ++k)
        if (wanted(k)) ++next(std::abs(ja(k)));
    iat(1) = 1;
    // Column lengths 2, 0, 1 give iat = 1, 3, 3, 4, and the exchange leaves next = 1, 3, 3.
    for (int j = 1; j <= n; ++j) iat(j + 1) = iat(j) + std::exchange(next(j), iat(j));

    for (int i = 1; i <= m; ++i)
        for (int k = ia(i); k < ia(i + 1); ++k) {
            if (!wanted(k)) continue;
            const int place = next(std::abs(ja(k)))++;
            // The mark moves from the column index to the row index that replaces it.
            jat(place) = ja(k) < 0 ? -i : i;
            at(place) = a(k);
        }
}

}  // namespace

void mkdiag(int n, cints ia, ints ja, ints cnt) {
    for (int i = 1; i <= n; ++i) {
        cnt(i) = ia(i + 1) - ia(i) - 1;
        for (int k = ia(i); k < ia(i + 1); ++k)
            if (ja(k) == i) ja(k) = -i;
    }
}

void mkbig(int n, cints ia, ints ja, creals a, double tol, ints cnt, double& rowmax) {
    for (int i = 1; i <= n; ++i) {
        rowmax = largest_right_of_diagonal(i, ia, ja, a);
        // With rowmax 0 every nonzero entry of the row is marked.
        for (int k = ia(i); k < ia(i + 1); ++k)
            if (ja(k) == i || std::abs(a(k)) > tol * rowmax) {
                // Needs the index while it is still positive.
                --cnt(ja(k));
                ja(k) = -ja(k);
            }
    }
}

void mksmall(int n, cints ia, ints ja, creals a, double tol, double& rowmax, int& cnt) {
    cnt = ia(n + 1) - 1;
    for (int i = 1; i <= n; ++i) {
        rowmax = largest_right_of_diagonal(i, ia, ja, a);
        // With rowmax 0 only zeros beside the diagonal are marked.
        for (int k = ia(i); k < ia(i + 1); ++k)
            if (std::abs(ja(k)) != i && std::abs(a(k)) <= tol * rowmax) {
                --cnt;
                ja(k) = -ja(k);
            }
    }
}

int cntmk(int n, cints ia, cints ja) {
    int count = 0;
    for (int k = ia(1); k < ia(n + 1); ++k) count += ja(k) < 0;
    return count;
}

void splmk(int n, cints ia, ints ja, creals a, ints ib, ints jb, reals b) {
    int next = ib(1) = 1;
    for (int i = 1; i <= n; ++i) {
        for (int k = ia(i); k < ia(i + 1); ++k)
            if (ja(k) < 0) {
                jb(next) = ja(k) = -ja(k);
                b(next++) = a(k);
            }
        ib(i + 1) = next;
    }
}

void trnmk(int m, int n, cints ia, cints ja, creals a, ints iat, ints jat, reals at) {
    transpose(Marked::kept, m, n, ia, ja, a, iat, jat, at);
}

void trnunm(int m, int n, cints ia, cints ja, creals a, ints iat, ints jat, reals at) {
    transpose(Marked::left_out, m, n, ia, ja, a, iat, jat, at);
}

}  // namespace torvenix

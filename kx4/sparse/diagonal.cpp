/*
 * Finds, completes, checks and repairs the diagonal of matrices in compressed rows. To complete
 * it, cntmisd counts the rows without a diagonal entry, the arrays grow by that number, and
 * insert_diagonal shifts the rows apart in place. Other routines record where the diagonal stands,
 * cut off what precedes it, or extract its values. The last two work on pivots: dinvtl inverts
 * them, and d2x2pd makes a block diagonal with blocks of order 1 and 2 positive.
 */
#include "kx4/sparse/diagonal.h"

#include <cmath>

#include "kx4/common/errors.h"
#include "kx4/common/messages.h"
#include "kx4/common/prints.h"
#include "kx4/sparse/coordinates.h"
#include "kx4/sparse/row_kernels.h"
#include "kx4/sparse/rows.h"

namespace torvenix {

void adgsrt(int n, Array<int>& ia, Array<int>& ja, Array<double>& a, int& nmis) try {
    nmis = cntmisd(n, ia, ja);
    if (nmis > 0) {
        const int entries = entry_count("adgsrt", std::int64_t{ia(n + 1)} - 1 + nmis);
        if (ja.size() < entries) ja.resize(entries);
        if (a.size() < entries) a.resize(entries);
        insert_diagonal(n, ia, ja, a, nmis);
    }
    // Sorting comes last because insert_diagonal finds the place of a zero by comparing columns
    // from the end of the row, which gives the right place only in sorted rows.
    srtcsr(n, ia, ja, a);
} catch (const std::bad_alloc&) { fail_to_allocate("adgsrt"); }

int cntmisd(int n, cints ia, cints ja) {
    int missing = 0;
    for (int i = 1; i <= n; ++i) missing += !position(i, i, ia, ja);
    return missing;
}

void adddiag(int n, cints ia, cints ja, creals a, ints ib, ints jb, reals b) { adgcpy(n, n, ia, ja, a, ib, jb, b); }

// The argument missing must be the exact number of rows that lack the entry, because the loop ends
// only when it reaches zero. Rows above the first such row are not touched.
void insert_diagonal(int n, ints ia, ints ja, reals a, int missing) {
    const auto move = [=](int from, int to) {
        ja(to) = ja(from);
        a(to) = a(from);
    };
    for (int i = n; missing > 0; --i) {  // last row first: every row moves by the zeros added above and in it
        const bool lacks = !position(i, i, ia, ja);
        const int first = ia(i);
        int k = ia(i + 1) - 1;
        ia(i + 1) += missing;
        if (lacks) {
            // Entries right of the diagonal move by the zero of this row as well, those left of it
            // only by the zeros of earlier rows. With rows {2} and {1} and two missing, the 1
            // moves from place 2 to 3 and the new diagonal of row 2 goes to 4.
            for (; k >= first && ja(k) > i; --k) move(k, k + missing);
            ja(k + missing) = i;
            a(k + missing) = 0;
            --missing;
        }
        for (; k >= first; --k) move(k, k + missing);
    }
}

void prmisd(int level, int channel, int nmis) {
    print_block(level, channel, " ********  missing diagonal entries  ********",
                {{" number of missing entries:     ", nmis}});
}

[[noreturn]] static void fail_unordered() { fail("getdgps", " matrix is not ordered", 1033); }
[[noreturn]] static void fail_without_diagonal(std::string_view routine) {
    fail(routine, " diagnal elements assumed", 1032);
}

// A row need not be fully sorted: it passes when smaller columns precede the diagonal and larger
// ones follow it. A second diagonal entry counts as disorder.
void getdgps(int n, cints ia, cints ja, ints idiag) {
    for (int i = 1; i <= n; ++i) {
        const int end = ia(i + 1);
        int k = ia(i);
        while (k < end && ja(k) < i) ++k;
        if (k == end) fail_without_diagonal("getdgps");
        if (ja(k) > i) fail_unordered();
        idiag(i) = k;
        while (++k < end)
            if (ja(k) <= i) fail_unordered();
    }
}

/// Keeps the part of every row that begins with its diagonal entry; move(to, from) carries the values.
template <class Move>
static void keep_from_diagonal(std::string_view routine, int n, ints ia, ints ja, Move move) {
    int next = 1;
    // The old start of the row is carried in first, since ia(i) already holds the new one. Writing
    // never overtakes reading, so the rows can be packed in place; a row 2 with columns 1, 2, 3
    // keeps 2, 3.
    for (int i = 1, first = 1; i <= n; ++i) {
        const int end = ia(i + 1);
        int k = first;
        while (k < end && ja(k) != i) ++k;
        if (k == end) fail_without_diagonal(routine);
        for (; k < end; ++k, ++next) {
            ja(next) = ja(k);
            move(next, k);
        }
        ia(i + 1) = next;
        first = end;
    }
}

void getup1(int n, ints ia, ints ja, reals a) {
    keep_from_diagonal("getup1", n, ia, ja, [=](int to, int from) { a(to) = a(from); });
}

void dgpos(int n, ints ia, ints ja) {
    keep_from_diagonal("dgpos", n, ia, ja, [](int, int) {});
}

void dgchk(int n, cints ia, cints ja, creals a, ints idiag, int& iflag) {
    iflag = 0;
    for (int i = 1; i <= n; ++i) {
        idiag(i) = 0;
        // A stored zero counts as missing, and of repeated diagonal entries the last nonzero one
        // is recorded. The search goes on after a failure, so idiag is complete for the other
        // rows.
        for (int k = ia(i); k < ia(i + 1); ++k)
            if (ja(k) == i && a(k) != 0) idiag(i) = k;
        if (idiag(i) == 0) iflag = 1;
    }
}

void getdia(int n, cints ia, cints ja, creals a, reals d) {
    for (int i = 1; i <= n; ++i) {
        const int k = position(i, i, ia, ja);
        // A row without a diagonal entry gets 1.
        d(i) = k ? a(k) : 1;
    }
}

void getdiaa(int n, cints ia, cints ja, creals a, reals d) {
    getdia(n, ia, ja, a, d);
    for (int i = 1; i <= n; ++i) d(i) = std::abs(d(i));
}

void dinvtl(int n, cints ia, cints ja, creals a, reals d, double tol, int& nsmall) {
    const double replacement = tol > 0 ? tol : 1;  // without a tolerance, a zero pivot still needs an inverse
    double pivot = replacement;
    for (int i = 1; i <= n; ++i) {
        if (const int k = position(i, i, ia, ja)) {
            pivot = a(k);
            // With tol = 0 only an exact zero is replaced, by 1; with tol = 1e-8 a pivot of -1e-9
            // becomes +1e-8. The counter nsmall is added to and not cleared here.
            if (std::abs(pivot) < tol || pivot == 0) {
                pivot = replacement;
                ++nsmall;
            }
        }
        d(i) = 1 / pivot;
    }
}

void d2x2pd(int n, reals d, cints ipiv, double tol, int& nrepl, int& nneg, int& nflip) {
    nrepl = nneg = nflip = 0;
    for (int j = 1, k = 1; j <= n;) {
        // A negative ipiv(j) marks a block of order 2, which takes four places of d and two rows;
        // hence k and j advance separately. The last row has no partner and is treated as a single
        // pivot.
        if (ipiv(j) < 0 && j < n) {
            double &a11 = d(k), &a12 = d(k + 1), &a21 = d(k + 2), &a22 = d(k + 3);
            if (a11 * a22 < a12 * a12) {  // indefinite: the same eigenvectors, positive eigenvalues
                double e1, e2, c, s;
                jacrot2(a11, a12, a22, e1, e2, c, s);
                nflip += (e1 < 0) + (e2 < 0);
                e1 = std::abs(e1);
                e2 = std::abs(e2);
                // The block is rebuilt from its eigenvectors and the absolute eigenvalues. Rows 0,
                // 1 and 1, 0 have eigenvalues 1 and -1, so the result is the identity and nflip
                // grows by 1.
                a11 = c * c * e1 + s * s * e2;
                a12 = a21 = c * s * (e1 - e2);
                a22 = s * s * e1 + c * c * e2;
            } else if (a11 + a22 < 0) {  // no positive eigenvalue; jacrot2 could not take a multiple of I
                // A positive determinant means two negative eigenvalues; a zero one means that
                // only one is negative and the other is zero.
                nflip += a11 * a22 > a12 * a12 ? 2 : 1;
                for (double& value : d.part(k, 4)) value = -value;
            }
            k += 4;
            j += 2;
        } else {
            // The sign is turned before the size is tested, so a tiny negative pivot is counted in
            // both nneg and nrepl and ends as 1. Blocks of order 2 are not tested against tol.
            if (d(k) < 0) {
                d(k) = -d(k);
                ++nneg;
            }
            if (d(k) < tol) {
                d(k) = 1;
                ++nrepl;
            }
            ++k;
            ++j;
        }
    }
}

}  // namespace torvenix

/*
 * Moves entries between sparse rows and storage by diagonals, either as a list of offsets or as a
 * band. An entry in row i and column j has offset j - i, and tables indexed by n + offset keep the
 * index positive. Extraction can also filter the taken entries out of the sparse rows. The two
 * band routines share one layout, in which the main diagonal lies in row lowd - ml and the lowest
 * diagonal in row lowd.
 */
#include "kx4/sparse/toolkit/diagonals.h"

#include <algorithm>

#include "kx4/sparse/row_filter.h"
#include "kx4/sparse/row_kernels.h"
#include "kx4/sparse/rows.h"
#include "kx4/sparse/toolkit/statistics.h"
#include "kx4/sparse/toolkit/table.h"

namespace torvenix {

void diaext(int nrow, int ncol, int job, reals a, ints ja, ints ia, int& len, reals diag, ints idiag, int ioff) {
    len = 0;
    for (int i = 1; i <= nrow; ++i) {
        const int j = i + ioff, k = j >= 1 && j <= ncol ? position(i, j, ia, ja) : 0;
        idiag(i) = k;
        diag(i) = k ? a(k) : 0;
        len += k != 0;
    }
    // The filter compares places in the arrays as they were on entry. After it has packed the
    // rows, idiag still holds those old places, so they no longer index a.
    if (job != 0 && len > 0)
        filter_rows(nrow, ia, ja, a, ia, ja, a, any_number,
                    [=](int i) { return [=](int k) { return k != idiag(i); }; });
}

/// ioff := the offsets of the `wanted` fullest diagonals; returns how many there are.
static int choose_diagonals(int n, int ncol, int wanted, cints ja, cints ia, ints ioff) {
    Array<int> count(n + ncol, 0);
    diagcnt(n, ncol, ja, ia, count);
    // Diagonals without entries are not chosen, so fewer than `wanted` may come back.
    const int chosen = std::min(wanted, static_cast<int>(count.size() - std::ranges::count(count, 0)));
    for (int l = 1; l <= chosen; ++l) {
        int fullest = 1;
        // The strict comparison lets the lowest offset win a tie, and zeroing the count afterwards
        // removes the winner from the next round.
        for (int d = 2; d < n + ncol; ++d)
            if (count(d) > count(fullest)) fullest = d;
        ioff(l) = fullest - n;
        count(fullest) = 0;
    }
    return chosen;
}

void cnr2dia(int n, int& idiag, int job, creals a, cints ja, cints ia, int ndiag, reals diag, ints ioff, reals ao,
             ints jao, ints iao) {
    const int ncol = column_range(n, ia, ja);
    // The tens digit of job asks for a choice of diagonals and the units digit for the remainder:
    // job 11 does both, job 10 just the choice.
    if (job / 10 != 0) idiag = choose_diagonals(n, ncol, idiag, ja, ia, ioff);

    Array<int> column(n + ncol, 0);  // of `diag` that takes offset o, at n + o
    // Counting down lets the first of repeated offsets win; offsets outside the matrix get no
    // column.
    for (int l = idiag; l >= 1; --l)
        if (-n < ioff(l) && ioff(l) < ncol) column(n + ioff(l)) = l;

    const Table<double> out{diag, ndiag};
    for (int l = 1; l <= idiag; ++l)
        for (int i = 1; i <= n; ++i) out(i, l) = 0;
    for (int i = 1; i <= n; ++i)
        for (int k = ia(i); k < ia(i + 1); ++k)
            if (const int l = column(n + ja(k) - i)) out(i, l) = a(k);
    if (job % 10 != 0)
        filter_rows(n, ia, ja, a, iao, jao, ao, any_number,
                    [&](int i) { return [&, i](int k) { return column(n + ja(k) - i) == 0; }; });
}

void dia2cnr(int n, int job, int idiag, creals diag, int ndiag, cints ioff, reals a, ints ja, ints ia) {
    const Table<const double> in{diag, ndiag};
    int next = 1;
    ia(1) = 1;
    for (int i = 1; i <= n; ++i) {
        for (int l = 1; l <= idiag; ++l) {
            const int j = i + ioff(l);
            // Places of a diagonal outside the n by n matrix are skipped; zeros are dropped for
            // job 0 and kept as entries otherwise.
            if (j < 1 || j > n || (job == 0 && in(i, l) == 0)) continue;
            ja(next) = j;
            a(next++) = in(i, l);
        }
        ia(i + 1) = next;
    }
}

void cnr2bnd(int n, creals a, cints ja, cints ia, int job, reals abd, int nabd, int& lowd, int& ml, int& mu,
             int& ierr) {
    if (job == 1) bndwth(n, a, ja, ia, ml, mu);
    // A lowd of 0 asks for the tightest layout and returns the row chosen, so ml and mu must be
    // known by now.
    if (lowd == 0) lowd = ml + mu + 1;
    ierr = lowd > nabd || lowd < 0 ? -1 : lowd < ml + mu + 1 ? -2 : 0;
    if (ierr) return;

    const Table<double> band{abd, nabd};
    // With ml = 1, mu = 2 and lowd = 4 the diagonal is row 3; entry (3, 2) goes to row 4 and entry
    // (1, 3) to row 1.
    const int columns = column_range(n, ia, ja, abd.size() / nabd), diagonal = lowd - ml;
    for (int j = 1; j <= columns; ++j)
        for (int r = diagonal - mu; r <= lowd; ++r) band(r, j) = 0;
    for (int i = 1; i <= n; ++i)
        for (int k = ia(i); k < ia(i + 1); ++k)
            if (const int below = i - ja(k); - mu <= below && below <= ml) band(diagonal + below, ja(k)) = a(k);
}

void bnd2cnr(int n, creals abd, int nabd, int lowd, int ml, int mu, reals a, ints ja, ints ia, int len, int& ierr) {
    ierr = lowd <= 0 || lowd > nabd ? -1 : 0;
    if (ierr) return;
    const Table<const double> band{abd, nabd};
    int next = 1;
    ia(1) = 1;
    for (int i = 1; i <= n; ++i) {
        // The bounds clip the band at the matrix edges, and ascending j yields sorted rows.
        for (int j = std::max(1, i - ml); j <= std::min(n, i + mu); ++j) {
            const double value = band(lowd - ml + i - j, j);
            if (value == 0) continue;
            if (next > len) {
                // Reports the row that did not fit; its end pointer and those of later rows are
                // left unset.
                ierr = i;
                return;
            }
            ja(next) = j;
            a(next++) = value;
        }
        ia(i + 1) = next;
    }
}

}  // namespace torvenix

/*
 * Selects, copies, sorts and cleans entries of compressed rows. Most selections hand a test for
 * each row or entry to a shared filter, which writes the kept entries and the new pointers;
 * sorting instead computes a target position for each entry and then moves columns and values by
 * the same permutation. An empty value array means that only the pattern is handled.
 */
#include "kx4/sparse/toolkit/extraction.h"

#include <algorithm>
#include <cmath>

#include "kx4/common/vectors.h"
#include "kx4/sparse/buckets.h"
#include "kx4/sparse/row_filter.h"
#include "kx4/sparse/row_kernels.h"
#include "kx4/sparse/rows.h"
#include "kx4/sparse/toolkit/permutations.h"
#include "kx4/sparse/toolkit/scalings.h"

namespace torvenix {

void submtx(int, int job, int i1, int i2, int j1, int j2, creals a, cints ja, cints ia, int& nr, int& nc, reals ao,
            ints jao, ints iao) {
    nr = i2 - i1 + 1;
    nc = j2 - j1 + 1;
    if (nr <= 0 || nc <= 0) return;
    filter_columns(nr, ia.from(i1), ja, a, iao, jao, job == 1 ? ao : reals(),
                   [=](int, int j) { return j1 <= j && j <= j2; });
    // Kept columns still carry their old numbers. The shift makes column j1 column 1, so with j1 =
    // 4 column 6 becomes 3.
    iaddc(iao(nr + 1) - 1, 1 - j1, jao);
}

void mskext(int nrow, int ncol, creals a, cints ja, cints ia, cints jmask, cints imask, reals c, ints jc, ints ic,
            int nzmax, int& ierr) {
    Array<int> last_row(ncol, 0);  // of the mask that holds a column
    // Before a row is tested, the columns of its mask row are stamped with i. Stamps of earlier
    // rows differ from i, so the array needs no clearing between rows.
    ierr = filter_rows(nrow, ia, ja, a, ic, jc, c, nzmax, [&](int i) {
        for (int k = imask(i); k < imask(i + 1); ++k) last_row(jmask(k)) = i;
        return [&, i](int k) { return last_row(ja(k)) == i; };
    });
}

double getent(int i, int j, creals a, cints ja, cints ia, int& iadd, bool sorted) {
    if (sorted) {
        // Halving works on a view of the row alone, so the offset found there is added to ia(i) to
        // give a position in the whole arrays.
        const cints row = ja.part(ia(i), ia(i + 1) - ia(i));
        const auto found = std::lower_bound(row.begin(), row.end(), j);
        iadd = found != row.end() && *found == j ? ia(i) + static_cast<int>(found - row.begin()) : 0;
    } else iadd = position(i, j, ia, ja);
    return iadd ? a(iadd) : 0;
}

void cpcsr(int nrow, creals a, cints ja, cints ia, reals ao, ints jao, ints iao, int ipos, int job) {
    const int first = ia(1), entries = ia(nrow + 1) - first;
    icopy1(entries, ja.from(first), jao.from(ipos));
    if (job == 1) dcopy1(entries, a.from(first), ao.from(ipos));
    // Pointers move by the same distance as the entries: ia = 1, 3, 6 with ipos = 10 becomes 10,
    // 12, 15.
    for (int i = 1; i <= nrow + 1; ++i) iao(i) = ia(i) - first + ipos;
}

void cpmsr(int nrow, creals a, cints ja, reals ao, ints jao, int job) {
    // ja serves as pointers and columns at once. Passing its own start ja(1) as the target
    // position leaves the pointers unchanged and keeps the entries behind them.
    cpcsr(nrow, a, ja, ja, ao, jao, jao, ja(1), job);
    if (job == 1) dcopy1(nrow, a, ao);
}

namespace {

/// The test of fltcnr and fltmsr for a row with these values; `diagonal` is one more.
auto is_large(int job, double tolerance, creals a, int first, int end, double diagonal) {
    // The threshold is fixed once per row. With job 3, tolerance 0.1 and values 5, 0.4 and 1 it is
    // 0.5, and 0.4 is dropped.
    const creals row = a.part(first, end - first);
    if (job == 2) tolerance *= vector_norm(2, row, diagonal);
    if (job == 3) tolerance *= vector_norm(0, row, diagonal);
    // The negated comparison keeps NaN entries, which a plain test for larger would drop.
    return [=](int k) { return !(std::abs(a(k)) <= tolerance); };
}

}  // namespace

void fltcnr(int n, int job, double drptol, creals a, cints ja, cints ia, reals b, ints jb, ints ib, int len,
            int& ierr) {
    const int failed = filter_rows(n, ia, ja, a, ib, jb, b, len,
                                   [=](int i) { return is_large(job, drptol, a, ia(i), ia(i + 1), 0); });
    if (failed) ierr = failed;
}

void fltmsr(int n, int job, double drop, creals a, cints ja, reals b, ints jb, int len, int& ierr) {
    // Pointers fill jb(1..n + 1), so the kept entries start at n + 2.
    const int failed = filter_rows(
        n, ja, ja, a, jb, jb, b, len, [=](int i) { return is_large(job, drop, a, ja(i), ja(i + 1), a(i)); }, n + 2);
    if (failed) ierr = failed;
}

void colsrt(int n, reals a, ints ja, cints ia, ints iwork, bool values) {
    const int nnz = ia(n + 1) - 1, ncol = imaxv(nnz, ja);
    Array<int> row(nnz), start(ncol + 1), by_column(nnz), next(ia.part(1, n));
    entry_rows(n, ia, row);
    list_by_key(nnz, ncol, ja, start, by_column);
    // Taking the entries by increasing column and giving each the next free position of its row
    // sorts all rows in one pass. A row at positions 4..6 with columns 7, 2, 5 gets iwork = 6, 4,
    // 5.
    for (const int k : by_column) iwork(k) = next(row(k))++;
    vprmi(nnz, ja, iwork);
    if (values) vprmd(nnz, a, iwork);
}

void cnrcln(int job, int value2, int nrow, reals a, ints ja, ints ia, ints indu) {
    if (job <= 0) return;
    if (value2 == 0) a = {};
    if (!a.empty())
        filter_rows(nrow, ia, ja, a, ia, ja, a, any_number, [=](int) { return [=](int k) { return a(k) != 0; }; });
    merge_repeated(nrow, ia, ja, a, Repeated::add);
    if (job == 1) return;

    for (int i = 1; i <= nrow; ++i) {
        int left = ia(i), right = ia(i + 1) - 1;
        // Columns before left are below i, those behind right are not. Row 3 with columns 4, 1, 3,
        // 2 swaps the outer two, becomes 2, 1, 3, 4, and indu points to its third entry. The order
        // within both parts may change.
        for (;;) {
            while (left <= right && ja(left) < i) ++left;
            while (left <= right && ja(right) >= i) --right;
            if (left >= right) break;
            std::swap(ja(left), ja(right));
            if (!a.empty()) std::swap(a(left), a(right));
        }
        indu(i) = left;
    }
    if (job == 2) return;
    // Sorting leaves indu valid, since the columns below i stay in front and their number is the
    // same.
    if (a.empty()) srtcsp(nrow, ia, ja);
    else srtcsr(nrow, ia, ja, a);
}

}  // namespace torvenix

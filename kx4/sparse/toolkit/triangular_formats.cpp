/*
 * Cuts triangles out of matrices in compressed rows and converts between full rows, symmetric
 * lower rows, skylines and split triangles. Extraction filters the rows first and then exchanges
 * the diagonal entry into its place, so other entries of a row may change their order. The split
 * formats hold the upper triangle by columns; going there and back means transposing it through
 * temporary arrays. Routines with a capacity report through ierr, and those that can count
 * beforehand do so before they store entries.
 */
#include "kx4/sparse/toolkit/triangular_formats.h"

#include <algorithm>
#include <utility>

#include "kx4/sparse/coordinates.h"
#include "kx4/sparse/row_filter.h"
#include "kx4/sparse/toolkit/extraction.h"
#include "kx4/sparse/toolkit/row_formats.h"
#include "kx4/sparse/toolkit/statistics.h"

namespace torvenix {

namespace {

/// Exchanges the diagonal entry of every row with the one at place(i).
template <class Place>
void move_diagonal(int n, reals a, ints ja, cints ia, Place place) {
    // The positions are collected before anything moves, and each exchange stays within its row,
    // so they remain valid. A row without a diagonal entry is left alone. Columns 3 1 2 of row 3
    // become 2 1 3 when the place is the last one.
    Array<int> diagonal(n);
    dgadr(n, ja, ia, diagonal);
    for (int i = 1; i <= n; ++i) {
        const int k = diagonal(i);
        if (k == 0) continue;
        std::swap(ja(k), ja(place(i)));
        std::swap(a(k), a(place(i)));
    }
}

constexpr auto below = [](int i, int j) { return j < i; };
constexpr auto above = [](int i, int j) { return j > i; };

}  // namespace

void lopart(int n, creals a, cints ja, cints ia, reals ao, ints jao, ints iao) {
    int ierr;
    // The capacity passed is any_number and ierr is dropped: the caller must provide enough room.
    cnr2slr(n, a, ja, ia, any_number, ao, jao, iao, ierr);
}

void uppart(int n, creals a, cints ja, cints ia, reals ao, ints jao, ints iao) {
    filter_columns(n, ia, ja, a, iao, jao, ao, [](int i, int j) { return j >= i; });
    move_diagonal(n, ao, jao, iao, [=](int i) { return iao(i); });
}

void cnr2slr(int nrow, creals a, cints ja, cints ia, int nzmax, reals ao, ints jao, ints iao, int& ierr) {
    ierr =
        filter_rows(nrow, ia, ja, a, iao, jao, ao, nzmax, [=](int i) { return [=](int k) { return ja(k) <= i; }; });
    // When row ierr did not fit, only the rows before it have valid pointers and entries; for ierr
    // = 4 the diagonal is moved in rows 1 to 3.
    const int complete = ierr ? ierr - 1 : nrow;
    move_diagonal(complete, ao, jao, iao, [=](int i) { return iao(i + 1) - 1; });
}

void slr2cnr1(int nrow, creals a, cints ja, cints ia, int nzmax, reals ao, ints jao, ints iao, int& ierr) {
    slr2cnr2(0, 1, nrow, a, ja, ia, nzmax, ao, jao, iao, {}, ierr);
}

void slr2cnr2(int job, int value2, int nrow, creals a, cints ja, cints ia, int nzmax, reals ao, ints jao, ints iao,
              ints indu, int& ierr) {
    Array<int> mirrors(nrow);
    // Counting comes before any output, so a matrix that does not fit leaves the arrays untouched.
    // The count has 64 bits and is capped before it goes into ierr.
    const std::int64_t entries = count_mirrors(nrow, ia, ja, mirrors);
    ierr = entries > nzmax ? static_cast<int>(std::min<std::int64_t>(entries, any_number)) : 0;
    if (ierr) return;
    // Without values an empty view takes the place of ao, which is then free to be empty itself.
    add_mirrors(nrow, ia, ja, a, iao, jao, value2 == 0 ? reals() : ao, mirrors, false);
    cnrcln(job, value2, nrow, ao, jao, iao, indu);
}

void cnr2sky(int n, int imod, creals a, cints ja, cints ia, reals asky, ints isky, int nzmax, int& ierr) {
    std::int64_t end = 0;
    isky(1) = 0;
    for (int i = 1; i <= n; ++i) {
        int width = 0;
        // The smallest column up to i decides the width: columns 3 and 5 in row 5 give 3. A row
        // without entries there has width 0 and takes no room.
        for (int k = ia(i); k < ia(i + 1); ++k)
            if (ja(k) <= i) width = std::max(width, i - ja(k) + 1);
        // The cap keeps the running length within an int for isky; the comparison with nzmax comes
        // afterwards.
        end = std::min<std::int64_t>(end + width, any_number);
        isky(i + 1) = static_cast<int>(end);
    }
    ierr = end > nzmax ? isky(n + 1) : 0;
    if (ierr) return;

    // Gaps between the entries belong to the skyline and must read as 0, also a missing diagonal.
    for (int k = 1; k <= end; ++k) asky(k) = 0;
    // At this stage isky(i + 1) is the last position of row i, which is its diagonal; column j
    // lies i - j places before it.
    for (int i = 1; i <= n; ++i)
        for (int k = ia(i); k < ia(i + 1); ++k)
            if (ja(k) <= i) asky(isky(i + 1) + ja(k) - i) = a(k);
    // The pointers are converted only now because the storing above relies on the form of imod 0.
    // Widths 1, 2, 1 give 0 1 3 4 there, 1 2 4 5 for imod 1, and 1 3 4 in the first n elements for
    // imod 2.
    if (imod == 1)
        for (int i = 1; i <= n + 1; ++i) ++isky(i);
    if (imod == 2)
        for (int i = 1; i <= n; ++i) isky(i) = isky(i + 1);
}

void sky2slr(int n, int imod, creals asky, cints isky, reals ao, ints jao, ints iao, int nzmax, int& ierr) {
    ierr = imod < 0 || imod > 2 ? -1 : 0;
    if (ierr) return;
    int next = 1, first = 1;  // the skylines of the rows follow one another
    iao(1) = 1;
    for (int i = 1; i <= n; ++i) {
        // Each form of isky yields the last position of the row; its first position is carried
        // over from the row before.
        const int last = imod == 2 ? isky(i) : isky(i + 1) - imod;
        for (int k = first; k <= last; ++k) {
            if (asky(k) == 0) continue;
            // The check precedes the store, and iao(i + 1) is not set for the row that fails.
            if (next > nzmax) {
                ierr = i;
                return;
            }
            // The last position is the diagonal, so columns are counted back from it: in row 5
            // ending at 12, position 10 is column 3.
            jao(next) = i - (last - k);
            ao(next++) = asky(k);
        }
        first = last + 1;
        iao(i + 1) = next;
    }
}

void cnr2uss(int nrow, creals a, cints ja, cints ia, reals diag, reals al, ints jal, ints ial, reals au, ints jau,
             ints iau) {
    for (int i = 1; i <= nrow; ++i) {
        // A row without a diagonal entry keeps this 0, and of repeated ones the last counts.
        diag(i) = 0;
        for (int k = ia(i); k < ia(i + 1); ++k)
            if (ja(k) == i) diag(i) = a(k);
    }
    filter_columns(nrow, ia, ja, a, ial, jal, al, below);

    // The upper triangle is first gathered by rows and then transposed to get its columns. The
    // number of all entries is a bound for the temporaries.
    const int nnz = ia(nrow + 1) - 1;
    Array<int> iu(nrow + 1), ju(nnz);
    Array<double> u(nnz);
    filter_columns(nrow, ia, ja, a, iu, ju, u, above);
    csrtcs(nrow, 1, 1, u, ju, iu, au, jau, iau);
}

void uss2cnr(int nrow, reals a, ints ja, ints ia, creals diag, creals al, cints jal, cints ial, creals au,
             cints jau, cints iau) {
    const int upper = iau(nrow + 1) - 1;
    Array<int> iu(nrow + 1), ju(upper);
    Array<double> u(upper);
    // The transposition turns the columns of the upper triangle into rows with sorted columns,
    // whatever order they came in.
    csrtcs(nrow, 1, 1, au, jau, iau, u, ju, iu);

    int next = 1;
    const auto put = [&](int column, double value) {
        ja(next) = column;
        a(next++) = value;
    };
    for (int i = 1; i <= nrow; ++i) {
        ia(i) = next;
        // Lower entries, diagonal, upper entries: this order makes the whole row sorted when its
        // lower part is.
        for (int k = ial(i); k < ial(i + 1); ++k) put(jal(k), al(k));
        put(i, diag(i));
        for (int k = iu(i); k < iu(i + 1); ++k) put(ju(k), u(k));
    }
    ia(nrow + 1) = next;
}

// The mirrors of a lower row, in its order, are a column of the upper triangle: only its indices are left out.

void cnr2sss(int nrow, creals a, cints ja, cints ia, bool sorted, reals diag, reals al, ints jal, ints ial,
             reals au) {
    const int nnz = ia(nrow + 1) - 1;
    Array<int> jau(nnz), iau(nrow + 1), places(nnz);
    cnr2uss(nrow, a, ja, ia, diag, al, jal, ial, au, jau, iau);
    // The columns of au come sorted out of the transposition, while al keeps the order of A.
    // Sorting al puts each value beside its mirror, and only then may jau and iau be dropped, as
    // jal and ial say the same for a symmetric pattern.
    if (!sorted) colsrt(nrow, al, jal, ial, places, true);
}

void sss2cnr(int nrow, reals a, ints ja, ints ia, creals diag, creals al, cints jal, cints ial, creals au) {
    // Row i of the lower triangle and column i of the upper one have the same indices, so jal and
    // ial describe both.
    uss2cnr(nrow, a, ja, ia, diag, al, jal, ial, au, jal, ial);
}

}  // namespace torvenix

/*
 * Moves matrices between compressed rows and dense square blocks, cuts diagonal blocks out of a
 * lower triangle, and tests whether a matrix has a full block structure. Block and local indices
 * come from dividing zero-based rows and columns by the block size; the quotient names the block,
 * the remainder the place inside it. The search for a block size tries candidates from the largest
 * down and leaves the proof to the verifier.
 */
#include "kx4/sparse/toolkit/fixed_blocks.h"

#include <algorithm>

#include "kx4/sparse/row_filter.h"
#include "kx4/sparse/row_terms.h"
#include "kx4/sparse/rows.h"
#include "kx4/sparse/toolkit/table.h"

namespace torvenix {

void fbr2cnr(int job, int n, int m, int na, creals a, cints ja, cints ia, reals ao, ints jao, ints iao) {
    const Table<const double> blocks{a, na};
    int next = 1;
    for (int i = 0; i < n * m; ++i) {
        // i counts from 0 here, so row 5 with m = 2 is local row 1 of block row 3.
        const int block_row = i / m + 1, r = i % m;
        iao(i + 1) = next;
        for (int k = ia(block_row); k < ia(block_row + 1); ++k)
            for (int c = 0; c < m; ++c, ++next) {
                jao(next) = (ja(k) - 1) * m + c + 1;
                // Blocks are stored by columns, so a row of the matrix steps through its block
                // with stride m: for m = 2 and r = 1 it reads places 2 and 4.
                if (job != 0) ao(next) = blocks(c * m + r + 1, k);
            }
    }
    iao(n * m + 1) = next;
}

void cnr2fbr(int job, int nrow, int m, int na, creals a, cints ja, cints ia, reals ao, ints jao, ints iao,
             int& ierr) {
    // The product is taken in 64 bits, as m * m can exceed an int for a large m.
    ierr = m == 0 ? 1 : na < std::int64_t{m} * m ? 2 : 0;
    if (ierr) return;

    // Both divisions round up, so a last block that the matrix fills only in part is counted.
    const int block_rows = (nrow + m - 1) / m, block_columns = (column_range(nrow, ia, ja) + m - 1) / m;
    // Offers each entry of a block row to take under its block column, row by row, and stops with
    // false as soon as take declines.
    const auto entries = [=](int block_row, auto take) {  // take(block column, position, row)
        const int last = std::min(block_row * m, nrow);
        for (int i = (block_row - 1) * m + 1; i <= last; ++i)
            for (int k = ia(i); k < ia(i + 1); ++k)
                if (!take((ja(k) - 1) / m + 1, k, i)) return false;
        return true;
    };
    const Table<double> blocks{ao, na};
    const auto store = [=](int block, bool fresh, int k, int i) {
        // The block is cleared when its first entry arrives, because places without an entry are
        // not written later.
        if (fresh)
            for (int e = 1; e <= m * m; ++e) blocks(e, block) = 0;
        // For m = 2, entry (3, 4) has local row 1 and local column 2 and goes to place 3.
        blocks((ja(k) - 1) % m * m + (i - 1) % m + 1, block) = a(k);
    };
    if (job < 0) iao(1) = static_cast<int>(measure_rows(block_rows, block_columns, entries, no_count));
    else if (job == 0) build_rows(block_rows, block_columns, entries, iao, jao, any_number, no_values);
    else build_rows(block_rows, block_columns, entries, iao, jao, any_number, store);
}

void lbdext(int n, creals a, cints ja, cints ia, reals bdiag, int nblk, reals ao, ints jao, ints iao) {
    const auto first_of_block = [nblk](int i) { return (i - 1) / nblk * nblk + 1; };
    const std::int64_t triangle = std::int64_t{nblk} * (nblk - 1) / 2;
    const std::int64_t places = (n + nblk - 1) / nblk * triangle;
    for (std::int64_t p = 1; p <= places; ++p) bdiag(p) = 0;
    for (int i = 1; i <= n; ++i) {
        const int first = first_of_block(i), r = i - first;
        // Local row r has r places below the diagonal, so r(r - 1) / 2 places precede it in its
        // triangle. For nblk = 3, entry (6, 5) has r = 2, row = 3 + 1 = 4 and goes to place 6.
        const std::int64_t row = (first - 1) / nblk * triangle + std::int64_t{r} * (r - 1) / 2;
        for (int k = ia(i); k < ia(i + 1); ++k)
            if (first <= ja(k) && ja(k) < i) bdiag(row + ja(k) - first + 1) = a(k);
    }
    // Entries on the diagonal or right of it are left out here, and the loop above does not store
    // them either.
    filter_columns(n, ia, ja, a, iao, jao, ao, [=](int i, int j) { return j < first_of_block(i); });
}

int blkdet(int nrow, cints ja, cints ia) {
    int shortest = nrow < 1 ? 0 : ia(2) - ia(1);
    for (int i = 2; i <= nrow; ++i) shortest = std::min(shortest, ia(i + 1) - ia(i));
    // Full blocks make every row length a multiple of m, so only divisors of the shortest length
    // qualify. An empty row makes that length 0 and the answer 1.
    for (int m = shortest; m > 1; --m)
        if (shortest % m == 0 && blkver(nrow, ja, ia, m) == 0) return m;
    return 1;
}

int blkver(int nrow, cints ja, cints ia, int nblk) {
    if (nblk <= 1) return 0;
    if (nrow % nblk != 0) return -1;
    for (int first = 1; first <= nrow; first += nblk) {
        const int start = ia(first), length = ia(first + 1) - start;
        if (length % nblk != 0) return -3;
        for (int i = first; i < first + nblk; ++i)
            if (ia(i + 1) - ia(i) != length) return -4;
        for (int place = 0; place < length; place += nblk) {
            // The first row of the group sets the column where a block starts; all rows, itself
            // included, must then hold nblk consecutive columns from there at the same places.
            const int column = ja(start + place);
            if ((column - 1) % nblk != 0) return -2;
            for (int i = first; i < first + nblk; ++i)
                for (int c = 0; c < nblk; ++c)
                    if (ja(ia(i) + place + c) != column + c) return -4;
        }
    }
    return 0;
}

}  // namespace torvenix

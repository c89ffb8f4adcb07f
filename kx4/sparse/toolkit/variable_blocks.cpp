/*
 * Converts compressed sparse rows to dense blocks of varying size and back, and prints statistics
 * of such a block matrix. csrvbr sorts the rows first, because rowpart compares neighbouring
 * patterns in order and colpart looks for runs of consecutive columns. It takes the partition from
 * these two or from the caller, joins rows and columns through partmrg for job 2, then fills one
 * block row at a time. vbrcsr reads the same arrays back row by row. vbrrpt leaves the matrix
 * alone and uses partmrg to measure blocks that suit rows and columns alike.
 */
#include "kx4/sparse/toolkit/variable_blocks.h"

#include <algorithm>
#include <string>

#include "kx4/common/sorts.h"
#include "kx4/common/vectors.h"
#include "kx4/platform/channels.h"
#include "kx4/sparse/row_filter.h"
#include "kx4/sparse/toolkit/extraction.h"

namespace torvenix {

// Only neighbours are compared, so equal patterns that stand apart open separate blocks. Patterns
// {1,2}, {1,2}, {3} give nr = 2 and rbnd = 1, 3, 4.
void rowpart(int n, cints ia, cints ja, int& nr, ints rbnd) {
    const auto row = [=](int i) { return ja.part(ia(i), ia(i + 1) - ia(i)); };
    nr = 0;
    for (int i = 1; i <= n; ++i)
        if (i == 1 || !std::ranges::equal(row(i - 1), row(i))) rbnd(++nr) = i;
    rbnd(nr + 1) = n + 1;
}

// Rows {1,2,3} and {3} mark 1 and 4, then 3 and 4, so cbnd becomes 1, 3, 4 and nc = 2. The largest
// column marks ncol + 1, which closes the last block.
void colpart(int n, cints ia, cints ja, int& nc, ints cbnd) {
    const int ncol = imaxv(ia(n + 1) - 1, ja);
    Array<char> bound(ncol + 1, 0);  // a run of some row begins at a column, or ends before it
    for (int i = 1; i <= n; ++i)
        for (int k = ia(i); k < ia(i + 1); ++k) {
            // The test on k comes first in both conditions, so a neighbour in ja is read only when
            // it belongs to the same row.
            if (k == ia(i) || ja(k - 1) + 1 != ja(k)) bound(ja(k)) = 1;
            if (k + 1 == ia(i + 1) || ja(k + 1) != ja(k) + 1) bound(ja(k) + 1) = 1;
        }
    nc = 0;
    cbnd(1) = 1;
    for (int j = 2; j <= ncol + 1; ++j)
        if (bound(j)) cbnd(++nc + 1) = j;
}

// n keeps its old value when the ranges differ. Bounds 1, 3, 5 and 1, 2, 5 merge to 1, 2, 3, 5, so
// n = 3; kv can need nr + nc places.
void partmrg(int nr, cints kvr, int nc, cints kvc, int& n, ints kv) {
    if (kvr(nr + 1) != kvc(nc + 1)) return;
    int bounds;
    imergu(nr + 1, kvr, nc + 1, kvc, bounds, kv);
    n = bounds - 1;
}

void csrvbr(int n, ints ia, ints ja, reals a, int& nr, int& nc, ints rbnd, ints cbnd, ints ib, ints jb, ints kb,
            reals b, int job, int nkmax, int nzmax, int& ierr) {
    ierr = 0;
    if (!srtchk(n, ia, ja)) {
        Array<int> places(ia(n + 1) - 1);
        colsrt(n, a, ja, ia, places, true);
    }
    if (job != 0) {
        rowpart(n, ia, ja, nr, rbnd);
        colpart(n, ia, ja, nc, cbnd);
    }
    if (job == 2) {
        if (rbnd(nr + 1) != cbnd(nc + 1)) {
            ierr = 3;
            return;
        }
        // Built aside because partmrg still reads rbnd and cbnd. The result can have more blocks
        // than either partition, and both arrays need room for it.
        Array<int> merged(nr + nc + 2);
        partmrg(nr, rbnd, nc, cbnd, nr, merged);
        nc = nr;
        icopy1(nr + 1, merged, rbnd);
        icopy1(nr + 1, merged, cbnd);
    }
    const auto no_space = [&](std::string_view where, int block_row, int error) {
        write_line(screen, where, block_row);
        ierr = error;
    };

    Array<int> block_column(cbnd(nc + 1) - 1);
    for (int j = 1; j <= nc; ++j)
        for (int c = cbnd(j); c < cbnd(j + 1); ++c) block_column(c) = j;
    Array<int> last_row(nc, 0), start(nc);  // the last block of a block column: its block row, and where it begins
    Array<int> touched;
    int next = 1;
    kb(1) = 1;
    for (int i = 1; i <= nr; ++i) {
        const int first = rbnd(i), rows = rbnd(i + 1) - first;
        ib(i) = next;
        touched.resize(0);
        // Stamping last_row with the block row number makes clearing it between block rows
        // unnecessary; the initial 0 matches no block row.
        for (int k = ia(first); k < ia(first + rows); ++k)
            if (const int j = block_column(ja(k)); last_row(j) != i) {
                last_row(j) = i;
                touched.append(j);
            }
        // Block columns are met in the order of the rows, so this sort is what makes jb ascend
        // within a block row.
        std::sort(touched.begin(), touched.end());
        for (const int j : touched) {
            // kb holds one entry more than there are blocks, the end of the last one, so at most
            // nkmax - 1 blocks fit.
            if (next >= nkmax) return no_space("csrvbr: no space in kb for block row ", i, 1);
            start(j) = kb(next);
            jb(next) = j;
            // Rows times columns can exceed an int, so the end is computed in 64 bits and capped
            // before it is narrowed.
            const std::int64_t end = start(j) + std::int64_t{rows} * (cbnd(j + 1) - cbnd(j));
            kb(++next) = static_cast<int>(std::min<std::int64_t>(end, any_number));
        }
        // Checked before b is written for this block row, so b is not written past nzmax.
        if (kb(next) - 1 > nzmax)
            return no_space(job == 0 ? "csrvbr: no space in b for blk row" : "csrvbr: no space in b for block row ",
                            i, 2);

        for (int p = kb(ib(i)); p < kb(next); ++p) b(p) = 0;
        for (int r = 0; r < rows; ++r)
            for (int k = ia(first + r); k < ia(first + r + 1); ++k) {
                const int j = block_column(ja(k));
                // With 2 rows and start(j) = 5, the second row of the second column lands at 5 + 1
                // * 2 + 1 = 8. Adding sums up repeated columns and relies on the zeros set above.
                b(start(j) + (ja(k) - cbnd(j)) * rows + r) += a(k);
            }
    }
    ib(nr + 1) = next;
}

void vbrcsr(ints ia, ints ja, reals a, int nr, cints rbnd, cints cbnd, cints ib, cints jb, cints kb, creals b,
            int nzmax, int& ierr) {
    int next = 1;
    ierr = 0;
    for (int i = 1; i <= nr; ++i) {
        const int rows = rbnd(i + 1) - rbnd(i);
        for (int r = 0; r < rows; ++r) {
            ia(rbnd(i) + r) = next;
            // p starts at row r of the block and steps over a whole column each time: with 2 rows
            // and kb(k) = 5, r = 1 reads places 6, 8, 10.
            for (int k = ib(i); k < ib(i + 1); ++k)
                for (int j = cbnd(jb(k)), p = kb(k) + r; j < cbnd(jb(k) + 1); ++j, p += rows) {
                    if (next > nzmax) {
                        write_line(screen, "vbrcsr: no space for row ", rbnd(i) + r);
                        ierr = -(rbnd(i) + r);
                        return;
                    }
                    ja(next) = j;
                    a(next++) = b(p);
                }
        }
    }
    ia(rbnd(nr + 1)) = next;
}

namespace {

/// A line of the report, between its two frames.
template <class... Texts>
void report_line(int iout, const Texts&... texts) {
    write_text(iout, "       *  ", texts..., "  *");
}

/// A number that is too wide fills its field with stars.
std::string in_field(const Field& field, int width) {
    return field.length > width ? std::string(width, '*') : std::string(field);
}
std::string in_field(int value, int width) { return in_field(fixed(value, width), width); }
std::string in_field(float value, int width) { return in_field(fixed(double{value}, width, 4), width); }

/// Up to 10 numbers, 6 characters each.
void report_numbers(int iout, const Array<int>& numbers) {
    std::string line;
    for (const int number : numbers) line += in_field(number, 6);
    // Ten numbers take 60 characters; 61 and the four blanks below match the 65 dashes of the
    // frame.
    line.resize(61, ' ');
    write_text(iout, "       *", line, "    *");
}

}  // namespace

void vbrrpt(int nbr, int nbc, cints rbnd, cints cbnd, cints ia, cints, cints ka, int iout) {
    const std::string frame = "       *" + std::string(65, '-') + "*";
    const std::string gap(10, ' ');
    // nnz counts stored places, so zeros inside the blocks are included.
    const int n = rbnd(nbr + 1) - 1, nnz = ka(ia(nbr + 1)) - ka(1), blocks = ia(nbr + 1) - ia(1);
    const auto mean = [](int total, int count) { return static_cast<float>(total) / static_cast<float>(count); };
    write_text(iout, frame);
    report_line(iout, "Number of rows                                   = ", in_field(n, 10));
    report_line(iout, "Number of nonzero elements                       = ", in_field(nnz, 10));
    report_line(iout, "Average number of nonzero elements/Row           = ", in_field(mean(nnz, n), 10));
    report_line(iout, "Number of block rows                             = ", in_field(nbr, 10));
    report_line(iout, "Number of nonzero blocks                         = ", in_field(blocks, 10));
    report_line(iout, "Average number of nonzero blocks/Block row       = ", in_field(mean(blocks, nbr), 10));

    Array<int> bounds(rbnd.part(1, nbr + 1));
    int parts = nbr;
    if (rbnd(nbr + 1) != cbnd(nbc + 1)) {
        report_line(iout, "Non-square matrix.                                 ", gap);
        report_line(iout, "Performing analysis on block rows.                 ", gap);
    } else {
        bounds.resize(nbr + nbc + 2);
        partmrg(nbr, rbnd, nbc, cbnd, parts, bounds);
        // The merged bounds contain those of both partitions, so equal counts mean that all three
        // are the same.
        if (parts != nbc || parts != nbr) {
            report_line(iout, "Non row-column conformal partitioning supplied.    ", gap);
            report_line(iout, "Using conformal partitioning.  Number of bl rows = ", in_field(parts, 10));
        }
    }

    Array<int> size(parts), sizes, frequencies;  // of all parts; the largest ones, each with its number of parts
    for (int i = 1; i <= parts; ++i) size(i) = bounds(i + 1) - bounds(i);
    std::sort(size.begin(), size.end());
    // Walks from the largest size down and stops at ten different ones, as many as report_numbers
    // can show. Sizes 1, 2, 3, 3 give sizes 3, 2, 1 with frequencies 2, 1, 1.
    for (int i = parts; i >= 1; --i) {
        if (i == parts || size(i) != size(i + 1)) {
            if (sizes.size() == 10) break;
            sizes.append(size(i));
            frequencies.append(0);
        }
        ++frequencies(frequencies.size());
    }
    const int count = static_cast<int>(sizes.size());
    report_line(iout, "Number of different blocksizes                   = ", in_field(count, 10));
    report_line(iout, "The ", in_field(count, 2), " largest dimension nodes", " have dimension    : ", gap);
    report_numbers(iout, sizes);
    report_line(iout, "The frequency of nodes these dimensions are      : ", gap);
    report_numbers(iout, frequencies);
    write_text(iout, frame);
}

}  // namespace torvenix

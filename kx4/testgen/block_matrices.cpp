/*
 * Builds a block tridiagonal test matrix by merging small blocks into a growing one. blkgen starts
 * with the first diagonal block, then for each further k adds the coupling above, the coupling to
 * the left and the diagonal block, in that order. The blocks come from blkdia, blklow and blkupp,
 * which are written as bands.
 */
#include "kx4/testgen/block_matrices.h"

#include <cstdint>

#include "kx4/common/vectors.h"
#include "kx4/sparse/toolkit/algebra.h"
#include "kx4/sparse/toolkit/extraction.h"
#include "kx4/testgen/bands.h"

namespace torvenix {

namespace {

// Orders run 1, 1, 2, 2, 3, 3 for k = 1 to 6.
int block_order(int k) { return (k - 1) / 2 + 1; }

// Odd k uses offsets -1 and 0, even k 0 and 1, which makes blklow(k + 1) the transpose of
// blkupp(k).
void write_coupling(int k, int nrow, int ncol, reals a, ints ja, ints ia) {
    const int left = k % 2 == 1 ? -1 : 0;
    write_band(nrow, ncol, {{left, -1}, {left + 1, -1}}, ia, ja, a);
}

struct Rows {
    int nrow = 0, ncol = 0;
    Array<double> a;
    Array<int> ja, ia;

    Rows(int rows, std::int64_t entries) : a(entries), ja(entries), ia(rows + 1) {}
};

}  // namespace

void blkgen(int nb, int& nrow, int& ncol, reals a, ints ja, ints ia, int nzmax, int& ierr) {
    if (nb < 2) return;
    if (nzmax < 1) {
        ierr = 1;
        return;
    }
    blkdia(1, nrow, ncol, a, ja, ia);
    // Adds a block with its corner at (i, j). The rows above it stay where they are: only the others are merged.
    const auto add = [&](auto write_block, int k, int i, int j) {
        Rows block(block_order(k), 3 * std::int64_t{block_order(k)});
        write_block(k, block.nrow, block.ncol, block.a, block.ja, block.ia);
        // i may be nrow + 1, and then the tail is empty. The tail is copied because the merged
        // rows are written over the place it came from.
        const int above = i - 1, first = ia(i), below = nrow - above;
        Rows tail(below, ia(nrow + 1) - first);
        cpcsr(below, a, ja, ia.from(i), tail.a, tail.ja, tail.ia, 1, 1);
        blkadd(below, ncol, tail.a, tail.ja, tail.ia, 1, j, 1, block.nrow, block.ncol, block.a, block.ja, block.ia,
               tail.nrow, ncol, a.from(first), ja.from(first), ia.from(i), nzmax - first + 1, ierr);
        nrow = above + tail.nrow;
        // blkadd sees row i as row 1, so its error number and its pointers are both shifted back
        // to the whole matrix.
        if (ierr != 0) ierr += above;
        else iaddc(tail.nrow + 1, first - 1, ia.from(i));
        return ierr == 0;
    };
    // Corners for k = 2, 3, 4 are 2, 3, 5. With nb = 2 or 3 the first block alone remains.
    for (int k = 2, before = 1; k <= nb - 2; ++k) {
        const int corner = before + block_order(k - 1);
        if (!add(blkupp, k - 1, before, corner) || !add(blklow, k, corner, before) ||
            !add(blkdia, k, corner, corner))
            return;
        before = corner;
    }
}

void blkdia(int k, int& nrow, int& ncol, reals a, ints ja, ints ia) {
    nrow = ncol = block_order(k);
    gentri(nrow, -1, 6, -1, ia, ja, a);
    // The first row has no entry left of the diagonal, so a(1) is the corner entry.
    a(1) = k % 2 == 1 ? 3 : 5;
}

void blklow(int k, int& nrow, int& ncol, reals a, ints ja, ints ia) {
    nrow = block_order(k);
    // Equals block_order(k - 1) for k >= 2, the order of the diagonal block before.
    ncol = k / 2;
    write_coupling(k, nrow, ncol, a, ja, ia);
}

void blkupp(int k, int& nrow, int& ncol, reals a, ints ja, ints ia) {
    nrow = block_order(k);
    ncol = block_order(k + 1);
    write_coupling(k, nrow, ncol, a, ja, ia);
}

}  // namespace torvenix

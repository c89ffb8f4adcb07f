/*
 * Cuts the rows of a compressed matrix, taken in a new order, into blocks by the new number of
 * each column. One helper sets row pointers and sizes, another writes columns and values at
 * running positions without looking at those pointers. Both passes must therefore get the same
 * matrix, perm, colmap and split point, or the values no longer lie where the pointers say. The
 * three-block routines use the two-block ones for the upper rows and add a loop of their own for
 * the lower right block.
 */
#include "kx4/driver/block_split.h"

namespace torvenix {

namespace {

/// Row pointers and sizes of the two blocks; `extended` gives a row with one entry in A12 a second one.
void count_split(bool extended, int n, int m, int& nnz11, int& nnz12, cints ia, cints ja, ints ptr11, ints ptr12,
                 cints perm, cints colmap) {
    ptr11(1) = ptr12(1) = 1;
    for (int row = 1; row <= n; ++row) {
        int left = 0, right = 0;
        for (int k = ia(perm(row)); k < ia(perm(row) + 1); ++k) ++(colmap(ja(k)) <= m ? left : right);
        // Makes room for the entry that fill_split adds. Rows with none or with two and more
        // entries on the right keep their count.
        if (extended && right == 1) right = 2;
        ptr11(row + 1) = ptr11(row) + left;
        ptr12(row + 1) = ptr12(row) + right;
    }
    nnz11 = ptr11(n + 1) - 1;
    nnz12 = ptr12(n + 1) - 1;
}

/// Fills the two blocks; `extra_column` is that of the added ones, 0 when there are none.
void fill_split(int extra_column, int n, int m, cints ia, cints ja, creals a, ints ja11, reals a11, ints ja12,
                reals a12, cints perm, cints colmap) {
    int end11 = 0, end12 = 0;
    const auto add = [](int column, double value, int& end, ints columns, reals values) {
        ++end;
        columns(end) = column;
        values(end) = value;
    };
    for (int row = 1; row <= n; ++row) {
        const int before = end12;
        for (int k = ia(perm(row)); k < ia(perm(row) + 1); ++k) {
            // With m = 3, new column 3 stays in A11 and new column 5 becomes column 2 of A12.
            // Entries keep the sequence of the old row, so the new columns need not ascend.
            const int column = colmap(ja(k));
            if (column <= m) add(column, a(k), end11, ja11, a11);
            else add(column - m, a(k), end12, ja12, a12);
        }
        // The same condition as right == 1 in count_split, which keeps the values in step with the
        // pointers.
        if (extra_column > 0 && end12 == before + 1) add(extra_column, 1.0, end12, ja12, a12);
    }
}

}  // namespace

void csrsp2c(int n, int m, int& nnz11, int& nnz12, cints ia, cints ja, ints ptr11, ints ptr12, cints perm,
             cints colmap) {
    count_split(false, n, m, nnz11, nnz12, ia, ja, ptr11, ptr12, perm, colmap);
}

void csrsp2v(int n, int m, cints ia, cints ja, creals a, ints ja11, reals a11, ints ja12, reals a12, cints perm,
             cints colmap) {
    fill_split(0, n, m, ia, ja, a, ja11, a11, ja12, a12, perm, colmap);
}

void csrsp3c(int m, int n, int& nnz11, int& nnz12, int& nnz22, cints ia, cints ja, ints ptr11, ints ptr12,
             ints ptr22, cints perm, cints colmap) {
    // m is passed twice, as the number of rows and as the split point, because A11 and A12 cover
    // the upper rows alone.
    csrsp2c(m, m, nnz11, nnz12, ia, ja, ptr11, ptr12, perm, colmap);
    nnz22 = 0;
    ptr22(1) = 1;
    for (int row = m + 1; row <= n; ++row) {
        for (int k = ia(perm(row)); k < ia(perm(row) + 1); ++k) nnz22 += colmap(ja(k)) > m;
        // A22 counts its rows from 1: row m + 1 of the whole is its first and ends where ptr22(2)
        // points.
        ptr22(row - m + 1) = nnz22 + 1;
    }
}

void csrsp3v(int m, int n, cints ia, cints ja, creals a, ints ja11, reals a11, ints ja12, reals a12, ints ja22,
             reals a22, cints perm, cints colmap) {
    csrsp2v(m, m, ia, ja, a, ja11, a11, ja12, a12, perm, colmap);
    int end = 0;
    for (int row = m + 1; row <= n; ++row)
        for (int k = ia(perm(row)); k < ia(perm(row) + 1); ++k)
            if (const int column = colmap(ja(k)); column > m) {
                ja22(++end) = column - m;
                a22(end) = a(k);
            }
}

void csrsp2cx(int n, int& nnz11, int& nnz12, cints ia, cints ja, ints ptr11, ints ptr12, cints perm, cints colmap) {
    count_split(true, n, n, nnz11, nnz12, ia, ja, ptr11, ptr12, perm, colmap);
}

void csrsp2vx(int nn, int m, cints ia, cints ja, creals a, ints ja11, reals a11, ints ja12, reals a12, cints perm,
              cints colmap) {
    // A12 has nn - m columns of its own, so the added one comes next: nn = 10 and m = 6 give
    // column 5. Being above 0, this number also switches the adding on in fill_split.
    fill_split(nn - m + 1, m, m, ia, ja, a, ja11, a11, ja12, a12, perm, colmap);
}

}  // namespace torvenix

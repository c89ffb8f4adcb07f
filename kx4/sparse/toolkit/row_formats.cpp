/*
 * Converts compressed rows to and from dense tables, coordinate lists, modified sparse rows and
 * linked lists, and transposes them. Conversions that may overwrite their input save what they
 * still need, or write in an order that does not destroy unread entries. Pointers built in a
 * separate array are copied into place at the end, once the old contents of that array are no
 * longer needed.
 */
#include "kx4/sparse/toolkit/row_formats.h"

#include "kx4/common/vectors.h"
#include "kx4/sparse/buckets.h"
#include "kx4/sparse/coordinates.h"
#include "kx4/sparse/row_kernels.h"
#include "kx4/sparse/toolkit/table.h"
#include "kx4/sparse/transpose.h"

namespace torvenix {

void cnr2den(int nrow, int ncol, creals a, cints ja, cints ia, reals dns, int ndns, int& ierr) {
    const Table<double> full{dns, ndns};
    for (int j = 1; j <= ncol; ++j)
        for (int i = 1; i <= nrow; ++i) full(i, j) = 0;
    ierr = 0;
    for (int i = 1; i <= nrow; ++i)
        for (int k = ia(i); k < ia(i + 1); ++k) {
            // Only the upper end is checked. On failure the entries before this one are already in
            // the table.
            if (ja(k) > ncol) {
                ierr = i;
                return;
            }
            // Entries are assigned, not added, so of repeated columns the last one remains.
            full(i, ja(k)) = a(k);
        }
}

void den2cnr(int nrow, int ncol, int nzmax, creals dns, int ndns, reals a, ints ja, ints ia, int& ierr) {
    const Table<const double> full{dns, ndns};
    int next = 1;
    ierr = 0;
    ia(1) = 1;
    for (int i = 1; i <= nrow; ++i) {
        for (int j = 1; j <= ncol; ++j) {
            if (full(i, j) == 0) continue;
            if (next > nzmax) {
                // ierr names the row that did not fit; its entries stored so far have no closing
                // pointer.
                ierr = i;
                return;
            }
            ja(next) = j;
            a(next++) = full(i, j);
        }
        ia(i + 1) = next;
    }
}

void coo2cnr(int nrow, int nnz, creals a, cints ir, cints jc, reals ao, ints jao, ints iao) {
    Array<int> entry(nnz);
    // iao receives the row pointers, and entry lists the input positions row by row, so one pass
    // can gather columns and values.
    list_by_key(nnz, nrow, ir, iao, entry);
    for (int k = 1; k <= nnz; ++k) {
        jao(k) = jc(entry(k));
        ao(k) = a(entry(k));
    }
}

void coo2cnrp(int n, int nnz, int job, reals a, ints ja, ints ia) {
    // ia still holds the row of each entry while they are moved, so the pointers are collected
    // separately and copied over it afterwards. It must therefore have room for both nnz and n + 1
    // elements.
    Array<int> pointers(n + 1);
    place_by_rows(n, nnz, ia, ja, ia, pointers, ja, job == 1 ? a : reals());
    icopy1(n + 1, pointers, ia);
}

void cnr2coo(int nrow, int job, int nzmax, creals a, cints ja, cints ia, int& nnz, reals ao, ints ir, ints jc,
             int& ierr) {
    nnz = ia(nrow + 1) - 1;
    ierr = nnz > nzmax;
    if (ierr) return;
    // Job 1 writes the rows only, job 2 also the columns, and any other job the values too.
    if (job != 1) icopy1(nnz, ja, jc);
    if (job != 1 && job != 2) dcopy1(nnz, a, ao);
    entry_rows(nrow, ia, ir);
}

void csrtcs2(int nrow, int ncol, int job, int ipos, creals a, cints ja, cints ia, reals ao, ints jao, ints iao) {
    if (job == 1) trnrec(nrow, ncol, ia, ja, a, iao, jao.from(ipos), ao.from(ipos));
    else trnrecp(nrow, ncol, ia, ja, iao, jao.from(ipos));
    // The transposed entries begin at ipos, so the pointers, counted from 1, move up by ipos - 1.
    iaddc(ncol + 1, ipos - 1, iao);
}

void tranip(int nrow, int& ncol, reals a, ints ja, ints ia, int& ierr) {
    const int nnz = ia(nrow + 1) - 1, largest = imaxv(nnz, ja);
    ierr = largest > ncol ? largest : 0;
    if (ierr) return;
    ncol = largest;
    // The rows are written out for each entry, because in the transposed matrix they become the
    // columns and ia is replaced.
    Array<int> rows(nnz), pointers(ncol + 1);
    entry_rows(nrow, ia, rows);
    place_by_rows(ncol, nnz, ja, rows, rows, pointers, ja, a);
    icopy1(ncol + 1, pointers, ia);
}

void cnr2msr(int n, creals a, cints ja, cints ia, reals ao, ints jao) {
    // A row without a diagonal entry keeps the 0 set here, as this format has a place for each
    // diagonal element.
    Array<double> diagonal(n, 0.0);
    Array<int> pointers(n + 1);
    pointers(1) = n + 2;
    for (int i = 1; i <= n; ++i) {
        int others = 0;
        for (int k = ia(i); k < ia(i + 1); ++k)
            if (ja(k) == i) diagonal(i) = a(k);
            else ++others;
        pointers(i + 1) = pointers(i) + others;
    }
    // For n = 2 with entries (1, 1), (1, 2), (2, 2) the pointers are 4, 5, 5, and the entry at
    // position 2 goes to 4. Going upwards could overwrite entries that are not yet read.
    for (int i = n, to = pointers(n + 1); i >= 1; --i)  // from the end, for the entries move up
        for (int k = ia(i + 1) - 1; k >= ia(i); --k)
            if (ja(k) != i) {
                jao(--to) = ja(k);
                ao(to) = a(k);
            }
    // The front of jao and ao is filled last, for when the arrays are shared it holds input until
    // the loop is done.
    icopy1(n + 1, pointers, jao);
    dcopy1(n, diagonal, ao);
}

void msr2cnr(int n, creals a, cints ja, reals ao, ints jao, ints iao) {
    // The output begins at position 1, where a shared array holds the diagonal and the pointers.
    // With these saved and entries starting at n + 2, writing stays behind reading.
    const Array<double> diagonal(a.part(1, n));
    const Array<int> pointers(ja.part(1, n + 1));
    int next = 1;
    const auto put = [&](int column, double value) {
        jao(next) = column;
        ao(next++) = value;
    };
    for (int i = 1; i <= n; ++i) {
        iao(i) = next;
        int k = pointers(i);
        // In a sorted row this puts the diagonal at its place in the order. It is stored even when
        // it is 0.
        for (; k < pointers(i + 1) && ja(k) < i; ++k) put(ja(k), a(k));
        put(i, diagonal(i));
        for (; k < pointers(i + 1); ++k) put(ja(k), a(k));
    }
    iao(n + 1) = next;
}

void cnr2lnk(int n, creals, cints, ints ia, ints link) {
    for (int i = 1; i <= n; ++i) {
        // ia(i + 1) is read before the next step may set it to 0, so the bounds are still the old
        // ones. For ia = 1, 3, 3, 4 the links become 2, 0, 0 and ia becomes 1, 0, 3, 4.
        const int first = ia(i), last = ia(i + 1) - 1;
        for (int k = first; k < last; ++k) link(k) = k + 1;
        if (first <= last) link(last) = 0;
        else ia(i) = 0;
    }
}

void lnk2cnr(int n, creals a, cints jcol, cints istart, cints link, reals ao, ints jao, ints iao) {
    int next = 1;
    iao(1) = 1;
    for (int i = 1; i <= n; ++i) {
        // A start of 0 is an empty row. Entries come out in the order of the chain, wherever they
        // are stored.
        for (int k = istart(i); k != 0; k = link(k)) {
            jao(next) = jcol(k);
            ao(next++) = a(k);
        }
        iao(i + 1) = next;
    }
}

}  // namespace torvenix

/*
 * Converts compressed rows and coordinate lists to tables with equally many places in each row,
 * and such tables back to compressed rows. The two functions that may refuse a table that is too
 * narrow measure the longest row before they write, while coo2ell2 fills its table first and then
 * reports on it. Filling has a fixed order: pad gives each place a zero and a valid column, then
 * the entries overwrite the leading places of their rows.
 */
#include "kx4/sparse/toolkit/ellpack.h"

#include <algorithm>

#include "kx4/common/vectors.h"
#include "kx4/sparse/toolkit/table.h"

namespace torvenix {

namespace {

/// The tables of values and columns; without values for patterns.
struct Ellpack {
    Table<double> coef;
    Table<int> jcoef;

    // An empty value table marks a pattern: only the column is stored, and the value passed in is
    // ignored.
    void put(int i, int place, int column, double value) const {
        jcoef(i, place) = column;
        if (!coef.values.empty()) coef(i, place) = value;
    }
    /// Fills the first `width` places of n rows; column(i) is that of row i.
    template <class Column>
    void pad(int n, int width, Column column) const {
        for (int place = 1; place <= width; ++place)
            for (int i = 1; i <= n; ++i) put(i, place, column(i), 0);
    }
    /// Puts the entries of coordinate lists into the next places of their rows, as far as there are `width` of
    /// them.
    void put_all(int n, int nnz, creals a, cints column, cints row, int width) const {
        // The count goes on past width, so surplus entries are skipped without disturbing other
        // rows: with width 2, the third entry of a row gets place 3 and is not stored. Rows may be
        // mixed in any order in the lists.
        Array<int> filled(n, 0);
        for (int k = 1; k <= nnz; ++k)
            if (const int place = ++filled(row(k)); place <= width)
                put(row(k), place, column(k), coef.values.empty() ? 0 : a(k));
    }
};

constexpr auto own_row = [](int i) { return i; };

int longest_row(int n, int nnz, cints row) {
    Array<int> length(n, 0);
    for (int k = 1; k <= nnz; ++k) ++length(row(k));
    return imaxv(n, length);
}

}  // namespace

void cnr2ell(int nrow, creals a, cints ja, cints ia, int maxcol, reals coef, ints jcoef, int ncoef, int& ndiag,
             int& ierr) {
    ndiag = 0;
    for (int i = 1; i <= nrow; ++i) ndiag = std::max(ndiag, ia(i + 1) - ia(i));
    // ndiag is already set here, so after a refusal the caller can read the width that is needed.
    ierr = maxcol < ndiag;
    if (ierr) return;
    const Ellpack out{{coef, ncoef}, {jcoef, ncoef}};
    out.pad(nrow, ndiag, own_row);
    for (int i = 1; i <= nrow; ++i)
        for (int k = ia(i); k < ia(i + 1); ++k) out.put(i, k - ia(i) + 1, ja(k), a(k));
}

void ell2cnr(int nrow, creals coef, cints jcoef, int ncoef, int ndiag, reals a, ints ja, ints ia, int nzmax,
             int& ierr) {
    const Table<const double> value{coef, ncoef};
    const Table<const int> column{jcoef, ncoef};
    int next = 1;
    ierr = 0;
    ia(1) = 1;
    for (int i = 1; i <= nrow; ++i) {
        for (int place = 1; place <= ndiag; ++place) {
            // Padding is recognised by its value alone, so an entry stored as an explicit zero
            // disappears with it.
            if (value(i, place) == 0) continue;
            if (next > nzmax) {
                // The value is nzmax + 1. Pointers behind ia(i) are not written in this case,
                // though the entries up to nzmax are.
                ierr = next;
                return;
            }
            ja(next) = column(i, place);
            a(next++) = value(i, place);
        }
        ia(i + 1) = next;
    }
}

void coo2ell(int job, int n, int nnz, creals a, cints ja, cints ia, reals ao, ints jao, int lda, int ncmax, int& nc,
             int& ierr) {
    ierr = lda < n ? -1 : 0;
    if (ierr) return;
    nc = longest_row(n, nnz, ia);
    ierr = nc > ncmax ? nc : 0;
    if (ierr) return;
    const Ellpack out{{job == 0 ? reals() : ao, lda}, {jao, lda}};
    out.pad(n, nc, own_row);
    out.put_all(n, nnz, a, ja, ia, nc);
}

void coo2ell2(int n, int nnz, creals a, cints ja, cints ia, reals ac, ints jac, int nac, int ner, int& ncmax,
              int& ierr) {
    const Ellpack out{{ac, nac}, {jac, nac}};
    out.pad(n, ner, [n](int) { return n; });
    out.put_all(n, nnz, a, ja, ia, ner);
    ncmax = std::max(1, longest_row(n, nnz, ia));
    ierr = ncmax > ner ? -1 : 0;
    // The scan below runs up to ncmax, which would leave the ner columns of the table if it went
    // on.
    if (ierr) return;

    Array<char> row_used(n, 0);
    for (int place = 1; place <= ncmax; ++place) {
        bool used = false;
        for (int i = 1; i <= n; ++i)
            if (out.coef(i, place) != 0) used = row_used(i) = true;
        // A matrix without entries comes here too: ncmax is raised to 1, and place 1 holds only
        // padding.
        if (!used) ierr = 1;
    }
    // Zero rows are looked for only when no place was empty, so 1 takes precedence over 2.
    if (ierr == 0 && std::count(row_used.begin(), row_used.end(), 0) > 0) ierr = 2;
}

}  // namespace torvenix

/*
 * Adds and multiplies sparse matrices in two ways. Products and general sums describe their terms
 * and let build_rows form the rows, with a transposed operand first converted to rows of its own;
 * the ordered sums and blkadd share merge, which walks two sorted rows at once. Diagonal shifts
 * first insert the missing diagonal entries and then add to them. The outcome of build_rows or
 * merge goes back through ierr, while prddeg and sumdeg measure row lengths without forming a
 * result.
 */
#include "kx4/sparse/toolkit/algebra.h"

#include <algorithm>

#include "kx4/common/messages.h"
#include "kx4/sparse/diagonal.h"
#include "kx4/sparse/row_filter.h"
#include "kx4/sparse/row_terms.h"
#include "kx4/sparse/toolkit/extraction.h"
#include "kx4/sparse/toolkit/row_formats.h"
#include "kx4/sparse/toolkit/statistics.h"

namespace torvenix {

void csrmmul(int nrow, int ncol, int job, creals a, cints ja, cints ia, creals b, cints jb, cints ib, reals c,
             ints jc, ints ic, int nzmax, int& ierr) {
    const ProductTerms terms{ia, ja, ib, jb};
    // With job 0 neither a, b nor c is handed on, so a pattern product needs no value arrays.
    ierr = job == 0 ? build_rows(nrow, ncol, terms, ic, jc, nzmax, no_values)
                    : build_rows(nrow, ncol, terms, ic, jc, nzmax, products_into(c, a, b));
}

/// A + s B
static int sum(int nrow, int ncol, int job, creals a, cints ja, cints ia, double s, creals b, cints jb, cints ib,
               reals c, ints jc, ints ic, int nzmax) {
    const SumTerms terms{ia, ja, ib, jb};
    return job == 0 ? build_rows(nrow, ncol, terms, ic, jc, nzmax, no_values)
                    : build_rows(nrow, ncol, terms, ic, jc, nzmax, sums_into(c, a, s, b));
}

/// A + s B^T
static int transposed_sum(int nrow, int ncol, int job, creals a, cints ja, cints ia, double s, creals b, cints jb,
                          cints ib, reals c, ints jc, ints ic, int nzmax) {
    // B is stored with ncol rows, since its transpose has to match the nrow by ncol shape of A.
    const int entries = ib(ncol + 1) - 1;
    // The sum holds at least the pattern of either operand, so this test can give up before the
    // transpose is allocated.
    if (std::max(ia(nrow + 1) - 1, entries) > nzmax) return -1;
    Array<int> it(nrow + 1), jt(entries);
    Array<double> t(job == 0 ? 0 : entries);
    csrtcs2(ncol, nrow, job != 0, 1, b, jb, ib, t, jt, it);
    return sum(nrow, ncol, job, a, ja, ia, s, t, jt, it, c, jc, ic, nzmax);
}

void csrsum(int nrow, int ncol, int job, creals a, cints ja, cints ia, creals b, cints jb, cints ib, reals c,
            ints jc, ints ic, int nzmax, int& ierr) {
    ierr = sum(nrow, ncol, job, a, ja, ia, 1, b, jb, ib, c, jc, ic, nzmax);
}
void csrsumt(int nrow, int ncol, int job, creals a, cints ja, cints ia, creals b, cints jb, cints ib, reals c,
             ints jc, ints ic, int nzmax, int& ierr) {
    // Job -1 sets the sign and, not being 0, also asks for values.
    ierr = transposed_sum(nrow, ncol, job, a, ja, ia, job == -1 ? -1 : 1, b, jb, ib, c, jc, ic, nzmax);
}
void csrsumst(int nrow, int ncol, creals a, cints ja, cints ia, double s, creals b, cints jb, cints ib, reals c,
              ints jc, ints ic, int nzmax, int& ierr) {
    ierr = transposed_sum(nrow, ncol, 1, a, ja, ia, s, b, jb, ib, c, jc, ic, nzmax);
}

namespace {

// One operand of merge. Columns must increase within a row, or equal columns would not meet and
// the result would be out of order.
struct SortedRows {
    int rows;
    creals a;
    cints ja, ia;
};

/// C := A + s B by merging sorted rows, where B is moved `down` rows and `right` columns; c is empty for patterns.
/// Returns 0 or the row that does not fit.
int merge(const SortedRows& a, double s, const SortedRows& b, int down, int right, int nrow, reals c, ints jc,
          ints ic, int nzmax) {
    int next = 1;
    ic(1) = 1;
    for (int i = 1; i <= nrow; ++i) {
        // A result row outside an operand counts as empty there. With down = 2 and three rows in
        // B, rows 3 to 5 take rows 1 to 3 of B; rows that neither operand reaches come out empty.
        const bool in_a = i <= a.rows, in_b = down < i && i <= down + b.rows;
        int ka = in_a ? a.ia(i) : 1, kb = in_b ? b.ia(i - down) : 1;
        const int end_a = in_a ? a.ia(i + 1) : ka, end_b = in_b ? b.ia(i - down + 1) : kb;
        while (ka < end_a || kb < end_b) {
            // any_number stands for a row that has run out and must exceed the real columns, so
            // that the minimum picks the other operand.
            const int column_a = ka < end_a ? a.ja(ka) : any_number;
            const int column_b = kb < end_b ? b.ja(kb) + right : any_number;
            // Tested before the write, so nothing goes beyond nzmax; on this return the pointers
            // from ic(i + 1) on are not set.
            if (next > nzmax) return i;
            jc(next) = std::min(column_a, column_b);
            // Both flags hold for equal columns, which gives one summed entry and advances both
            // rows. Columns 1, 4 and 4, 6 merge into 1, 4, 6.
            const bool from_a = column_a <= column_b, from_b = column_b <= column_a;
            if (!c.empty()) c(next) = !from_b ? a.a(ka) : !from_a ? s * b.a(kb) : a.a(ka) + s * b.a(kb);
            ++next;
            ka += from_a;
            kb += from_b;
        }
        ic(i + 1) = next;
    }
    return 0;
}

}  // namespace

void csrsumo(int nrow, int, int job, creals a, cints ja, cints ia, creals b, cints jb, cints ib, reals c, ints jc,
             ints ic, int nzmax, int& ierr) {
    // An empty c tells merge to skip the values, so job 0 leaves c untouched.
    ierr = merge({nrow, a, ja, ia}, 1, {nrow, b, jb, ib}, 0, 0, nrow, job == 0 ? reals() : c, jc, ic, nzmax);
}

void csrsumso(int nrow, int, creals a, cints ja, cints ia, double s, creals b, cints jb, cints ib, reals c, ints jc,
              ints ic, int nzmax, int& ierr) {
    ierr = merge({nrow, a, ja, ia}, s, {nrow, b, jb, ib}, 0, 0, nrow, c, jc, ic, nzmax);
}

void blkadd(int nrowa, int ncola, creals a, cints ja, cints ia, int ipos, int jpos, int job, int nrowb, int ncolb,
            creals b, cints jb, cints ib, int& nrowc, int& ncolc, reals c, ints jc, ints ic, int nzmx, int& ierr) {
    // The result grows to cover B where it sticks out: with 3 rows in A, 2 in B and ipos = 3 it
    // has max(3, 4) = 4 rows.
    nrowc = std::max(nrowa, nrowb + ipos - 1);
    ncolc = std::max(ncola, ncolb + jpos - 1);
    ierr = merge({nrowa, a, ja, ia}, 1, {nrowb, b, jb, ib}, ipos - 1, jpos - 1, nrowc, job == 0 ? reals() : c, jc,
                 ic, nzmx);
}

/// Adds value(i) to the diagonal entry of row i, the last one when repeated.
template <class Value>
static void add_to_diagonal(int n, reals a, ints ja, ints ia, Value value) {
    // Insertion moves entries, so the diagonal places are looked up after it; by then the rows
    // have a diagonal entry to add to.
    insert_diagonal(n, ia, ja, a, cntmisd(n, ia, ja));
    Array<int> diagonal(n);
    dgadr(n, ja, ia, diagonal);
    for (int i = 1; i <= n; ++i) a(diagonal(i)) += value(i);
}

void csrshf(int nrow, reals a, ints ja, ints ia, double s) {
    add_to_diagonal(nrow, a, ja, ia, [s](int) { return s; });
}

void csradg(int nrow, int job, creals a, cints ja, cints ia, creals d, reals b, ints jb, ints ib) {
    // Without the copy b, jb and ib must already hold A, because the addition below works in place
    // on them.
    if (job != 0) cpcsr(nrow, a, ja, ia, b, jb, ib, ia(1), 1);
    add_to_diagonal(nrow, b, jb, ib, d);
}

/// Row lengths, and their sum.
template <class Terms>
static int degrees(std::string_view routine, int nrow, int ncol, const Terms& terms, ints ndegr) {
    // The callback files the length of row i in ndegr as a side effect of measuring, and the total
    // becomes the return value.
    return entry_count(routine, measure_rows(nrow, ncol, terms, [=](int i, int length) { ndegr(i) = length; }));
}

void prddeg(int nrow, int, int ncolb, cints ja, cints ia, cints jb, cints ib, ints ndegr, int& nnz) {
    nnz = degrees("prddeg", nrow, ncolb, ProductTerms{ia, ja, ib, jb}, ndegr);
}
void sumdeg(int nrow, int ncol, cints ja, cints ia, cints jb, cints ib, ints ndegr, int& nnz) {
    nnz = degrees("sumdeg", nrow, ncol, SumTerms{ia, ja, ib, jb}, ndegr);
}

}  // namespace torvenix

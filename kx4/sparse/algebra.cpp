/*
 * Computes sums, unions and products of sparse matrices row by row, with rows, columns and
 * positions counted from 1. SumTerms, ProductTerms or a filtered form of it supplies the terms of
 * a row, which measure_rows counts and build_rows turns into a pattern and, on request, values. A
 * count and the build that follows it must use the same terms, or the arrays will not fit. unifill
 * and prddiag go their own way, one merging in place, the other looking up single entries.
 */
#include "kx4/sparse/algebra.h"

#include "kx4/common/errors.h"
#include "kx4/common/messages.h"
#include "kx4/sparse/row_filter.h"
#include "kx4/sparse/row_kernels.h"
#include "kx4/sparse/row_terms.h"
#include "kx4/sparse/rows.h"

namespace torvenix {

namespace {

/// A + factor B in sorted rows; false, with an unfinished sum, when it has more than `room` entries.
bool add(int n, int ncol, cints ia, cints ja, creals a, double factor, cints ib, cints jb, creals b, ints ic,
         ints jc, reals c, int room) {
    // Sorting is left out when the room did not suffice, since the rows are then unfinished.
    // Callers that pass any_number ignore the result and need arrays as long as unicnt says.
    if (build_rows(n, ncol, SumTerms{ia, ja, ib, jb}, ic, jc, room, sums_into(c, a, factor, b))) return false;
    srtcsr(n, ic, jc, c);
    return true;
}

}  // namespace

int unicnt(int n, int ncol, cints ia, cints ja, cints ib, cints jb) {
    return entry_count("unicnt", measure_rows(n, ncol, SumTerms{ia, ja, ib, jb}, no_count));
}

void patuni(int n, int ncol, cints ia, cints ja, cints ib, cints jb, ints ic, ints jc) {
    build_rows(n, ncol, SumTerms{ia, ja, ib, jb}, ic, jc, any_number, no_values);
    srtcsp(n, ic, jc);
}

void patunt(int n, cints ia, cints ja, cints ib, cints jb, ints ic, ints jc, int& nnz) {
    patuni(n, n, ia, ja, ib, jb, ic, jc);
    nnz = ic(n + 1) - 1;
}

void csradd2(int n, int ncol, cints ia, cints ja, creals a, cints ib, cints jb, creals b, ints ic, ints jc,
             reals c) {
    add(n, ncol, ia, ja, a, 1, ib, jb, b, ic, jc, c, any_number);
}

void csrsub2(int n, int ncol, cints ia, cints ja, creals a, cints ib, cints jb, creals b, ints ic, ints jc,
             reals c) {
    add(n, ncol, ia, ja, a, -1, ib, jb, b, ic, jc, c, any_number);
}

void csradd(int ncol, int n, cints ia, cints ja, creals a, cints ib, cints jb, creals b, int& k, ints ic, ints jc,
            reals c, int nzmax, int& ierr) {
    ierr = !add(n, ncol, ia, ja, a, 1, ib, jb, b, ic, jc, c, nzmax);
    // k keeps its old value when the room ran out, so ierr has to be looked at first.
    if (!ierr) k = ic(n + 1) - 1;
}

void unifill(int n, int ncol, cints ia, cints ja, creals a, ints ib, ints jb, reals b, int nnzu) {
    // in_a(j) is the position in A of a column that the current row has still to write, otherwise
    // 0. `put` resets it, so the array is all zero again for the next row.
    Array<int> in_a(ncol, 0);
    // nnzu must be the exact size of the union: then the last entry written lands at 1, the value
    // that ib(1) keeps throughout.
    int place = nnzu + 1;
    const auto put = [&](int j, double v) {
        jb(--place) = j;
        b(place) = v;
        in_a(j) = 0;
    };
    for (int i = n; i >= 1; --i) {  // from the end: what is written never reaches what is still to be read
        const int first = ib(i), last = ib(i + 1) - 1;
        // Only the end of the row may change now, after `last` was taken from it; ib(i) is still
        // needed as the old end of row i - 1.
        ib(i + 1) = place;
        for (int k = ia(i); k < ia(i + 1); ++k) in_a(ja(k)) = k;
        // For A with columns 1, 3 and values 5, 7 and B with columns 2, 3, this writes 7 for
        // column 3, then 0 for column 2. The loop after it finds column 3 reset and adds only
        // column 1 with 5.
        for (int k = last; k >= first; --k) put(jb(k), in_a(jb(k)) ? a(in_a(jb(k))) : 0);
        for (int k = ia(i + 1) - 1; k >= ia(i); --k)
            if (in_a(ja(k))) put(ja(k), a(k));
    }
    srtcsr(n, ib, jb, b);
}

void matdif(const matrec& a, const matrec& b, matrec& c) {
    // The column count of A serves as the number of rows too. C must be another record than A and
    // B, as its arrays are replaced before theirs are read.
    const int n = a.mncol, entries = unicnt(n, n, a.mrowp, a.mcoli, b.mrowp, b.mcoli);
    c.mrowp = allocated<int>("matdif", n + 1);
    c.mcoli = allocated<int>("matdif", entries);
    c.mvals = allocated<double>("matdif", entries);
    csrsub2(n, n, a.mrowp, a.mcoli, a.mvals, b.mrowp, b.mcoli, b.mvals, c.mrowp, c.mcoli, c.mvals);
}

int prdcnt(int n, int ncol, cints ia, cints ja, cints ib, cints jb) {
    return entry_count("prdcnt", measure_rows(n, ncol, ProductTerms{ia, ja, ib, jb}, no_count));
}

void prdpat(int n, int ncol, cints ia, cints ja, cints ib, cints jb, ints ic, ints jc) {
    build_rows(n, ncol, ProductTerms{ia, ja, ib, jb}, ic, jc, any_number, no_values);
}

void prdnum(int n, int ncol, cints ia, cints ja, creals a, cints ib, cints jb, creals b, ints ic, ints jc,
            reals c) {
    build_rows(n, ncol, ProductTerms{ia, ja, ib, jb}, ic, jc, any_number, products_into(c, a, b));
}

namespace {

/// The terms of A B that fall into columns for which wanted(i, j) holds.
template <class Wanted>
auto some_terms(cints ia, cints ja, cints ib, cints jb, Wanted wanted) {
    // An unwanted term answers true, like one that was taken, so that only a false from `take`
    // itself is passed on.
    return [=](int i, auto take) {
        return ProductTerms{ia, ja, ib, jb}(
            i, [&](int j, int ka, int kb) { return !wanted(i, j) || take(j, ka, kb); });
    };
}
constexpr auto upper = [](int i, int j) { return j >= i; };

/// What prdcnt2 and prdpat2 build.
auto terms_of_mode(cints ia, cints ja, cints ib, cints jb, int idg) {
    // The diagonal is taken before the products and then filtered out of them, so it appears once.
    // The positions 0, 0 name no entries, which suits only builds without values.
    return [=, others = some_terms(ia, ja, ib, jb, [](int i, int j) { return j != i; })](int i, auto take) {
        return (idg != diagonal_in_front || take(i, 0, 0)) && others(i, take);
    };
}

}  // namespace

void prdcnt2(int ncol, int n, int& nnz, cints ia, cints ja, cints ib, cints jb, ints ic, int idg) {
    // The total runs in 64 bits and passes through entry_count before it becomes a row pointer.
    // Row lengths 2, 0, 3 give ic = 1, 3, 3, 6 and nnz = 5.
    std::int64_t entries = 0;
    ic(1) = 1;
    measure_rows(n, std::max(ncol, n), terms_of_mode(ia, ja, ib, jb, idg),
                 [&](int i, int length) { ic(i + 1) = entry_count("prdcnt2", entries += length) + 1; });
    nnz = ic(n + 1) - 1;
}

void prdpat2(int ncol, int n, cints ia, cints ja, cints ib, cints jb, cints, ints jc, int idg) {
    // The caller's row pointers are not used, so idg must be the one given to prdcnt2, or jc has
    // the wrong length.
    Array<int> ic(n + 1);  // that of prdcnt2 once more
    build_rows(n, std::max(ncol, n), terms_of_mode(ia, ja, ib, jb, idg), ic, jc, any_number, no_values);
}

void prdupn(int ncol, int n, cints ia, cints ja, creals a, cints ib, cints jb, creals b, ints ic, ints jc,
            reals c) {
    // Rows stay unsorted, so the diagonal entry need not come first.
    build_rows(n, ncol, some_terms(ia, ja, ib, jb, upper), ic, jc, any_number, products_into(c, a, b));
}
void prddiag(int, int n, cints ia, cints ja, creals a, cints ib, cints jb, creals b, reals d) {
    for (int i = 1; i <= n; ++i) {
        d(i) = 0;
        // Each entry of row i of A meets at most one partner, column i in the row of B that it
        // points to. Without a match d(i) stays 0.
        for (int k = ia(i); k < ia(i + 1); ++k)
            if (const int match = position(ja(k), i, ib, jb)) d(i) += a(k) * b(match);
    }
}

}  // namespace torvenix

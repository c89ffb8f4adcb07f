/*
 * Chooses the pattern of a triangular factor and computes its values one row at a time. The
 * pattern from choose_pattern goes through take_lower, which makes the arrays that compute_rows
 * then fills. For each row compute_rows cuts the block of A on the row's columns, lets the given
 * solver turn it into values, and scatters these back.
 */
#include "kx4/inverse/factorized_rows.h"

#include "kx4/common/errors.h"
#include "kx4/common/vectors.h"
#include "kx4/sparse/algebra.h"
#include "kx4/sparse/dropping.h"
#include "kx4/sparse/row_kernels.h"
#include "kx4/sparse/rows.h"
#include "kx4/sparse/submatrices.h"

namespace torvenix::fsai {

void check_pattern_code(std::string_view routine, int code) {
    if (code > sparsified_pattern) fail(routine, " incorrect preconditioner pattern specification", 1511);
}

Pattern choose_pattern(int n, cints ia, cints ja, creals a, int code, double filter) {
    int entries = ia(n + 1) - 1;  // the arrays may be much longer
    Pattern p{Array<int>(ia.part(1, n + 1)), Array<int>(ja.part(1, entries))};
    if (code == pattern_of_matrix) return p;
    if (code == sparsified_pattern && filter != 0) {
        Array<double> values(a.part(1, entries));
        dropab(n, p.ptr, p.ind, values, entries, filter);
    }
    // With `filter` 0 nothing was dropped, and code 2 gives the same square as code 1.
    Pattern square{Array<int>(n + 1), Array<int>(prdcnt(n, n, p.ptr, p.ind, p.ptr, p.ind))};
    prdpat(n, n, p.ptr, p.ind, p.ptr, p.ind, square.ptr, square.ind);
    srtcsp(n, square.ptr, square.ind);
    return square;
}

void take_lower(int n, Pattern pattern, Array<int>& ptr, Array<int>& ind, Array<double>& val) {
    patlow1(n, pattern.ptr, pattern.ind);
    ptr.swap(pattern.ptr);
    // The length is read from the new `ptr`, so the swap has to come first.
    ind = Array<int>(pattern.ind.part(1, ptr(n + 1) - 1));
    val = Array<double>(ind.size());
}

int compute_rows(int n, cints ia, cints ja, creals a, cints ptr, cints ind, reals val, const RowSolver& solve) {
    int longest = 0;
    for (int i = 1; i <= n; ++i) longest = std::max(longest, ptr(i + 1) - ptr(i));
    const std::int64_t size = std::int64_t{longest} * longest;
    // The size goes to symex1 as an int: a row of 46340 entries still fits, one of 46341 does not.
    if (size > std::numeric_limits<int>::max()) throw std::bad_alloc();

    Array<double> block(size), row(longest);
    Array<int> columns(longest), place(n, 0);
    for (int i = 1; i <= n; ++i) {
        int m = 0;
        for (int k = ptr(i); k < ptr(i + 1); ++k)
            if (ind(k) <= i) columns(++m) = ind(k);
        symex1(ia, ja, a, block, static_cast<int>(size), columns, m, place);
        dfill1(m, 0, row);
        solve(i, columns.part(1, m), block, row);
        // t runs through the solved values in the order in which `columns` was filled: row 3 with
        // columns 1, 3, 5 gets row(1), row(2) and 0.
        for (int k = ptr(i), t = 0; k < ptr(i + 1); ++k) val(k) = ind(k) <= i ? row(++t) : 0;
    }
    return longest;
}

}  // namespace torvenix::fsai

/*
 * Transposes compressed matrices by counting, with or without values, and copies them with
 * strides. One template counts and places the entries; trnrec, trnrecp and trnsym differ only in
 * the copy step they hand to it and in the mirror. trancs2 and trancs6 replace the caller's matrix
 * by way of temporary arrays, since the template clears its output pointers before it reads the
 * input.
 */
#include "kx4/sparse/transpose.h"

#include "kx4/common/errors.h"
#include "kx4/common/vectors.h"
#include "kx4/platform/blas.h"
#include "kx4/sparse/coordinates.h"
#include "kx4/sparse/formats.h"
#include "kx4/sparse/row_kernels.h"

namespace torvenix {

namespace {

/// Transposition by counting: writes the pointers and indices, and calls copy(to, from) for the value of every
/// entry. With `mirror`, an entry off the diagonal is put into its own row as well.
template <bool mirror, class Copy>
void transpose(int nrow, int ncol, cints ia, cints ja, ints iao, ints jao, Copy copy) {
    // iao(j + 1) counts list j, then runs from its start to its end, which is the start of list j + 1.
    for (int j = 1; j <= ncol + 1; ++j) iao(j) = 0;
    for (int i = 1; i <= nrow; ++i)
        for (int k = ia(i), end = ia(i + 1); k < end; ++k) {
            ++iao(ja(k) + 1);
            if (mirror && ja(k) != i) ++iao(i + 1);
        }
    // Lists of length 2, 0, 1 leave iao = 0, 2, 0, 1 after counting; this loop makes it 1, 1, 3,
    // 3, and the filling below ends with 1, 3, 3, 4.
    int start = 1;
    iao(1) = start;
    for (int j = 1; j <= ncol; ++j) {
        const int length = iao(j + 1);
        iao(j + 1) = start;
        start += length;
    }

    // Rows are visited in ascending order, which sorts each list without the mirror. With it, list
    // i also takes its own entries in input order, and a matrix given by both triangles would get
    // each entry off the diagonal twice.
    for (int i = 1; i <= nrow; ++i)
        for (int k = ia(i), end = ia(i + 1); k < end; ++k) {
            const int j = ja(k), place = iao(j + 1)++;
            jao(place) = i;
            copy(place, k);
            if (mirror && j != i) {
                const int own = iao(i + 1)++;
                jao(own) = j;
                copy(own, k);
            }
        }
}

}  // namespace

void trnrec(int nrow, int ncol, cints ia, cints ja, creals a, ints iao, ints jao, reals ao) {
    transpose<false>(nrow, ncol, ia, ja, iao, jao, [=](int to, int from) { ao(to) = a(from); });
}

void trnrecp(int nrow, int ncol, cints ia, cints ja, ints iao, ints jao) {
    transpose<false>(nrow, ncol, ia, ja, iao, jao, [](int, int) {});
}

void trnsym(int n, cints ia, cints ja, creals a, ints iao, ints jao, reals ao, int job) {
    const auto copy = [=](int to, int from) { ao(to) = a(from); };
    // A job other than with_mirrors means plain transposition.
    if (job == with_mirrors) transpose<true>(n, n, ia, ja, iao, jao, copy);
    else transpose<false>(n, n, ia, ja, iao, jao, copy);
}

void trancs2(int n, ints ia, Array<int>& ja, Array<double>& a, int& code) try {
    if (code == one_triangle) {
        css2csr(n, ia, ja, a);
        code = by_rows;
    } else if (code == by_rows || code == by_columns) {
        // The new arrays are complete before the old ones change, so a failed allocation here
        // leaves the matrix as it was.
        Array<int> iat(n + 1), jat(ia(n + 1) - 1);
        Array<double> at(jat.size());
        trnrec(n, n, ia, ja, a, iat, jat, at);
        icopys(n + 1, iat, 1, ia, 1);
        ja.swap(jat);
        a.swap(at);
        code = code == by_rows ? by_columns : by_rows;
    }
} catch (const std::bad_alloc&) { fail_to_allocate("trancs2"); }

void trancs6(int n, ints ia, ints ja, int code) try {
    if (code != by_rows && code != by_columns) return;
    Array<int> iat(n + 1), jat(ia(n + 1) - 1);
    trnrecp(n, n, ia, ja, iat, jat);
    // Dropping the diagonal only shortens the lists, so the result fits into the caller's arrays.
    rmdiag3(n, iat, jat, ia, ja);
} catch (const std::bad_alloc&) { fail_to_allocate("trancs6"); }

/// Entries of a matrix whose arrays are read with a stride.
static int entries(int n, cints ia, int inc) { return ia(1 + std::int64_t{n} * std::max(inc, 0)) - 1; }

void cscopy(int n, cints ia, cints ja, creals a, int inc1, ints iao, ints jao, reals ao, int inc2) {
    if (n < 1) return;
    patcpy(n, ia, ja, inc1, iao, jao, inc2);
    // entries finds the end pointer by stride: for n = 3 and inc1 = 2 it is ia(7). BLAS walks a
    // negative stride from the far end, which puts that pointer at ia(1).
    dcopy(entries(n, ia, inc1), a, inc1, ao, inc2);
}

void patcpy(int n, cints ia, cints ja, int inc1, ints iao, ints jao, int inc2) {
    if (n < 1) return;
    icopys(n + 1, ia, inc1, iao, inc2);
    icopys(entries(n, ia, inc1), ja, inc1, jao, inc2);
}

void rmdiag3(int n, cints ia, cints ja, ints iao, ints jao) { rmdiag2(n, ia, ja, {}, iao, jao, {}); }

void iseqst(int n, int s, ints v) {
    for (int i = 1; i <= n; ++i) v(i) = 1 + (i - 1) * s;
}

// Lengths 2, 0, 3 give positions 1, 3, 3; len(n) is not read. pos must not share storage with len,
// whose entries are needed after pos(1) is set.
void lenpos(int n, cints len, ints pos) {
    if (n < 1) return;
    pos(1) = 1;
    for (int i = 2; i <= n; ++i) pos(i) = pos(i - 1) + len(i - 1);
}

}  // namespace torvenix

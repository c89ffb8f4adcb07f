/*
 * Changes a matrix held in compressed rows, with indices counted from 1, as a type code asks.
 * Shifts and changed entries come down to a run of rows with a fixed column offset, which is
 * checked before a value is touched. From there they either add to the entries that are stored, or
 * count the missing positions, lengthen the arrays and open gaps from the last row backwards. A^T
 * A is built in new arrays that then replace the old ones, and one type only writes files.
 */
#include "kx4/files/transformations.h"

#include <algorithm>
#include <string>

#include "kx4/common/errors.h"
#include "kx4/common/messages.h"
#include "kx4/common/sorts.h"
#include "kx4/files/harwell_boeing.h"
#include "kx4/sparse/algebra.h"
#include "kx4/sparse/coordinates.h"
#include "kx4/sparse/diagonal.h"
#include "kx4/sparse/row_kernels.h"
#include "kx4/sparse/transpose.h"

namespace torvenix {

namespace {

void require(bool sound) {
    if (!sound) stop_run(" incorrect data");
}

bool inside(int n, int i, int j) { return i >= 1 && i <= n && j >= 1 && j <= n; }

/// The positions (r, r + offset) of the rows first..last: a line, a part of it, a single entry.
struct Line {
    // Both bounds are inclusive; last < first makes an empty line, as trlsh does for k = 0.
    int first, last, offset;

    void add(cints ia, cints ja, reals a, double sigma) const {
        // Each row is searched to its end, so the rows need not be sorted; a position that is not
        // stored is passed over.
        for (int r = first; r <= last; ++r)
            for (int k = ia(r); k < ia(r + 1); ++k)
                if (ja(k) == r + offset) a(k) += sigma;
    }
    bool lacks(int r, cints ia, cints ja) const {
        // The range test comes first: outside first..last, r + offset need not be a column of the
        // matrix.
        return r >= first && r <= last && !position(r, r + offset, ia, ja);
    }
    int count_missing(cints ia, cints ja) const {
        int missing = 0;
        for (int r = first; r <= last; ++r) missing += lacks(r, ia, ja);
        return missing;
    }

    /// `add`, and the `missing` positions become entries, for which the arrays have room.
    void fill(int n, ints ia, ints ja, reals a, double sigma, int missing) const {
        // Comes before the insertion, because new entries are created with the value sigma and
        // would otherwise receive it twice. Example of the moves below: ia = 1 2 3 4, ja = 1 2 3,
        // line from (1, 2), missing = 2. Row 3 moves by 2, row 2 by 1, row 1 stays, which gives ia
        // = 1 3 5 6 and ja = 1 2 2 3 3.
        add(ia, ja, a, sigma);
        // `missing` has to be the exact count, as the loop has no other end. Once it is 0, the
        // rows above are already in place.
        for (int r = n; missing > 0; --r) {  // last row first: each moves by what is inserted above it
            // Asked while ia(r + 1) still marks the old end of the row.
            const bool grows = lacks(r, ia, ja);
            const int begin = ia(r), end = ia(r + 1);
            ia(r + 1) += missing;
            missing -= grows;
            // Runs backwards because the target lies to the right of the source and may overlap
            // it.
            for (int k = end - 1; k >= begin; --k) {
                ja(k + missing) = ja(k);
                a(k + missing) = a(k);
            }
            if (!grows) continue;
            ja(end + missing) = r + offset;
            a(end + missing) = sigma;
            // The new entry was put last in its row; the length counts it with the old entries, so
            // that it moves to its place by column.
            isrtrc(end - begin + 1, ja.from(begin + missing), a.from(begin + missing));
        }
    }
    void grow_and_fill(std::string_view routine, int n, ints ia, Array<int>& ja, Array<double>& a,
                       double sigma) const try {
        const int missing = count_missing(ia, ja);
        // Summed in 64 bits, so that the total cannot overflow before entry_count sees it. ia
        // itself changes only in `fill`, after both arrays have grown.
        const int entries = entry_count(routine, std::int64_t{ia(n + 1)} - 1 + missing);
        ja.resize(entries);
        a.resize(entries);
        fill(n, ia, ja, a, sigma, missing);
    } catch (const std::bad_alloc&) { fail_to_allocate(routine); }
};

void into_stored_triangle(int storage, int& i, int& j) {
    if (storage == one_triangle && i > j) std::swap(i, j);
}

Line entry_at(int n, int storage, int& i, int& j) {
    require(inside(n, i, j));
    into_stored_triangle(storage, i, j);
    return {i, i, j - i};
}

Line line_from(int n, int storage, int& i, int& j) {
    check_line(n, i, j);
    into_stored_triangle(storage, i, j);
    // One formula serves both edges. With n = 5, (1, 3) gives rows 1..3 and offset 2; (3, 1) gives
    // rows 3..5 and offset -2.
    return {i, n - (j - 1), j - i};
}

void write_with_complement(int n, const matrec& matrix, const matrec& described) try {
    const std::string name(first_word(described.mname));
    omcsrhb(n, matrix.mrowp, matrix.mcoli, matrix.mvals, name + ".pr1", described.mstfmt, "short");
    // Works on copies, since the matrix itself must stay. The diagonal has to be completed before
    // trima, which rewrites stored entries only: a diagonal entry that is absent would not become
    // 1.
    Array<int> ia = matrix.mrowp, ja = matrix.mcoli;
    Array<double> a = matrix.mvals;
    int added;
    adgsrt(n, ia, ja, a, added);
    trima(n, ia, ja, a);
    omcsrhb(n, ia, ja, a, name + ".pr2", described.mstfmt, "short");
} catch (const std::bad_alloc&) { fail_traced("mltsf", 8); }

/// The first line of `order` or both, then their mirrors when those are asked for.
void shift_lines(int n, int storage, matrec& m, ordpar& order, bool both, bool mirrored) {
    // The second line is checked before the first is added; otherwise a bad one would end the run
    // with the matrix half changed.
    if (both) check_line(n, order.i2, order.j2);
    const auto shift = [&](int& i, int& j, double sigma) {
        trsdsp(n, storage, m.mrowp, m.mcoli, m.mvals, i, j, sigma);
    };
    const auto shift_mirror = [&](int& i, int& j, double sigma) {
        // The mirror of (1, 3) is (3, 1). The main diagonal is its own mirror too, and a second
        // shift would add sigma twice.
        if (storage != one_triangle || i == j) shift(j, i, sigma);  // one triangle is its own mirror
    };
    shift(order.i, order.j, order.sigma);
    if (both) shift(order.i2, order.j2, order.sigma2);
    if (mirrored) shift_mirror(order.i, order.j, order.sigma);
    if (mirrored && both) shift_mirror(order.i2, order.j2, order.sigma2);
}

}  // namespace

void check_line(int n, int i, int j) { require(inside(n, i, j) && (i == 1 || j == 1)); }

void mltsf(int trtype, int n, matrec& matrix, ordpar& order, matrec& described) {
    Array<int>&ia = matrix.mrowp, &ja = matrix.mcoli;
    Array<double>& a = matrix.mvals;
    int &storage = described.mstfmt, &i = order.i, &j = order.j;
    switch (trtype) {
        case identity_minus: return write_with_complement(n, matrix, described);
        case shifted_diagonal: return trdsh(n, ia, ja, a, order.sigma);
        case shifted_last_diagonals: return trlsh(n, ia, ja, a, order.k, order.sigma);
        case normal_matrix:
            // The product is formed from rows. Arrays held by columns look like A^T to the
            // kernels, which would then yield A A^T.
            if (storage != by_rows) trancs2(n, ia, ja, a, storage);
            return asqtrep(n, n, ia, ja, a);
        case shifted_last_coupling:
            // i and j refer to the caller's `order`, so the position is left there. For n = 1 the
            // row would be 0, and entry_at ends the run.
            i = n - 1;
            j = n;
            [[fallthrough]];
        case shifted_entry: return tradijr(n, storage, ia, ja, a, i, j, order.sigma);
        case filled_line: return trsdfl(n, storage, ia, ja, a, i, j, order.sigma);
        case shifted_line: return trsdsp(n, storage, ia, ja, a, i, j, order.sigma);
        case line_against_diagonal: return trsdrl(n, storage, ia, ja, a, i, j, order.sigma);
        case line_and_diagonal: return trsddg(n, storage, ia, ja, a, i, j, order.sigma, order.sigma2);
        case mirrored_line:
        case two_lines:
        case two_mirrored_lines:
            return shift_lines(n, storage, matrix, order, trtype != mirrored_line, trtype != two_lines);
    }
}

void trima(int n, cints ia, cints ja, reals a) {
    for (int r = 1; r <= n; ++r)
        for (int k = ia(r); k < ia(r + 1); ++k) a(k) = ja(k) == r ? 1 - a(k) : -a(k);
}

void trdsh(int n, cints ia, cints ja, reals a, double sigma) { trlsh(n, ia, ja, a, n, sigma); }

void trlsh(int n, cints ia, cints ja, reals a, int k, double sigma) {
    require(k >= 0 && k <= n);
    // With n = 5 and k = 2 these are rows 4 and 5; k = n covers the whole diagonal.
    Line{n - k + 1, n, 0}.add(ia, ja, a, sigma);
}

void trsdsp(int n, int storage, cints ia, cints ja, reals a, int& i, int& j, double sigma) {
    line_from(n, storage, i, j).add(ia, ja, a, sigma);
}

void trsdrl(int n, int storage, cints ia, cints ja, reals a, int& i, int& j, double sigma) {
    // A stored row that holds both positions keeps its sum.
    trsddg(n, storage, ia, ja, a, i, j, sigma, -sigma);
}

void trsddg(int n, int storage, cints ia, cints ja, reals a, int& i, int& j, double sigma, double sigma2) {
    trsdsp(n, storage, ia, ja, a, i, j, sigma);
    if (i != j) trdsh(n, ia, ja, a, sigma2);
}

void tradij(int n, int storage, ints ia, ints ja, reals a, int& i, int& j, double sigma) {
    const Line entry = entry_at(n, storage, i, j);
    // The count is 0 or 1; with 0 only the value changes and no entry moves.
    entry.fill(n, ia, ja, a, sigma, entry.count_missing(ia, ja));
}

void tradijr(int n, int storage, ints ia, Array<int>& ja, Array<double>& a, int& i, int& j, double sigma) {
    entry_at(n, storage, i, j).grow_and_fill("tradijr", n, ia, ja, a, sigma);
}

void trsdfl(int n, int storage, ints ia, Array<int>& ja, Array<double>& a, int& i, int& j, double sigma) {
    line_from(n, storage, i, j).grow_and_fill("trsdfl", n, ia, ja, a, sigma);
}

void asqt(int n, int m, cints ia, cints ja, creals a, Array<int>& iao, Array<int>& jao, Array<double>& ao) try {
    Array<int> iat(m + 1), jat(ia(n + 1) - 1);
    Array<double> at(jat.size());
    trnrec(n, m, ia, ja, a, iat, jat, at);

    int entries, empty_columns;
    iao.resize(m + 1);
    // Counts first: `entries` and the row pointers must be known before jao and ao can be sized
    // and prdupn can fill them.
    prdcnt2(m, m, entries, iat, jat, ia, ja, iao, diagonal_in_front);
    jao.resize(entries);
    ao.resize(entries);
    prdupn(m, m, iat, jat, at, ia, ja, a, iao, jao, ao);
    adgsrt(m, iao, jao, ao, empty_columns);
    css2csr(m, iao, jao, ao);
} catch (const std::bad_alloc&) { fail_to_allocate("asqt"); }

void asqtrep(int n, int m, Array<int>& ia, Array<int>& ja, Array<double>& a) {
    // asqt reads A until the product is finished, so the result needs arrays of its own before the
    // exchange.
    Array<int> iao, jao;
    Array<double> ao;
    asqt(n, m, ia, ja, a, iao, jao, ao);
    ia.swap(iao);
    ja.swap(jao);
    a.swap(ao);
}

}  // namespace torvenix

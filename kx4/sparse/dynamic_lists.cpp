/*
 * Carries matrices from compressed rows into pools where lists have room to grow, and back. load
 * serves cs2ds2 and cs2ds2s: it sizes and clears both pools, lays the lists out with gaps and then
 * fills them. On the way back the row starts are built up list by list, so the lists may lie in
 * the pool in any order.
 */
#include "kx4/sparse/dynamic_lists.h"

#include <algorithm>
#include <cassert>

#include "kx4/common/errors.h"
#include "kx4/common/growth.h"
#include "kx4/sparse/rows.h"

namespace torvenix {

namespace {

/// Lengthens the index pool, and the value pool with it, to at least `target` places.
void reach(std::int64_t target, int& size, Array<int>& ind, Array<double>* val) {
    if (size >= target) return;
    const std::int64_t old = size, increment = target - old;
    size = static_cast<int>(realloci(ind, old, increment));
    if (val) reallocr(*val, old, increment);
}

/// An empty pool for n lists.
void clear(int n, std::int64_t target, dspool& pool, bool with_values) {
    reach(target, pool.size, pool.ind, with_values ? &pool.val : nullptr);
    pool.ind.release();  // fresh zero pages cost nothing until they are used
    pool.ind = allocated<int>("cs2ds2", pool.size, 0);
    pool.ind(pool.size) = 1;
    if (with_values) pool.val.resize(pool.size);
    pool.start = allocated<int>("cs2ds2", n + 1);
    pool.len = allocated<int>("cs2ds2", n, 0);
}

/// Lays the lists out by their lengths.
void place_lists(int n, dspool& pool, int gap) {
    pool.start(1) = 1;
    // A negative gap counts as 0; load passes gap - 1, which is -1 when gap is 0. Lengths 2 and 3
    // with gap 1 give the starts 1, 4 and 8, and hwm = 7 takes in the free place behind the last
    // list.
    for (int i = 1; i <= n; ++i) pool.start(i + 1) = pool.start(i) + pool.len(i) + std::max(gap, 0);
    pool.hwm = pool.start(n + 1) - 1;
}

void load(int n, cints ia, cints ja, creals a, dsfactor& factor, int gap, bool transposed) {
    auto& [columns, rows, entries, spare] = factor;
    // The second bound is room for end - 1 entries, gap places for each of n lists and the closing
    // place. The first leaves room for fill: 10 entries give end = 11, and with n = 4 and gap = 2
    // the target is max(32, 19) = 32.
    const std::int64_t end = ia(n + 1), target = std::max(3 * end - 1, end + std::int64_t{n} * gap);
    clear(n, target, columns, true);
    clear(n, target, rows, false);
    entries = ia(n + 1) - 1;

    for (int i = 1; i <= n; ++i) rows.len(i) = ia(i + 1) - ia(i);
    place_lists(n, rows, gap - 1);
    for (int i = 1; i <= n; ++i)
        for (int k = 0; k < rows.len(i); ++k) rows.ind(rows.start(i) + k) = ja(ia(i) + k);

    if (transposed)
        for (int p = 1; p < end; ++p) ++columns.len(ja(p));
    else columns.len = rows.len;
    place_lists(n, columns, transposed ? gap : gap - 1);
    // The lengths were needed to place the lists; now they restart at 0 and count the entries put
    // in, which brings them back to the same values.
    columns.len.fill(0);
    for (int i = 1; i <= n; ++i)
        for (int p = ia(i); p < ia(i + 1); ++p) {
            // Rows are taken in ascending order, so the transposed case yields columns with
            // ascending row numbers.
            const int list = transposed ? ja(p) : i, place = columns.start(list) + columns.len(list)++;
            columns.ind(place) = transposed ? i : ja(p);
            columns.val(place) = a(p);
        }
}

}  // namespace

void cs2ds2(int n, cints ia, cints ja, creals a, dsfactor& factor, int gap) {
    load(n, ia, ja, a, factor, gap, true);
}
void cs2ds2s(int n, cints ia, cints ja, creals a, dsfactor& factor, int gap) {
    load(n, ia, ja, a, factor, gap, false);
}

void csr2dsc3(int n, cints ia, cints ja, ints cstart, Array<int>& cind, Array<double>& cval, int& csize,
              ints rstart, Array<int>& rind, int& rsize) {
    reach(ia(n + 1), rsize, rind, nullptr);
    reach(ia(n + 1), csize, cind, &cval);
    rsize = csize = ia(n + 1);
    for (int p = 1; p <= csize; ++p) cval(p) = 0;

    Array<int> next = allocated<int>("csr2dsc3", n + 1, 0);
    int to = 1;
    for (int i = 1; i <= n; ++i) {
        rstart(i) = to;
        for (int p = ia(i); p < ia(i + 1); ++p)
            if (ja(p) >= i) {
                rind(to++) = ja(p);
                ++next(ja(p));
            }
    }
    cstart(1) = 1;
    // next(j) turns from a count into the next free place of column j, one behind its start
    // because the diagonal takes the first place. Counts 1, 2 and 3 give the starts 1, 2, 4 and 7.
    for (int j = 1; j <= n; ++j) {
        cstart(j + 1) = cstart(j) + next(j);
        next(j) = cstart(j) + 1;
        cind(cstart(j)) = j;
        cval(cstart(j)) = 1;
    }
    // Only indices are written here: the off-diagonal values keep the 0 set above, which makes the
    // columns a unit matrix.
    for (int i = 1; i <= n; ++i)
        for (int p = ia(i); p < ia(i + 1); ++p)
            if (ja(p) > i) cind(next(ja(p))++) = i;
}

void dspcmp(int n, dspool& columns, int k, int& spare) { columns.compact(n, n - k, spare); }
void dspcmpi(int n, dspool& rows, int& spare) { rows.compact(n, n, spare); }

void ds2csr2(int n, cints start, cints len, cints ind, creals val, ints ia, ints ja, reals a) {
    ia(1) = 1;
    for (int i = 1; i <= n; ++i) {
        for (int k = 0; k < len(i); ++k) {
            ja(ia(i) + k) = ind(start(i) + k);
            a(ia(i) + k) = val(start(i) + k);
        }
        ia(i + 1) = ia(i) + len(i);
    }
}

// The places are freed after the whole copy. start and len are not changed, though the places they
// name are free from then on.
void ds2csr1(int n, cints start, cints len, ints ind, creals val, ints ia, ints ja, reals a) {
    ds2csr2(n, start, len, ind, val, ia, ja, a);
    for (int i = 1; i <= n; ++i)
        for (int k = 0; k < len(i); ++k) ind(start(i) + k) = 0;
}

void ds2csr3(int n, cints start, creals pvt, cints ind, cints len, creals val, ints ia, ints ja, reals a, int flag,
             cints col) {
    ds2csr2(n, start, len, ind, val, ia, ja, a);
    if (flag != 0) return;
    // Sorting moves entries, so the pivot's place is searched for afterwards. A row without column
    // col(i) keeps its values.
    srtcsr(n, ia, ja, a);
    for (int i = 1; i <= n; ++i)
        for (int p = ia(i); p < ia(i + 1); ++p)
            if (ja(p) == col(i)) a(p) = pvt(i);
}

void ainvfc(int n, cints start, creals pvt, cints ind, cints len, creals val, ints ia, ints ja, reals a, int flag) {
    ds2csr2(n, start, len, ind, val, ia, ja, a);
    if (flag != 0) return;
    srtcsr(n, ia, ja, a);
    for (int i = 1; i <= n; ++i) {
        assert(len(i) > 0);  // the entry would be that of the row before
        // After sorting this is the entry with the largest column number, the diagonal one in a
        // lower triangle.
        a(ia(i + 1) - 1) = pvt(i);
    }
}

// Indices and rows both shift down by k: with k = 2, index 5 in list 4 becomes column 3 of row 2.
// A list with no index above k gives an empty row.
void dsschur(int n, int k, cints start, cints len, cints ind, creals val, ints ia, ints ja, reals a) {
    int to = 1;
    ia(1) = to;
    for (int i = k + 1; i <= n; ++i) {
        for (int p = start(i); p < start(i) + len(i); ++p)
            if (ind(p) > k) {
                ja(to) = ind(p) - k;
                a(to++) = val(p);
            }
        ia(i - k + 1) = to;
    }
}

// n counts operations here, not unknowns. A step reads x as the steps with larger t left it, so
// the order matters.
void elmrev(int n, cints it, cints is, creals s, reals x) {
    for (int t = n; t >= 1; --t) x(it(t)) += s(t) * x(is(t));
}

}  // namespace torvenix

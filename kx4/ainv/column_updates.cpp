/*
 * Performs single elimination steps on sparse lists kept in pools: a multiple of the pivot vector
 * in aistep is subtracted from each list the step names, small results are dropped and new entries
 * filled in. Two schemes share subtract for this. BucketUpdate finds its lists through buckets
 * chained by the index they need next; BlockUpdate works on columns mirrored by row lists and
 * gathers the multiples of the following step itself. For reflections, aihhpiv computes the pivot
 * and the multiples. The work vector w must be zero when a step begins, and each step leaves it
 * so.
 */
#include "kx4/ainv/column_updates.h"

#include <cmath>

#include "kx4/common/vectors.h"
#include "kx4/preconditioner/pivots.h"

namespace torvenix {

namespace {

bool above(double value, double threshold) { return !(std::abs(value) <= threshold); }

/// The entries of a list; the start of an empty one means nothing.
template <class T>
View<T> entries_of(const dspool& pool, View<T> array, int list) {
    return pool.len(list) > 0 ? array.part(pool.start(list), pool.len(list)) : View<T>();
}
cints indices(const dspool& pool, int list) { return entries_of<const int>(pool, pool.ind, list); }

/// Subtracts a multiple of the pivot vector from a list, behind its first `finished` entries, and returns how many
/// entries left it. Entry e of the vector has the index index(e). stays(i, value) decides on a changed entry, and
/// fill(i, value) is offered every new one.
template <class Index, class Stays, class Fill>
int subtract(dspool& pool, int list, int finished, aistep& step, double multiple, Index index, Stays stays,
             Fill fill) {
    for (int e = 1; e <= step.pn; ++e) step.w(index(e)) = -multiple * step.pval(e);
    int dropped = 0;
    for (int p = pool.start(list) + finished; p < pool.start(list) + pool.len(list); ++p) {
        // Taking the value out of w marks it as used, so what is left there after the loop is the
        // fill.
        const double change = std::exchange(step.w(pool.ind(p)), 0);
        if (change == 0 || stays(pool.ind(p), pool.val(p) += change)) continue;
        pool.ind(p) = 0;
        ++dropped;
    }
    if (dropped > 0) pool.squeeze(list, dropped);
    // Fill comes last because it may compact the pool and move the list; from here on no place in
    // the pool is remembered.
    for (int e = 1; e <= step.pn; ++e)
        if (const double value = std::exchange(step.w(index(e)), 0); value != 0) fill(index(e), value);
    return dropped;
}

/// Begins a list above all others; false when the pool ends there.
bool open(dspool& pool, int list, double value) {
    // Refuses even when one slot is left: size 10 and hwm 9 give 10 >= 10. The first entry of a
    // list carries the list's own number as its index.
    if (pool.hwm + 1 >= pool.size) return false;
    pool.start(list) = pool.hwm + 1;
    pool.len(list) = 0;
    return pool.append(list, list, value);
}

/// One step on the lists of a bucket.
struct BucketUpdate {
    int nh, nc;
    aibuckets& buckets;
    aistep& step;
    double relative, absolute;
    int key;
    cints map;
    dspool& lists = buckets.lists;

    /// Heads are divided by `divisor`; the new list begins with `first_value`.
    poolstatus run(double divisor, double first_value) {
        step.nj = 0;
        // The whole chain is copied to jlist before the first update, since advance rewires link.
        // The divided head is stored and also serves as the multiple.
        for (int u = buckets.link(key); u != 0; u = buckets.link(u))
            enlist(u, lists.val(buckets.head(u)) /= divisor);
        // The new list is updated like the others, but with nothing behind its first entry it
        // receives only fill: -first_value times the pivot vector.
        enlist(key, first_value);

        bool fits = open(lists, key, first_value);
        if (fits) {
            buckets.head(key) = lists.start(key);
            ++buckets.entries;
        }
        for (int t = 1; fits && t <= step.nj; ++t) fits = update(step.jlist(t), step.mult(t));
        dfill1(step.nj, 0, step.mult);
        return fits ? room_found : column_pool_full;
    }

    void enlist(int u, double multiple) {
        step.jlist(++step.nj) = u;
        step.mult(step.nj) = multiple;
    }

    bool update(int u, double multiple) {
        const double threshold = std::max(std::abs(relative * lists.val(lists.start(u))), absolute);
        // The entries up to the head are finished. They are counted, not located, because dropping
        // and filling can move the list.
        const int finished = buckets.head(u) - lists.start(u) + 1, length = lists.len(u);
        bool fits = true;
        subtract(
            lists, u, finished, step, multiple, [&](int e) { return map(step.pind(e)); },
            [&](int, double value) { return above(value, threshold); },
            [&](int i, double value) {
                if (!fits || !above(value, threshold) || lists.append(u, i, value)) return;
                compact();
                fits = lists.append(u, i, value);
            });
        buckets.entries += lists.len(u) - length;
        buckets.head(u) = lists.start(u) + finished - 1;
        if (fits) advance(u);
        return fits;
    }

    void compact() {
        // Heads are places in the pool, so they become distances from the start of their list
        // while compaction moves the lists, and places again afterwards.
        for (int i = 1; i <= nh; ++i) buckets.head(i) -= lists.start(i);
        dspcmpa(nc, lists, 1, key, buckets.spare);
        for (int i = 1; i <= nh; ++i) buckets.head(i) += lists.start(i);
        ++lists.compactions;
    }

    /// The smallest unfinished index of list u becomes its head.
    void advance(int u) {
        // Starting at nh + 1 keeps larger indices from becoming heads. With nh 5 and the indices
        // 7, 4, 6 behind the head, 4 is swapped to the front and the list joins bucket 4. If
        // nothing qualifies, the list joins no bucket.
        int smallest = nh + 1, place = 0;
        for (int p = buckets.head(u) + 1; p < lists.start(u) + lists.len(u); ++p)
            if (lists.ind(p) < smallest) smallest = lists.ind(place = p);
        if (place == 0) return;
        const int head = ++buckets.head(u);
        std::swap(lists.ind(head), lists.ind(place));
        std::swap(lists.val(head), lists.val(place));
        // link has two roles: at an index it names the first list of that bucket, at a list the
        // next one in the same bucket.
        buckets.link(u) = std::exchange(buckets.link(smallest), u);
    }
};

/// One step on columns, their row lists and the collector of a block.
struct BlockUpdate {
    int n;
    dsfactor& factor;
    aistep& step;
    double tolerance;
    int block;
    aicollector& collector;
    cints mark;
    poolstatus status = room_found;

    poolstatus run(int key) {
        // Updates can compact the column pool, so the pivot vector is read from a copy.
        copy_pivot_column(key);
        collector.lists.empty(block);  // of what a step without room has left
        if (open(collector.lists, block, -1 / step.pivot)) {
            collector.first(block) = collector.lists.start(block);
            ++collector.entries;
            // Column key leaves the row lists, so a search through the rows no longer meets it;
            // its own entries stay.
            for (const int i : indices(factor.columns, key)) factor.rows.remove(i, key);
        } else {
            status = column_pool_full;
        }
        for (int t = 1; status == room_found && t <= step.nj; ++t) update(step.jlist(t), step.mult(t));
        ifill1(step.pn, 0, step.pind);
        dfill1(step.pn, 0, step.pval);
        if (status == room_found) hand_over();
        return status;
    }

    void copy_pivot_column(int key) {
        const dspool& columns = factor.columns;
        step.pn = columns.len(key);
        icopy1(step.pn, indices(columns, key), step.pind);
        dcopy1(step.pn, entries_of<const double>(columns, columns.val, key), step.pval);
        if (ifindv(step.pind, step.pn, key) != 0) return;
        // A column may be stored without its unit diagonal, but the update needs that entry.
        step.pind(++step.pn) = key;
        step.pval(step.pn) = 1;
    }

    void update(int j, double multiple) {
        const int dropped = subtract(
            factor.columns, j, 0, step, multiple, [&](int e) { return step.pind(e); },
            [&](int i, double value) {
                // The diagonal never leaves. A changed entry in a row of this block moves to the
                // collector whatever its size, or stays if the collector is full; any other leaves
                // when it falls to the tolerance. The row list must then lose j as well.
                const bool leaves = i != j && (mark(i) == block ? collect(j, value) : !above(value, tolerance));
                if (leaves) factor.rows.remove(i, j);
                return !leaves;
            },
            [&](int i, double value) {
                if (status != room_found || !above(value, tolerance)) return;
                if (mark(i) == block) collect(j, value);
                else fill(i, j, value);
            });
        factor.entries -= dropped;
    }

    bool collect(int j, double value) {
        const bool fits = collector.lists.append(block, j, value);
        if (fits) ++collector.entries;
        else status = column_pool_full;
        return fits;
    }

    void fill(int i, int j, double value) {
        if (!insert(factor.columns, j, i, value, block)) {
            status = column_pool_full;
        } else if (!insert(factor.rows, i, j, 0, 0)) {
            // Columns and rows must describe the same pattern, so the column entry is taken back
            // when its row has no room.
            factor.columns.remove(j, i);
            status = row_pool_full;
        } else {
            ++factor.entries;
        }
    }

    /// At either end of a list, after one compaction if need be.
    bool insert(dspool& pool, int list, int index, double value, int finished_lists) {
        const auto put = [&] { return pool.prepend(list, index, value) || pool.append(list, index, value); };
        if (put()) return true;
        dspcmpa(n, pool, 1, finished_lists, factor.spare);
        ++pool.compactions;
        return put();
    }

    /// What was gathered becomes the work of the next step; a block of several rows can name a column more than
    /// once.
    void hand_over() {
        dspool& lists = collector.lists;
        const int first = lists.start(block);
        step.nj = lists.len(block) - 1;
        if (step.jlist.size() < step.nj) step.jlist.resize(step.nj);
        if (step.mult.size() < step.nj) step.mult.resize(step.nj);
        icopy1(step.nj, lists.ind.from(first + 1), step.jlist);
        dcopy1(step.nj, lists.val.from(first + 1), step.mult);
        lists.empty(block);
        // This list was opened above all others, so lowering hwm lets the next one begin at the
        // same place.
        lists.hwm = first - 1;
    }
};

/// Turns column j into the vector of its reflection, and returns beta. `diagonal` is the place of its entry j, or
/// 0. A replaced pivot can cancel that entry; `floor` is the divisor then.
double make_reflection(dspool& columns, int j, int diagonal, double pivot, double floor) {
    const double d = diagonal ? columns.val(diagonal) : 0;
    // With d = 3 and pivot 5 the divisor is 8, an entry 4 becomes 0.5 and beta is 3 / 5 + 1 = 1.6.
    // Without a stored diagonal d is 0 and beta is 1.
    const double divisor = d + pivot != 0 ? d + pivot : floor;
    for (double& value : entries_of<double>(columns, columns.val, j)) value /= divisor;
    if (diagonal) columns.val(diagonal) = 1;
    return d / pivot + 1;
}

/// step.jlist := the columns with an entry in one of the rows of column j, or in row `unit`.
void list_coupled_columns(const dsfactor& factor, int j, int unit, aistep& step) {
    const auto take_row = [&](int i) {
        for (const int c : indices(factor.rows, i))
            if (!std::exchange(step.marker(c), 1)) step.jlist(++step.nj) = c;
    };
    for (const int i : indices(factor.columns, j)) take_row(i);
    take_row(unit);
    // The flags let a column that meets several of the rows be listed once; only those set here
    // are cleared.
    isetc(0, step.nj, step.jlist, step.marker);
}

double product_with(const dspool& columns, int c, creals w) {
    double sum = 0;
    for (int p = columns.start(c), end = p + columns.len(c); p < end; ++p)
        if (w(columns.ind(p)) != 0) sum += w(columns.ind(p)) * columns.val(p);
    return sum;
}

}  // namespace

poolstatus aibkup1(int nh, int nc, aibuckets& buckets, aistep& step, double relative, double absolute, int key,
                   cints map) {
    return BucketUpdate{nh, nc, buckets, step, relative, absolute, key, map}.run(step.pivot, 1);
}

poolstatus aibkup2(int nh, int nc, aibuckets& buckets, aistep& step, double relative, double absolute, int key,
                   cints map) {
    // The signs differ from aibkup1: with pivot 2 a head 6 becomes -3 and the new list starts with
    // -0.5, where aibkup1 gives 3 and 1.
    return BucketUpdate{nh, nc, buckets, step, relative, absolute, key, map}.run(-step.pivot, -1 / step.pivot);
}

poolstatus aiupdrc(int n, dsfactor& factor, aistep& step, double tolerance, int key, int block,
                   aicollector& collector, cints mark) {
    return BlockUpdate{n, factor, step, tolerance, block, collector, mark}.run(key);
}

void aihhpiv(int n, dsfactor& factor, aistep& step, int j, int unit, double small, double replacement,
             double drop) {
    dspool& columns = factor.columns;
    int diagonal;
    double& pivot = step.pivot;
    pivot = dslnorm(columns, j, diagonal);
    // With the sign of the diagonal, d + pivot adds magnitudes and cannot cancel.
    if (diagonal && columns.val(diagonal) < 0) pivot = -pivot;
    if (std::abs(pivot) < small) pivot = replacement;
    const double floor = std::max(small, smallest_pivot);
    if (pivot == 0) pivot = floor;
    step.nj = 0;
    if (unit == n) return;

    const double beta = make_reflection(columns, j, diagonal, pivot, floor);
    // For a pivot of 4, drop 0.1 and small 0.01, products up to 0.4 are ignored; the threshold
    // never falls below small.
    const double threshold = std::max((std::abs(pivot) >= small ? drop : replacement / 2) * std::abs(pivot), small);
    const cints rows = indices(columns, j);
    step.w(unit) = 1;
    dscat(columns.len(j), rows, entries_of<double>(columns, columns.val, j), step.w);
    list_coupled_columns(factor, j, unit, step);
    // The list is filtered in place: nj restarts at 0 and cannot overtake the place being read, so
    // no candidate is overwritten unread.
    for (const int c : step.jlist.part(1, std::exchange(step.nj, 0)))
        if (const double product = product_with(columns, c, step.w); c != j && above(product, threshold)) {
            step.jlist(++step.nj) = c;
            step.mult(step.nj) = product * beta;
        }
    for (const int i : rows) step.w(i) = 0;
    step.w(unit) = 0;
}

void aiunipt(int n, int m, cints ia, cints ja, creals a, ints ib, ints jb, reals b) {
    int next = ib(1) = 1;
    for (int i = 1; i <= n; ++i) {
        for (int k = ia(i); k < ia(i + 1); ++k) {
            // Rows beyond m get 1 for every entry they hold. In earlier rows the diagonal becomes
            // 1, other entries in columns up to m vanish and the rest are copied: with m = 2, a
            // row 1 holding 4, 3, 7 in columns 1, 2, 5 becomes 1, 7 in columns 1, 5.
            const bool unit = i > m || ja(k) == i;
            if (!unit && ja(k) <= m) continue;
            jb(next) = ja(k);
            b(next++) = unit ? 1 : a(k);
        }
        ib(i + 1) = next;
    }
}

void dspcmpa(int n, dspool& pool, int first, int m, int& room) { pool.compact(n, std::max(n - m, 0), room, first); }

void dspcmpb(int n, dspool& pool, int first, int& room) { pool.compact(n, n, room, first); }

double dslnorm(const dspool& pool, int j, int& pos) {
    // A place in the pool, or 0 if the column stores no entry j; make_reflection relies on that 0.
    pos = 0;
    for (int p = pool.start(j), end = p + pool.len(j); p < end; ++p)
        if (pool.ind(p) == j) pos = p;
    return dmaxab(pool.len(j), entries_of<const double>(pool, pool.val, j));
}

}  // namespace torvenix

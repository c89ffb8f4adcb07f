/*
 * Decides whether triangular substitution gains from visiting rows by level, and rearranges a
 * matrix for it. Strip lets the same code walk a lower triangle downwards and an upper one
 * upwards, and Schedule turns the levels it finds into an order of visits. The constructor goes
 * strip by strip: it makes both orders while the indices are still in place, then rewrites the
 * entries and records runs of equally long rows, which the two substitutions follow.
 */
#include "kx4/sparse/level_order.h"

#include <algorithm>
#include <utility>

#include "kx4/sparse/buckets.h"

namespace torvenix {

namespace {

/// Some consecutive rows of a triangle, counted 1, 2, .. in the direction of its substitution. Row i has its
/// entries at begin(i) + skipped .. end(i) - 1.
struct Strip {
    int origin, direction, rows;
    cints begin, end;
    // 1 where begin(i) is the diagonal entry: the row does not wait for it, yet it moves with the
    // row.
    int skipped;

    static Strip lower(int first, int rows, cints ptr, cints diagonal) {
        return {first - 1, 1, rows, ptr, diagonal, 0};
    }
    // The origin lies one behind the strip, so row 1 is its last: first = 9 and rows = 4 give 12,
    // 11, 10, 9.
    static Strip upper(int first, int rows, cints ptr, cints diagonal) {
        return {first + rows, -1, rows, diagonal, ptr.from(2), 1};
    }

    int row(int r) const { return origin + direction * r; }
    int length(int i) const { return end(i) - begin(i) - skipped; }

    /// level(r + 1) := the level of row r, and level(1) := 0 for all that came before the strip.
    /// Returns the highest level.
    int find_levels(cints ind, ints level) const {
        int highest = level(1) = 0;
        for (int r = 1; r <= rows; ++r) {
            const int i = row(r);
            int needed = level(r + 1) = 0;
            // The rows needed come earlier in this direction, so their levels are final. Those
            // before the strip are clamped onto level(1): with a lower strip from row 9 on, column
            // 5 gives -3 and then 0, while column 10 gives 2 and reads level(3).
            for (int k = begin(i) + skipped; k < end(i); ++k)
                needed = std::max(needed, level(std::max(direction * (ind(k) - origin), 0) + 1));
            level(r + 1) = needed + 1;
            highest = std::max(highest, needed + 1);
        }
        return highest;
    }
};

/// Lists the rows of strips by level, and short rows of a level by length: loops of one length are foreseen.
class Schedule {
public:
    explicit Schedule(int most_rows) : key_(most_rows + 1), list_(most_rows) {}

    // The view returned lies in list_ and holds until the next call.
    cints of(const Strip& strip, cints ind) {
        constexpr int lengths = 8;
        const int keys = lengths * strip.find_levels(ind, key_);
        const ints key = key_.from(2), list = list_.part(1, strip.rows);
        // Each level has eight keys, longer rows first: level 2 and length 3 give 13, within 9 ..
        // 16. Lengths from 7 on share a key.
        for (int r = 1; r <= strip.rows; ++r)
            key(r) = lengths * key(r) - std::min(strip.length(strip.row(r)), lengths - 1);
        start_.resize(keys + 1);
        list_by_key(strip.rows, keys, key, start_, list);
        for (int& r : list) r = strip.row(r);
        return list;
    }

private:
    Array<int> key_, list_, start_;
};

template <class T>
void copy_to(Array<T>& room, View<T> values) {
    room.resize(values.size());
    std::ranges::copy(values, room.begin());
}

}  // namespace

bool level_order_pays(int n, cints ptr, cints diagonal, cints ind, const LevelLimits& limits) {
    if (n < limits.fewest_rows || ptr(n + 1) - 1 > std::int64_t{limits.longest_rows} * n) return false;
    const int rows = std::min(n, limits.strip), first = (n - rows) / 2 + 1;
    int waiting = 0;
    for (int i = first; i < first + rows; ++i)
        for (int k = ptr(i); k < diagonal(i); ++k) waiting += ind(k) == i - 1;
    if (2 * waiting < rows) return false;
    Array<int> level(rows + 1);
    // This asks for 1.5 rows per level in the mean: 8192 rows may have 5461 levels. A tridiagonal
    // matrix has one row per level and fails.
    return 3 * Strip::lower(first, rows, ptr, diagonal).find_levels(ind, level) <= 2 * rows;
}

LevelOrder::LevelOrder(int n, cints ptr, Array<int> diagonal, Array<int> ind, Array<double> val,
                       const LevelLimits& limits)
    : strip_(std::min(n, limits.strip)), ind_(std::move(ind)), val_(std::move(val)) {
    // Two schedules, because both orders of a strip are in use at once.
    Schedule lower_schedule(strip_), upper_schedule(strip_);
    Array<int> old_ind;
    Array<double> old_val;
    for (int end = 1; end <= n;) {
        const int first = end, rows = std::min(strip_, n + 1 - first);
        end += rows;
        const Strip lower = Strip::lower(first, rows, ptr, diagonal),
                    upper = Strip::upper(first, rows, ptr, diagonal);
        const cints lower_rows = lower_schedule.of(lower, ind_), upper_rows = upper_schedule.of(upper, ind_);

        const int before = ptr(first) - 1, entries = ptr(end) - ptr(first);
        copy_to(old_ind, ind_.part(before + 1, entries));
        copy_to(old_val, val_.part(before + 1, entries));
        int to = before + 1;
        const auto store = [&](const Strip& strip, cints order, Array<Run>& runs) {
            // No row has this length, so every call opens a new run and none reaches across
            // strips.
            int length = -1;
            for (const int i : order) {
                if (strip.length(i) != length) runs.append({to, 0, length = strip.length(i)});
                ++runs(runs.size()).rows;
                // Starts at begin(i) without the skip: a diagonal entry goes ahead of its upper
                // row, where backward reads the row number from it.
                for (int k = strip.begin(i) - before, stop = strip.end(i) - before; k < stop; ++k, ++to) {
                    ind_(to) = old_ind(k);
                    val_(to) = old_val(k);
                }
            }
        };
        store(lower, lower_rows, lower_);
        const std::int64_t earlier = upper_.size();
        store(upper, upper_rows, upper_);
        // Turned here and once more at the end: strips with runs a1 a2 and b1 b2 become a2 a1 b2
        // b1, then b1 b2 a1 a2.
        std::reverse(upper_.begin() + earlier, upper_.end());
        std::ranges::copy(lower_rows, &diagonal(first));  // these positions have served
    }
    std::ranges::reverse(upper_);  // the last strip first, and the runs of each as they were
    lower_rows_ = std::move(diagonal);
}

}  // namespace torvenix

/*
 * Holds the parts of a step that the right-looking builders share: starting Z, applying a finished
 * column to the later ones, and keeping the fill counters. The counters describe one factor at a
 * time, so count_from must run before each new one.
 */
#include "kx4/ainv/right/steps.h"

#include "kx4/common/errors.h"

namespace torvenix {

void RightLooking::start(cints ia, cints ja, int column_pool, int row_pool, cints perm) {
    z.columns.size = column_pool;
    z.rows.size = row_pool;
    z.spare = 1;
    count_from(n);
    if (perm.empty()) ainvini1(n, ia, ja, z, room_by_pattern, room_by_pattern, extra_list_room);
    else ainvini3(n, ia, ja, z, room_by_pattern, room_by_pattern, extra_list_room, perm);
}

void RightLooking::count_from(int entries) {
    z.entries = entries;
    fill = {};
    finished = 0;
}

void RightLooking::eliminate(int k, int column) {
    show_progress(k, " fill = ", z.entries);
    dsupd7(z, update(k, column));
    count_fill(k, z.columns.len(column));
}

dsstep RightLooking::update(int k, int column) {
    return {level,      n,         k,       column, step.pind, step.pval, step.pn,
            step.jlist, step.mult, step.nj, drop,   dropping,  step.w};
}

void RightLooking::count_fill(int k, int length) {
    finished += length;
    // Only unfinished columns count as fill: 100 entries in Z with 30 of them finished give 70.
    note_size(k, z.entries - finished);
}

bool RightLooking::note_size(int k, int size) {
    // An equal size does not replace the record, so fill.step names the first step that reached
    // the maximum.
    if (size <= fill.most) return false;
    fill.most = size;
    fill.step = k;
    return true;
}

ainvfill RightLooking::counts() const {
    ainvfill all = fill;
    all.size = z.entries;
    all.column_compactions = z.columns.compactions;
    all.row_compactions = z.rows.compactions;
    return all;
}

ainvfill RightLooking::counts(int& column_pool, int& row_pool) const {
    column_pool = z.columns.size;
    row_pool = z.rows.size;
    return counts();
}

void raise_pools(int m, cints ia, int& column_pool, int& row_pool) {
    constexpr int largest_pool = std::numeric_limits<int>::max() - 1;
    const std::int64_t entries = m < 1 ? 0 : ia(m + 1) - 1;
    // The product is formed in 64 bits and then capped: 800000000 entries would need 2400000000
    // places and get 2147483646.
    const int least = static_cast<int>(std::min<std::int64_t>(3 * entries, largest_pool));
    column_pool = std::max(column_pool, least);
    row_pool = std::max(row_pool, least);
}

Array<int> leading_rows(int m, int n, cints ia) {
    Array<int> pointers(std::max(n, 0) + 1, 1);
    // For m = 2, n = 4 and pointers 1, 3, 6 the result is 1, 3, 6, 6, 6.
    for (int i = 1; i <= n; ++i) pointers(i + 1) = i <= m ? ia(i + 1) : pointers(i);
    return pointers;
}

void fail_singular(std::string_view routine) { fail(routine, " matrix is structurally singular", 1041); }

}  // namespace torvenix

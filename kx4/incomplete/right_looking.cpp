/*
 * Carries a symmetric matrix through a right-looking factorization, from its stored form into
 * dynamic storage and row by row into the factor. The frame's constructor loads the matrix and
 * empties the factor; then, for a step, room is reserved, a row appended and the update described,
 * whose change in entries is measured. Finishing comes last, as it closes the row pointers and
 * hands out the counts.
 */
#include "kx4/incomplete/right_looking.h"

#include "kx4/common/errors.h"
#include "kx4/common/session.h"
#include "kx4/sparse/dynamic_lists.h"
#include "kx4/sparse/formats.h"
#include "kx4/sparse/triangles.h"

namespace torvenix {

namespace {

constexpr int gap_at_start = 5, gap_after_compaction = 1;  // free places behind a list

}  // namespace

SymmetricInput::SymmetricInput(std::string_view routine, int n, cints ia, cints ja, creals a, int format,
                               Triangles triangles)
    : routine(routine), n(n), ia(ia), ja(ja), a(a), format(format) {
    if (format != by_rows && format != one_triangle) fail(routine, " matrix format error", 1051);
    // Here the views stay on the caller's arrays; past this line they refer to the object's own
    // copies, so copying the object would leave views into another one's storage.
    if (format == by_rows || triangles == as_stored) return;
    both_triangles(n, ia, ja, a, own_ia_, own_ja_, own_a_);
    this->ia = own_ia_;
    this->ja = own_ja_;
    this->a = own_a_;
    this->format = by_rows;
}

EliminationFrame::EliminationFrame(const SymmetricInput& matrix, int dropping, Array<int>& pointer,
                                   Array<int>& index, Array<double>& value, icspace& space, icfill& fill)
    : routine_(matrix.routine),
      n_(matrix.n),
      relative_(session().mode(routine_).follow(dropping)),
      pointer_(pointer),
      index_(index),
      value_(value),
      space_(space),
      fill_(fill),
      room_(n_, space.data_size),
      accumulator_(n_, 0.0),
      active_(n_) {
    fill = {};
    pointer.resize(n_ + 1);
    pointer(1) = 1;
    index.resize(0);
    value.resize(0);
    // A negative starting length counts as 0.
    remaining_.columns.size = std::max(space.column_pool, 0);
    remaining_.rows.size = std::max(space.row_pool, 0);
    (matrix.format == by_rows ? cs2ds2 : cs2ds2s)(n_, matrix.ia, matrix.ja, matrix.a, remaining_, gap_at_start);
}

void EliminationFrame::make_room(int k, std::int64_t tested, std::int64_t entries) try {
    const std::int64_t last = index_.size() + entries;
    // Positions are ints, and the pointer behind the last row is one more than the size, so the
    // largest int itself is refused. The throw takes the same way out as a failed allocation.
    if (last >= std::numeric_limits<int>::max()) throw std::bad_alloc();
    room_.ask(k, index_.size() + tested, last);
    index_.reserve(last);
    value_.reserve(last);
} catch (const std::bad_alloc&) { room_.fail_to_grow(routine_); }

void EliminationFrame::store(int index, double value, const EntryList& rest) {
    index_.append(index);
    value_.append(value);
    for (const int i : rest.index) index_.append(i);
    for (const double v : rest.value) value_.append(v);
    // Points behind the row just stored: a first row with a leading entry and 3 others sets
    // pointer(2) = 5.
    pointer_(++rows_ + 1) = static_cast<int>(index_.size()) + 1;
}

// Mind the crossed names: the field m takes the step k, and the field k takes the column j.
dsstep EliminationFrame::step(int k, int j, const EntryList& vector, const EntryList& columns, double tolerance) {
    remaining_.spare = gap_after_compaction;  // a crowded pool may have lowered it
    return {.n = n_,
            .m = k,
            .k = j,
            .pind = vector.index,
            .pval = vector.value,
            .pn = vector.size(),
            .jlist = columns.index,
            .mult = columns.value,
            .nj = columns.size(),
            .tol = tolerance,
            .mode = relative_,
            .w = accumulator_};
}

void EliminationFrame::measure(int k, int change) {
    active_ += change;
    // Equality does not count, so the first step at the maximum is kept: from n = 10, changes of
    // +3, -2 and +2 give 13, 11 and 13, and the first of them stays recorded.
    if (active_ <= fill_.most) return;
    fill_.most = saturated(active_);
    fill_.step = k;
}

void EliminationFrame::finish() {
    // Carries the last pointer forward: with n = 5, 3 rows stored and pointer(4) = 9, pointer(5)
    // and pointer(6) become 9 too.
    for (int i = rows_ + 1; i <= n_; ++i) pointer_(i + 1) = pointer_(i);
    const dspool &columns = remaining_.columns, &rows = remaining_.rows;
    space_ = {room_.reported(), columns.size, rows.size};
    fill_.size = static_cast<int>(index_.size());
    fill_.row_compactions = rows.compactions;
    fill_.column_compactions = columns.compactions;
    fill_.reallocations = room_.growths();
    fill_.row_reallocations = rows.reallocations;
    fill_.column_reallocations = columns.reallocations;
}

}  // namespace torvenix

/*
 * Keeps the columns of a factor back to back in one-based compressed arrays and lengthens these
 * when the next column does not fit. A builder calls `make_room` before it stores, because `store`
 * and `append` write without a check of their own. Columns are closed in the order 1 to n, since
 * each `close` sets only the start of the column behind it.
 */
#include "kx4/ainv/left/factor.h"

#include "kx4/ainv/reports.h"
#include "kx4/common/errors.h"
#include "kx4/common/growth.h"
#include "kx4/platform/channels.h"

namespace torvenix {

void Progress::column(int i, int entries) const {
    if (progress_due(level, i)) write_line(unit, " nit =", i, " fill = ", entries);
    if (progress_due(screen_level, i)) write_line(screen, " nit =", i, " fill = ", entries);
}

Factor::Factor(std::string_view routine, int n, ints ptr, ints ind, reals val, std::int64_t room)
    : routine_(routine), n_(std::max(n, 0)), room_(room), ptr_(ptr), ind_(ind), val_(val) {
    ptr_(1) = 1;
}

Factor::Factor(std::string_view routine, int n, Array<int>& ptr, Array<int>& ind, Array<double>& val, int& size)
    : routine_(routine), n_(std::max(n, 0)), growing_ind_(&ind), growing_val_(&val), size_(&size) {
    room_ = size = std::max(size, 0);
    ptr_ = ptr = Array<int>(std::int64_t{n_} + 1);
    ind_ = ind = Array<int>(size);
    val_ = val = Array<double>(size);
    ptr_(1) = 1;
}

void Factor::make_room(Growth growth, int i, int more) {
    const std::int64_t need = std::int64_t{entries_} + more;
    // Arrays that can grow do so as soon as the entries would fill them exactly; with
    // `Growth::none` that is accepted, and only an entry more is fatal.
    if (need < room_) return;
    if (growth == Growth::none) {
        if (need > room_) fail_for_space(routine_);
        return;
    }
    lengthen(grown(growth, i, need), need, growth);
    if (growth_told_.screen_level >= 1) write_line(screen, growth_text_, room_);
    if (growth_told_.level >= 1) write_line(growth_told_.unit, growth_text_, room_);
}

/// The room that the rule gives.
std::int64_t Factor::grown(Growth growth, std::int64_t i, std::int64_t need) const {
    const std::int64_t square = std::int64_t{n_} * n_;
    // With n = 4, i = 3 and a length of 10, `by_room` adds (16 - 3) / 2 = 6 and gives 16, while
    // `by_need` adds (16 - 6 + 1) / 2 = 5 and gives 15.
    const std::int64_t most = (growth == Growth::by_room ? square - i * (i - 1) / 2 : square - i * (i - 1) + 1) / 2;
    // At least 1 is added, or a room of 0 would stay 0 and the loop below would not end.
    const auto doubled = [&](std::int64_t length) {
        return length + std::max<std::int64_t>(std::min(length, most), 1);
    };
    std::int64_t length = doubled(growth == Growth::by_need ? need : room_);
    while (growth == Growth::repeated_doubling && length <= need) length = doubled(length);
    return std::max(length, need);
}

void Factor::lengthen(std::int64_t length, std::int64_t need, Growth growth) try {
    constexpr std::int64_t longest = std::numeric_limits<int>::max() - 1;  // a pointer lies behind the last entry
    length = std::min(length, longest);
    if (length <= room_ || length < need) fail_for_space(routine_);
    if (growth == Growth::by_room) {
        realloci(*growing_ind_, room_, length - room_);
        reallocr(*growing_val_, room_, length - room_);
    } else {
        growing_val_->resize(length);
        growing_ind_->resize(length);
    }
    // Growth can move the arrays, so the views are taken anew before the next entry is stored.
    ind_ = *growing_ind_;
    val_ = *growing_val_;
    room_ = *size_ = static_cast<int>(length);
} catch (const std::bad_alloc&) { fail_for_space(routine_); }

void Factor::store(int j, cints indices, creals values) {
    std::copy(indices.begin(), indices.end(), ind_.part(entries_ + 1, indices.size()).begin());
    std::copy(values.begin(), values.end(), val_.part(entries_ + 1, values.size()).begin());
    entries_ += static_cast<int>(indices.size());
    close(j);
}

void Factor::move_diagonal_last() {
    // Needs an entry in every column; 3, 5, 7 becomes 7, 5, 3, so sorted order is lost.
    for (int j = 1; j <= n_; ++j) {
        std::swap(ind_(ptr_(j)), ind_(ptr_(j + 1) - 1));
        std::swap(val_(ptr_(j)), val_(ptr_(j + 1) - 1));
    }
}

// The views and `room_` are not renewed, so nothing may be stored afterwards.
void Factor::trim() {
    growing_ind_->resize(entries_);
    growing_val_->resize(entries_);
}

}  // namespace torvenix

// A factor that a left-looking builder stores column by column, and what the builder tells on the way.
#pragma once

#include <cstdint>
#include <string_view>

#include "kx4/platform/array.h"
#include "kx4/platform/channels.h"

namespace torvenix {

/// Where the progress lines go.
struct Progress {
    int level, unit;
    int screen_level = 0;

    /// For the builders whose screen has a level of its own, and so does not count as a channel.
    static Progress apart(int level, int unit, int screen_level) {
        return {level, unit > 0 ? unit : silence, screen_level};
    }
    void column(int i, int entries) const;
};

/// What happens when the entries reach the room. A growth adds no more than about half of what the columns to come
/// could need, and always reaches the need.
enum class Growth {
    none,               ///< entries beyond the room are error 1603
    by_room,            ///< the room is doubled; without memory error 1605, for the others 1603
    by_need,            ///< twice the entries that are needed
    doubling,           ///< as by_room, with a bound that falls faster
    repeated_doubling,  ///< until a place stays free
};

class Factor {
public:
    /// In the caller's arrays, which hold `room` entries and cannot grow. Fatal reports name the routine.
    Factor(std::string_view routine, int n, ints ptr, ints ind, reals val, std::int64_t room);
    /// In new arrays with room for `size` entries; they grow, and `size` with them.
    Factor(std::string_view routine, int n, Array<int>& ptr, Array<int>& ind, Array<double>& val, int& size);

    /// From level 1 on, every growth writes the text and the new room.
    void tell_growth(std::string_view text, Progress where) { growth_text_ = text, growth_told_ = where; }

    int order() const { return n_; }
    int entries() const { return entries_; }
    std::int64_t room() const { return room_; }
    cints indices(int j) const { return ind_.part(ptr_(j), ptr_(j + 1) - ptr_(j)); }
    reals values(int j) const { return val_.part(ptr_(j), ptr_(j + 1) - ptr_(j)); }

    /// For `more` entries, in step i.
    void make_room(Growth growth, int i, int more);
    /// An entry of the column that is open; `close` ends that column.
    void append(int index, double value) {
        ind_(++entries_) = index;
        val_(entries_) = value;
    }
    void close(int j) { ptr_(j + 1) = entries_ + 1; }
    void store(int j, cints indices, creals values);

    /// The diagonal entry of every column, so far its first, becomes its last.
    void move_diagonal_last();
    /// Shortens arrays that can grow to the entries that they hold.
    void trim();

private:
    std::int64_t grown(Growth growth, std::int64_t i, std::int64_t need) const;
    void lengthen(std::int64_t length, std::int64_t need, Growth growth);

    std::string_view routine_;
    int n_, entries_ = 0;
    std::int64_t room_;
    ints ptr_, ind_;
    reals val_;
    Array<int>* growing_ind_ = nullptr;
    Array<double>* growing_val_ = nullptr;
    int* size_ = nullptr;
    std::string_view growth_text_;
    Progress growth_told_{0, silence};
};

}  // namespace torvenix

// The length that a builder reports for its data structures. Memory grows by need; this number follows the
// builder's own rule of growth, so that callers can compare runs and choose their next start size.
#pragma once

#include <algorithm>
#include <cstdint>

#include "kx4/platform/array.h"

namespace torvenix {

class ReportedLength {
public:
    explicit ReportedLength(std::int64_t start) : length_(std::max<std::int64_t>(start, 0)) {}

    /// One growth: by `increment`, by 1 at least, and at least to `need`.
    void grow(std::int64_t increment, std::int64_t need = 0) {
        length_ = std::max(length_ + std::max<std::int64_t>(increment, 1), need);
        ++growths_;
    }
    /// As many growths by `increment(length())` as it takes to reach `need`.
    template <class Increment>
    void make_room(std::int64_t need, Increment increment) {
        while (length_ < need) grow(increment(length_));
    }

    std::int64_t length() const { return length_; }
    /// The length as far as an integer holds it.
    int reported() const { return saturated(length_); }
    int growths() const { return growths_; }

private:
    std::int64_t length_;
    int growths_ = 0;
};

}  // namespace torvenix

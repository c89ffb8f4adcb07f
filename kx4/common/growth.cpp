/*
 * Lengthens work arrays, ending the run with error 1605 when that fails, and estimates the room
 * that the remaining steps will take, with int as the limit.
 */
#include "kx4/common/growth.h"

#include "kx4/common/errors.h"

namespace torvenix {

namespace {

constexpr std::int64_t longest = std::numeric_limits<int>::max();

template <class T>
std::int64_t grow(Array<T>& array, std::int64_t old_length, std::int64_t increment, std::string_view routine) {
    const auto lengthens = [&](std::int64_t length) { return length > old_length && length <= longest; };
    std::int64_t length = old_length + increment;
    // Also taken when the increment leads beyond int: 1900000000 plus 300000000 is too long, a
    // tenth more is 2090000000 and fits. From 9 entries a tenth adds nothing, which counts as a
    // failure below.
    if (!lengthens(length)) length = old_length + old_length / 10;
    try {
        if (!lengthens(length)) throw std::bad_alloc();
        array.resize(length);
    } catch (const std::bad_alloc&) { fail(routine, " Allocation failure", 1605); }
    return length;
}

}  // namespace

std::int64_t realloci(Array<int>& array, std::int64_t old_length, std::int64_t increment) {
    return grow(array, old_length, increment, "realloci");
}
std::int64_t reallocr(Array<double>& array, std::int64_t old_length, std::int64_t increment) {
    return grow(array, old_length, increment, "reallocr");
}

int stestim(int n, int q, int r) {
    const double all = static_cast<double>(n) * n;
    const double done = 0.5 * q * (q + 1.0);
    const double rest = (all - done) / done * r;
    // For n = 100, q = 10, r = 110, done is 55 and rest is 9945 / 55 * 110 = 19890. The cap leaves
    // out the r entries already taken; q = 0 divides by zero and ends at the cap too.
    return rest < longest ? static_cast<int>(rest) : static_cast<int>(longest) - r;
}

}  // namespace torvenix

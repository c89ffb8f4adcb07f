/*
 * Scans the upper triangle for scales and drop thresholds, from ia(i) + 1 on for the others since
 * a row starts with its diagonal, and keeps account of the length that a factor is reported to
 * need.
 */
#include "kx4/incomplete/ic_rules.h"

#include <algorithm>

#include "kx4/common/errors.h"

namespace torvenix {

Array<double> UpperRows::diagonal_times(double factor) const {
    Array<double> scaled(n);
    for (int i = 1; i <= n; ++i) scaled(i) = diagonal(i) * factor;
    return scaled;
}

double UpperRows::scale(double least) const {
    double on_diagonal = 0, beside = 0;
    for (int i = 1; i <= n; ++i) {
        on_diagonal = std::max(on_diagonal, std::abs(diagonal(i)));
        for (int k = ia(i) + 1; k < ia(i + 1); ++k) beside = std::max(beside, std::abs(a(k)));
    }
    return std::max({on_diagonal, beside / n, least});
}

double UpperRows::threshold(int i, double drop_tolerance, bool relative) const {
    if (!relative) return drop_tolerance;
    double sum = 0;
    for (int k = ia(i) + 1; k < ia(i + 1); ++k) sum += std::abs(a(k));
    // As a double, so that the square cannot overflow an int. A row 4, -1, 2 has the sum 3 and the
    // count 3: a drop tolerance of 0.09 becomes 0.09 * 7 / 9 = 0.07.
    const double count = ia(i + 1) - ia(i);
    return drop_tolerance * (sum + diagonal(i)) / (count * count);
}

void FactorRoom::ask(std::int64_t k, std::int64_t tested, std::int64_t last) {
    if (length() > tested) return;
    if (growth_ == doubles_need) return grow(0, tested + std::min(tested, (square_ - k * (k - 1) + 1) / 2));
    // With n = 10 at step 5 the limit is (100 - 10) / 2 = 45: a length of 30 gains 30, one of 60
    // gains 45.
    const auto increment = [&](std::int64_t length) { return std::min(length, (square_ - k * (k - 1) / 2) / 2); };
    grow(increment(length()));
    make_room(last, increment);
}

void FactorRoom::fail_to_grow(std::string_view routine) const {
    if (growth_ == doubles_need) fail_for_space(routine);
    fail("realloci", " Allocation failure", 1605);
}

void fail_for_capacity(std::string_view routine) {
    fail(routine, " Allocated space is not sufficient", 1101, "TORVENIX");
}

}  // namespace torvenix

// Numbers in fields of fixed width, written and read.
#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstdlib>
#include <cstring>
#include <limits>
#include <span>

#include "kx4/platform/channels.h"

namespace torvenix {

namespace {

constexpr int longest = std::tuple_size_v<decltype(Field::text)>;

/// Aligns a number to the right, `behind` blanks after it.
Field aligned(std::string_view number, int width, int behind = 0) {
    char shorter[longest];
    width = std::min(width, longest);
    if (static_cast<int>(number.size()) + behind > width) {  // the 0 before the point can go
        const size_t zero = number.starts_with('-');
        if (number.substr(zero).starts_with("0.")) {
            std::copy(number.begin(), number.begin() + zero, shorter);
            std::copy(number.begin() + zero + 1, number.end(), shorter + zero);
            number = {shorter, number.size() - 1};
        }
    }
    Field field;
    field.text.fill(' ');
    const int length = static_cast<int>(number.size());
    const int before = std::max(0, width - behind - length);
    std::copy(number.begin(), number.end(), field.text.begin() + before);
    field.length = std::min(before + length + behind, longest);
    return field;
}

/// The exponent of a text in scientific form, whose e stands at `e`.
int exponent_at(const char* e, const char* end) {
    int value = 0;
    std::from_chars(e + 1 + (e[1] == '+'), end, value);
    return value;
}

/// A mantissa of `digits` digits, 0.314 or 3.14, and its exponent. For one of three digits there is another letter;
/// 0 is none.
Field with_exponent(double value, int width, int digits, char letter, char letter_of_three, bool zero_first) {
    char text[longest], number[longest];
    digits = std::clamp(digits, 1, longest - 10);
    const char* end = std::to_chars(text, text + longest, value, std::chars_format::scientific, digits - 1).ptr;
    if (!std::isfinite(value)) return aligned({text, end}, width);

    const char* from = text;
    char* to = number;
    if (*from == '-') *to++ = *from++;
    const char* e = std::find(from, end, 'e');
    if (zero_first) {
        *to++ = '0';
        *to++ = '.';
        *to++ = *from++;
        if (from < e) ++from;  // its point
    }
    to = std::copy(from, e, to);

    const int exponent = exponent_at(e, end) + (zero_first && value != 0);
    if (std::abs(exponent) >= 100) letter = letter_of_three;
    if (letter) *to++ = letter;
    *to++ = exponent < 0 ? '-' : '+';
    if (std::abs(exponent) < 10) *to++ = '0';
    to = std::to_chars(to, number + longest, std::abs(exponent)).ptr;
    return aligned({number, to}, width);
}

std::string_view without_blanks(std::string_view field, std::span<char> buffer) {
    const size_t first = std::min(field.find_first_not_of(' '), field.size());
    field = field.substr(first, field.find_last_not_of(' ') + 1 - first);
    if (field.find(' ') == field.npos) return field;
    size_t length = 0;
    for (const char c : field)
        if (c != ' ' && length < buffer.size()) buffer[length++] = c;
    return {buffer.data(), length};
}

/// The number that the whole text is. One too small for its type is 0, one too large is none.
template <class T>
std::optional<T> whole(std::string_view text) {
    T value{};
    const char* const end = text.data() + text.size();
    auto result = std::from_chars(text.data(), end, value);
    if constexpr (std::is_same_v<T, double>)
        if (result.ec == std::errc::result_out_of_range) {
            long double wide = 0;
            result = std::from_chars(text.data(), end, wide);
            value = static_cast<double>(wide);
            if (std::isinf(value)) return {};
        }
    if (result.ec != std::errc{} || result.ptr != end) return {};
    return value;
}

}  // namespace

Field fixed(std::int64_t value, int width) {
    char text[24];
    return aligned({text, std::to_chars(text, text + sizeof text, value).ptr}, width);
}

Field fixed(double value, int width, int decimals) {
    char text[longest];
    char* const last = text + longest - 1;  // a place for the point that may be missing
    auto [end, error] = std::to_chars(text, last, value, std::chars_format::fixed, std::max(0, decimals));
    if (error != std::errc{})  // hundreds of digits, but only the first 17 tell one number from the next
        return exponent(value, width, std::max(decimals, std::numeric_limits<double>::max_digits10), 'E');
    if (decimals <= 0 && std::isfinite(value)) *end++ = '.';
    return aligned({text, end}, width);
}

Field exponent(double value, int width, int digits, char letter) {
    return with_exponent(value, width, digits, letter, 'E', true);
}

Field packed_exponent(double value, int width, int digits) {
    return with_exponent(value, width, digits, 'D', 0, true);
}

Field scientific(double value, int width, int decimals, char letter) {
    return with_exponent(value, width, decimals + 1, letter, 'E', false);
}

Field general(double value, int width, int digits) {
    // The exponent is that of the rounded value: 9.9996 with four digits is 10.00.
    char text[longest];
    digits = std::clamp(digits, 1, longest - 10);
    char* end = std::to_chars(text, text + longest, value, std::chars_format::scientific, digits - 1).ptr;
    const char* e = std::find(text, end, 'e');
    if (e == end) return aligned({text, end}, width);
    const int before_point = exponent_at(e, end) + 1;
    if (before_point < 0 || before_point > digits || value == 0) return exponent(value, width, digits, 'E');
    end = std::to_chars(text, text + longest, value, std::chars_format::fixed, digits - before_point).ptr;
    return aligned({text, end}, width, 4);
}

std::optional<int> integer_field(std::string_view field) {
    char buffer[longest];
    std::string_view number = without_blanks(field, buffer);
    if (number.empty()) return 0;
    if (number.starts_with('+') && !number.starts_with("+-")) number.remove_prefix(1);
    return whole<int>(number);
}

std::optional<double> real_field(std::string_view field, int decimals) {
    char buffer[512], common[512 + 16];
    std::string_view number = without_blanks(field, buffer);
    if (number.empty()) return 0;
    if (number.starts_with('+') && !number.starts_with("+-")) number.remove_prefix(1);

    // The exponent may begin with another letter, or with its sign alone; a missing point counts into it.
    size_t e = 0;
    bool has_point = false;
    const auto exponent_begins = [&](char c) {
        return c == 'e' || c == 'E' || c == 'd' || c == 'D' || c == 'q' || c == 'Q' ||
               e > 0 && (c == '+' || c == '-');
    };
    for (; e < number.size() && !exponent_begins(number[e]); ++e) has_point |= number[e] == '.';
    std::string_view digits = number.substr(e);
    if ((has_point || decimals == 0) && (digits.empty() || digits.front() == 'e' || digits.front() == 'E'))
        if (const auto value = whole<double>(number)) return value;
    if (!digits.empty() && !std::strchr("+-", digits.front())) digits.remove_prefix(1);
    if (digits.empty() && e < number.size() || e > sizeof buffer) return {};
    const std::optional<int> stored = integer_field(digits);
    if (!stored) return {};
    char* end = std::copy_n(number.data(), e, common);
    *end++ = 'e';
    end = std::to_chars(end, std::end(common), std::int64_t{*stored} - (has_point ? 0 : decimals)).ptr;
    return whole<double>({common, end});
}

}  // namespace torvenix

/*
 * Measures texts in a fixed field and writes small numbers into one. The searches stop at the
 * field's width, except first_word, which takes its text at full length. itotxt produces digits
 * from the last to the first and leaves it to revtxt to turn them round.
 */
#include "kx4/common/text.h"

#include <charconv>

namespace torvenix {

namespace {

/// Characters before `what` in a fixed field; 1 when it is not there.
int length_before(std::string_view text, std::string_view what) {
    const size_t place = text.substr(0, Text::width).find(what);
    return place == text.npos ? 1 : static_cast<int>(place);
}

}  // namespace

int lenzero(std::string_view text) { return length_before(text, "\\0"); }
int lenblank(std::string_view text) { return length_before(text, " "); }
std::string_view first_word(std::string_view text) { return text.substr(0, text.find(' ')); }
int lentrim(std::string_view text) {
    return static_cast<int>(text.substr(0, Text::width).find_last_not_of(' ') + 1);
}

void ncodtxt(int code, Text& text) {
    const bool known = code >= 1 && code <= 18 || code >= 20 && code <= 35 || code >= 63 && code <= 65 ||
                       code == 127 || code == 128 || code == 256;
    // A fresh Text also blanks whatever stood behind the digits, which itotxt does not do.
    if (known) text = Text(std::to_string(code));
}

int itotxt(int n, Text& text) {
    int count = 0;
    // The test comes last so that 0 still yields a digit. 305 is first written as 503.
    do {
        text(++count) = static_cast<char>('0' + n % 10);
        n /= 10;
    } while (n != 0);
    revtxt(count, text);
    return count;
}

void revtxt(int n, Text& text) {
    for (int k = 1; k <= n / 2; ++k) std::swap(text(k), text(n + 1 - k));
}

}  // namespace torvenix

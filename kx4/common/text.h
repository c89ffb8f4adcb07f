// Text: the fixed field of 100 characters that holds names, messages and descriptions; and the helpers that measure
// texts.
#pragma once

#include <algorithm>
#include <array>
#include <string>
#include <string_view>

namespace torvenix {

/// 100 characters, padded with blanks; longer texts are cut.
class Text {
public:
    static constexpr int width = 100;

    Text() { field_.fill(' '); }
    Text(std::string_view text) : Text() {
        std::copy_n(text.data(), std::min<size_t>(text.size(), width), field_.data());
    }
    Text(const char* text) : Text(std::string_view(text)) {}

    char& operator()(int i) { return field_[i - 1]; }
    char operator()(int i) const { return field_[i - 1]; }
    /// The whole field, blanks included.
    operator std::string_view() const { return {field_.data(), field_.size()}; }
    /// Without the blanks at its end.
    std::string_view trimmed() const {
        const std::string_view all = *this;
        return all.substr(0, all.find_last_not_of(' ') + 1);
    }
    friend bool operator==(const Text&, const Text&) = default;

private:
    std::array<char, width> field_;
};

/// Characters before the first end marker (a backslash and a zero); 1 when there is none.
int lenzero(std::string_view text);
/// Characters before the first blank; 1 when there is none.
int lenblank(std::string_view text);
/// The text before its first blank, all of it when there is none: the name that a fixed field holds.
std::string_view first_word(std::string_view text);
/// Position of the last character that is not blank; 0 for a blank text.
int lentrim(std::string_view text);

/// The decimal text of one of the codes that name files (1..18, 20..35, 63..65, 127, 128, 256); others leave `text`
/// alone.
void ncodtxt(int code, Text& text);
/// The digits of n >= 0 at the start of `text`, whose rest stays; returns their count.
int itotxt(int n, Text& text);
/// Reverses the first n characters.
void revtxt(int n, Text& text);

}  // namespace torvenix

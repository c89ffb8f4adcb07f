/*
 * Two loops move characters one by one; reading stops at the width of a Text, while writing fills
 * all `count` elements.
 */
#include "kx4/files/packed_texts.h"

#include <algorithm>

namespace torvenix {

void intochr(Text& text, cints ipar, int k, int count) {
    for (int i = 1; i <= std::min(count, Text::width); ++i) text(i) = static_cast<char>(ipar(k + i));
}

void chrtoin(std::string_view text, ints ipar, int k, int count) {
    for (int i = 1; i <= count; ++i)
        ipar(k + i) = i <= std::ssize(text) ? static_cast<unsigned char>(text[i - 1]) : ' ';
}

}  // namespace torvenix

#include "kx4/files/packed_texts.h"

namespace torvenix {

void intochr(Text& text, cints ipar, int k, int count) {
    for (int i = 1; i <= count; ++i) text(i) = static_cast<char>(ipar(k + i));
}

void chrtoin(std::string_view text, ints ipar, int k, int count) {
    for (int i = 1; i <= count; ++i) ipar(k + i) = static_cast<unsigned char>(text[i - 1]);
}

}  // namespace torvenix

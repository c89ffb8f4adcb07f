// Texts in an integer array, one character an element: how the older routines keep file names.
#pragma once

#include <string_view>

#include "kx4/common/text.h"
#include "kx4/platform/array.h"

namespace torvenix {

/// The characters 1..count of `text` from elements k + 1, k + 2, ... and back; a shorter text is padded with
/// blanks.
void intochr(Text& text, cints ipar, int k, int count);
void chrtoin(std::string_view text, ints ipar, int k, int count);

}  // namespace torvenix

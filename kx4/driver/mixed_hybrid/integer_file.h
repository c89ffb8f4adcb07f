// Integer vectors that describe a problem, in text files.
#pragma once

#include <string_view>

#include "kx4/platform/array.h"

namespace torvenix {

/// Reads n integers from the text file `fname`; with a mode that begins ".p*" from its part k, `fname`.pk.
void mhrdvec(int n, int k, std::string_view fname, std::string_view mode, ints ivec);

}  // namespace torvenix

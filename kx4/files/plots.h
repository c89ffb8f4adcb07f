// Pictures of the pattern of a matrix with nrow rows and ncol columns, written to an open channel.
#pragma once

#include <string_view>

#include "kx4/platform/array.h"

namespace torvenix {

/// A PostScript page, `size` wide in the unit "cm", or else in inches. Mode 0: compressed rows; 1: compressed
/// columns; 2: ncol compressed rows, and a dot on the diagonal of each. The title stands below the picture when
/// ptitle is 0, else above. A line follows the rows and the columns lines(1..nlines).
void PSPLTM(int nrow, int ncol, int mode, cints ja, cints ia, std::string_view title, int ptitle, float size,
            std::string_view unit, int nlines, cints lines, int channel);
/// Position of the last character that is not blank; 0 for a blank text.
int lenttl(std::string_view text);

/// A pic picture for troff, of compressed rows with mode 0, else of compressed columns. The last digit 1 of `job`
/// reduces it to 5 inches; a 1 before that digit adds a caption with key, type, title and sizes.
void picpat(int nrow, int ncol, int mode, cints ja, cints ia, std::string_view title, std::string_view key,
            std::string_view type, int job, int channel);

}  // namespace torvenix

// Harwell-Boeing files.
#pragma once

#include <string_view>

#include "kx4/common/array.h"

namespace torvenix {

/// Reads a matrix from an open channel and closes it; `code` is 111 for a symmetric one, else 11.
void imhb(int channel, int& nrow, int& ncol, int& code, Array<int>& ia, Array<int>& ja, Array<double>& a);
/// Writes a matrix with storage code 11, 12 or 111 to `file`; the option "short" gives its values 4 digits,
/// others 12.
void omcsrhb(int n, cints ia, cints ja, creals a, std::string_view file, int storage, std::string_view option);

}  // namespace torvenix

// Harwell-Boeing files.
#pragma once

#include "kx4/common/array.h"

namespace torvenix {

/// Reads a matrix from an open channel and closes it; `code` is 111 for a symmetric one, else 11.
void imhb(int channel, int& nrow, int& ncol, int& code, Array<int>& ia, Array<int>& ja, Array<double>& a);

}  // namespace torvenix

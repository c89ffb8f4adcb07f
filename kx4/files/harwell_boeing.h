// Harwell-Boeing files.
#pragma once

#include <string_view>

#include "kx4/common/array.h"

namespace torvenix {

/// Reads a matrix from an open channel and closes it; `code` is 111 for a symmetric one, else 11.
void imhb(int channel, int& nrow, int& ncol, int& code, Array<int>& ia, Array<int>& ja, Array<double>& a);
/// Writes the columns of a matrix to an open channel. job 1: the pattern; 2: the values too; 2 + k: and k
/// right-hand sides, followed by as many guesses and exact solutions when the flags are "GX". ifmt below 100 is the
/// number of digits in exponent form; 100 h + d asks for h digits before the point and d behind it, and returns d.
void ohbmat(int nrow, int ncol, creals a, cints ja, cints ia, creals rhs, std::string_view flags,
            std::string_view title, std::string_view key, std::string_view type, int& ifmt, int job, int channel);
/// Writes a matrix with storage code 11, 12 or 111 to `file`; the option "short" gives its values 4 digits,
/// others 12.
void omcsrhb(int n, cints ia, cints ja, creals a, std::string_view file, int storage, std::string_view option);

}  // namespace torvenix

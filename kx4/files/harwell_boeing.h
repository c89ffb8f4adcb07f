// Harwell-Boeing files: the columns of a matrix, behind a header that lays out its numbers.
#pragma once

#include <string_view>

#include "kx4/common/text.h"
#include "kx4/platform/array.h"

namespace torvenix {

/// Reads a real, assembled, square matrix from an open channel and closes it. `code` becomes 111 for a symmetric
/// one, whose lower triangle by columns is the upper one by rows, else 12. A file that holds anything else ends the
/// run.
void imhb(int channel, int& nrow, int& ncol, int& code, Array<int>& ia, Array<int>& ja, Array<double>& a);
/// Reads the header; with job 1 or more the pattern, when it has no more than nmax columns and nzmax entries; from
/// 2 on the values; from 3 on the right-hand sides, with guesses and exact solutions behind them when the flags are
/// "GX". status: 0, or 1 too many columns or no values, 2 too many entries or no right-hand sides, 3 both of the
/// first, 4 right-hand sides in matrix form.
void ihbmat(int nmax, int nzmax, int job, int channel, reals a, ints ja, ints ia, Array<double>& rhs, int& nrhs,
            Text& flags, int& nrow, int& ncol, int& nnz, Text& title, Text& key, Text& type, int& status);

/// Writes the columns of a matrix to an open channel. job 1: the pattern; 2: the values too; 2 + k: and k
/// right-hand sides, followed by as many guesses and exact solutions when the flags are "GX". ifmt below 100 is the
/// number of digits in exponent form; 100 h + d asks for h digits before the point and d behind it, and returns d.
/// A number that does not fit its field, or a field that does not fit a line of 80 characters, ends the run.
void ohbmat(int nrow, int ncol, creals a, cints ja, cints ia, creals rhs, std::string_view flags,
            std::string_view title, std::string_view key, std::string_view type, int& ifmt, int job, int channel);
/// Writes a matrix with storage code 11, 12 or 111 to `file`; the option "short" gives its values 4 digits,
/// others 12. A file that cannot be written ends the run, here and below.
void omcsrhb(int n, cints ia, cints ja, creals a, std::string_view file, int storage, std::string_view option);
/// Writes columns with 14 digits to the file that elements 401 to 420 of the older parameter array name.
void ohbdump(int n, cints ia, cints ja, creals a, std::string_view title1, std::string_view title2,
             std::string_view title3, std::string_view extension, cints ipar);
/// The same for a routine with a title and a key of its own.
void dump_columns(std::string_view routine, int n, cints ia, cints ja, creals a, std::string_view title,
                  std::string_view key, std::string_view extension, cints ipar);

}  // namespace torvenix

// What readers and writers of matrix files need: a matrix is checked once, right after it was read, and a file that
// does not hold one, or could not take one, is refused by its name.
#pragma once

#include <string_view>

#include "kx4/platform/array.h"

namespace torvenix {

/// Ends the run with the message of an error number and the name of the file.
[[noreturn]] void refuse_file(std::string_view routine, int number, std::string_view file);

/// Refuses the file unless it gave a sound matrix of order n, with storage code 111 one triangle by rows.
void check_matrix(std::string_view routine, std::string_view file, int n, int storage, cints ia, cints ja);

/// Before the line "order entries" of a list of coordinates is read. Refuses the file when that line is "rows
/// columns entries" of a square matrix with more entries than rows, of which only a part would be read.
void check_two_counts(std::string_view routine, int channel);
/// Before the line "order diagonals entries" is read. Refuses the file when that line has two numbers only: the
/// third would be the row of the first entry.
void check_three_counts(std::string_view routine, int channel);

/// Refuses a text file that was just opened unless its numbers, up to a word or the end, are whole blocks of n
/// values.
void check_whole_blocks(std::string_view routine, int channel, int n);

/// True for row pointers that begin with 1 and never fall.
bool pointers_rise(cints ia);

/// Closes a file that was written. Error 7 when not all of it could be stored.
void close_written(std::string_view routine, int channel);

/// `width` columns of a line from column `first` on; fewer when the line ends before.
std::string_view columns_of(std::string_view line, size_t first, size_t width);

}  // namespace torvenix

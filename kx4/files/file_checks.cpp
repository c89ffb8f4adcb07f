/*
 * Ends the run with the name of the file when a matrix file is malformed or could not be written.
 * The checks of counts and blocks come before the data is read and leave the channel where it was,
 * by peeking at a line or by rewinding; the check of the matrix needs the finished arrays.
 * Failures end in a call that does not return, so callers test nothing.
 */
#include "kx4/files/file_checks.h"

#include <algorithm>
#include <cctype>
#include <filesystem>
#include <sstream>

#include "kx4/common/errors.h"
#include "kx4/common/messages.h"
#include "kx4/platform/channels.h"
#include "kx4/platform/process.h"
#include "kx4/sparse/formats.h"
#include "kx4/sparse/validation.h"

namespace torvenix {

void refuse_file(std::string_view routine, int number, std::string_view file) {
    const Text message = errtext(number);
    errstop3(screen, run_report, "torvenix", routine, message.trimmed(), number, fatal, "in " + std::string(file));
    end_process();
}

void check_matrix(std::string_view routine, std::string_view file, int n, int storage, cints ia, cints ja) {
    // The pointers must pass this test before the loop below uses them as bounds.
    if (const int error = matrix_error(n, ia, ja); error != 0) refuse_file(routine, error, file);
    if (storage != one_triangle) return;
    bool left_of_diagonal = false;
    for (int i = 1; i <= n; ++i)
        for (int k = ia(i); k < ia(i + 1); ++k) left_of_diagonal |= ja(k) < i;
    if (left_of_diagonal) refuse_file(routine, 1051, file);
}

namespace {

std::istringstream first_line(int channel) {
    // The line is only peeked at, so the reader still gets it. The added blank lets the tests for
    // a space behind a number succeed at the end of the line too.
    std::string line = peek_line(channel) + ' ';
    std::ranges::replace(line, ',', ' ');
    return std::istringstream(line);
}

[[noreturn]] void refuse_first_line(std::string_view routine, int channel, std::string_view expected) {
    fail(routine, " the first line of " + channel_name(channel) + " must be " + std::string(expected), 1052);
}

}  // namespace

void check_two_counts(std::string_view routine, int channel) {
    std::istringstream items = first_line(channel);
    std::int64_t rows, columns, entries;
    // "5 5 12" is refused; "5 5 1" passes, as does "5 5 12.5", where a point and not a space
    // follows the 12.
    if (items >> rows >> columns >> entries && std::isspace(items.peek()) && rows == columns && entries > rows)
        refuse_first_line(routine, channel, "\"order entries\", not \"rows columns entries\"");
}

void check_three_counts(std::string_view routine, int channel) {
    std::istringstream items = first_line(channel);
    std::int64_t order, entries, third;
    if (items >> order >> entries && std::isspace(items.peek()) && !(items >> third))
        refuse_first_line(routine, channel, "\"order diagonals entries\", not \"order entries\"");
}

void check_whole_blocks(std::string_view routine, int channel, int n) {
    const std::string file = channel_name(channel);
    if (!std::filesystem::is_regular_file(file)) return;  // a pipe can be read only once
    std::int64_t numbers = 0;
    {
        RecordReader items(channel);
        for (double value; items.take(value);) ++numbers;
    }
    // The count has used up the file, so the reader that follows needs it from the start again.
    rewind_channel(channel);
    if (numbers % n != 0)
        fail(routine,
             ' ' + file + " holds " + std::to_string(numbers) + " numbers, not blocks of " + std::to_string(n),
             2108);
}

// Equal neighbours are allowed, as an empty row gives them: 1, 3, 3, 6 passes. The view must hold
// at least one pointer.
bool pointers_rise(cints ia) { return ia(1) == 1 && std::ranges::is_sorted(ia); }

void close_written(std::string_view routine, int channel) {
    // Taken while the channel is still open, for the message after the close.
    const std::string file = channel_name(channel);
    if (!close_channel(channel)) refuse_file(routine, 7, file);
}

std::string_view columns_of(std::string_view line, size_t first, size_t width) {
    // Columns count from 1. The minimum keeps the start inside the line, since substr throws
    // beyond its end: column 41 of a line of 30 characters gives an empty view. The result points
    // into the caller's text, which must outlive it.
    return line.substr(std::min(first - 1, line.size()), width);
}

}  // namespace torvenix

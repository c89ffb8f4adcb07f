// Where the older routines find their options and leave their counts: positions in an integer array
// `ipar` and a real array `rpar`.
#pragma once

#include "kx4/common/messages.h"
#include "kx4/platform/array.h"

namespace torvenix {

namespace element {
enum : int {
    order = 2,
    blocks = 3,
    entries = 4,
    diagonals = 6,  ///< the second value of a header that has three
    largest_order = 7,
    most_entries = 8,
    start_size = 11,
    rhs_blocks = 13,
    rows = 14,
    phase = 20,
    mode = 21,  ///< of a dialog: interactive from 1 on
    type_menu = 22,
    use_definitions = 24,
    definition_line = 25,
    error = 40,
    modifications = 43,
    preconditioner_type = 62,
    matrix_form = 96,
    rhs_form = 97,
    vector_channel = 99,  ///< of solution_io.h
    rhs_channel = 100,
    matrix_channel = 101,
    report_channel = 102,
    output_channel = 103,
    rhs_type = 104,
    matrix_print = 115,  ///< a `printmode`
    dropping = 124,      ///< a `droprule`; otherwise as in the call before
    total_entries = 135,
    triangle_entries = 138,
    lower_entries = 139,
    upper_entries = 140,
    levels = 146,  ///< of a triangle
    scale_upper = 158,
    lfil = 162,
    degree = 164,  ///< of a Neumann series or a Jacobi polynomial
    ordering_pattern = 165,
    symmetric_ordering = 172,
    nonsymmetric_ordering = 173,
    input_type = 177,
    symmetric = 178,
    triangle_space = 251,
    lower_space = 252,
    upper_space = 253,
    largest_level = 255,      ///< of the inverse of a triangle
    first_setup_count = 260,  ///< a setup file ends with them
    second_setup_count = 261,
    colours = 272,
    tested_pivots = 307,
    fsai_pattern = 316,
};
}  // namespace element

namespace real_element {
enum : int {
    first_setup_value = 11,  ///< both are the real number of a setup file
    second_setup_value = 12,
    pivot_tolerance = 13,
    drop_tolerance = 31,
    triangle_drop = 34,  ///< for the inverse of a triangle
    shift = 37,          ///< of the diagonal
    sainv_drop = 44,
    fsai_filter = 49,
};
}  // namespace real_element

/// Leaves the number of an error in `ipar` and reports it by errnmsg.
inline void report_error(int number, ints ipar) {
    ipar(element::error) = number;
    errword error{.unit = ipar(element::report_channel)};
    errnmsg(number, error);
}

}  // namespace torvenix

// Where the older approximate inverses find their options and leave their counts: positions in an integer array
// `ipar` and a real array `rpar`.
#pragma once

#include "kx4/common/messages.h"
#include "kx4/platform/array.h"

namespace torvenix {

namespace ainv_ipar {
enum : int {
    start_size = 11,
    error = 40,
    modifications = 43,
    report_channel = 102,
    dropping = 124,  ///< 0 absolute, 1 relative, otherwise as in the call before
    total_entries = 135,
    triangle_entries = 138,
    lower_entries = 139,
    upper_entries = 140,
    scale_upper = 158,
    lfil = 162,
    triangle_space = 251,
    lower_space = 252,
    upper_space = 253,
    largest_level = 255,
    fsai_pattern = 316,
};
}  // namespace ainv_ipar

namespace ainv_rpar {
enum : int { pivot_tolerance = 13, bordering_drop = 31, triangle_drop = 34, fsai_filter = 49 };
}

/// Leaves the number of an error in `ipar` and reports it by errnmsg.
inline void report_error(int number, ints ipar) {
    ipar(ainv_ipar::error) = number;
    errword error{.unit = ipar(ainv_ipar::report_channel)};
    errnmsg(number, error);
}

}  // namespace torvenix

// The integer array `ipar`, in which the older routines keep their choices.
#pragma once

#include "kx4/files/packed_texts.h"

namespace torvenix {

namespace element {
enum : int {
    order = 2,
    entries = 4,
    diagonals = 6,  ///< the second value of a header that has three
    largest_order = 7,
    most_entries = 8,
    rhs_blocks = 13,
    rows = 14,
    phase = 20,
    mode = 21,  ///< of a dialog: interactive from 1 on
    type_menu = 22,
    use_definitions = 24,
    definition_line = 25,
    matrix_form = 96,
    rhs_form = 97,
    rhs_channel = 100,
    matrix_channel = 101,
    output_channel = 103,
    rhs_type = 104,
    input_type = 177,
    symmetric = 178,
};
}  // namespace element

/// A file name in the `width` elements behind element `before`.
struct PackedName {
    int before, width;

    Text get(cints ipar) const {
        Text name;
        intochr(name, ipar, before, width);
        return name;
    }
    void set(ints ipar, const Text& name) const { chrtoin(name, ipar, before, width); }
};
inline constexpr PackedName packed_matrix_name{400, 20}, packed_rhs_name{420, 20}, packed_output_name{460, 15},
    packed_setup_name{480, 15};

}  // namespace torvenix

// The names of files that the older routines keep in the integer array `ipar`.
#pragma once

#include "kx4/files/packed_texts.h"

namespace torvenix {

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

// What all readers of Harwell-Boeing files share.
#pragma once

#include <string_view>

#include "kx4/common/text.h"
#include "kx4/platform/array.h"

namespace torvenix {

/// An open file whose header was read, and the parts that follow it, in their order. Each begins on a new line; a
/// number that is missing or wrong ends the run.
struct HarwellBoeingFile {
    /// Numbers in fixed columns, as the FORMAT of a file lays them out: (16I5), (4D20.12), (1P,5E16.8).
    struct Layout {
        char letter = ' ';
        int per_line = 1, width = 0, decimals = 0;
        int scale = 0;  ///< a number without an exponent stands there times 10^scale
    };

    std::string_view routine;
    int channel;
    Text title, key, type, vector_type;  ///< both types in capitals
    int value_lines, vector_lines;
    int nrow, ncol, nnz, nrhs = 0;
    Layout pointer_layout, index_layout, value_layout, vector_layout;

    HarwellBoeingFile(std::string_view routine, int channel);

    void read_pointers(ints ia) const;
    void read_indices(cints ia, ints ja) const;  ///< and checks the pattern
    void read_values(reals a) const;
    void read_vectors(reals vectors) const;
    [[noreturn]] void refuse(int error) const;

private:
    template <class T>
    void read(const Layout& layout, View<T> run) const;
};

}  // namespace torvenix

// What the print pairs of the symmetric approximate inverses have in common, left-looking and right-looking.
#pragma once

#include <string_view>

namespace torvenix {

/// The heading, then drop tolerance, diagonal status, tolerance for diagonal modifications and initial size.
void print_symmetric_input(int level, int unit, std::string_view heading, double drop, int diagonal_status,
                           double tolerance, int initial_size);
/// The heading and the first lines of an output print: format, class, diagonal modifications and final size.
void begin_symmetric_output(int level, int unit, std::string_view heading, int format, int pcclass,
                            int modifications, int final_size);

}  // namespace torvenix

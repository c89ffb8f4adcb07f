// What the print pairs of the symmetric approximate inverses have in common, left-looking and right-looking.
#pragma once

#include <string_view>

#include "kx4/preconditioner/forms.h"
#include "kx4/preconditioner/summary.h"

namespace torvenix {

/// The options that an input print sets, whatever its level. The dropping becomes absolute.
void reset_conjugation(int& status, double& tolerance, int& dropping, double default_tolerance,
                       pivotplace place = pivots_in_columns);
/// What an output print puts into the summary, for a factor that is applied by products.
void summarize_factor(int format, int size, int modifications, int entries, precsum& summary);

/// The heading, then drop tolerance, diagonal status, tolerance for diagonal modifications and initial size.
void print_symmetric_input(int level, int unit, std::string_view heading, double drop, int diagonal_status,
                           double tolerance, int initial_size);
/// The heading and the first lines of an output print: format, class, diagonal modifications and final size.
void begin_symmetric_output(int level, int unit, std::string_view heading, int format, int pcclass,
                            int modifications, int final_size);

}  // namespace torvenix

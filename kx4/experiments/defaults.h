// The parameter arrays `ipar` and `rpar` of the older routines (parameter_arrays.h): their defaults, and questions
// that show a default. These are put only when the `mode` of `ipar` is at least 1.
#pragma once

#include <string_view>

#include "kx4/platform/array.h"

namespace torvenix {

/// Sets the 600 words of `ipar`, most of them to 0, and those of the first 81 reals of `rpar` that have a default.
void dfltprm(ints ipar, reals rpar);

/// value := the answer, or the example when nothing is asked and at the end of input. An answer that is no number
/// is the fatal error 2106.
void SIINTP(cints ipar, int& value, std::string_view prompt, int example);
void SIREALP(cints ipar, double& value, std::string_view prompt, double example);

/// Asks for the parameters of the symmetric `preconditioner_type`. The drop tolerance starts at 0; that of the
/// inverse of L can only grow.
void IPRSPARS(ints ipar, reals rpar);

}  // namespace torvenix

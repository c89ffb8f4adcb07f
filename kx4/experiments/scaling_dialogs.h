// Menus of scalings and orderings.
//
// They do nothing below level 1 and accept any integer; a wrong answer and the end of input end the run. The answer
// is noted on the channel `answers` when that is at least 1.
#pragma once

namespace torvenix {

/// Scalings D A D. A solve applies only Jacobi's.
enum symmetric_scaling_type : int {
    no_symmetric_scaling = 0,
    jacobi_scaling = 1,
    block_jacobi_scaling = 2,
    indefinite_scaling = 7,
    logarithmic_scaling = 8,
};

/// One answer for two choices: `global` 1 divides by the largest entry. Both stay for a code that is not listed.
void iscltyp(int level, int& global, int& symmetric, int answers);

/// The pattern that an ordering works on (opatt).
void iordpat(int level, int& pattern, int answers);
/// The older menu of symmetric orderings, whose codes are not those of iords. The variant is asked for with the two
/// Cuthill-McKee orderings, the domains always.
void iordold(int level, int& code, int& variant, int& domains);

}  // namespace torvenix

// What the preconditioner type codes mean.
#pragma once

#include "kx4/common/text.h"

namespace torvenix {

/// The types of a solve that a dialog or a report treats apart.
enum prectype : int {
    precond_ilu_levels = 62,
    precond_least_squares = 75,
    precond_sparse_lu = 380,
    precond_factors_from_file = 821,
    precond_matrix_and_factors_from_files = 840,
};

/// Description of a type code among the symmetric and the nonsymmetric preconditioners, where one code can name two
/// methods. Blank for an unknown code.
void dprstyp(int code, Text& text);
void dprntyp(int code, Text& text);

/// Short names of ten characters, under codes of their own; an unknown code leaves `name` alone.
void nprntyp(int code, Text& name);
void nprstyp(int code, Text& name);

}  // namespace torvenix

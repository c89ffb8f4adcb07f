// What the factorized inverses share: the choice of a pattern, and one small dense system for every row.
#pragma once

#include <functional>
#include <string_view>

#include "kx4/platform/array.h"

namespace torvenix {

/// The pattern on which an inverse is built; with a negative code the caller gives it.
enum inversepattern : int {
    pattern_of_matrix = 0,
    pattern_of_square = 1,   ///< of A A
    sparsified_pattern = 2,  ///< A without its small entries; the factorized inverses take the square of that
    pattern_of_spai = 5,     ///< for least squares only
};

}  // namespace torvenix

namespace torvenix::fsai {

struct Pattern {
    Array<int> ptr, ind;
};

/// Error 1511 for a code that is none.
void check_pattern_code(std::string_view routine, int code);
/// The pattern of A, of A A, or of A A without the entries of A up to `filter`.
Pattern choose_pattern(int n, cints ia, cints ja, creals a, int code, double filter);
/// Its lower triangle, with room for the values.
void take_lower(int n, Pattern pattern, Array<int>& ptr, Array<int>& ind, Array<double>& val);

/// Finds the values of row i on its columns J up to the diagonal, from the block A(J, J); they arrive as zeros.
using RowSolver = std::function<void(int i, cints columns, reals block, reals row)>;
/// The values of a factor, 0 right of the diagonal. Returns the length of its longest row.
int compute_rows(int n, cints ia, cints ja, creals a, cints ptr, cints ind, reals val, const RowSolver& solve);

}  // namespace torvenix::fsai

// FSAI of a symmetric positive definite matrix: A^-1 ~ G^T G with one lower triangular factor by rows. Read by
// columns it is the Z of `zdzapp`, with d all ones.
#pragma once

#include "kx4/common/parameter_arrays.h"
#include "kx4/preconditioner/summary.h"

namespace torvenix {

/// G A G^T has a unit diagonal, and G A has zeros on the rest of the pattern of G. That is the lower triangle of a
/// `pattern` (an `inversepattern` of factorized_rows.h; entries of A up to `filter` are small); pattern_of_spai and
/// unknown codes are error 1511. With a negative one G holds its pattern and room for the values, and A is in full
/// storage: entries right of the diagonal become 0, and a row without its diagonal is error 1032.
///
/// A comes with its whole diagonal in storage `code` 11 or 111, and goes back in storage 11. pattern_of_matrix
/// rebuilds it from its upper triangle, and sets `entries` to the number that came. A block of A that is not
/// positive definite is error 8101. size and ldw := the entries of G and of its longest row; info := 0.
void fsais1(int n, ints ia, Array<int>& ja, Array<double>& a, int& code, Array<int>& ptr, Array<int>& ind,
            Array<double>& val, int& size, int& ldw, int pattern, double filter, int& entries, int& info);

/// Takes `start_size`, `fsai_pattern` and `fsai_filter` from the parameter arrays, and prints them.
void pinfsai(int level, int unit, int code, int& size, double& tolerance, double default_tolerance, int& pattern,
             double& filter, cints ipar, creals rpar);
/// Sets format and class, enters them and the counts into the summary, and prints.
void poutfsai(int level, int unit, int& format, int& pclass, int final_size, int ldw, int modifications, int size,
              int info, precsum& summary);
/// The report block of a build.
void prfsais(int unit, int type, int pattern, double filter, int size);

}  // namespace torvenix

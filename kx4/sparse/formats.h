// The storage formats of a matrix and their codes.
//
// Compressed rows (cnr, code 11): ia(1..n+1) points to the rows, ia(1) = 1; ja holds the column indices, a the
// values. The order inside a row is free unless a routine says otherwise; an entry is stored once. Compressed
// columns (cnc, 12): the same arrays read by columns, that is, the rows of the transpose. One triangle of a
// symmetric matrix (css, 111): every row begins with its diagonal entry, the others lie right of it and stand for
// their mirrors too. 100 + c is one triangle in the layout of code c.
#pragma once

#include "kx4/common/text.h"

namespace torvenix {

/// The codes are printed and stored; arguments and records hold them as plain integers.
enum stfcode : int {
    dense_by_rows = 1,
    by_rows = 11,
    by_columns = 12,
    jagged_rows = 15,  ///< see jagged_forms.h
    modified_jagged = 16,
    partitioned_jagged = 17,
    by_triples = 42,
    by_fixed_blocks = 52,  ///< see block_products.h
    by_variable_blocks = 62,
    packed_block_triangle = 92,
    one_triangle = 111,
    fixed_block_triangle = 152,
    variable_block_triangle = 162,
    factored_symmetric = 312,  ///< see kx4/incomplete/ict.h
};

/// Describes a storage-format code; "n/a" for the codes without a name, those of one triangle among them.
void fmtnam1(int code, Text& text);

}  // namespace torvenix

// Two older ways to read a matrix, in steps between which the caller makes room: the header, the row pointers, the
// entries. Nothing is converted: a list of coordinates comes back as rows in ia, which grows for them, columns in
// ja and values in a. A `fileform` (records.h) says whether the compressed and coordinate layouts are text or
// unformatted. Wrong pointers or indices, and more entries than ja or a can hold, end the run.
#pragma once

#include <string_view>

#include "kx4/common/text.h"
#include "kx4/platform/array.h"

namespace torvenix {

// With all choices in the array `ipar` (parameter_arrays.h), where an error leaves its number too.

/// Settles the input type and the name of the matrix: from the keyboard, from `ipar`, or from the next line of the
/// definition file "torvmatr.df". Error 23 for a type without a keyword.
void imdlg(ints ipar);
/// Opens the matrix file unless the channel is in use; then form := its flag. Error 2105 when there is none.
void imopen(int channel, int& form, cints ipar);
/// One phase, the one of `ipar`. 1 reads the header, 2 the pointers, 3 the entries, in the layout of the keyword.
/// Any other sets the keyword by the input type, and opens the matrix file and the report `run_name`.out.
void imread(int& n, int& nnz, Array<int>& ia, ints ja, reals a, ints ipar, Text& keyword,
            std::string_view run_name);
/// Sets up a run and opens its files. Mode 20 follows the setup file that `ipar` names, 30 takes "data.sro" and
/// "data.log", 40 only sets numbers. A file that cannot be opened is named on the screen and ends the setup.
void runset(ints ipar, reals rpar);

// With arguments, for the layouts 1-3, 5 and 7-12 of `immat3`, for 17 and 18 (the entries of 2 and 5 alone), and
// for the unformatted sets 36, on channels 10 to 13, and 38, on channels 10 and 22. Any other code is error 23. An
// output that the layout does not tell stays as it is.

/// k is the second of three counts, `extra` a further one of 36 and 38. The matrix has `blocks` block rows of
/// `block_order` rows: n and 1, except in layout 38.
void imhead(int channel, int code, int& n, int& k, int& nnz, int form, int& symmetric, int& extra, int& blocks,
            int& block_order);
/// Layout 1 tells its storage, 12 or 111. Of layout 38, ia := the running counts of the off-diagonal blocks, from
/// 0, and nnz := the number of values. Error 23 for layout 9, whose pointers come with its entries.
void IMPNT(int channel, int code, int n, int& nnz, int form, ints ia, int& storage, int blocks, int block_order);
/// Layout 38 gives block rows that begin with their diagonal block, packed as a triangle.
void IMMAT(int channel, int code, int n, int nnz, int form, Array<int>& ia, ints ja, reals a, int blocks,
           int block_order);

}  // namespace torvenix

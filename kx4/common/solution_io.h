// The initial approximation, the solution in a file, and files of plain vectors.
#pragma once

#include <string_view>

#include "kx4/platform/array.h"

namespace torvenix {

/// Asks for the type of the initial approximation when iprint > 0; nzflag tells whether it is not zero.
void iappmenu(int iprint, int& itype, int& nzflag, int iout);
enum iapptype : int {
    constant_guess = 1,  ///< all 1/sqrt(m)
    random_guess = 2,    ///< the same every time
};
/// Both have norm 1 for m = n; any other type gives zero.
void iappbld(int m, int n, int itype, reals x);

enum solkind : int {
    numbered_solution = 1,  ///< a title and numbered lines
    bare_solution = 11,
    solution_in_columns = 15,  ///< a title, the values, and the first m again in three columns
};
/// Writes the solution; nothing for another kind. The first two can be stored as one raw record, not on the screen.
void wsoln(int unit, int kind, int form, int m, int n, creals x);
/// The pairs (i, x(i)) of integers or reals as one raw record.
template <class T>
void write_numbered(int unit, View<const T> x);
/// A title of 100 characters between two empty lines, then ivec(1..m) in one line.
void wtitle(int unit, int m, cints ivec, std::string_view title);

/// Read or write n values, each in a record of its own; `mode` is a `fileform`. The channel is the
/// `vector_channel` of `ipar` (parameter_arrays.h).
void rdivec(int n, ints ivec, cints ipar, int mode);
void rdrvec(int n, reals x, cints ipar, int mode);
void wrivec(int n, cints ivec, cints ipar, int mode);
void wrrvec(int n, creals x, cints ipar, int mode);

}  // namespace torvenix

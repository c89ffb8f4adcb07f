// The initial approximation, the solution in a file, and files of plain vectors.
#pragma once

#include <string_view>

#include "kx4/platform/array.h"

namespace torvenix {

/// Asks for the type of the initial approximation when iprint > 0; nzflag tells whether it is not zero.
void iappmenu(int iprint, int& itype, int& nzflag, int iout);
/// Type 1: all 1/sqrt(m); 2: random numbers, the same every time. Both have norm 1 for m = n. Others: zero.
void iappbld(int m, int n, int itype, reals x);

/// Writes the solution. Kind 1: a title and numbered lines; 11: bare values; 15: a title, the values, and the first
/// m again in three columns; others: nothing. Form 1 stores kinds 1 and 11 as one raw record, not on the screen.
void wsoln(int unit, int kind, int form, int m, int n, creals x);
/// The pairs (i, x(i)) of integers or reals as one raw record.
template <class T>
void write_numbered(int unit, View<const T> x);
/// A title of 100 characters between two empty lines, then ivec(1..m) in one line.
void wtitle(int unit, int m, cints ivec, std::string_view title);

constexpr int ipar_vector_unit = 99;  ///< where an ipar array holds the channel of vector files

/// Read or write n values, each in a record of its own: text for mode 0, raw for mode 1. The channel is
/// ipar(ipar_vector_unit).
void rdivec(int n, ints ivec, cints ipar, int mode);
void rdrvec(int n, reals x, cints ipar, int mode);
void wrivec(int n, cints ivec, cints ipar, int mode);
void wrrvec(int n, creals x, cints ipar, int mode);

}  // namespace torvenix

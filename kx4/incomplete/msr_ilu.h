// Incomplete LU factorizations into arrays of the caller's, all in one layout (msrlu), which msr_solves.h applies.
//
// alu(i), i <= n, is the reciprocal of pivot i. Row i stands at jlu(i) .. jlu(i+1)-1 of alu (values) and jlu
// (columns), from jlu(1) = n + 2 on: the multipliers of the unit lower triangular L, and from ju(i) on the entries
// of U right of the diagonal, not divided by the pivot. alu and jlu have `iwk` places.
//
// As in the toolkit, a matrix is given as a, ja, ia. `ierr` is 0, or the factor is unfinished: -1 for a row with a
// column that is repeated or outside 1..n, -2 when L does not fit, and what each routine says.
#pragma once

#include "kx4/platform/array.h"

namespace torvenix {

/// ILUT. Multipliers up to `droptol` are dropped, and entries of U up to that times the mean magnitude of the row
/// of A. A row keeps the `lfil` largest in L and the `lfil` - 1 largest in U. A zero pivot becomes droptol + 0.0001
/// times that mean. ierr: -3 U does not fit, -4 lfil < 0, -5 a zero row.
void ilutm(int n, creals a, cints ja, cints ia, int lfil, double droptol, reals alu, ints jlu, ints ju, int iwk,
           int& ierr);
/// With column interchanges inside blocks of `mbloc` columns (below 1: n): the largest kept entry becomes the pivot
/// when `permtol` times it exceeds the diagonal. The factor and `ja` come back in the new numbering: solve with
/// them, then set x(iperm(j)) := y(j). iperm(n + j) is the new number of column j.
void ilutpm(int n, creals a, ints ja, cints ia, int lfil, double droptol, double permtol, int mbloc, reals alu,
            ints jlu, ints ju, int iwk, ints iperm, int& ierr);

/// No limit on a row, and `alph` times the sum of what it drops goes to its pivot: 1 keeps the row sums of A.
/// Multipliers up to `tol` are dropped, and entries of U up to that times the diagonal. ierr: -2 for U too, -3 a
/// zero row.
void iludm(int n, creals a, cints ja, cints ia, double alph, double tol, reals alu, ints jlu, ints ju, int iwk,
           int& ierr);
/// With the interchanges of `ilutpm`. Entries on either side are dropped up to `droptol` times the mean magnitude
/// of the row of A, those of L before they are divided.
void iludpm(int n, creals a, ints ja, cints ia, double alph, double droptol, double permtol, int mbloc, reals alu,
            ints jlu, ints ju, int iwk, ints iperm, int& ierr);

/// ILU(k): keeps the entries whose level of fill is at most `lfil`; levs gets the levels at the positions of U.
/// Stored zeros of A count as absent. ierr: -3 U does not fit, -4 lfil < 0, -5 a zero pivot.
void ilukm(int n, creals a, cints ja, cints ia, int lfil, reals alu, ints jlu, ints ju, ints levs, int iwk,
           int& ierr);

/// ILU(0) of a matrix with sorted rows; alu and jlu need n + 1 places and one for each entry off the diagonal.
/// ierr: the first row whose pivot is zero or whose diagonal is missing.
void ilu0m(int n, creals a, cints ja, cints ia, reals alu, ints jlu, ints ju, int& ierr);
/// Modified: the fill goes to the pivots, which keeps the row sums of A.
void milu0m(int n, creals a, cints ja, cints ia, reals alu, ints jlu, ints ju, int& ierr);

}  // namespace torvenix

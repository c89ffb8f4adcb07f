// Prescribed unknowns of a mixed-hybrid matrix: their rows hold nothing but the diagonal, which is -1, so that row
// i says -x(i) = v(i). They are listed with increasing numbers.
#pragma once

#include "kx4/platform/array.h"

namespace torvenix {

/// Lists the rows m+1..n with a nonzero diagonal. Any other entry in them ends the run.
void mhprsc(int n, int m, cints ia, cints ja, creals a, int& npres, ints list, int& ierr);
/// Takes the listed unknowns out of the matrix and of v; vals keeps their values, with the opposite sign of v. Rows
/// m+1..n are diagonal.
void mhelim(int n, int& nred, int m, ints ia, ints ja, reals a, reals v, int npres, cints list, reals vals);
/// Keeps the order n and moves the listed unknowns to the right-hand side.
void mhelimr(int n, int& nout, int m, cints ia, cints ja, reals a, reals rhs, int npres, cints list, reals vals);
/// Brings a reduced vector to length n again, with vals at the listed places.
void mhexpnd(int n, int& nred, int npres, cints list, creals vals, reals v);
/// x(list(k)) := vals(k)
void mhscat(int npres, cints list, creals vals, reals x);
/// Length of the run of consecutive numbers that ends at list(n + 1).
int mhtrail(int n, cints list);

}  // namespace torvenix

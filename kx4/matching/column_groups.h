// Groups of structurally orthogonal columns: no two columns of a group share a row, so that one product with the
// sum of their unit vectors shows all their entries. The pattern comes by rows (ia, ja) and by columns (iat, jat);
// the cost is the sum of the squared row lengths. group(j) := the group of column j, from 1 to ngroup.
#pragma once

#include "kx4/platform/array.h"

namespace torvenix {

/// Gives each column in the given order the first group that holds no neighbour of it, a column with which it
/// shares a row.
void clrcol0(int n, cints ia, cints ja, cints iat, cints jat, cints order, ints group, int& ngroup);
/// The same, but marks (marks.h) relax it: column c does not meet column j in row i when (i, j) is marked in ja and
/// i = c, or when (i, c) is marked in jat and (i, j) is marked in ja or lies on the diagonal.
void clrcol1(int n, cints ia, cints ja, cints iat, cints jat, cints order, ints group, int& ngroup);
inline constexpr auto clrcol = clrcol1;
/// deg(j) := the number of neighbours of column j.
void colideg(int n, cints ia, cints ja, cints iat, cints jat, ints deg);

/// The grouping of Curtis, Powell and Reid: each group in turn takes every column that it can, from the left. For
/// unmarked patterns.
void cpr(int n, cints ia, cints ja, cints iat, cints jat, int& ngroup, ints group);

/// The option that marks the diagonal and the negative entries of ja for the first colouring. Its groups need not
/// be orthogonal, and ja comes back without any mark.
inline constexpr int relaxed_grouping = 40;

/// The best of three colourings of an m x n pattern: smallest last, incidence degree, largest first. It ends with
/// the first that reaches `bound`, below which no orthogonal grouping exists. Only `relaxed_grouping` reads a and
/// changes ja; zero := 0.
void cg4_s(int m, int n, cints ia, ints ja, creals a, cints iat, cints jat, ints group, int& ngroup, int& bound,
           int& zero, int option);
/// The same for a square pattern, without the bound.
void mfcount(int n, cints ia, ints ja, creals a, cints iat, cints jat, int& ngroup, ints group, int& zero,
             int option);

/// What `indset` and `indsetp` leave in `state`.
enum column_state : int { column_excluded = -1, column_untouched = 0, column_taken = 1 };

/// list(1..count) := one group, taken from the left among the columns whose flag is not 0. A column that is taken
/// excludes those with an unmarked entry in one of its rows; jat carries no marks.
void indset(int n, cints ia, cints ja, cints iat, cints jat, ints state, int& count, ints list, cints flags);
/// The same among all columns, in the given order.
void indsetp(int n, cints ia, cints ja, cints iat, cints jat, ints state, int& count, ints list, cints order);

}  // namespace torvenix

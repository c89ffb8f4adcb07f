// Right-looking approximate inverses of a symmetric matrix in one factor, A^-1 ~ Z diag(1/p) Z^T. The matrix comes
// by rows with both triangles; Z leaves by columns, in a form that `diagonal_status` chooses:
//
//     pivots_in_columns   column j is divided by the root of its pivot: M = Z Z^T, by zdzapp with d all ones
//     pivots_on_diagonal  the columns are sorted, 1/p replaces their unit diagonal: wzapp, code 225, Z twice
//     other               unit diagonal: zdzapp with d = 1/p
//
// Both pool sizes are raised to three times the entries of A and come back as they have grown. `drop` comes back
// larger by 1e-60; `dropping` is a `droprule`. `tolerance` comes back as 0: a negative pivot is replaced by its
// magnitude, a zero one by 2.2e-16, and both are counted. A column that does not meet its own row is error 1041;
// info is 0. Level 1 announces compactions, 2 adds a progress line on `unit` every 100 steps, 3 one in every step.
// The prints around these builders are in prints.h.
#pragma once

#include "kx4/ainv/right/fill.h"
#include "kx4/platform/array.h"

namespace torvenix {

/// By the products a_i^T z_j. d(j) is 1/p_j, or 1 with pivots_in_columns.
/// With dropping it can break down or overflow on a definite matrix; `ainvsr2` is the safe choice.
void ainvsr1(int level, int unit, int n, cints ia, cints ja, creals a, Array<int>& zptr, Array<int>& zind,
             Array<double>& zval, int& column_pool, int& row_pool, Array<double>& d, double& tolerance,
             double& drop, int diagonal_status, int dropping, ainvfill& fill, int& info);

/// Stabilized, by the products z_i^T A z_j: whatever is dropped, a positive definite matrix has positive pivots.
/// They do not come back apart from Z, so a status without a name gives a unit Z without any.
/// Products below a tenth of `drop` are left out whatever `dropping` says: bring the diagonal to 1 first, or a
/// matrix with small entries gets no more than Jacobi's factor.
void ainvsr2(int level, int unit, int n, cints ia, cints ja, creals a, Array<int>& zptr, Array<int>& zind,
             Array<double>& zval, int& column_pool, int& row_pool, double& tolerance, double& drop,
             int diagonal_status, int dropping, ainvfill& fill, int& info);

/// ainvsr2 for A^T A, which is not formed: A has m rows and n columns, and comes both ways (its values by rows are
/// not read). Here it is the columns of A that should have norm 1 first. d(j) is the pivot p_j = ||A z_j||^2
/// itself, or 1 with pivots_in_columns. zind and zval are twice as long as their entries need.
void ainrq1(int level, int unit, int m, int n, cints ia, cints ja, creals a, cints ic, cints jc, creals ac,
            Array<int>& zptr, Array<int>& zind, Array<double>& zval, int& column_pool, int& row_pool,
            Array<double>& d, double& tolerance, double& drop, int diagonal_status, int dropping, ainvfill& fill,
            int& info);

}  // namespace torvenix

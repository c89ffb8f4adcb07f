// Sparse LU factorization with partial pivoting, column by column: a depth-first search finds the structure of each
// column, so the cost is that of the arithmetic.
//
// Column j of the factors of P A stands in pclurow (rows, numbered by pivot step) and pclu (values): the entries of
// U at pcucol(j) .. pclcol(j)-1, the pivot last, then those of the unit lower triangular L below the diagonal, up
// to pcucol(j+1)-1. pcrperm(r) is the step in which row r became pivot. In a prcobj these are pcluind, pcluval,
// pcluptr, pclui1 (pclcol) and pclui2 (pcrperm).
#pragma once

#include "kx4/platform/array.h"
#include "kx4/preconditioner/preconditioner.h"

namespace torvenix {

/// Factors an m x n matrix given by rows into the object (application code 205). info: 0 success; 1 a column had no
/// pivot, so the solve will end the run; 2 out of space, the factor is incomplete and must not be used. The space
/// is fixed: 50 times the entries of A, and no more than 70 million, for A and its factors together.
/// Order the matrix first, by `mmd` or `ndgen`: as it comes, a grid of 200 x 200 does not fit.
void ludfsbld(int m, int n, cints ia, cints ja, creals a, prcobj& preconditioner, int& info);

/// The factorization itself, of a matrix given by columns. `space` limits the entries of A and of the factors
/// together; `last` is the last position used. Of equally large candidates the first gathered becomes the pivot;
/// columns of L with the same rows share one list of them, so that need not be the first that a plain search meets.
void ludfsfac(int m, int n, creals a, cints rows, cints columns, int space, int& last, Array<double>& pclu,
              Array<int>& pclurow, ints pclcol, ints pcucol, ints pcrperm, int& error);

/// Solves A x = b with the factors; x holds b on entry.
void ludfssl(int n, creals pclu, cints pclurow, cints pclcol, cints pcucol, cints pcrperm, reals x);
/// y := L^-1 P b
void lsolve(int n, creals pclu, cints pclurow, cints pclcol, cints pcucol, cints pcrperm, creals b, reals y);
/// x := U^-1 y
void usolve(int n, creals pclu, cints pclurow, cints pclcol, cints pcucol, creals y, reals x);

/// Statistics of the factorization.
void ludfsst(int unit, int m, int n, const prcobj& preconditioner);
/// Operations that the factorization took.
double ludfsops(int n, const prcobj& preconditioner);
/// CPU seconds of the process.
double ludfstm();

}  // namespace torvenix

// Small dense blocks, stored by columns one after another in a pool, and their symmetric factorizations.
#pragma once

#include "kx4/platform/array.h"

namespace torvenix {

// Products of the block at b(jb) with n consecutive columns. X is the m3-by-n run at x(ix), Y the m1-by-n run at
// y(iy). All may lie in one array when what is written does not overlap what is read.

void bkmtn0(int m1, int n, int m3, creals b, creals x, reals y, int jb, int ix, int iy);  ///< Y := B^T X
void bkmtna(int m1, int n, int m3, creals b, creals x, reals y, int jb, int ix, int iy);  ///< Y += B^T X
void bkmtns(int m1, int n, int m3, creals b, creals x, reals y, int jb, int ix, int iy);  ///< Y -= B^T X
/// Y += B^T X^T, X n-by-m3
void bkmtta(int m1, int n, int m3, creals b, creals x, reals y, int jb, int ix, int iy);
void bkmnns(int m1, int n, int m3, creals b, creals x, reals y, int jb, int ix, int iy);  ///< Y -= B X
void bkmnnz(int m1, int n, int m3, creals b, creals x, reals y, int jb, int ix, int iy);  ///< Y := -B X
void bkmnna(int m1, int n, int m3, creals b, creals x, reals y, int jb, int ix, int iy);  ///< Y += B X

void dgdset(int lda, int n, double value, reals a);  ///< diagonal := value
void dgdadd(int lda, int n, double value, reals a);  ///< diagonal += value
void dgdid(int n, double value, reals a, int lda);   ///< A := value I
void dtrnsp(int m, int n, creals r, reals s);        ///< S := R^T, R m-by-n

// Symmetric positive definite blocks A = R^T R, by their upper triangle.

/// info: 0, or the order of the first leading minor that is not positive definite.
void DPOFA(reals a, int lda, int n, int& info);
/// Inverse (last digit of job not 0) and determinant det(1) 10^det(2) (job 10 or 11) from the factor.
void DPODI(reals a, int lda, int n, reals det, int job);
/// b := A^-1 b
void dposl(creals a, int lda, int n, reals b);

enum solvehalf : int { second_half = -1, both_halves = 0, first_half = 1 };
/// The halves of dposl: first b := R^-T b, then b := R^-1 b.
void dposlj(creals a, int lda, int n, reals b, int job);

/// What dpofas makes of a pivot that does not exceed tol.
enum pivotrepair : int {
    replace_pivot = 0,  ///< it becomes repl; and no entry takes more than cap from a diagonal
    replace_block = 1,  ///< the block becomes a multiple of the identity; and no entry of R exceeds cap
};
/// Never fails; info is 1 when it had to help.
void dpofas(reals a, int lda, int n, int mode, int& info, double cap, double tol, double repl);
void dpofad(int n, reals a);

/// A := A^-1, both triangles. Error 8001 when A is not positive definite.
void TORVSI2(int n, reals a);

/// A = L D L^T by the lower triangle, without pivoting: L below the diagonal, D on it.
void mhldlt(int n, reals a);

}  // namespace torvenix

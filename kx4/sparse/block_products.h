// Matrix-vector products of the block formats.
//
// ib, jb: compressed rows over the blocks; bst(J): first scalar row and column of block J. The values of the blocks
// follow one another in the order of jb. nbr: block rows, n: scalar rows.
#pragma once

#include "kx4/platform/array.h"

namespace torvenix {

/// Blocks of nb x nb, stored by rows (brr, 51) and by columns (bcr, 52).
void brrmv(int n, int nbr, int nb, cints ib, cints jb, creals a, creals x, reals y, cints bst);
void bcrmv(int n, int nbr, int nb, cints ib, cints jb, creals a, creals x, reals y, cints bst);
/// The latter for a symmetric matrix, each pair of blocks stored once (152).
void bcrsmv(int n, int nbr, int nb, cints ib, cints jb, creals a, creals x, reals y, cints bst);
/// Symmetric, each pair of blocks stored once and by rows; of a diagonal block its upper triangle by rows (92).
void blkmv92(int n, int nbr, int nb, cints ib, cints jb, cints bst, creals a, creals x, reals y);

/// Blocks of bsz(I) x bsz(J), stored by columns (vcr, 62); with diagonal blocks that act as the identity, whatever
/// their values (vcu, 61).
void vcrmv(int n, int nbr, cints ib, cints jb, cints bst, cints bsz, creals a, creals x, reals y);
void vcumv(int n, int nbr, cints ib, cints jb, cints bst, cints bsz, creals a, creals x, reals y);
/// The first for a matrix whose rows and columns are cut apart: block row I begins at rbnd(I), block column J at
/// cbnd(J), and one more bound follows each.
void rectangular_blocks_product(int nbr, cints ib, cints jb, cints rbnd, cints cbnd, creals a, creals x, reals y);
/// Their symmetric forms, each pair of blocks stored once (162, 161).
void vcrsmv(int n, int nbr, cints ib, cints jb, cints bst, cints bsz, creals a, creals x, reals y);
void vcusmv(int n, int nbr, cints ib, cints jb, cints bst, cints bsz, creals a, creals x, reals y);

}  // namespace torvenix

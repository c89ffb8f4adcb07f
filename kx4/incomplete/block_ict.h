// Left-looking incomplete Cholesky factorizations that keep or drop whole blocks, by their largest magnitude
// (upper_blocks.h describes the matrix).
//
// The factor (bictfac, storage code 384) is a block upper triangle S with M = S^T S. Block row i has the blocks
// pcptr(i)..pcptr(i+1)-1: first the diagonal one, whose upper triangle holds the Cholesky factor of the pivot
// block, then the others by ascending block column pcind(k). Block k stands by columns from pcval(pcpos(k)) on; one
// more position tells the end of the last. No kernel of the package applies it.
//
// A pivot block in which a pivot does not exceed `tolerance` is replaced and added to `modifications`. `selection`
// must be 0, or error 2001 ends the process. `blocks` and `values` return the sizes of the factor.
#pragma once

#include "kx4/platform/array.h"

namespace torvenix {

/// Blocks below the drop tolerance are left out, and a block row keeps the largest: at most `lsize` more than the
/// matrix has. `dropping` is a `droprule`: absolute, or relative to the size of the block row; any other code keeps
/// that of the previous call.
void ICTVC(int nb, cints ia, cints ja, cints bpos, cints bs, creals a, Array<int>& pcptr, Array<int>& pcind,
           Array<int>& pcpos, Array<double>& pcval, double tolerance, int& modifications, double drop_tolerance,
           int lsize, int selection, int dropping, int& blocks, int& values);

/// After Ajiz and Jennings: a block whose largest magnitude m has m^2 below `drop_tolerance`^2 times that of the
/// pivot block is left out, and the diagonals of the two blocks that it couples gain amounts whose product is m^2.
/// Error 1101 when the capacities do not suffice: that of the indices must leave room for nb more at every block
/// row, that of the values for the kept blocks as if all had the largest size. Nothing of their size is reserved.
void ICAJVC(int nb, cints ia, cints ja, cints bpos, cints bs, creals a, Array<int>& pcptr, Array<int>& pcind,
            Array<int>& pcpos, Array<double>& pcval, double tolerance, int& modifications, double drop_tolerance,
            int index_capacity, int value_capacity, int selection, int& blocks, int& values);

/// Input prints; they set the diagonal status to pivots_on_diagonal, the dropping to absolute and the tolerance to
/// the default, whether they print or not.
void pinictvc(int level, int unit, double drop_tolerance, int lsize, double& tolerance, int& diagonal_status,
              int& dropping, double default_tolerance, int diagonal_format);
void pinicajvc(int level, int unit, double drop_tolerance, int index_capacity, int value_capacity,
               double& tolerance, int& diagonal_status, int& dropping, double default_tolerance,
               int diagonal_format);

/// Output prints; they set format 384 and class 1, whether they print or not. The density is `entries` over
/// `reference`.
void poutictvc(int level, int unit, int& format, int& pcclass, int indices, int entries, int reference,
               int modifications, int info);
void pouticajvc(int level, int unit, int& format, int& pcclass, int index_capacity, int value_capacity, int indices,
                int entries, int reference, int modifications, int reallocations, int info);

}  // namespace torvenix

// Approximate inverse of a nonsymmetric matrix on a pattern that is fixed beforehand: updates change the entries of
// the pattern and nothing else.
//
// A factor lies in the structures of dynamic storage, packed: the diagonal entry first in its column, then the
// others in increasing order; the row lists are sorted, and lose the finished columns at their heads.
#pragma once

#include "kx4/ainv/right/kernels.h"

namespace torvenix {

/// The unit matrix on the full upper triangle, or on a band that is `width` wide with its mirror image. The
/// width used comes back: odd, and from 1 to 2 n - 1. A pattern with `space` entries or more is error 1603; a band
/// counts with its mirror image.
void aiinifu(int n, int space, dsfactor& z);
void aiiniba(int n, int space, int& width, dsfactor& z);

/// Candidates and products as in ainvdots.
bool aidotst(cints ia, cints ja, creals a, dsfactor& z, int i, aistep& step);
/// Subtracts from the candidates their multiples of the pivot column.
void aiupdst(dspool& columns, aistep& step);

/// The pattern of the factors; any other value means own_pattern.
enum staticpattern : int {
    own_pattern = 1,   ///< that of A
    band_pattern = 2,  ///< the diagonal and the next two above it
    full_pattern = 3,  ///< the whole upper triangle
};

/// Builds Z and W by columns, for A given by rows and by columns, both sorted and with every diagonal entry stored.
/// `space` limits a band or a full pattern as above. `diagonal_storage` pivots_in_columns divides Z by its pivots;
/// pivots_on_diagonal sorts both factors and puts the inverse pivots last in their columns.
/// What falls outside the pattern is dropped, so it can break down or overflow on a definite matrix; `ainvnl2`
/// (left/nonsymmetric.h) is the safe choice.
void ainvnls1(int screen_level, int n, cints ia, cints ja, creals a, cints ic, cints jc, creals ac, int space,
              Array<int>& zptr, Array<int>& zind, Array<double>& zval, Array<int>& wptr, Array<int>& wind,
              Array<double>& wval, int pattern, int diagonal_storage, int& modifications_z, int& modifications_w);

}  // namespace torvenix

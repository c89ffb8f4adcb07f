// Poisson's equation by five- and seven-point differences, in two stages: the pattern without the diagonal, then
// the diagonal and the values, in place. ja and a have room for the whole matrix; a direction has at least two
// points.
#pragma once

#include "kx4/platform/array.h"

namespace torvenix {

/// Which couplings are multiplied by the factor of anisotropy.
enum anisotropy_kind : int { isotropic = 0, scaled_in_x = 1, scaled_in_y = 2 };

/// The neighbours of the n points of a square or a box, in ascending order.
void lap2pat(int nx, int& n, ints ia, ints ja);
void lap3pat(int nx, int ny, int nz, int& n, ints ia, ints ja);

/// Couplings are `off`; the diagonal is d2, d3 or dint for a point with 2, 3 or 4 neighbours. Anisotropy adds
/// (1 - factor) off to it for each neighbour but one. Unless the three diagonals are equal, a(1, 1) loses `off`
/// once more, which makes a Neumann problem regular.
void lap2val(int n, ints ia, ints ja, reals a, int nx, int ny, int nz, double dint, double off, double d2,
             double d3, int kind, double factor);
/// The same for 3 to 6 neighbours, always isotropic; a(1, 1) changes when d3 or d4 is not d6.
void lap3val(int n, ints ia, ints ja, reals a, int nx, int ny, int nz, double d6, double off, double d3, double d4,
             double d5, int kind, double factor);

}  // namespace torvenix

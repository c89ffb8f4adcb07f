// Sparsity patterns that are chosen beforehand: a band, or the large entries of a matrix.
#pragma once

#include "kx4/platform/array.h"

namespace torvenix {

enum patcode : int {
    pattern_of_a = 0,
    copied_pattern = 1,      ///< the same to genpatt; patsize ends the process
    grid_band_pattern = 16,  ///< diagonals at the distances 1 and sqrt(n)
    filtered_a_pattern = 20,
    tridiagonal_pattern = 30,
    pentadiagonal_pattern = 31,  ///< distances 1 and 3
    counted_pattern = 40,        ///< that of A to patsize; genpatt writes nothing
    filtered_b_pattern = 120,    ///< B keeps its diagonal; channel 56, which it came from, is closed
};

/// (iap, jap) := the pattern of a code; nothing for an unknown one. A filter keeps the entries above tol times the
/// largest magnitude right of the diagonal in their row. A and B may be empty for the codes that do not name them.
void genpatt(int n, int code, double tol, cints ia, cints ja, creals a, ints iap, ints jap, cints ib, cints jb,
             creals b);
/// count := the room that jap needs: exact, or a little more for five diagonals. An unknown code leaves it alone.
void patsize(int n, int code, double tol, cints ia, cints ja, creals a, int& count, cints ib, cints jb, creals b);

}  // namespace torvenix

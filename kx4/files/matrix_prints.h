// A matrix, and facts about it, as text. Channel 0 is the screen, a negative one is silence.
#pragma once

#include "kx4/platform/array.h"
#include "kx4/sparse/matrix.h"

namespace torvenix {

/// The summary of an input matrix: its name, storage and orders, and the counts that its storage has.
void prinmat(int channel, int rows, int columns, const matrec& matrix);

/// Diagonal dominance, as `ddomst` measures it.
struct domstat {
    struct Lines {
        int dominant = 0, balanced = 0;
        double dominance = 0;      ///< average over the dominant lines
        double off_dominance = 0;  ///< that of the off-diagonal entries, over the others
    } columns, rows;
};
void prdomin(int channel, const domstat& statistics);

/// Every row of a matrix in three records: its number, its columns, its values.
void prcsmat(int channel, int n, cints ia, cints ja, creals a);
/// Rows first..last in boxes: columns above their values, or side by side when a row has more than 8 entries.
void prrows(int first, int last, bool values, creals a, cints ja, cints ia, int channel);

}  // namespace torvenix

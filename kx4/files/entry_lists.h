// The lists of entries that matrix files hold. Each reader hands row, column and value to `take`, which checks
// them.
#pragma once

#include <functional>

#include "kx4/files/records.h"

namespace torvenix {

using TakeEntry = std::function<void(int i, int j, double value)>;

/// nnz entries, a record each.
void read_entries(Records file, int nnz, const TakeEntry& take);
/// Layout 10: entries up to a pair of zeros or the end of the file; one zero index marks a record to skip. A record
/// that holds no entry ends the list too, which the screen is told unless `quiet`.
void read_up_to_zeros(Records file, const TakeEntry& take, bool quiet = false);
/// Layout 9: four entries on a line, row and column in 4 columns each, the value in 12 with 5 decimals.
void read_four_a_line(int channel, int nnz, const TakeEntry& take);

}  // namespace torvenix

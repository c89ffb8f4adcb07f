// Compressed rows in three plain layouts, on an open channel: coordinates, text and unformatted. All begin with n.
// The first goes on with a record for each entry, the others with the pointers, the columns and the values. In the
// texts a blank always parts two numbers, for which a field may grow.
#pragma once

#include "kx4/platform/array.h"

namespace torvenix {

/// Coordinates of rows i1..i2. The last digit 1 of `job` transposes; a 1 before it says that a(1..n) holds the
/// diagonal.
void dmpcoo(int n, int i1, int i2, int job, creals a, cints ja, cints ia, int channel);
/// Text. vfmt below 100 is the number of digits in exponent form; 100 h + d asks for h digits before the point and
/// d behind it, and returns d. ierr := 1 when the channel is not open; the matrix then goes to the standard output.
void wrcsrf(int n, creals a, cints ja, cints ia, int& vfmt, int channel, int& ierr);
/// Unformatted. Returns 1 when the channel is not open, else 0.
int wrcsru(int n, creals a, cints ja, cints ia, int channel);

/// What a reader leaves in ierr. After an error n is 0.
enum plain_status : int {
    plain_read = 0,
    plain_malformed = 1,  ///< no number, or pointers that do not rise from 1
    plain_cut_short = 2,
    plain_bad_order = 3,  ///< n outside 1..nmax
    plain_bad_count = 4,  ///< no entry, or more than nzmax; nnz tells how many
    plain_bad_entry = 5,  ///< coordinates only: a row out of turn or outside 1..n, a column below 1
};

// Each reads its file from the start.
void rdcoo(int nmax, int nzmax, int& n, int& nnz, ints ia, ints ja, reals a, int channel, int& ierr);
void rdcsrf(int nmax, int nzmax, int& n, int& nnz, reals a, ints ja, ints ia, int channel, int& ierr);
void rdcsru(int nmax, int nzmax, int& n, int& nnz, reals a, ints ja, ints ia, int channel, int& ierr);

}  // namespace torvenix

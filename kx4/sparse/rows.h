// Sorted rows, permutations of a matrix, and copies without its small entries.
#pragma once

#include <limits>

#include "kx4/platform/array.h"

namespace torvenix {

/// P A P^T in place: row i becomes old row perm(i), column j becomes iperm(j); rows are sorted.
void csrsperm(int n, ints ia, ints ja, reals a, cints perm, cints iperm);
/// P A in place: row i becomes old row perm(i) as it stands.
void csrrperm(int n, ints ia, ints ja, reals a, cints perm);

/// True when the columns of every row ascend, without repeats.
bool rows_ascend(int n, cints ia, cints ja);

/// The length of an array over the columns where nobody tells their number: it reaches to column n and to the last
/// one that occurs, but not beyond `most`.
int column_range(int n, cints ia, cints ja, std::int64_t most = std::numeric_limits<int>::max());

/// What becomes of the values of a repeated column: their sum, the first or the last of them.
enum class Repeated { add, first, last };
/// Leaves each column of a row once, at the place where it stood first, from row `first_row` on; an empty `a` is
/// for patterns. Returns the number of entries that are left.
int merge_repeated(int n, ints ia, ints ja, reals a, Repeated values, int first_row = 1);

/// Sorts every row by column.
void srtcsr(int n, cints ia, ints ja, reals a);
inline constexpr auto srtcsrd = srtcsr;
void srtcsp(int n, cints ia, ints ja);
/// Sorts every row by increasing magnitude.
void srtcsm(int n, cints ia, ints ja, reals a);

/// Copies the diagonal and the entries with |a_ij| >= tol; cntdra counts them.
void dropcp(int n, double tol, cints ia, cints ja, creals a, ints iao, ints jao, reals ao);
int cntdra(int n, double tol, cints ia, cints ja, creals a);
/// The same with tol times the largest off-diagonal magnitude of the row.
void dropcpr(int n, double tol, cints ia, cints ja, creals a, ints iao, ints jao, reals ao);
int cntdrr(int n, double tol, cints ia, cints ja, creals a);

/// perm := the items 1..n by decreasing key, equal keys in their order. Keys lie in kmin..kmax.
void icntsd(int n, cints key, ints perm, int kmin, int kmax);

}  // namespace torvenix

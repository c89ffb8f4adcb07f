// Coordinate lists and one-triangle storage, brought to compressed rows in place.
#pragma once

#include <string_view>

#include "kx4/platform/array.h"
#include "kx4/sparse/formats.h"  // one_triangle

namespace torvenix {

/// Brings the entries (row, column, a) into the order of their rows in place, along the cycles of that permutation;
/// ip receives the row pointers. `mark` and `out` are the two lists once more, in either order: zeros in `mark`
/// tell which entries were taken, the columns go to `out`. An empty `a` is for patterns.
void place_by_rows(int n, int nnz, cints row, cints column, ints mark, ints ip, ints out, reals a);

/// Coordinate lists (cl, rl, a) to compressed rows in place: ip receives the row pointers, rl the columns, nnz the
/// number of distinct entries; rows are not sorted, and cl(1..max(n, nnz)) is left zero.
/// `orient` "upper" takes rows from rl and columns from cl, "lower" the other way round, anything else gives an
/// empty matrix. Of repeated entries `dup` "add    " keeps the sum, "replace" the last, anything else the first; in
/// a list that is not sorted by rows, either may keep any of them.
void coicmp(int n, int& nnz, ints cl, ints ip, ints rl, reals a, std::string_view dup, std::string_view orient);

/// Coordinate lists to sorted compressed rows in place (ir: n + 1 pointers, jc: columns). Repeated entries are
/// added up; missing diagonal entries become zeros while the arrays, which hold `room` entries, have space for
/// them.
void con2csr(int n, ints ir, ints jc, reals a, int& nnz, int room);
/// The same for one triangle, either one, of a symmetric matrix; leaves the upper one, diagonal first.
void cos2css(int n, ints ir, ints jc, reals a, int& nnz, int room);
/// con2csr without the completion of the diagonal.
void con2csrw(int n, int& nnz, ints ir, ints jc, reals a);

inline constexpr int coordinate_lists = 143;
/// Adds the missing diagonal entries as zeros: at the end of coordinate lists, with `flag` := 1 when `room` is too
/// small for all; or, with the mode `one_triangle`, at the head of their rows, in arrays with space for them, and
/// nnz stays as it is.
void insdiag(int n, ints ir, ints jc, reals a, int& nnz, int room, int mode, int& flag);
/// Copies n rows of a matrix with m columns; row j <= m without a diagonal entry gets a zero at its end.
void adgcpy(int n, int m, cints ia, cints ja, creals a, ints iao, ints jao, reals ao);

/// Adds the mirror of every entry off the diagonal, which makes A + A^T - D of A with diagonal D. The new entries
/// of a row stand in front of the old ones or behind them. An empty `ao` is for patterns, the output may be the
/// input. count_mirrors tells the size of the result and how many entries each row gains.
std::int64_t count_mirrors(int n, cints ia, cints ja, ints mirrors);
void add_mirrors(int n, cints ia, cints ja, creals a, ints iao, ints jao, reals ao, cints mirrors, bool in_front);

/// The upper triangle to the full matrix in place; ja and a grow by one for each entry off the diagonal.
/// Diagonal entries may be missing. Sorted rows stay sorted.
void css2csr(int n, ints ia, Array<int>& ja, Array<double>& a);
void css2csrp(int n, ints ia, Array<int>& ja);

/// A graph on m vertices whose first n have lists that name the others only: appends the lists of vertices n+1..m.
/// ia has m + 1 entries, ja twice those of the lists.
void bipadj(int n, int m, ints ia, ints ja);

}  // namespace torvenix

// Matchings between the rows and the columns of a sparse matrix: as many entries as possible, or the largest ones.
//
// The matrix is given by columns: column j has the rows irn(ip(j)) .. irn(ip(j + 1) - 1). A matching says for every
// row which column it takes. When it is incomplete, the free rows get the free columns, both in increasing order,
// so that it is a permutation all the same.
//
// Where the searches have to go very far, in huge matrices, a faster method takes over. It reaches the same
// optimum, but maybe with another one of several equally good matchings.
#pragma once

#include <cstdint>

#include "kx4/platform/array.h"

namespace torvenix {

/// Defaults of the ten control words: 1 and 2 are the channels of errors and warnings (6), 3 that of a print of
/// input and output (-1, none), 4 is 0 when row indices are to be checked.
void wt64dflt(ints icntl);

/// Which of the matchings with the largest number of entries is wanted.
enum wt64job : int {
    job_most_entries = 1,           ///< any one
    job_bottleneck = 2,             ///< that of the largest smallest magnitude, by augmenting paths
    job_bottleneck_thresholds = 3,  ///< the same by thresholds
    job_largest_sum = 4,            ///< of magnitudes
    job_largest_product = 5,
};
/// The warnings in info(1).
enum wt64warning : int { incomplete_matching = 1, large_factors = 2 };

/// Matches by `job`. `num` entries are matched; when that is less than n, the bottleneck by paths, the sum and the
/// product may miss their best.
///
/// The largest product leaves the logarithms of scaling factors in dw: rows in 1..n, columns in n+1..2n. Scaled
/// with them, no entry exceeds 1 in magnitude, and the matched ones reach it, provided that num = n. The other jobs
/// do not touch dw.
///
/// info(1): 0 or a warning; -1 a wrong job, -2 n < 1, -3 ne < 1, -6 a row index out of range, -7 a row twice in a
/// column. info(2) tells which value or column is at fault.
void WT64AD(int job, int n, int ne, cints ip, cints irn, creals a, int& num, ints cperm, reals dw, cints icntl,
            ints info);

/// Machine constants: 1 the relative precision, 2 half of it, 3 and 4 the smallest numbers, 5 the largest one.
double FP05AD(int inum);

/// Largest matching of a pattern that is given by lines: line j holds the indices icn(ip(j)) .. icn(ip(j) + lenr(j)
/// - 1). iperm(i) is the line of index i, numnz counts the assignments.
void mt21dfs(int n, cints icn, cints ip, cints lenr, ints iperm, int& numnz);
inline constexpr auto mt21trn = mt21dfs;

}  // namespace torvenix

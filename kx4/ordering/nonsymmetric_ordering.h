// Orders the rows of a matrix so that its diagonal is free of zeros, or large.
#pragma once

#include "kx4/matching/scaling_factors.h"
#include "kx4/matching/weighted_transversal.h"
#include "kx4/platform/array.h"

namespace torvenix {

/// The row orders.
enum nordcod : int {
    zero_free_diagonal = 1,
    zero_free_where_needed = 2,  ///< nothing when the diagonal has no zero; otherwise the code comes back as 1
    transversal_ordering = 30,   ///< plus a job of WT64AD
    largest_product_ordering = transversal_ordering + job_largest_product,
};

/// Computes the row order p(new) = old that `code` asks for; another code leaves the rows as they are. With `apply`
/// 1 the rows are permuted, each as it stands. The largest product scales too: what `scalopt` (nscltyp) says, up to
/// both. The logarithms of all factors come back, those of the rows in the original row order.
void ordn1(int level, int unit, int nrow, int ncol, ints ia, ints ja, reals a, int fmt, ints p, int& code,
           int scalopt, reals column_logarithms, reals row_logarithms, int apply);

/// The orderings by a transversal. Arguments as above; info is that of WT64AD. Only the largest product scales, and
/// only a matrix for which there are factors: otherwise their logarithms are zero.
void ordwt64(int level, int unit, int n, ints ia, ints ja, reals a, int format, ints perm, int code, int scaling,
             reals column_logarithms, reals row_logarithms, int apply, ints info);
/// The same for the blockings, with the row factors first. The matching sees every diagonal entry, and of the
/// others those from 1e-8 on in magnitude. When the factors are large, `scaling` comes back as 0 and nothing is
/// scaled.
void ordswt64(int level, int unit, int n, ints ia, ints ja, reals a, int format, ints perm, int code, int& scaling,
              reals row_logarithms, reals column_logarithms, int apply, ints info);

/// Writes the summary of a nonsymmetric ordering; channel 0 is the screen, a negative one is silence.
void prnord(int unit, int code, int pattern);

}  // namespace torvenix

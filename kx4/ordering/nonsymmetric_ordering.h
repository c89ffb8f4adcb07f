// Orders the rows of a matrix so that its diagonal is free of zeros, or large.
#pragma once

#include "kx4/platform/array.h"

namespace torvenix {

/// Computes the row order p(new) = old that `code` asks for: 1 a zero-free diagonal; 2 the same where the diagonal
/// has a zero, and the code comes back as 1; 31 to 35 by weighted matching, the last with scaling; others leave the
/// rows as they are. p has n + 1 entries. With `apply` 1 the rows are permuted, each as it stands.
/// `scalopt` of code 35: 1 rows, 2 columns, 3 both are scaled; the logarithms of all factors come back, those of
/// the rows in the original row order.
void ordn1(int level, int unit, int nrow, int ncol, ints ia, ints ja, reals a, int fmt, ints p, int& code,
           int scalopt, reals column_logarithms, reals row_logarithms, int apply);

/// The weighted matchings of codes 31 to 35: a zero-free diagonal; the largest smallest magnitude on it, by two
/// methods; the largest sum; the largest product. Arguments as above; info is that of WT64AD. Only code 35 scales,
/// and only a matrix for which there are factors: otherwise their logarithms are zero.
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

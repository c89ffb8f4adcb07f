// Parts and copies of a matrix, and rows that are sorted or cleaned. For the conventions see row_formats.h.
#pragma once

#include "kx4/platform/array.h"

namespace torvenix {

/// Rows i1..i2 and columns j1..j2, nr x nc of them; nothing else is written when there are none. job 1 copies the
/// values too. The output may be the input.
void submtx(int n, int job, int i1, int i2, int j1, int j2, creals a, cints ja, cints ia, int& nr, int& nc,
            reals ao, ints jao, ints iao);
/// The entries that the pattern (jmask, imask) holds too. The output may be the input.
void mskext(int nrow, int ncol, creals a, cints ja, cints ia, cints jmask, cints imask, reals c, ints jc, ints ic,
            int nzmax, int& ierr);
/// Entry (i, j), 0 when there is none; iadd := its position or 0. Sorted rows are searched by halving.
double getent(int i, int j, creals a, cints ja, cints ia, int& iadd, bool sorted);

/// Copies; job 1 copies the values too. The copy of compressed rows starts at position ipos.
void cpcsr(int nrow, creals a, cints ja, cints ia, reals ao, ints jao, ints iao, int ipos, int job);
void cpmsr(int nrow, creals a, cints ja, reals ao, ints jao, int job);

/// Keeps the entries larger than drptol, for job 2 and 3 larger than drptol times the Euclidean norm or the largest
/// magnitude of their row. ierr is written only when a row does not fit into len. The output may be the input.
void fltcnr(int n, int job, double drptol, creals a, cints ja, cints ia, reals b, ints jb, ints ib, int len,
            int& ierr);
/// The same for modified sparse rows, whose diagonal counts in the norms and is not copied.
void fltmsr(int n, int job, double drop, creals a, cints ja, reals b, ints jb, int len, int& ierr);

/// Sorts every row by column; equal columns keep their order. iwork(k) := the new position of entry k. `values`
/// says that a is sorted too.
void colsrt(int n, reals a, ints ja, cints ia, ints iwork, bool values);
/// Cleans the rows in place. job 1 drops zeros and adds up repeated columns; 2 also moves what is left of the
/// diagonal to the front, indu(i) being the first position behind it; 3 also sorts. value2 = 0 is for patterns.
void cnrcln(int job, int value2, int nrow, reals a, ints ja, ints ia, ints indu);

}  // namespace torvenix

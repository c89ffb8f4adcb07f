// Sums, unions and products of two matrices in compressed rows. Sums and unions have sorted rows; the rows of a
// product keep the order in which their columns appear.
#pragma once

#include "kx4/platform/array.h"
#include "kx4/sparse/matrix.h"

namespace torvenix {

/// Entries of the union of two patterns.
int unicnt(int n, int ncol, cints ia, cints ja, cints ib, cints jb);
/// The union. patunt is for square patterns and returns its size in nnz.
void patuni(int n, int ncol, cints ia, cints ja, cints ib, cints jb, ints ic, ints jc);
void patunt(int n, cints ia, cints ja, cints ib, cints jb, ints ic, ints jc, int& nnz);

/// A + B and A - B
void csradd2(int n, int ncol, cints ia, cints ja, creals a, cints ib, cints jb, creals b, ints ic, ints jc,
             reals c);
void csrsub2(int n, int ncol, cints ia, cints ja, creals a, cints ib, cints jb, creals b, ints ic, ints jc,
             reals c);
/// A + B into arrays of nzmax entries; k := entries of the sum. ierr := 1, with an unfinished sum, when they are
/// too few. (Note the order: columns first.)
void csradd(int ncol, int n, cints ia, cints ja, creals a, cints ib, cints jb, creals b, int& k, ints ic, ints jc,
            reals c, int nzmax, int& ierr);
/// B := the values of A on the union of both patterns, which has nnzu entries, in place.
void unifill(int n, int ncol, cints ia, cints ja, creals a, ints ib, ints jb, reals b, int nnzu);
/// C := A - B for square matrices. Of C only the row pointers, columns and values are set, no count or code.
void matdif(const matrec& a, const matrec& b, matrec& c);

/// Entries of A B, its pattern, and the product itself.
int prdcnt(int n, int ncol, cints ia, cints ja, cints ib, cints jb);
void prdpat(int n, int ncol, cints ia, cints ja, cints ib, cints jb, ints ic, ints jc);
void prdnum(int n, int ncol, cints ia, cints ja, creals a, cints ib, cints jb, creals b, ints ic, ints jc, reals c);
enum idgmode : int { diagonal_in_front = 0, without_diagonal = 1 };
/// The pattern of A B, in two steps: sizes and row pointers, then the columns. Its diagonal entries are left out,
/// or stand in front of every row, there or not.
void prdcnt2(int ncol, int n, int& nnz, cints ia, cints ja, cints ib, cints jb, ints ic, int idg);
void prdpat2(int ncol, int n, cints ia, cints ja, cints ib, cints jb, cints ic, ints jc, int idg);
/// The diagonal and upper part of A B.
void prdupn(int ncol, int n, cints ia, cints ja, creals a, cints ib, cints jb, creals b, ints ic, ints jc, reals c);
/// d := diagonal of A B
void prddiag(int ncol, int n, cints ia, cints ja, creals a, cints ib, cints jb, creals b, reals d);

}  // namespace torvenix

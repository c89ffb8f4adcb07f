// Matrices of mixed-hybrid finite elements, in compressed rows: nv flux unknowns first, nf for each element, then
// one unknown for each of the nv / nf elements, then one for each face. A face column meets the flux rows of the
// elements that share the face: two for an inner face, one on the boundary. first(j) and second(j) are these rows,
// 0 for none; the element of flux row r is (r - 1) / nf + 1.
//
// Prescribed unknowns are listed with increasing numbers; their rows hold nothing but the diagonal.
#pragma once

#include <string_view>

#include "kx4/common/array.h"

namespace torvenix {

// ---- prescribed unknowns -----------------------------------------------------------------------------------

/// Lists the rows m+1..n with a nonzero diagonal. Any other entry in them ends the run.
void mhprsc(int n, int m, cints ia, cints ja, creals a, int& npres, ints list, int& ierr);
/// Takes the listed unknowns out of the matrix and of v; vals keeps their values, with the opposite sign of v. Rows
/// m+1..n are diagonal.
void mhelim(int n, int& nred, int m, ints ia, ints ja, reals a, reals v, int npres, cints list, reals vals);
/// Keeps the order n and moves the listed unknowns to the right-hand side.
void mhelimr(int n, int& nout, int m, cints ia, cints ja, reals a, reals rhs, int npres, cints list, reals vals);
/// Brings a reduced vector to length n again, with vals at the listed places.
void mhexpnd(int n, int& nred, int npres, cints list, creals vals, reals v);
/// x(list(k)) := vals(k)
void mhscat(int npres, cints list, creals vals, reals x);
/// Length of the run of consecutive numbers that ends at list(n + 1).
int mhtrail(int n, cints list);

// ---- faces -------------------------------------------------------------------------------------------------

/// cnt(j): nonzero entries of column j in the rows 1..m, for j > m. nbnd and nfree: columns with at most one, with
/// none; disorder is 1 when such a column stands before one with more.
void mhfcnt(int n, int m, cints ia, cints ja, creals a, int& nbnd, int& nfree, ints cnt, int& disorder);
/// The face incidence; flux rows without a face, the element of the first of them and its boundary faces.
void mhfinc(int n, int nv, int nf, cints ia, cints ja, int& nnomul, int& nbelem, int& elem, ints first,
            ints second);
/// The last element with exactly three boundary faces, 0 without one.
int mhcorn(int n, int nv, int nf, cints first, cints second);
/// Local numbers of the boundary faces of an element, the largest first.
void mhbfac(int nv, int nf, cints ia, cints ja, int elem, cints first, cints second, int& nb, ints lfaces);
/// Number of elements, inner faces, boundary faces and flux rows without a face.
void MHGTDIM(int n, int nv, int nf, cints ia, cints ja, creals a, int& nelem, int& ninner, int& nbnd, int& nnomul,
             int& ierr);
/// The permutation that puts the inner faces before the nbnd boundary faces, from the counts of mhfcnt.
void MHGETPER(int n, int m, int nbnd, cints cnt, ints perm);
/// x(i) := value for every flux row without a face.
void mhsetv(int nv, int nf, double value, reals x, cints ia, cints ja);

/// Gives local face `lface` of an element an unknown of its own and returns its number; the matrix grows by a row.
int mhaddf(int& n, int nf, Array<int>& ia, Array<int>& ja, Array<double>& a, int elem, int lface);
/// Takes the last entry of that face's flux row away and renumbers the columns behind it.
void mhdelf(int n, int nf, ints ia, ints ja, reals a, int elem, int lface);

// ---- neighbours --------------------------------------------------------------------------------------------

/// The first neighbour of an element, in the order of the faces, with `want` boundary faces; 0 when there is none.
/// With lface > 0 one of them must be its local face `lface`; excl, excl1 and excl2 do not count.
int mhnbra(int n, int nv, int nf, cints ia, cints ja, int elem, int want, int lface, cints first, cints second);
int mhnbrb(int n, int nv, int nf, cints ia, cints ja, int elem, int want, int excl, cints first, cints second);
int mhnbrd(int n, int nv, int nf, cints ia, cints ja, int elem, int want, int excl1, int excl2, cints first,
           cints second);
/// The first common neighbour of two elements.
int mhnbrc(int n, int nv, int nf, int elem1, int elem2, cints first, cints second);
/// Orders the elements of a side x side grid row by row, from the corner `start`; rowstart is the first of each
/// row.
void PRUSER(int n, int nv, int nf, cints ia, cints ja, int start, int side, ints order, ints rowstart, cints first,
            cints second);

// ---- orders and dense blocks -------------------------------------------------------------------------------

/// Moves the last c unknowns behind the first m and keeps the upper triangle.
void mhreord(int n, int m, int c, ints ia, ints ja, reals a, ints perm, ints iperm);
/// ja(k) := map(ja(k)) for every entry whose column exceeds n.
void mhrenum(int n, cints ia, ints ja, cints map);
/// L D L^T of a dense n x n matrix in place, without pivoting: L below the diagonal, D on it.
void mhldlt(int n, reals a);

// ---- files and prints --------------------------------------------------------------------------------------

/// Reads n integers from the text file `fname`; with a mode that begins ".p*" from its part k, `fname`.pk.
void mhrdvec(int n, int k, std::string_view fname, std::string_view mode, ints ivec);

/// Channel 0 is the screen, a negative one is silence.
void mhinfo(int unit, std::string_view name, int symflag, int dim, int nnz, int nelem, int ninner, int nneum,
            int ndir);
void mhgrid(int unit, int dim, int nelem, int nneum, int ndir);
void mhscinf(int unit, int symflag, int dim, int nnz, int level);

}  // namespace torvenix

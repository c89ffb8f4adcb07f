// What a matrix looks like: bandwidths, diagonals, levels, dominance, symmetry. Of a symmetric matrix one triangle
// is stored (sym odd) or all of it (sym even). (ao, jao, iao) is the transpose of (a, ja, ia). For the conventions
// see row_formats.h.
#pragma once

#include "kx4/platform/array.h"

namespace torvenix {

// Structure

/// Largest distances i - j below and j - i above the diagonal; -n for a matrix without entries.
void bndwth(int n, creals a, cints ja, cints ia, int& ml, int& mu);
/// The same from the first and the last entry of sorted rows, none of them empty; and the largest and mean width of
/// a row between these.
void bndwid(int n, cints ja, cints ia, int& ml, int& mu, int& maxw, double& avgw);
/// Entries on every diagonal: dcnt(nrow + o) for offset o.
void diagcnt(int nrow, int ncol, cints ja, cints ia, ints dcnt);
/// The same for a square matrix; idiag := diagonals that are not empty.
void diacnt(int n, cints ja, cints ia, ints ind, int& idiag);
/// Position of the diagonal entry of every row, the last one when repeated; 0 when there is none.
void dgadr(int n, cints ja, cints ia, ints idiag);
/// Position of the first entry of every row that is not left of the diagonal; 0 when there is none.
void upfrst(int n, cints ja, cints ia, ints ju);
/// Levels of a lower triangular pattern: a row comes one level behind the last of the rows it names. lev lists the
/// rows by level, those of level l from ilev(l) on.
void lvlsch(int n, cints jal, cints ial, int& nlev, ints lev, ints ilev, ints levnum);

// Counts

/// Entries above, below and on the diagonal.
void lunzcnt(int n, cints ja, cints ia, int& nup, int& nlow, int& ndg);
/// Most and fewest entries of a column and of a row, and how many columns and rows are empty. (ja, ia) is the
/// pattern of the transpose, iao holds the row pointers of the matrix. For odd sym the columns are those of the
/// whole matrix, the rows those of the stored triangle.
void rcnzcnt(int n, int sym, cints ja, cints ia, cints iao, int& cmax, int& cmin, int& rmax, int& rmin, int& cnone,
             int& rnone);
/// Mean and standard deviation of the row lengths, and of the distances from the diagonal.
void rowavsd(int n, cints ja, cints ia, double& ravg, double& rsdev);
void nzdist(int n, int nnz, creals a, cints ja, cints ia, double& dmean, double& dsdev);
/// Entries of the skyline; every row of both patterns begins with its smallest column. For odd sym that of one
/// triangle, and the stored one must be the upper.
std::int64_t skylcnt(int n, int sym, cints ja, cints ia, cints jao, cints iao);
/// The number of diagonals to add on either side of the inner three until they hold more than pct percent of the
/// entries. dcnt comes from diagcnt.
int bandpct(int n, cints ja, cints ia, cints dcnt, int pct);
/// The fullest diagonals, at most 10, of those with at least minpct percent of the nnz entries; of equals the
/// largest offset comes first. cumpct(m): percentage of the first m. Their counts in dcnt return negative.
void impdiag(int n, int nnz, ints dcnt, int minpct, int& nsel, ints offs, reals cumpct);

// Values

/// Frobenius norm, from plain squares.
double fnormcs(int n, int sym, creals a, cints ja, cints ia);
/// Fractions of the rows and columns that are diagonally dominant; 0 when `valued` is even.
void ddomfr(int n, int sym, int valued, creals a, cints ja, cints ia, creals ao, cints iao, double& fdom1,
            double& fdom2);
/// Entries whose mirror is stored too, their share, and the Frobenius norms of (A + A^T)/2 and (A - A^T)/2. Rows
/// are sorted. The transpose is written here for even sym, and given for odd.
void symmatch(int n, int sym, creals a, cints ja, cints ia, reals ao, ints jao, ints iao, int& nmatch,
              double& ratio, double& nrms, double& nrma);

}  // namespace torvenix

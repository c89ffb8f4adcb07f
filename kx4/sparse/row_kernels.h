// Small kernels on sparse vectors, compressed rows and single lists.
#pragma once

#include "kx4/platform/array.h"

namespace torvenix {

// Sparse vector x(1..nz) at the places ind(1..nz) of a dense vector y.

void ixaxpy(int nz, double alpha, creals x, cints ind, reals y);      ///< y += alpha x
double ixdot(int nz, creals x, cints ind, creals y);                  ///< x^T y
void ixgat(int nz, creals y, reals x, cints ind);                     ///< x := y
void ixgatz(int nz, reals y, reals x, cints ind);                     ///< x := y, y := 0
void ixrot(int nz, reals x, cints ind, reals y, double c, double s);  ///< plane rotation of x and y
void ixsct(int nz, creals x, cints ind, reals y);                     ///< y := x

// Patterns.

/// Where row i holds column j first; 0 when it does not.
inline int position(int i, int j, cints ia, cints ja) {
    for (int k = ia(i), end = ia(i + 1); k < end; ++k)
        if (ja(k) == j) return k;
    return 0;
}
void csrlen(int n, cints ia, ints len);  ///< row lengths
/// Entries strictly below and strictly above the diagonal.
void lucnt(int n, cints ia, cints ja, int& nl, int& nu);
/// perm := the rows by increasing length, len := their lengths in that order.
void rowlsrt(int n, cints ia, ints perm, ints len);
/// ir := the row of every entry; it may be ia when no row is empty.
void entry_rows(int n, cints ia, ints ir);
/// Keeps the entries on and left of the diagonal, in place.
void patlow1(int n, ints ia, ints ja);
/// The same as a copy, for sorted rows.
void patlow2(int n, cints ia, cints ja, ints iao, ints jao);
/// Removes the diagonal, in place.
void rmdiag1(int n, ints ia, ints ja);
/// Copies a matrix without its diagonal.
void rmdiag2(int n, cints ia, cints ja, creals a, ints iao, ints jao, reals ao);
/// Marks the diagonal and the negative entries by a minus sign on their column index; negunmk takes it away.
void negmark(int n, cints ia, ints ja, creals a);
void negunmk(int n, cints ia, ints ja);

// Values.

/// y += sum of x(t) times row list(t), t = 1..m.
void atxlist(cints ia, cints ja, creals a, int m, cints list, creals x, reals y);
/// Multiplies what follows the diagonal entry of a row by that entry.
void udmul(int n, cints idiag, cints ia, reals a);
/// Divides the entries st(i)..en(i)-1 of every row by d(column).
void cdivd(int n, cints st, cints en, cints ja, reals a, creals d);
/// Copies a matrix without its positive off-diagonal entries, which are added to the diagonal of their row. cnt and
/// fnorm: their number and Frobenius norm.
void csdcr(int n, cints ia, cints ja, creals a, ints iao, ints jao, reals ao, int& cnt, double& fnorm);
/// Rotation (c, s) that makes [a11 a12; a12 a22] diagonal, and its eigenvalues d1, d2. All are NaN for a multiple
/// of I.
void jacrot2(double a11, double a12, double a22, double& d1, double& d2, double& c, double& s);
/// Diagonal dominance by columns and by rows. ncd, nce: columns where the diagonal is larger than the rest, or
/// equal to it; rcd, rcn: sum of diagonals over sum of the rest, in the dominant columns and in the others. nrd..
/// for rows.
void ddomst(int n, cints ia, cints ja, creals a, int& ncd, int& nce, double& rcd, double& rcn, int& nrd, int& nre,
            double& rrd, double& rrn);

// Dropping from list i of a dynamic structure: entries below tol go, the entry with index i stays.

void dsdrop(int n, int i, cints start, ints len, ints ind, reals val, double tol);
/// w(j) += the square of what was dropped at index j.
void dsdrops(int n, int i, cints start, ints len, ints ind, reals val, double tol, reals w);
/// Moves what was dropped at index j into the diagonal entry of j, at dpos(j), in the Euclidean sense.
void dsdropn(int n, int i, cints start, ints len, ints ind, reals val, double tol, cints dpos);
/// Takes i out of list j of a second structure for every dropped index j.
void dsdropc(int n, int i, cints start, ints len, ints ind, reals val, cints cstart, ints clen, ints cind,
             double tol);

// Graphs.

/// cnt(g) := distinct columns other than g in the rows of group g, whose members are gmem(gst(g)..gst(g+1)-1). No
/// column lies beyond both n and ngrp. Signs of members and columns are marks.
void grpnbcnt(int n, int ngrp, cints gst, cints gmem, cints ia, cints ja, ints cnt);
/// Adjacency of nv vertices from edges t that join ends(epos(t)) and ends(epos(t)+1); every list ends with the
/// vertex itself.
void edgadj(int ne, cints epos, cints ends, int nv, ints vst, ints adj);

}  // namespace torvenix

// Variants of the matrix of an experiment: a shifted diagonal, a changed entry, a constant added along a line.
//
// The kernels see compressed rows, so in storage 12 position (i, j) is the entry (j, i) of the matrix. In one
// triangle (111) a position below the diagonal stands for its mirror, and the caller's i and j are exchanged. A
// line runs from (i, j) in the first row or column parallel to the diagonal. A position outside the matrix, and a
// line that starts elsewhere, end the run with " incorrect data" before anything has changed. Sorted rows stay
// sorted.
#pragma once

#include "kx4/common/text.h"
#include "kx4/ordering/parameters.h"
#include "kx4/platform/array.h"
#include "kx4/sparse/matrix.h"

namespace torvenix {

enum trkind : int {
    no_transformation = 0,
    identity_minus = 1,  ///< only writes A and I - A to the files <name>.pr1 and <name>.pr2
    shifted_diagonal = 2,
    shifted_last_diagonals = 3,
    normal_matrix = 4,          ///< A^T A, in storage 11
    shifted_last_coupling = 7,  ///< the entry (n - 1, n)
    shifted_entry = 8,
    filled_line = 9,  ///< the only line that inserts entries
    shifted_line = 10,
    line_against_diagonal = 11,
    line_and_diagonal = 12,
    mirrored_line = 13,
    two_lines = 14,
    two_mirrored_lines = 15,
};

/// The name of a type; blank for a code without one.
void trtypnm(int trtype, Text& name);
/// The menu, and the questions of `order.trtype`. Nothing happens below level 1; answers are noted on the channel
/// `answers` when that is at least 1, except the i and j of type 8 and j2.
void itrtyp(int level, int& trtype, int answers);
void itrpar(int level, ordpar& order, int answers);
/// Transforms the arrays of `matrix`. Name and storage code are those of `described`, usually the same record; its
/// entry counts stay as they were. An unknown type does nothing.
void mltsf(int trtype, int n, matrec& matrix, ordpar& order, matrec& described);
void prtrans(int channel, int level, const ordpar& order);

// Stored entries only.

void trima(int n, cints ia, cints ja, reals a);                       ///< A := I - A
void trdsh(int n, cints ia, cints ja, reals a, double sigma);         ///< adds sigma to the diagonal
void trlsh(int n, cints ia, cints ja, reals a, int k, double sigma);  ///< to its last k entries
/// Adds sigma along a line. trsdrl takes it from the diagonal too, trsddg adds sigma2 there; not so when the line
/// is the diagonal itself.
void trsdsp(int n, int storage, cints ia, cints ja, reals a, int& i, int& j, double sigma);
void trsdrl(int n, int storage, cints ia, cints ja, reals a, int& i, int& j, double sigma);
void trsddg(int n, int storage, cints ia, cints ja, reals a, int& i, int& j, double sigma, double sigma2);

// These insert what is not stored.

/// Adds sigma at (i, j). The arrays of tradij have room for one more entry, those of tradijr grow.
void tradij(int n, int storage, ints ia, ints ja, reals a, int& i, int& j, double sigma);
void tradijr(int n, int storage, ints ia, Array<int>& ja, Array<double>& a, int& i, int& j, double sigma);
/// Adds sigma at every position of a line.
void trsdfl(int n, int storage, ints ia, Array<int>& ja, Array<double>& a, int& i, int& j, double sigma);

/// A^T A of an n x m matrix, with sorted rows and a whole diagonal: in new arrays, or in place of A.
void asqt(int n, int m, cints ia, cints ja, creals a, Array<int>& iao, Array<int>& jao, Array<double>& ao);
void asqtrep(int n, int m, Array<int>& ia, Array<int>& ja, Array<double>& a);

/// Ends the run unless a line of a matrix of order n starts at (i, j).
void check_line(int n, int i, int j);

}  // namespace torvenix

// Transposition and copies of compressed matrices.
#pragma once

#include "kx4/platform/array.h"

namespace torvenix {

/// Transposes an nrow x ncol matrix. Every output row is sorted, whatever the order inside the input rows.
void trnrec(int nrow, int ncol, cints ia, cints ja, creals a, ints iao, ints jao, reals ao);
inline constexpr auto csrtrn = trnrec;
/// The same for a pattern.
void trnrecp(int nrow, int ncol, cints ia, cints ja, ints iao, ints jao);
inline constexpr auto pattrn = trnrecp;
inline constexpr auto pattrn2 = trnrecp;

enum trnjob : int { without_mirrors = 0, with_mirrors = 1 };
/// Transposes a square matrix. With the mirror of every entry off the diagonal, one triangle becomes the full
/// matrix.
void trnsym(int n, cints ia, cints ja, creals a, ints iao, ints jao, reals ao, int job);

/// Changes the storage code in place: 11 to 12 and back by transposition, 111 to 11 by expansion. Others stay.
void trancs2(int n, ints ia, Array<int>& ja, Array<double>& a, int& code);
/// Replaces a pattern with code 11 or 12 by its transpose without the diagonal.
void trancs6(int n, ints ia, ints ja, int code);

/// Copies a matrix whose arrays are read with stride inc1 and written with stride inc2.
void cscopy(int n, cints ia, cints ja, creals a, int inc1, ints iao, ints jao, reals ao, int inc2);
void patcpy(int n, cints ia, cints ja, int inc1, ints iao, ints jao, int inc2);
/// Copies a pattern without its diagonal. The output may be the input.
void rmdiag3(int n, cints ia, cints ja, ints iao, ints jao);

/// v(i) := 1 + (i - 1) s
void iseqst(int n, int s, ints v);
/// First positions of lists that follow one another; there is no end position.
void lenpos(int n, cints len, ints pos);

}  // namespace torvenix

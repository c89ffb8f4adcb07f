// SPAI: approximate inverse whose columns choose their own patterns. Column k minimises ||A m - e_k|| over a few
// allowed places, at first k alone; those whose columns of A would reduce the residual most are then allowed too.
#pragma once

#include <string_view>

#include "kx4/platform/array.h"

namespace torvenix {

/// M by rows, for A by columns and the pattern of A by rows. A column solves its problem at most `maxstep` times,
/// with at most `maxinc` more places each time, until its residual norm is within `eps` or no place is left.
/// Returns how many columns still missed `eps` at the last of these times: one that ends earlier for lack of places
/// is not counted, nor is any when `maxstep` is 0. From level 1 on it tells its progress on the screen.
int spai(int level, int n, cints ic, cints jc, creals ac, cints ia, cints ja, Array<int>& mp, Array<int>& mi,
         Array<double>& mv, double eps, int maxinc, int maxstep);

/// Brings the m smallest of `count` values to the front in ascending order (code "AS"), or the m largest in
/// descending order ("DS"). Nothing happens unless 1 <= m <= count.
void psortas(int count, reals values, ints companion, int m, std::string_view code);

void pspaiin(int level, int unit, int format, int data_size, double eps, int maxinc, int maxstep);
void pspaiout(int level, int unit, int format, int pcclass, int size, int data_size, int unsatisfied);

}  // namespace torvenix

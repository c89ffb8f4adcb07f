// The dialogs that choose an ordering or a blocking and ask for its parameters.
//
// A menu is shown only from level 1 on; otherwise the code stays. It accepts any integer, and records it on the
// channel `answers` when that is at least 1. An answer that is no number is the fatal error 2107.
#pragma once

#include "kx4/ordering/parameters.h"
#include "kx4/sparse/matrix.h"

namespace torvenix {

/// The symmetric ordering. Here and in the next two the end of input is error 2107 as well.
void iords(int level, int& code, int answers);
/// The nonsymmetric ordering. `scaling` becomes 0, or is asked for with the largest product, whatever the level.
void iordn(int level, int& code, int& scaling, int answers);
/// Points or blocks.
void iordg(int level, int& code, int answers);
/// Selects the pattern A^T + A and the first Cuthill-McKee variant, then asks for what `order.osym` needs. Level
/// and channel are the session's.
void iordprm(ordpar& order);

/// Describes a blocking type; blank for a code without one.
void blknam(int code, Text& text);
/// The blocking type; at the end of input it stays.
void ibltyp(int level, int& code, int answers);
/// Asks for what `order.blktyp` needs.
void iblkprm(int level, ordpar& order, int answers);
/// Writes the summary of a blocking; channel 0 is the screen, a negative one is silence.
void pblkprt(int unit, const ordpar& order, const matrec& matrix);

}  // namespace torvenix

// Banners, and vectors and matrices with labels. Channel 0 is the screen, a negative one is silence.
#pragma once

#include <string_view>

#include "kx4/common/text.h"
#include "kx4/platform/array.h"
#include "kx4/preconditioner/summary.h"

namespace torvenix {

/// Six lines, from level 1 on. The second one of prbanr2 describes a program.
void prbanner(int level, int channel);
void prbanr2(int level, int channel, int program);
/// The description of a program code; blank for a code without one.
void prognam(int program, Text& description);

/// A text with one of the blanks behind it.
void prtext(int channel, const Text& text);
/// The whole label, then the value as 0.1234567890D+03 in 20 columns.
void prlabs4(int channel, const Text& label, float value);

/// Lists a permutation, the row scaling (1..n) and the column scaling (n + 1..2n) in the file "wt64.out". `kind` is
/// a `fileform`: text under three headings, or three raw records of pairs (i, value); others give the headings
/// alone.
void prscvec(int kind, int n, cints permutation, creals scaling);

/// The three arrays of a matrix, as dbgivec and dbgrvec print them, under I, J and A with a label of two
/// characters.
void dbgcsr(int n, std::string_view label, cints ia, cints ja, creals a, const precsum& summary);
/// The report block of the class "RIVO-RE", by the print mode of the summary.
void prcbkoy(const precsum& summary, const prcreal& reals);

/// The graph of a symmetric pattern with its whole diagonal, as METIS reads it: the numbers of vertices and edges,
/// then a line for the neighbours of each vertex.
void wmetis(int channel, int n, cints ia, cints ja);

// The file of these two is the matrix name of the older parameter array, followed by the extension.

/// A Harwell-Boeing file of columns, with 14 digits. The parts of the title have 37 and 10 characters.
void ohbnum(int n, cints ia, cints ja, creals a, std::string_view title1, std::string_view title2,
            std::string_view extension, cints ipar);
/// A coordinate file of every stored entry, with their mirrors when `symmetric` is 1. The option "short" or "SHORT"
/// gives 4 digits, others 10.
void ocoonum(int n, cints ia, cints ja, creals a, std::string_view extension, int symmetric,
             std::string_view option, cints ipar);

}  // namespace torvenix

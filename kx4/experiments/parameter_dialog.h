// The questions that follow the choice of a preconditioner.
//
// Nothing happens below level 1. Answers are stored as they are typed, and noted on the channel `answers` when that
// is at least 1.
#pragma once

#include "kx4/preconditioner/parameters.h"

namespace torvenix {

/// Asks for what `parameters.ptype` needs, as a code of the nonsymmetric catalogue; other fields stay, and so does
/// one whose answer the end of input has cut off. An answer that is no number, and a file name of more than 100
/// characters, are the fatal error 2106. Not noted: the answers for types 93, 620, 821, 840, the second one for
/// 711.
void iprnpar(int level, precpar& parameters, int answers);

/// The pattern of an approximate inverse, and for the sparsified one (2) its drop tolerance. Both must come.
void ipattyp(int level, int& pattern, double& drop_tolerance, int answers);

}  // namespace torvenix

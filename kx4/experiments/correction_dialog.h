// What a correction of the matrix is called, and what it asks for.
#pragma once

#include "kx4/common/text.h"
#include "kx4/ordering/parameters.h"

namespace torvenix {

/// The name of a type; blank for a code without one.
void corrnam(int cortype, Text& name);

/// Asks for the parameters of `order.cortype` and notes them on the channel `answers` when that is at least 1. Row
/// and column are read through IINTEGER, which gets the flag; all other answers must come, whatever the flag is. A
/// name of more than 100 characters is error 2106.
void icorpar(int flag, ordpar& order, int answers);

}  // namespace torvenix

// What the preconditioner type codes mean.
#pragma once

#include "kx4/common/text.h"

namespace torvenix {

/// Description of a type code among the symmetric and the nonsymmetric preconditioners, where one code can name two
/// methods. Blank for an unknown code.
void dprstyp(int code, Text& text);
void dprntyp(int code, Text& text);

/// Short names of ten characters, under codes of their own; an unknown code leaves `name` alone.
void nprntyp(int code, Text& name);
void nprstyp(int code, Text& name);

}  // namespace torvenix

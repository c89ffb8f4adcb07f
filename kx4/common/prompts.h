// Parameters from the keyboard, labelled values to a channel.
#pragma once

#include <string_view>

namespace torvenix {

/// With a flag of 1 or more, the next value from the keyboard replaces the default; at end of input the default
/// stays. A wrong value is the fatal error 2106.
void IINTEGER(int flag, int& value);
void IDOUBLE(int flag, double& value);

void prlabr(int unit, std::string_view label, double value);  ///< label, then 0.1234567890D+03 in 20 columns
void prlabi(int unit, std::string_view label, int value);     ///< label, then the number in 15 columns

}  // namespace torvenix

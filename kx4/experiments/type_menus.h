// The menus of preconditioner types.
//
// A menu does nothing below level 1. It accepts any integer, keeps the code at the end of input, and notes it on
// the channel `answers` when that is at least 1. An answer that is no number is the fatal error 2107.
#pragma once

namespace torvenix {

void iprntyp6(int level, int& code, int answers);  ///< the types of a solve
void iprnrtyp(int level, int& code, int answers);  ///< for normal equations

// Codes of the symmetric catalogue.

void iprstypi(int level, int& code, int answers);  ///< for indefinite matrices
void iprstyp2(int level, int& code, int answers);  ///< three incomplete Cholesky factorizations
void iprstyp6(int level, int& code, int answers);  ///< approximate inverses and incomplete Cholesky
void IPRSTY4S(int level, int& code);               ///< the inverse by static blocks, or nothing
void IPRSTYP6(int level, int& code);               ///< by blocks

}  // namespace torvenix

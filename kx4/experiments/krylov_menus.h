// The last dialogs before a solve: the Krylov method, its parameters, and the files to leave behind.
//
// Below level 1 nothing is asked and nothing changes. Answers are stored as they are typed, and noted on the
// channel `answers` when that is at least 1; irestrt, ikrychg and iprtmat note their value at every level. A wrong
// answer and the end of input end the run.
#pragma once

#include "kx4/common/levels.h"
#include "kx4/krylov/parameters.h"

namespace torvenix {

/// The method. The answers 1 to 6 are short for 35, 45, 21, 20, 22 and 23; what was typed is noted.
void iitmeth(int level, int& method, int answers);
/// A method for least squares; 0 is short for 71. It stays at the end of input; a wrong answer is error 2111.
void iitmeth_nr(int level, int& method, int answers);
/// The restart length of GMRES, which is raised to 2.
void irestrt(int level, int& restart, int answers);

/// Whether ikrypar is wanted: 0 says no.
void ikrychg(int level, int& change, int answers);
/// Changes criterion, true residual, iteration limit and tolerances by their numbers 1 to 5, until another number
/// comes. That one is not noted.
void ikrypar(int level, krypar& krylov, int answers);
/// The same with three more parameters, for as long as the answer to "change some parameter" is 1. Of these answers
/// only the last is noted.
void ikrypar8(int level, int& criterion, int& true_residual, int& iteration_limit, double& rtol, double& atol,
              int& dropping, int& preconditioner_file, int& matrix_file, int answers);

/// Whether iochg is wanted: 0 says no.
void iprtmat(int level, int& printouts, int answers);
/// Switches all files off, then the chosen ones on.
void iochg(int level, outctl& output, int answers);

}  // namespace torvenix

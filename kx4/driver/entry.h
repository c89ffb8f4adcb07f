// The door of the library: a host's plain arguments become the records of a solve.
#pragma once

namespace torvenix {

/// What kx4_solve does, argument for argument (see kx4.h). A matrix that is not one ends the run with a report,
/// before b or x is written. `nordcod` is written only when the ordering changes it. The host's floating-point
/// traps are held for the call.
void expsolv(int n, const int* ia, const int* ja, const double* a, double* b, double* x, int method, int restart,
             int maxit, int sordcod, int& nordcod, int prtype, double rpar, int ipar, double rtol, double atol,
             int scrlev, int filelev, int& iter, double& resnorm, int& status);

}  // namespace torvenix

// What a host sees of the library: kx4_solve, and the hook that a loader may call.
#pragma GCC visibility push(default)
#include "kx4.h"
extern "C" int dllattach(void* module, int reason, void* reserved);
#pragma GCC visibility pop

#include "kx4/driver/entry.h"

void kx4_solve(const int* n, const int* ia, const int* ja, const double* a, double* b, double* x, const int* method,
               const int* restart, const int* maxit, const int* sordcod, int* nordcod, const int* prtype,
               const double* rpar, const int* ipar, const double* rtol, const double* atol, const int* scrlev,
               const int* filelev, int* iter, double* resnorm, int* status) {
    torvenix::expsolv(*n, ia, ja, a, b, x, *method, *restart, *maxit, *sordcod, *nordcod, *prtype, *rpar, *ipar,
                      *rtol, *atol, *scrlev, *filelev, *iter, *resnorm, *status);
}

/// There is nothing to set up or to take down: success, whatever the reason is.
int dllattach(void*, int, void*) { return 1; }

#include "kx4/ordering/nonsymmetric_ordering.h"

#include "kx4/common/errors.h"
#include "kx4/common/messages.h"
#include "kx4/common/vectors.h"
#include "kx4/sparse/diagonal.h"
#include "kx4/sparse/rows.h"

namespace torvenix {

namespace {

bool diagonal_has_zero(int n, cints ia, cints ja, creals a) {
    Array<int> positions(n);
    int zero_found;
    dgchk(n, ia, ja, a, positions, zero_found);
    return zero_found != 0;
}

}  // namespace

void ordn1(int, int, int nrow, int, ints ia, ints ja, reals a, int fmt, ints p, int& code, int, reals, reals,
           int apply) {
    if (fmt != 11) fail("ordn1", " matrix format error", 1051);
    if (code == 2 && diagonal_has_zero(nrow, ia, ja, a)) code = 1;
    for (int i = 1; i <= nrow; ++i) p(i) = i;
    if (code == 1 || (code >= 31 && code <= 35)) fail_traced("ordn1", 9900);
    else return;
    if (apply == 1) csrrperm(nrow, ia, ja, a, p);
}

}  // namespace torvenix

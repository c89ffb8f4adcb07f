// A matrix and factors from files, for a rank-one correction. Nothing is built of them yet: the system is solved
// without a preconditioner.
#include "kx4/common/messages.h"
#include "kx4/driver/preconditioners/sequences.h"
#include "kx4/files/harwell_boeing.h"
#include "kx4/incomplete/ltlt.h"
#include "kx4/platform/channels.h"
#include "kx4/sparse/validation.h"

namespace torvenix {

void read_matrix_and_factors(Build& build) {
    constexpr int unit = 56;
    const Text& file = build.parameters.pfnmat;
    if (file.trimmed().empty() || !open_to_read(unit, first_word(file))) fail_traced("precn1", 2105);
    int rows, columns, code;
    Array<int> ia, ja;
    Array<double> a;
    imhb(unit, rows, columns, code, ia, ja, a);
    if (rows != build.n || columns != build.n || matrix_error(rows, ia, ja) != 0) fail_traced("precn1", 6);
    read_factors(build);
    icsvfree();
    prcfree(build.parameters, build.preconditioner);
    build.preconditioner.precapp = apply_none;
}

}  // namespace torvenix

// A matrix and factors from files, for a rank-one correction. Nothing is built of them yet: the system is solved
// without a preconditioner.
#include "kx4/common/messages.h"
#include "kx4/driver/preconditioners/sequences.h"
#include "kx4/files/file_checks.h"
#include "kx4/files/harwell_boeing.h"
#include "kx4/incomplete/ltlt.h"
#include "kx4/platform/channels.h"

namespace torvenix {

void read_matrix_and_factors(Build& build) {
    constexpr int unit = 56;
    const std::string_view file = first_word(build.parameters.pfnmat);
    if (!open_to_read(unit, file)) fail_traced("precn1", 2105);
    int rows, columns, code;
    Array<int> ia, ja;
    Array<double> a;
    imhb(unit, rows, columns, code, ia, ja, a);
    if (rows != build.n) refuse_file("precn1", 46, file);
    read_factors(build);
    icsvfree();
    prcfree(build.parameters, build.preconditioner);
    build.preconditioner.precapp = apply_none;
}

}  // namespace torvenix

/*
 * Releases the arrays of a preconditioner object in one call; its plain numbers, such as the
 * application code and the counts, keep their values.
 */
#include "kx4/preconditioner/preconditioner.h"

namespace torvenix {

void prcfree(const precpar& parameters, prcobj& p) {
    release(p.pcptr, p.pcind, p.pcdpos, p.pcval, p.pcptrw, p.pcindw, p.pcvalw, p.pcdval, p.pcbdptr, p.pcbdind,
            p.pcbdval, p.pcloptr, p.pcloind, p.pcloval, p.pcolperm, p.psymperm, p.pcrbpz, p.pcrbrz, p.pcpermz,
            p.pcrbpw, p.pcrbrw, p.pcpermw, p.pcdblkb, p.pcluind, p.pclui1, p.pcluptr, p.pclui2, p.pcluval);
    if (parameters.pkeep == 0) p.pcsmwa = {};
}

}  // namespace torvenix

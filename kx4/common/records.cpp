/*
 * Resets and releases the records of a solve. The release functions empty arrays and leave sizes
 * and codes as they were, so a count does not tell whether its array is still there.
 */
#include "kx4/common/records.h"

namespace torvenix {

namespace {

template <class... Arrays>
void release(Arrays&... arrays) {
    (arrays.release(), ...);
}

}  // namespace

void drvundf(matrec& m) {
    constexpr int undefined = -33333;
    // mnrow, mgroup and mcomplete are not in the list and keep their values.
    for (int* field : {&m.mncol, &m.mfilfmt, &m.mstfmt, &m.mnnz, &m.mnnzs, &m.mnblk, &m.mnnzsv, &m.mnnzl, &m.mnnzu,
                       &m.mnjd, &m.mnrb, &m.mpcode})
        *field = undefined;
    m.mname = "undefined";
}

void drvdeal(matrec& m) {
    release(m.mrowp, m.mcoli, m.mvals, m.mperm, m.mblksz, m.mblkord, m.mblkinv);
    // The flag described the released rows and must not pass to the next ones.
    m.mcomplete = false;
}

void drvordfr(ordpar& order) { order.oarray.release(); }

void prcfree(const precpar& parameters, prcobj& p) {
    release(p.pcptr, p.pcind, p.pcdpos, p.pcval, p.pcptrw, p.pcindw, p.pcvalw, p.pcdval, p.pcbdptr, p.pcbdind,
            p.pcbdval, p.pcloptr, p.pcloind, p.pcloval, p.pcolperm, p.psymperm, p.pcrbpz, p.pcrbrz, p.pcpermz,
            p.pcrbpw, p.pcrbrw, p.pcpermw, p.pcdblkb, p.pcluind, p.pclui1, p.pcluptr, p.pclui2, p.pcluval);
    // Assigning an empty struct drops all nine arrays at once.
    if (parameters.pkeep == 0) p.pcsmwa = {};
}

void ppfree(precpar& p) { release(p.plspat1, p.plspat2, p.psmwu, p.psmwv); }

}  // namespace torvenix

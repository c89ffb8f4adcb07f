/*
 * Resets the descriptive fields of a matrix record, or releases its main arrays.
 */
#include "kx4/sparse/matrix.h"

namespace torvenix {

void drvundf(matrec& m) {
    // Being below 1, it also reads as no ordering in mpcode.
    constexpr int undefined = -33333;
    for (int* field : {&m.mncol, &m.mfilfmt, &m.mstfmt, &m.mnnz, &m.mnnzs, &m.mnblk, &m.mnnzsv, &m.mnnzl, &m.mnnzu,
                       &m.mnjd, &m.mnrb, &m.mpcode})
        *field = undefined;
    m.mname = "undefined";
}

void drvdeal(matrec& m) {
    release(m.mrowp, m.mcoli, m.mvals, m.mperm, m.mblksz, m.mblkord, m.mblkinv);
    m.mcomplete = false;
}

}  // namespace torvenix

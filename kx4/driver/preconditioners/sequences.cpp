/*
 * Supplies the two preparations that several build sequences share. One turns compressed rows into
 * sorted compressed columns and leaves its input alone; the other permutes the matrix of the
 * system itself and then copies out its diagonal blocks.
 */
#include "kx4/driver/preconditioners/sequences.h"

#include "kx4/common/vectors.h"
#include "kx4/driver/block_diagonal.h"
#include "kx4/platform/channels.h"
#include "kx4/sparse/row_kernels.h"
#include "kx4/sparse/rows.h"
#include "kx4/sparse/small_operators.h"
#include "kx4/sparse/transpose.h"

namespace torvenix {

Columns sorted_columns(int n, cints ia, cints ja, creals a) {
    const int entries = ia(n + 1) - 1;
    Columns columns{Array<int>(n + 1), Array<int>(entries), Array<double>(entries)};
    trnsym(n, ia, ja, a, columns.ptr, columns.ind, columns.val, without_mirrors);
    return columns;
}

void order_blocks(Build& build) {
    const int n = build.n;
    matrec& m = build.matrix;
    prcobj& p = build.preconditioner;
    if (session().levels.scrlev > 0) write_line(screen, "   lower block triangular reordering");

    Array<int> lengths(n), inverse(n);
    p.psymperm = Array<int>(n);
    p.pcdblkb = Array<int>(n + 1);
    csrlen(n, m.mrowp, lengths);
    ixwork3(n, m.mcoli, m.mrowp, lengths, p.psymperm, p.pcdblkb, p.pcndblk);
    // Closes the list of block starts, so that block k ends just before start k + 1. With n = 10
    // and blocks starting at 1 and 5, the third value is 11.
    p.pcdblkb(p.pcndblk + 1) = n + 1;
    invprm(n, p.psymperm, inverse);
    csrsperm(n, m.mrowp, m.mcoli, m.mvals, p.psymperm, inverse);

    // The entries are counted only after the permutation, since the block limits refer to the new
    // order.
    const int entries = bldiags(p.pcndblk, p.pcdblkb, m.mrowp, m.mcoli);
    p.pcbdptr = Array<int>(n + 1);
    p.pcbdind = Array<int>(entries);
    p.pcbdval = Array<double>(entries);
    bldiag(p.pcndblk, p.pcdblkb, m.mrowp, m.mcoli, m.mvals, p.pcbdptr, p.pcbdind, p.pcbdval);
}

}  // namespace torvenix

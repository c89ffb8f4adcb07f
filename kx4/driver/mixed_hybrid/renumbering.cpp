/*
 * Changes the numbering of unknowns: one function permutes a whole matrix, one maps column numbers
 * alone, and one derives a permutation from face counts. Permutations here give the old number at
 * each new place.
 */
#include "kx4/driver/mixed_hybrid/renumbering.h"

#include <algorithm>

#include "kx4/common/errors.h"
#include "kx4/common/vectors.h"
#include "kx4/sparse/rows.h"

namespace torvenix {

void mhreord(int n, int m, int c, ints ia, ints ja, reals a, ints perm, ints iperm) {
    // With n = 7, m = 3 and c = 2 the new order is 1, 2, 3, 6, 7, 4, 5.
    for (int i = 1; i <= n; ++i) perm(i) = i <= m ? i : i <= m + c ? n - c + i - m : i - c;
    invprm(n, perm, iperm);

    const Array<int> old_ia(ia.part(1, n + 1)), old_ja(ja.part(1, ia(n + 1) - 1));
    const Array<double> old_a(a.part(1, ia(n + 1) - 1));
    int to = 1;
    for (int i = 1; i <= n; ++i) {
        ia(i) = to;
        for (int k = old_ia(perm(i)); k < old_ia(perm(i) + 1); ++k) {
            // Drops the lower triangle of the new order. Both triangles must be stored on entry,
            // or a pair that the permutation turns round would be lost.
            if (iperm(old_ja(k)) < i) continue;
            ja(to) = iperm(old_ja(k));
            a(to++) = old_a(k);
        }
    }
    ia(n + 1) = to;
    srtcsr(n, ia, ja, a);
}

void mhrenum(int n, cints ia, ints ja, cints map) {
    for (int k = 1; k < ia(n + 1); ++k)
        if (ja(k) > n) ja(k) = map(ja(k));
}

void MHGETPER(int n, int m, int nbnd, cints cnt, ints perm) {
    int start = m + 1;
    while (start < n && cnt(start) > 2) ++start;
    iident(std::min(start - 1, n), perm);
    int inner = start, boundary = n - nbnd + 1;
    for (int j = start; j <= n; ++j) {
        // A count other than 1 or 2, or more faces of one kind than nbnd leaves room for, ends the
        // run.
        if (cnt(j) == 2 && inner <= n - nbnd) perm(inner++) = j;
        else if (cnt(j) == 1 && boundary <= n) perm(boundary++) = j;
        else stop_run(" ERROR IN MHGETPER");
    }
}

}  // namespace torvenix

#include "kx4/sparse/toolkit/jagged.h"

#include "kx4/common/vectors.h"

namespace torvenix {

void jad2cnr(int nrow, int idiag, creals a, cints ja, cints ia, cints iperm, reals ao, ints jao, ints iao) {
    Array<int> place(nrow);  // of a row in the renumbered order
    invprm(nrow, iperm, place);
    int next = 1;
    for (int i = 1; i <= nrow; ++i) {
        iao(i) = next;
        for (int j = 1; j <= idiag; ++j) {
            const int k = ia(j) + place(i) - 1;
            if (k >= ia(j + 1)) break;  // the diagonal ends before this row
            jao(next) = ja(k);
            ao(next++) = a(k);
        }
    }
    iao(nrow + 1) = next;
}

}  // namespace torvenix

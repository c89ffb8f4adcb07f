/*
 * Reorders rows, columns or both, and permutes plain vectors in place. The row routines end in one
 * copying loop, which reads old rows in their new order; those that are given the new place of
 * each old row therefore invert the permutation first. Column numbers are mapped with the
 * permutation as given, since an old column has to be replaced by its new number.
 */
#include "kx4/sparse/toolkit/permutations.h"

#include "kx4/common/vectors.h"

namespace torvenix {

namespace {

/// Rows rperm(i1..i2) as rows istart and following, their entries from position `next` on. Without cperm the
/// columns stay, without b there are no values.
void copy_rows(int i1, int i2, creals a, cints ja, cints ia, reals b, ints jb, ints ib, cints cperm, cints rperm,
               int istart, int next) {
    // The first pointer is set before the loop, so an empty range still leaves a valid start.
    ib(istart) = next;
    for (int i = i1; i <= i2; ++i) {
        // Entries keep their order within a row, so rows sorted before may be unsorted once cperm
        // has renumbered the columns.
        for (int k = ia(rperm(i)); k < ia(rperm(i) + 1); ++k, ++next) {
            jb(next) = cperm.empty() ? ja(k) : cperm(ja(k));
            if (!b.empty()) b(next) = a(k);
        }
        ib(istart + i - i1 + 1) = next;
    }
}

/// The old rows in their new order.
Array<int> inverse(int n, cints perm) {
    Array<int> old(n);
    invprm(n, perm, old);
    return old;
}

}  // namespace

void prmrows(int i1, int i2, creals a, cints ja, cints ia, reals b, ints jb, ints ib, cints perm, int ipos,
             int job) {
    copy_rows(i1, i2, a, ja, ia, job == 1 ? b : reals(), jb, ib, {}, perm, 1, ipos);
}

void prmrows2(int i1, int i2, creals a, cints ja, cints ia, reals b, ints jb, ints ib, cints cperm, cints rperm,
              int istart, int ipos, int job) {
    copy_rows(i1, i2, a, ja, ia, job == 1 ? b : reals(), jb, ib, cperm, rperm, istart, ipos);
}

void rowprm(int nrow, creals a, cints ja, cints ia, reals ao, ints jao, ints iao, cints perm, int job) {
    prmrows(1, nrow, a, ja, ia, ao, jao, iao, inverse(nrow, perm), 1, job);
}

void colprm(int nrow, creals a, cints ja, cints ia, reals ao, ints jao, ints iao, cints perm, int job) {
    const int nnz = ia(nrow + 1) - 1;
    // Each element is read and replaced at the same position, which is why jao may be ja.
    for (int k = 1; k <= nnz; ++k) jao(k) = perm(ja(k));
    if (job != 1) return;
    icopy1(nrow + 1, ia, iao);
    dcopy1(nnz, a, ao);
}

void rcperm(int nrow, creals a, cints ja, cints ia, reals ao, ints jao, ints iao, cints perm, cints qperm,
            int job) {
    // Rows always follow perm; job only chooses the permutation of the columns. The remainder
    // turns jobs 1 and 3 into 1, with values, and 2 and 4 into 0.
    prmrows2(1, nrow, a, ja, ia, ao, jao, iao, job <= 2 ? perm : qperm, inverse(nrow, perm), 1, 1, job % 2);
}

void msrprm(int nrow, creals a, cints ja, reals ao, ints jao, cints perm, int job) {
    // The old ja holds both pointers and columns, and so does jao. The new entries begin at nrow +
    // 2, behind the nrow + 1 pointers.
    prmrows2(1, nrow, a, ja, ja, ao, jao, jao, perm, inverse(nrow, perm), 1, nrow + 2, job % 2);
    dscat(nrow, perm, a, ao);
}

void vprmd(int n, reals x, cints perm) { dscatr(n, perm, x); }

void vprmi(int n, ints ix, cints perm) {
    if (n < 1) return;
    // The copy is needed because a target may not have been read yet. With perm = 2, 3, 1 the
    // vector 7, 8, 9 becomes 9, 7, 8.
    const Array<int> old(ix.part(1, n));
    for (int j = 1; j <= n; ++j) ix(perm(j)) = old(j);
}

}  // namespace torvenix

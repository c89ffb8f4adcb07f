/*
 * Finds the unknowns whose rows hold just a diagonal, removes them from a system and puts their
 * values back into a vector. The increasing list from mhprsc drives the other steps. mhelim
 * shortens the matrix in place, while mhelimr keeps its size and zeroes entries; both leave the
 * negated values in vals, from which mhexpnd or mhscat fills a vector.
 */
#include "kx4/driver/mixed_hybrid/prescribed_unknowns.h"

#include "kx4/common/errors.h"
#include "kx4/common/vectors.h"

namespace torvenix {

void mhprsc(int n, int m, cints ia, cints ja, creals a, int& npres, ints list, int& ierr) {
    npres = ierr = 0;
    for (int i = m + 1; i <= n; ++i) {
        double diagonal = 0;
        for (int k = ia(i); k < ia(i + 1); ++k) {
            if (ja(k) != i) stop_run(" inccorrect matrix, error no. 1");
            // Repeated diagonal entries add up, and a row without entries counts as zero and is
            // not listed.
            diagonal += a(k);
        }
        if (diagonal != 0) list(++npres) = i;
    }
}

namespace {

/// New numbers of the unknowns when the listed ones leave; these get 0.
Array<int> numbers_without(int n, int npres, cints list) {
    Array<int> number(n, 0);
    for (int k = 1; k <= npres; ++k) number(list(k)) = -1;
    int kept = 0;
    // With n = 5 and the list 2, 4 the numbers become 1, 0, 2, 0, 3.
    for (int& i : number) i = i < 0 ? 0 : ++kept;
    return number;
}

}  // namespace

void mhelim(int n, int& nred, int m, ints ia, ints ja, reals a, reals v, int npres, cints list, reals vals) {
    nred = n - npres;
    if (npres < 1) return;
    const Array<int> number = numbers_without(n, npres, list);
    // Must come before the loop below, which moves later entries of v over the listed ones.
    for (int k = 1; k <= npres; ++k) vals(k) = -v(list(k));

    int row = 0, to = 1, next = ia(1);
    for (int i = 1; i <= n; ++i) {
        // The rows are packed in place: `row` never passes i and `to` never passes k, so no entry
        // is overwritten before it is read.
        const int first = next;
        next = ia(i + 1);
        if (number(i) > 0) v(number(i)) = v(i);
        if (i > m && number(i) == 0) continue;
        ia(++row) = to;
        for (int k = first; k < next; ++k)
            if (const int column = number(ja(k)); column > 0) {
                ja(to) = column;
                a(to++) = a(k);
            }
    }
    ia(row + 1) = to;
}

void mhelimr(int n, int& nout, int m, cints ia, cints ja, reals a, reals rhs, int npres, cints list, reals vals) {
    nout = n;
    Array<int> place(n, 0);  // of an unknown in the list
    for (int k = 1; k <= npres; ++k) {
        place(list(k)) = k;
        vals(k) = -rhs(list(k));
    }
    for (int i = 1; i <= n; ++i)
        for (int k = ia(i); k < ia(i + 1); ++k) {
            const int listed = place(ja(k));
            if (listed == 0) continue;
            // A coefficient 2 with the value 3 takes 6 from the right-hand side.
            if (i <= m) rhs(i) -= a(k) * vals(listed);
            else rhs(ja(k)) = 0;
            // The entry stays in the pattern as a stored zero, so ia and ja remain valid.
            a(k) = 0;
        }
}

void mhexpnd(int n, int& nred, int npres, cints list, creals vals, reals v) {
    nred = n - npres;
    // With n = 5 and the list 2, 4 the places 5, 3, 1 take v(3), v(2), v(1), and 4, 2 take
    // vals(2), vals(1). This needs an increasing list.
    for (int i = n, kept = nred, k = npres; i >= 1; --i)  // from the end, so that nothing is overwritten too early
        v(i) = k > 0 && list(k) == i ? vals(k--) : v(kept--);
}

void mhscat(int npres, cints list, creals vals, reals x) { dscat(npres, list, vals, x); }

int mhtrail(int n, cints list) {
    // For n = 3 and the list 2, 5, 6, 7 `first` goes from 4 down to 2, and the length is 5 - 2 =
    // 3.
    int first = n + 1;
    while (first > 1 && list(first - 1) == list(first) - 1) --first;
    return n + 2 - first;
}

}  // namespace torvenix

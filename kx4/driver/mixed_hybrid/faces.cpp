/*
 * Derives face information from the flux rows of a mixed-hybrid matrix and adds or removes single
 * face unknowns. mhfinc records which flux rows meet each face, and mhcorn and mhbfac read that
 * record, so it has to run first. The counting routines work from the matrix alone. After mhaddf
 * or mhdelf the columns are renumbered, so earlier counts and incidence no longer fit.
 */
#include "kx4/driver/mixed_hybrid/faces.h"

#include <algorithm>

#include "kx4/common/errors.h"
#include "kx4/common/vectors.h"
#include "kx4/driver/mixed_hybrid/layout.h"

namespace torvenix {

void mhfcnt(int n, int m, cints ia, cints ja, creals a, int& nbnd, int& nfree, ints cnt, int& disorder) {
    for (int j = m + 1; j <= n; ++j) cnt(j) = 0;
    for (int k = 1; k < ia(m + 1); ++k)
        if (ja(k) > m && a(k) != 0) ++cnt(ja(k));

    // The tail of columns with at most one entry is in order; such a column before last_inner is
    // counted below and sets disorder.
    int last_inner = n;
    while (last_inner > m && cnt(last_inner) <= 1) --last_inner;
    nfree = disorder = 0;
    nbnd = n - last_inner;
    for (int j = m + 1; j <= n; ++j) {
        if (cnt(j) == 0) ++nfree;
        if (j > last_inner || cnt(j) > 1) continue;
        ++nbnd;
        disorder = 1;
    }
}

void mhfinc(int n, int nv, int nf, cints ia, cints ja, int& nnomul, int& nbelem, int& elem, ints first,
            ints second) {
    const Layout grid{nv, nf, ia, ja};
    nnomul = nbelem = elem = 0;
    ifill1(n, 0, first);
    ifill1(n, 0, second);
    for (int i = 1; i <= nv; ++i) {
        // A zero in first means the face is new, so the second row met goes to second.
        grid.faces_of_row(i, [&](int face, int) { (first(face) == 0 ? first : second)(face) = i; });
        if (grid.has_face(i)) continue;
        if (++nnomul == 1) elem = grid.element(i);
    }
    // Runs after all rows, since only then does a zero in second prove a boundary face.
    for (int j = grid.first_face(); j <= n; ++j)
        if (first(j) > 0 && second(j) == 0 && grid.element(first(j)) == elem) ++nbelem;
}

int mhcorn(int n, int nv, int nf, cints first, cints second) {
    const Layout grid{nv, nf, {}, {}};
    Array<int> boundary(grid.elements(), 0);
    for (int j = grid.first_face(); j <= n; ++j)
        if (first(j) > 0 && second(j) == 0) ++boundary(grid.element(first(j)));
    int corner = grid.elements();
    while (corner > 0 && boundary(corner) != 3) --corner;
    return corner;
}

void mhbfac(int nv, int nf, cints ia, cints ja, int elem, cints, cints second, int& nb, ints lfaces) {
    const Layout grid{nv, nf, ia, ja};
    nb = 0;
    for (int face = 1; face <= nf; ++face) {
        bool boundary = false;
        grid.faces_of_row(grid.row(elem, face), [&](int j, int) { boundary |= second(j) == 0; });
        if (boundary) lfaces(++nb) = face;
    }
    // Only the front place is settled: 2, 3, 4 ends as 4, 2, 3.
    for (int k = 2; k <= nb; ++k)
        if (lfaces(k) > lfaces(1)) std::swap(lfaces(k), lfaces(1));
}

void MHGTDIM(int n, int nv, int nf, cints ia, cints ja, creals a, int& nelem, int& ninner, int& nbnd, int& nnomul,
             int& ierr) try {
    const Layout grid{nv, nf, ia, ja};
    nelem = grid.elements();
    ninner = nbnd = nnomul = ierr = 0;
    Array<int> rows(n + 1, 0);
    for (int i = 1; i <= nv; ++i) {
        grid.faces_of_row(i, [&](int face, int k) { rows(face) += a(k) != 0; });
        nnomul += !grid.has_face(i);
    }
    // A face column with no nonzero entry, or more than two, enters neither count.
    for (int j = grid.first_face(); j <= n; ++j) {
        ninner += rows(j) == 2;
        nbnd += rows(j) == 1;
    }
} catch (const std::bad_alloc&) { fail_to_allocate("MHGTDIM"); }

void mhsetv(int nv, int nf, double value, reals x, cints ia, cints ja) {
    const Layout grid{nv, nf, ia, ja};
    for (int i = 1; i <= nv; ++i)
        if (!grid.has_face(i)) x(i) = value;
}

int mhaddf(int& n, int nf, Array<int>& ia, Array<int>& ja, Array<double>& a, int elem, int lface) {
    const int first = (elem - 1) * nf + 1, row = first + lface - 1;
    int largest = 0;
    for (const int column : ja.part(ia(first), ia(first + nf) - ia(first))) largest = std::max(largest, column);
    // Being above each column of the element, the new number can be appended to the flux row
    // without breaking ascending order.
    const int added = largest + 1;

    Array<int> new_ia{1}, new_ja;
    Array<double> new_a;
    const auto append = [&](int column, double value) {
        new_ja.append(column);
        new_a.append(value);
    };
    for (int i = 1; i <= n + 1; ++i) {
        if (i == added) append(added, 0);
        else {
            // Behind the inserted row, new row i is old row i - 1.
            const int old = i < added ? i : i - 1;
            for (int k = ia(old); k < ia(old + 1); ++k) append(ja(k) + (ja(k) > largest), a(k));
            if (old == row) append(added, 1);
        }
        new_ia.append(static_cast<int>(new_ja.size()) + 1);
    }
    // n and the arrays change together after the loop, which still reads the old matrix.
    ++n;
    ia.swap(new_ia);
    ja.swap(new_ja);
    a.swap(new_a);
    return added;
}

void mhdelf(int n, int nf, ints ia, ints ja, reals a, int elem, int lface) {
    // The last entry of the row is the one mhaddf appended, if nothing was added since.
    const int row = (elem - 1) * nf + lface, removed = ia(row + 1) - 1;
    if (removed < ia(row)) return;
    const int column = ja(removed);
    for (int k = removed; k < ia(n + 1) - 1; ++k) {
        ja(k) = ja(k + 1);
        a(k) = a(k + 1);
    }
    for (int i = row + 1; i <= n + 1; ++i) --ia(i);
    // Runs up to the lowered ia(n + 1), so the freed last place is not touched. The order n stays.
    for (int k = 1; k < ia(n + 1); ++k) ja(k) -= ja(k) > column;
}

}  // namespace torvenix

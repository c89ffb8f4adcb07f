/*
 * Adds multiples of listed sparse rows into a packed vector, with pos as the map from a column to
 * its place there. The rowcmb functions differ in where a row is stored, which they express as a
 * lambda returning a Row, and they share combine for the arithmetic. combine relies on pos being 0
 * for the columns it meets, so its callers clear them first or, in rowcmb2, demand it and restore
 * it afterwards. cssrcmb, csrspv and spgmul work on the same packed form with loops of their own.
 */
#include "kx4/sparse/row_combinations.h"

#include <algorithm>
#include <limits>

namespace torvenix {

namespace {

constexpr int no_bound = std::numeric_limits<int>::max();

/// A row wherever it is stored: its entries are first..last of ja and a.
struct Row {
    cints ja;
    creals a;
    int first, last;
};

// Costs only the entries of the listed rows, not the number of columns; pos may keep old values
// elsewhere.
template <class Rows>
void clear_columns(const Rows& row, cints list, int nlist, ints pos) {
    for (int k = 1; k <= nlist; ++k) {
        const Row r = row(list(k));
        for (int p = r.first; p <= r.last; ++p) pos(r.ja(p)) = 0;
    }
}

/// The combination itself. pos is 0 for every column that can occur, and leads to the columns of the result after
/// it.
template <class Rows>
void combine(const Rows& row, creals coef, cints list, int nlist, int bound, reals w, ints jw, int& nw, ints pos) {
    nw = 0;
    // The list is left at its first row above bound and a row at its first such column, so both
    // must ascend for the whole leading block to take part.
    for (int k = 1; k <= nlist && list(k) <= bound; ++k) {
        const Row r = row(list(k));
        const double c = coef(k);
        for (int p = r.first; p <= r.last; ++p) {
            const int j = r.ja(p);
            if (j > bound) break;
            // Rows with columns 2, 5 and 5, 7 and coefficients 1 and 2 give jw = 2, 5, 7: the
            // second 5 finds pos(5) = 2 and adds to w(2). A sum that cancels to 0 keeps its place.
            if (pos(j) != 0) {
                w(pos(j)) += c * r.a(p);
            } else {
                pos(j) = ++nw;
                jw(nw) = j;
                w(nw) = c * r.a(p);
            }
        }
    }
}

}  // namespace

void rowcmb2(cints ia, cints ja, creals a, int nlist, cints list, creals coef, int& nw, ints jw, reals w, ints pos,
             int bound) {
    const auto row = [&](int i) { return Row{ja, a, ia(i), ia(i + 1) - 1}; };
    combine(row, coef, list, nlist, bound, w, jw, nw, pos);
    // Only the columns in jw were set, so this undoes combine without a pass over all of pos.
    for (int k = 1; k <= nw; ++k) pos(jw(k)) = 0;
}

void rowcmb1(cints ia, cints ja, creals a, int nlist, cints list, creals coef, int& nw, ints jw, reals w,
             ints pos) {
    rowcmb2(ia, ja, a, nlist, list, coef, nw, jw, w, pos, no_bound);
}

void rowcmb3(cints ia, cints ja, creals a, creals coef, cints list, int nlist, reals w, ints jw, int& nw,
             ints pos) {
    const auto row = [&](int i) { return Row{ja, a, ia(i), ia(i + 1) - 1}; };
    clear_columns(row, list, nlist, pos);
    combine(row, coef, list, nlist, no_bound, w, jw, nw, pos);
}

void rowcmb4(int bound, cints ia1, cints ja1, creals a1, cints ia2, cints ja2, creals a2, creals coef, cints list,
             int nlist, reals w, ints jw, int& nw, ints pos) {
    const auto row = [&](int i) {
        return i <= bound ? Row{ja1, a1, ia1(i), ia1(i + 1) - 1} : Row{ja2, a2, ia2(i), ia2(i + 1) - 1};
    };
    clear_columns(row, list, nlist, pos);
    combine(row, coef, list, nlist, no_bound, w, jw, nw, pos);
}

void rowcmb5(cints start, cints len, cints ind, creals val, creals coef, cints list, int nlist, reals w, ints jw,
             int& nw, ints pos) {
    const auto row = [&](int i) { return Row{ind, val, start(i), start(i) + len(i) - 1}; };
    clear_columns(row, list, nlist, pos);
    combine(row, coef, list, nlist, no_bound, w, jw, nw, pos);
}

void cssrcmb(int bound, cints ia, cints ja, creals a, creals xv, cints list, int nlist, reals w, ints jw, int& nw,
             ints pos) {
    for (int k = 1; k <= nlist; ++k)
        if (const int i = list(k); i <= bound)
            for (int p = ia(i); p < ia(i + 1); ++p) pos(ja(p)) = 0;

    // The listed rows come first in the result; x holds their coefficients in that order.
    Array<double> x(nlist);
    nw = 0;
    for (int k = 1; k <= nlist; ++k)
        if (const int i = list(k); i <= bound) {
            pos(i) = ++nw;
            jw(nw) = i;
            x(nw) = xv(k);
        }
    // Places 1..listed belong to the listed rows and later ones to columns met in them, so pos(j)
    // <= listed tells whether x has an entry for j.
    const int listed = nw;
    for (int k = 1; k <= listed; ++k) {
        const int i = jw(k);
        for (int p = ia(i); p < ia(i + 1); ++p)
            if (const int j = ja(p); j <= bound && pos(j) == 0) {
                pos(j) = ++nw;
                jw(nw) = j;
            }
    }

    for (int k = 1; k <= nw; ++k) w(k) = 0;
    for (int k = 1; k <= listed; ++k) {
        const int i = jw(k);
        for (int p = ia(i); p < ia(i + 1); ++p) {
            const int j = ja(p);
            if (j > bound) continue;
            w(pos(j)) += x(k) * a(p);
            // An off-diagonal entry is stored once but stands for two. With 3 at (2,1), x_1 = 1
            // and x_2 = 2, row 1 gains 6 above and row 2 gains 3 here. The diagonal must count
            // once.
            if (j != i && pos(j) <= listed) w(k) += x(pos(j)) * a(p);
        }
    }
}

void csrspv(int n, cints ia, cints ja, creals a, creals v, cints jv, int nv, reals w, ints jw, int& nw, ints pos) {
    std::ranges::fill(pos, 0);
    // From here pos leads from a column to its place in v, so each row of A becomes a dot product
    // that skips columns absent from v.
    for (int k = 1; k <= nv; ++k) pos(jv(k)) = k;
    nw = 0;
    for (int i = 1; i <= n; ++i) {
        double sum = 0;
        for (int p = ia(i); p < ia(i + 1); ++p)
            if (const int k = pos(ja(p)); k != 0) sum += v(k) * a(p);
        // Leaves out rows that share no column with v and also those whose terms cancel exactly.
        if (sum != 0) {
            w(++nw) = sum;
            jw(nw) = i;
        }
    }
    for (int k = 1; k <= nv; ++k) pos(jv(k)) = 0;
}

void spgmul(creals x, creals p, cints jp, int np, reals r, ints jr, int& nr) {
    for (int k = 1; k <= np; ++k) {
        r(k) = x(jp(k)) * p(k);
        jr(k) = jp(k);
    }
    nr = np;
}

}  // namespace torvenix

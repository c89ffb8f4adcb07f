/*
 * Extracts triangles and the tridiagonal band, builds an augmented matrix in place, and rearranges
 * LU factors for solves by rows. The extractions hand a column test to filter_columns or share one
 * band template. The factor routines first check the room with check_room, then let two factors
 * share one pair of arrays, one behind the other. Several of them shift entries inside the arrays
 * they read, so the direction of their loops and the moment a pointer array is overwritten matter.
 */
#include "kx4/sparse/triangles.h"

#include "kx4/common/errors.h"
#include "kx4/sparse/coordinates.h"
#include "kx4/sparse/row_filter.h"
#include "kx4/sparse/transpose.h"

namespace torvenix {

void getupi(int n, ints ia, ints ja, reals a) {
    filter_columns(n, ia, ja, a, ia, ja, a, [](int i, int j) { return j >= i; });
}

void getlow(int n, cints ia, cints ja, creals a, ints ib, ints jb, reals b) {
    filter_columns(n, ia, ja, a, ib, jb, b, [](int i, int j) { return j <= i; });
}

// Counts the diagonal too, as getlow copies it, so the result is the length that jb and b need
// there.
int lowcnt(int n, cints ia, cints ja) {
    int count = 0;
    for (int i = 1; i <= n; ++i)
        for (int p = ia(i); p < ia(i + 1); ++p) count += ja(p) <= i;
    return count;
}

namespace {

/// row(i) is the list that holds row i, column(j) the place of its column j.
template <class Row, class Column>
void tridiagonal(int n, const Row& row, const Column& column, cints start, cints ind, cints len, creals val,
                 reals sub, reals dg, reals sup) {
    // sub(j) belongs to entry (j + 1, j) and is set while row j + 1 is read, so both side bands
    // are cleared before any row. They have n - 1 places, and entries absent from the matrix stay
    // 0.
    for (int i = 1; i < n; ++i) sub(i) = sup(i) = 0;
    for (int i = 1; i <= n; ++i) {
        const int r = row(i);
        dg(i) = 0;
        for (int p = start(r); p < start(r) + len(r); ++p) {
            const int j = column(ind(p));
            if (j == i - 1) sub(j) = val(p);
            else if (j == i) dg(i) = val(p);
            else if (j == i + 1) sup(i) = val(p);
        }
    }
}

}  // namespace

void both_triangles(int n, cints ia, cints ja, creals a, Array<int>& ib, Array<int>& jb, Array<double>& b) {
    ib = Array<int>(ia.part(1, n + 1));
    jb = Array<int>(ja.part(1, ia(n + 1) - 1));
    b = Array<double>(a.part(1, ia(n + 1) - 1));
    // css2csr expands the arrays it is given, hence the copies that keep the input intact.
    css2csr(n, ib, jb, b);
}

void trisdsr(int n, cints start, cints ind, cints len, creals val, reals sub, reals dg, reals sup) {
    const auto same = [](int i) { return i; };
    tridiagonal(n, same, same, start, ind, len, val, sub, dg, sup);
}

void gettrid(int n, cints start, cints ind, cints len, creals val, cints perm, cints invp, reals sub, reals dg,
             reals sup) {
    // perm picks the old row and invp renames its columns. With perm = 3, 1, 2 and invp = 2, 3, 1,
    // new row 1 is old row 3, and its old column 1 becomes column 2, so the value goes to sup(1).
    tridiagonal(n, perm, invp, start, ind, len, val, sub, dg, sup);
}

void csraug(int n, ints ia, ints ja, reals a) {
    // A row without a diagonal entry keeps 0 here, and that 0 is stored in both D blocks.
    Array<double> d = allocated<double>("csraug", n, 0.0);
    for (int i = 1; i <= n; ++i)
        for (int p = ia(i); p < ia(i + 1); ++p)
            if (ja(p) == i) {
                d(i) = a(p);
                break;
            }

    // Rows 1..n move back by one place a row, from the last, to take up their entry of the right half.
    for (int i = n; i >= 1; --i) {
        // Row i shifts by i - 1 places and grows by one at its end. Going down from n, nothing is
        // overwritten before it has moved, and ia(i) still holds its old value. For n = 2, ia = 1,
        // 3, 5 becomes 1, 4, 7.
        int to = ia(i + 1) + i - 1;
        ja(to) = n + i;
        a(to--) = d(i);
        for (int p = ia(i + 1) - 1; p >= ia(i); --p, --to) {
            ja(to) = ja(p);
            a(to) = a(p);
        }
        ia(i + 1) += i;
    }
    int to = ia(n + 1);
    for (int i = 1; i <= n; ++i) {
        ja(to) = i;
        a(to++) = d(i);
        // Stops one short of the row's end to leave out the entry of D that the first loop
        // appended.
        for (int p = ia(i); p < ia(i + 1) - 1; ++p) {
            ja(to) = ja(p) + n;
            a(to++) = a(p);
        }
        ia(n + i + 1) = to;
    }
}

namespace {

/// Error 2 unless `count` entries fit with one place to spare.
void check_room(std::int64_t count, int lenmax, errword& error) {
    if (lenmax > count) return;
    // Tells how many places are missing: count = 10 and lenmax = 8 give 3, since 11 are required.
    error.needed = static_cast<int>(count + 1 - lenmax);
    errnmsg(2, error);
}

/// The matrix by columns, behind `offset` entries of the output arrays.
void append_columns(int n, cints ia, cints ja, creals a, int offset, ints iat, ints jat, reals at) {
    // trnrec numbers from 1 within the shifted arrays; adding offset makes the pointers count from
    // the start of the whole arrays.
    trnrec(n, n, ia, ja, a, iat, jat.from(offset + 1), at.from(offset + 1));
    for (int j = 1; j <= n + 1; ++j) iat(j) += offset;
}

}  // namespace

void lucomb(int n, cints il, cints jl, creals al, cints iu, cints ju, creals au, ints ic, ints jc, reals c,
            ints iut, int lenmax, errword& error) {
    const int lower = il(n + 1) - 1;
    check_room(std::int64_t{lower} + iu(n + 1) - 1, lenmax, error);
    // The columns of U wait behind as many places as L has entries. Row i then takes at most the
    // places of L's rows up to i and U's columns before i, so the forward copy stays behind what
    // it still has to read.
    append_columns(n, iu, ju, au, lower, iut, jc, c);
    int to = 1;  // never passes the columns of U that are still to come
    for (int i = 1; i <= n; ++i) {
        ic(i) = to;
        for (int p = il(i); p < il(i + 1); ++p)
            if (jl(p) != i) {
                jc(to) = jl(p);
                c(to++) = al(p);
            }
        for (int p = iut(i); p < iut(i + 1); ++p) {
            jc(to) = jc(p);
            c(to++) = c(p);
        }
    }
    ic(n + 1) = to;
}

void lusplit(int n, int lenmax, cints ia, cints ja, creals a, ints iu, ints il, ints jl, reals al, ints iuu,
             ints juu, reals auu, errword& error) {
    check_room(std::int64_t{ia(n + 1)} - 1 + n, lenmax, error);
    int lower = 1, upper = 1;
    for (int i = 1; i <= n; ++i) {
        il(i) = lower;
        iuu(i) = upper;
        for (int p = ia(i); p < iu(i); ++p) {
            jl(lower) = ja(p);
            al(lower++) = a(p);
        }
        jl(lower) = i;
        al(lower++) = 1;
        for (int p = iu(i); p < ia(i + 1); ++p) {
            juu(upper) = ja(p);
            auu(upper++) = a(p);
        }
    }
    il(n + 1) = lower;
    iuu(n + 1) = upper;
    // iu comes in as the split points of the rows and goes out as pointers to U by columns, so it
    // may change only after the loop above.
    append_columns(n, iuu, juu, auu, lower - 1, iu, jl, al);
}

void lusplt2(int n, int lenmax, ints ia, ints ja, reals a, ints iu, ints iuu, ints juu, reals auu, errword& error) {
    const std::int64_t total = std::int64_t{ia(n + 1)} - 1 + n;
    check_room(total, lenmax, error);
    int to = static_cast<int>(total) + 1;
    iuu(n + 1) = to;
    // U goes to the last places of juu, which leaves the front for L by columns. For a full matrix
    // with n = 2, total = 6, and iuu becomes 4, 6, 7 while L with its diagonal gets places 1 to 3.
    for (int i = n; i >= 1; --i) {
        for (int p = ia(i + 1) - 1; p >= iu(i); --p) {
            juu(--to) = ja(p);
            auu(to) = a(p);
        }
        iuu(i) = to;
    }

    to = 1;  // the unit diagonal takes the place of an entry of U
    for (int i = 1; i <= n; ++i) {
        // The old start is saved before ia(i) is replaced. This loop still needs iu as split
        // points, so the transposition that overwrites iu comes last.
        const int first = ia(i);
        ia(i) = to;
        for (int p = first; p < iu(i); ++p) {
            ja(to) = ja(p);
            a(to++) = a(p);
        }
        ja(to) = i;
        a(to++) = 1;
    }
    ia(n + 1) = to;
    trnrec(n, n, ia, ja, a, iu, juu, auu);
}

}  // namespace torvenix

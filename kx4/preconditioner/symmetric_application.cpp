/*
 * Applies symmetric incomplete factors, inverse factors and dense block factors to a vector x and
 * leaves the result in y. Routines with a `job` run their first half for job >= 0 and their second
 * for job <= 0, so 0 does both in one call. The triangular ones among them copy x to y and go on
 * in y alone, so a second half called by itself takes the result of the first as its x; zdz2app
 * hands it over in t instead. The block routines walk one pool of values with a running pointer,
 * whose steps have to match the storage order.
 */
#include "kx4/preconditioner/symmetric_application.h"

#include "kx4/common/vectors.h"
#include "kx4/platform/blas.h"

namespace torvenix {

namespace {

/// Entries of a row or column but for a slot at its start or end, times a vector.
double dot(cints ind, creals val, int first, int end, creals x) {
    double sum = 0;
    for (int k = first; k < end; ++k) sum += val(k) * x(ind(k));
    return sum;
}
// The step of a transposed solve: once the unknown of a row is known, its share leaves the
// unknowns that the row's columns name. This way the stored rows serve for the transpose without a
// second copy.
void subtract(cints ind, creals val, int first, int end, double factor, reals y) {
    for (int k = first; k < end; ++k) y(ind(k)) -= val(k) * factor;
}

/// One triangle by rows with the reciprocal pivot first. How the halves use it is the difference between the
/// routines.
struct UpperRows {
    int n;
    cints ia, ja;
    creals a;

    // For u_ii = 2 the slot holds 0.5, and y(i) = 6 gives yi = 3. The later unknowns receive the
    // share of yi whatever the pivot function leaves in y(i): `scaled` leaves 3, `unscaled` leaves
    // 6.
    template <class Pivot>
    void forward(reals y, Pivot pivot) const {  // y := U^-T y; pivot leaves in y(i) what the second half needs
        for (int i = 1; i <= n; ++i) {
            const double yi = y(i) * a(ia(i));
            subtract(ja, a, ia(i) + 1, ia(i + 1), yi, y);
            y(i) = pivot(y(i), yi, a(ia(i)));
        }
    }
    // Runs upwards, since row i needs the final values right of its diagonal. Continuing the
    // numbers of `forward` with sum = 4, the unit form turns the scaled 3 into 3 - 0.5 * 4 = 1,
    // the other form turns the unscaled 6 into (6 - 4) * 0.5 = 1.
    template <bool unit>
    void backward(reals y) const {  // y := U^-1 y, or (D U)^-1 y with the unit factor
        for (int i = n; i >= 1; --i) {
            const double d = a(ia(i)), sum = dot(ja, a, ia(i) + 1, ia(i + 1), y);
            y(i) = unit ? y(i) - d * sum : (y(i) - sum) * d;
        }
    }
    template <bool unit = false, class Pivot>
    void apply(creals x, reals y, int job, Pivot pivot) const {
        dcopy1(n, x, y);
        if (job >= 0) forward(y, pivot);
        if (job <= 0) backward<unit>(y);
    }
};
const auto scaled = [](double, double yi, double) { return yi; };
const auto unscaled = [](double y, double, double) { return y; };
// d has the sign of the pivot, so no separate array of signs is needed. The sign goes in with the
// first half; the second must not apply it again.
const auto with_sign = [](double, double yi, double d) { return d < 0 ? -yi : yi; };

/// y := L^-1 y for rows that end with the reciprocal pivot.
void solve_lower(int n, cints ia, cints ja, creals a, reals y) {
    // The columns before the last slot must be smaller than i, because only those y are final. A
    // row with nothing but its pivot is just scaled.
    for (int i = 1; i <= n; ++i) {
        const int last = ia(i + 1) - 1;
        y(i) = (y(i) - dot(ja, a, ia(i), last, y)) * a(last);
    }
}

/// y := U^-T y and y := U^-1 y for a unit U behind a diagonal slot.
void solve_unit_transposed(int n, cints ptr, cints ind, creals val, reals y) {
    // The slot at ptr(i) is stepped over. With a unit diagonal y(i) is already final when its row
    // is reached.
    for (int i = 1; i <= n; ++i) subtract(ind, val, ptr(i) + 1, ptr(i + 1), y(i), y);
}
void solve_unit(int n, cints ptr, cints ind, creals val, reals y) {
    for (int i = n; i >= 1; --i) y(i) -= dot(ind, val, ptr(i) + 1, ptr(i + 1), y);
}

/// Applies packed pivots: `single` to each 1x1 pivot, the four elements by rows to the pair of a 2x2 pivot.
template <class Single>
void apply_pivots(int n, creals dv, cints dtype, reals y, Single single) {
    // p follows the packed pivots, not the rows: a 1x1, a 2x2 and a 1x1 pivot in rows 1, 2-3 and 4
    // take dv(1), dv(2..5) and dv(6).
    int p = 1;
    for (int j = 1; j <= n; ++j) {
        if (dtype(j) >= 0) {
            y(j) = single(y(j), dv(p++));
            continue;
        }
        // Both values are saved, as y(j) is overwritten before the second row of the block needs
        // it. Row j + 1 must exist; its own dtype is not looked at.
        const double first = y(j), second = y(j + 1);
        y(j) = dv(p) * first + dv(p + 1) * second;
        y(j + 1) = dv(p + 2) * first + dv(p + 3) * second;
        p += 4;
        ++j;
    }
}

}  // namespace

// The first half has divided by u_ii, so the second must take the unit factor D U. With the plain
// `backward` this would be icuuapp.
void icsapp(int n, cints ia, cints ja, creals a, creals x, reals y, int job) {
    UpperRows{n, ia, ja, a}.apply<true>(x, y, job, scaled);
}
// The first half leaves y(i) before the division, unlike that of icsapp, so halves of the two
// routines cannot be paired.
void icsapp2(int n, cints ia, cints ja, creals a, creals x, reals y, int job) {
    UpperRows{n, ia, ja, a}.apply(x, y, job, unscaled);
}
void icuuapp(int n, cints ia, cints ja, creals a, creals x, reals y, int job) {
    UpperRows{n, ia, ja, a}.apply(x, y, job, scaled);
}
void icsappsg(int n, cints ia, cints ja, creals a, creals x, reals y, int job) {
    UpperRows{n, ia, ja, a}.apply(x, y, job, with_sign);
}

// Reads x alone, so this is a product and the order of the rows is free. With x and y in one array
// it would turn into the second half of icsapp.
void icsbwd(int n, cints ia, cints ja, creals a, creals x, reals y) {
    for (int i = n; i >= 1; --i) y(i) = x(i) - a(ia(i)) * dot(ja, a, ia(i) + 1, ia(i + 1), x);
}

void icllapp(int n, cints ia, cints ja, creals a, creals x, reals y, int job) {
    dcopy1(n, x, y);
    if (job >= 0) solve_lower(n, ia, ja, a, y);
    if (job > 0) return;
    // Row i of L is column i of L^T: y(i) is finished by its pivot, then its share leaves the
    // earlier unknowns. Hence the loop must run downwards.
    for (int i = n; i >= 1; --i) {
        const int last = ia(i + 1) - 1;
        y(i) *= a(last);
        subtract(ja, a, ia(i), last, y(i), y);
    }
}

void icldlapp(int n, cints ia, cints ja, creals a, creals x, reals y, int job) {
    dcopy1(n, x, y);
    if (job >= 0) solve_lower(n, ia, ja, a, y);
    if (job > 0) return;
    // The diagonal between the factors cancels the division of y(i) itself. What remains is to
    // scale each update, by the reciprocal pivot of the row j that receives it, not by that of row
    // i.
    for (int i = n; i >= 1; --i)
        for (int k = ia(i); k < ia(i + 1) - 1; ++k) {
            const int j = ja(k);
            y(j) -= a(ia(j + 1) - 1) * a(k) * y(i);
        }
}

void ltdlapp(int n, cints uptr, cints uind, creals uval, creals dl, creals d, creals du, creals du2, cints ipiv,
             creals x, reals y) {
    dcopy1(n, x, y);
    solve_unit_transposed(n, uptr, uind, uval, y);
    dgttrs('N', n, 1, dl, d, du, du2, ipiv, y, n);
    solve_unit(n, uptr, uind, uval, y);
}

void ldl2app(int n, cints uptr, cints uind, creals uval, creals dv, cints dtype, creals x, reals y, int job) {
    dcopy1(n, x, y);
    if (job >= 0) {
        solve_unit_transposed(n, uptr, uind, uval, y);
        // A 1x1 pivot is stored as it is and divides, while a 2x2 block is stored inverted and
        // multiplies. Pivots belong to the first half only.
        apply_pivots(n, dv, dtype, y, [](double value, double pivot) { return value / pivot; });
    }
    if (job <= 0) solve_unit(n, uptr, uind, uval, y);
}

namespace {

void transposed_product(int n, cints ptr, cints ind, creals val, creals x, reals t) {
    for (int i = 1; i <= n; ++i) t(i) = dot(ind, val, ptr(i), ptr(i + 1), x);
}
void add_product(int n, cints ptr, cints ind, creals val, creals t, reals y) {
    for (int i = 1; i <= n; ++i)
        for (int k = ptr(i); k < ptr(i + 1); ++k) y(ind(k)) += val(k) * t(i);
}

}  // namespace

void zdzapp(int n, reals y, cints zptr, cints zind, creals zval, reals t, creals x, creals d) {
    transposed_product(n, zptr, zind, zval, x, t);
    dvmul(n, d, t, t);
    dfill1(n, 0, y);
    add_product(n, zptr, zind, zval, t, y);
}

void zdz2app(int n, cints zptr, cints zind, creals zval, creals dv, cints dtype, creals x, reals y, reals t,
             int job) {
    // y is cleared in this half, not in the other: with job < 0 the product is added to what y
    // holds, and t must still be as the first half left it.
    if (job >= 0) {
        dfill1(n, 0, y);
        transposed_product(n, zptr, zind, zval, x, t);
        apply_pivots(n, dv, dtype, t, [](double value, double inverse) { return inverse * value; });
    }
    if (job <= 0) add_product(n, zptr, zind, zval, t, y);
}

namespace {

/// y := y + B x and y := y + B^T x for a dense block; a fixed order unrolls the loops.
template <int order = 0>
void add_block(int rows, int columns, const double* b, const double* x, double* y) {
    // Constant bounds let the compiler unroll the loops. The arguments are overridden, so a caller
    // may choose a fixed order only when both sizes equal it.
    if (order) rows = columns = order;
    for (int j = 0; j < columns; ++j)
        for (int i = 0; i < rows; ++i) y[i] += b[j * rows + i] * x[j];
}
template <int order = 0>
void add_transposed(int rows, int columns, const double* b, const double* x, double* y) {
    if (order) rows = columns = order;
    for (int j = 0; j < columns; ++j) {
        double sum = 0;
        for (int i = 0; i < rows; ++i) sum += b[j * rows + i] * x[i];
        y[j] += sum;
    }
}

struct BlockRows {
    cints bptr, bind, bfirst, bsize;

    bool of_order_6(int j, int b) const { return bsize(j) == 6 && bsize(b) == 6; }

    /// The off-diagonal blocks of row b, the first of them at `at`; both return the place behind the last one.
    const double* gather(int b, const double* at, creals x, double* sum) const {
        // Stops before the last entry, the diagonal block, which is left to the caller because its
        // place in the pool differs between the two routines.
        for (int k = bptr(b); k < bptr(b + 1) - 1; ++k) {
            const int j = bind(k), rows = bsize(j), columns = bsize(b);
            (of_order_6(j, b) ? add_transposed<6> : add_transposed<>)(rows, columns, at, &x(bfirst(j)), sum);
            at += rows * columns;
        }
        return at;
    }
    const double* scatter(int b, const double* at, const double* from, reals y) const {
        for (int k = bptr(b); k < bptr(b + 1) - 1; ++k) {
            const int j = bind(k), rows = bsize(j), columns = bsize(b);
            (of_order_6(j, b) ? add_block<6> : add_block<>)(rows, columns, at, from, &y(bfirst(j)));
            at += rows * columns;
        }
        return at;
    }
};

}  // namespace

void blkfbapp(int nblk, cints bptr, cints bind, cints bfirst, cints bsize, creals pool, reals t, creals x,
              reals y) {
    const BlockRows rows{bptr, bind, bfirst, bsize};
    const double* at = pool.data();
    for (int b = 1; b <= nblk; ++b) {
        const int size = bsize(b), first = bfirst(b);
        // With order 2 for block 1 and order 3 for its one neighbour, D_1 takes the offsets 0 to
        // 3, the other block 4 to 9, and row 2 begins at 10.
        const double* diagonal = at;
        dcopy1(size, x.from(first), t.from(first));
        dfill1(size, 0, y.from(first));
        at = rows.gather(b, diagonal + size * size, x, &t(first));
        (size == 6 ? add_transposed<6> : add_transposed<>)(size, size, diagonal, &t(first), &y(first));
    }
    // A pass of its own from the start of the pool: the loop above clears y block by block and
    // would wipe out what had been added to a later block.
    at = pool.data();
    for (int b = 1; b <= nblk; ++b) at = rows.scatter(b, at + bsize(b) * bsize(b), &y(bfirst(b)), y);
}

void blkzzapp(int nblk, cints bptr, cints bind, cints bfirst, cints bsize, creals pool, reals t, creals x,
              reals y) {
    const BlockRows rows{bptr, bind, bfirst, bsize};
    const double* at = pool.data();
    for (int b = 1; b <= nblk; ++b) {
        const int size = bsize(b), first = bfirst(b);
        dfill1(size, 0, y.from(first));
        dfill1(size, 0, t.from(first));
        // The diagonal block comes last here, so `gather` starts at the first value of the row and
        // returns the place of D_b.
        at = rows.gather(b, at, x, &t(first));
        (size == 6 ? add_transposed<6> : add_transposed<>)(size, size, at, &x(first), &t(first));
        at += size * size;
    }
    at = pool.data();
    for (int b = 1; b <= nblk; ++b) {
        const int size = bsize(b), first = bfirst(b);
        at = rows.scatter(b, at, &t(first), y);
        (size == 6 ? add_block<6> : add_block<>)(size, size, at, &t(first), &y(first));
        at += size * size;
    }
}

}  // namespace torvenix

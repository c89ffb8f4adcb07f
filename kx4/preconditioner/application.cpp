/*
 * Turns a vector r into z with the factors a builder left, either by triangular sweeps over an
 * incomplete LU or by products with W^T and then Z. LuRows holds the sweeps for a range of rows,
 * so iluapp and iluappt run them over the whole matrix and biluapp once for each diagonal block.
 * smwapp calls iluapp for L, the pivots and the unit U separately, which lets a correction enter
 * between them. Rows, columns and pointers count from 1.
 */
#include "kx4/preconditioner/application.h"

#include "kx4/common/vectors.h"
#include "kx4/sparse/jagged_forms.h"
#include "kx4/sparse/norms.h"

namespace torvenix {

namespace {

/// The rows first..last of an incomplete LU, its diagonal slots holding 1/u_ii.
struct LuRows {
    int first, last;
    // Row i holds L before diagonal(i), 1/u_ii in that slot, and U after it up to ptr(i+1)-1. The
    // unit diagonal of L is implied.
    cints ptr, ind;
    creals val;
    cints diagonal;

    /// y := L^-1 x
    void solve_lower(creals x, reals y) const {
        // x(i) is read before y(i) is written, and the sum needs only earlier rows of y, so both
        // may be one array.
        for (int i = first; i <= last; ++i) {
            double sum = 0;
            for (int k = ptr(i); k < diagonal(i); ++k) sum += val(k) * y(ind(k));
            y(i) = x(i) - sum;
        }
    }
    /// y := U^-1 y, or (D^-1 U)^-1 y with the unit factor.
    template <bool unit = false>
    void solve_upper(reals y) const {
        for (int i = last; i >= first; --i) {
            const double inverse_pivot = val(diagonal(i));
            double sum = 0;
            for (int k = diagonal(i) + 1; k < ptr(i + 1); ++k) sum += val(k) * y(ind(k));
            // The pivot multiplies both terms separately, as in iluapp_by_levels; factoring it out
            // would round differently and the two would no longer agree to the bit.
            y(i) = (unit ? y(i) : y(i) * inverse_pivot) - inverse_pivot * sum;
        }
    }
    /// y := U^-T y, or (D^-1 U)^-T y
    template <bool unit = false>
    void solve_upper_transposed(reals y) const {
        // Row i of U is column i of U^T, so each finished y(i) is pushed into later rows. With
        // u_ii = 4, u_ij = 2 and y(i) = 8, yi is 2 and y(j) loses 4; y(i) becomes 2, or stays 8
        // with the unit factor.
        for (int i = first; i <= last; ++i) {
            const double yi = val(diagonal(i)) * y(i);
            if (!unit) y(i) = yi;
            for (int k = diagonal(i) + 1; k < ptr(i + 1); ++k) y(ind(k)) -= val(k) * yi;
        }
    }
    /// y := L^-T y
    void solve_lower_transposed(reals y) const {
        for (int i = last; i >= first; --i) {
            const double yi = y(i);
            for (int k = ptr(i); k < diagonal(i); ++k) y(ind(k)) -= val(k) * yi;
        }
    }
    /// y := D^-1 x
    void scale(creals x, reals y) const {
        for (int i = first; i <= last; ++i) y(i) = x(i) * val(diagonal(i));
    }
};

/// Column or row i of a factor times a vector.
double dot(cints ptr, cints ind, creals val, int i, creals x) {
    double sum = 0;
    for (int k = ptr(i); k < ptr(i + 1); ++k) sum += val(k) * x(ind(k));
    return sum;
}

}  // namespace

void iluapp(int n, cints pcptr, cints pcind, creals pcval, cints pcdpos, creals x, reals y, int job) {
    const LuRows lu{1, n, pcptr, pcind, pcval, pcdpos};
    switch (job) {
        case with_lu:
            lu.solve_lower(x, y);
            lu.solve_upper(y);
            break;
        case with_l: lu.solve_lower(x, y); break;
        case with_pivots: lu.scale(x, y); break;
        case with_unit_u:
            dcopy1(n, x, y);
            lu.solve_upper<true>(y);
            break;
    }
}

void iluapp_by_levels(const LevelOrder& factor, creals x, reals y) {
    factor.forward(x, y, [](int, double xi, double sum) { return xi - sum; });
    factor.backward(
        y, [=](int i, double inverse_pivot, double sum) { return y(i) * inverse_pivot - inverse_pivot * sum; });
}

void iluappt(int n, cints pcptr, cints pcind, creals pcval, cints pcdpos, creals x, reals y, int job) {
    const LuRows lu{1, n, pcptr, pcind, pcval, pcdpos};
    // The transposed sweeps overwrite y and so need x there first. The in-place job skips the
    // copy, and the pivots read x directly.
    if (job == with_lu || job == with_l || job == with_unit_u) dcopy1(n, x, y);
    switch (job) {
        case with_lu:
            lu.solve_upper_transposed(y);
            lu.solve_lower_transposed(y);
            break;
        case with_l: lu.solve_lower_transposed(y); break;
        case with_pivots: lu.scale(x, y); break;
        case with_unit_u:
        case with_unit_u_in_place: lu.solve_upper_transposed<true>(y); break;
    }
}

void wzapp(int n, cints zptr, cints zind, creals zval, cints wptr, cints wind, creals wval, creals r, reals z,
           reals t, int code) {
    if (code == apply_wz) {
        for (int i = 1; i <= n; ++i) t(i) = dot(wptr, wind, wval, i, r);
        // Columns of Z are added into z, so it has to start from zero.
        dfill1(n, 0, z);
        for (int i = 1; i <= n; ++i)
            for (int k = zptr(i); k < zptr(i + 1); ++k) z(zind(k)) += zval(k) * t(i);
    } else if (code == apply_wz_diagonal || code == apply_wz_diagonal_in_w) {
        for (int i = 1; i <= n; ++i) {
            const int last = wptr(i + 1) - 1;
            // The unit diagonal of W is implied by starting from r(i), as the last slot may hold
            // the multiplier. With r(i) = 2, one product of 0.5 and a multiplier of 4, z(i)
            // becomes 10.
            double sum = r(i);
            for (int k = wptr(i); k < last; ++k) sum += wval(k) * r(wind(k));
            z(i) = sum * (code == apply_wz_diagonal ? zval(zptr(i + 1) - 1) : wval(last));
        }
        // Ascending order matters: when column i is used, z(i) still holds its own coefficient,
        // since only later columns add to it.
        for (int i = 1; i <= n; ++i)  // in place: column i reaches rows above i only
            for (int k = zptr(i); k < zptr(i + 1) - 1; ++k) z(zind(k)) += zval(k) * z(i);
    }
}

void wzjapp(int n, int njdz, cints zjptr, cints zind, creals zval, cints permz, int njdw, cints wjptr, cints wind,
            creals wval, cints permw, creals r, reals z, reals t, int code) {
    if (code != apply_wz_jagged) return;
    jagged_product(n, njdw, wjptr, wind, wval, permw, r, t);
    jagged_product(n, njdz, zjptr, zind, zval, permz, t, z);
}

void wzmapp(int n, int njdz, cints zjptr, cints zind, creals zval, cints permz, int njdw, cints wjptr, cints wind,
            creals wval, cints permw, creals r, reals z, reals t, int code) {
    if (code != apply_wz_modified_jagged) return;
    modified_jagged_product(n, njdw, wjptr, wind, wval, permw, r, t);
    modified_jagged_product(n, njdz, zjptr, zind, zval, permz, t, z);
}

void wzpapp(int, int nrbz, cints rbpz, cints rbrz, cints zjptr, cints zind, creals zval, cints permz, int nrbw,
            cints rbpw, cints rbrw, cints wjptr, cints wind, creals wval, cints permw, creals r, reals z, reals t,
            int code) {
    if (code != apply_wz_partitioned_jagged) return;
    partitioned_jagged_product(nrbw, rbpw, rbrw, wjptr, wind, wval, permw, r, t);
    partitioned_jagged_product(nrbz, rbpz, rbrz, zjptr, zind, zval, permz, t, z);
}

void biluapp(cints pcptr, cints pcind, creals pcval, cints pcdpos, creals r, reals z, int nblkdia, cints blkptr,
             cints cptr, cints cind, creals cval) {
    for (int b = 1; b <= nblkdia; ++b) {
        const LuRows lu{blkptr(b), blkptr(b + 1) - 1, pcptr, pcind, pcval, pcdpos};
        // C multiplies r and not the z of earlier blocks, so no block waits for another; z must be
        // a separate array, or later blocks would read overwritten values.
        for (int i = lu.first; i <= lu.last; ++i) z(i) = r(i) - dot(cptr, cind, cval, i, r);
        lu.solve_lower(z, z);
        lu.solve_upper(z);
    }
}

void bwzapp(int n, cints zptr, cints zind, creals zval, cints wptr, cints wind, creals wval, creals r, reals z,
            int nblkdia, cints blkptr, cints cptr, cints cind, creals cval, reals t, int code) {
    if (code != apply_block_wz) return;
    dfill1(n, 0, z);
    // The entry after the last block start marks the end: starts 1, 4, 6 for two blocks give 5
    // rows.
    const int rows = blkptr(nblkdia + 1) - 1;
    for (int i = 1; i <= rows; ++i) {
        t(i) = dot(wptr, wind, wval, i, r) - dot(cptr, cind, cval, i, r);
        for (int k = zptr(i); k < zptr(i + 1); ++k) z(zind(k)) += zval(k) * t(i);
    }
}

void bwzmapp(int n, cints zjptr, cints zind, creals zval, cints pcrbpz, cints pcpermz, cints wjptr, cints wind,
             creals wval, cints pcrbpw, cints pcpermw, creals r, reals z, int nblkdia, cints blkptr, cints cptr,
             cints cind, creals cval, reals t, int code) {
    if (code != apply_block_wz_jagged) return;
    dfill1(n, 0, z);
    partitioned_jagged_product(nblkdia, pcrbpw, blkptr, wjptr, wind, wval, pcpermw, r, t);
    const int rows = blkptr(nblkdia + 1) - 1;
    // The part left of the blocks must come off after the product with W^T and before the one with
    // Z.
    for (int i = 1; i <= rows; ++i) t(i) -= dot(cptr, cind, cval, i, r);
    partitioned_jagged_product(nblkdia, pcrbpz, blkptr, zjptr, zind, zval, pcpermz, t, z);
}

void smwapp(int n, const prcobj& p, creals u, creals v, creals r, reals z, reals t) {
    const auto solve = [&](creals x, reals y, int job) {
        iluapp(n, p.pcptr, p.pcind, p.pcval, p.pcdpos, x, y, job);
    };
    const auto& change = p.pcsmwa;
    switch (p.pcsmwv) {
        case smw_rank_one: {  // (M + u v^T)^-1 r
            solve(r, z, with_lu);
            solve(u, t, with_lu);
            // Sherman-Morrison with z = M^-1 r and t = M^-1 u. For order 1 with M = 2, u = v = 1
            // and r = 3: z = 1.5, t = 0.5, alpha = -1, and the result is 1 = 3 / (2 + 1).
            const double alpha = -ddot1(n, v, z) / (ddot1(n, v, t) + 1);
            daxpz(n, alpha, t, z, z);
            break;
        }
        case smw_rank_one_between_factors: {
            solve(r, t, with_l);
            solve(t, t, with_pivots);
            solve(change.uval, z, with_pivots);
            // Here the rank-one formula is applied to D alone, so uval must already be L^-1 u and
            // vval the unit U's transposed solve of v.
            const double alpha = -ddot1(n, change.vval, t) / (ddot1(n, change.vval, z) + 1);
            daxpz(n, alpha, z, t, t);
            solve(t, z, with_unit_u);
            break;
        }
        case smw_diagonal_entry: solve(r, z, with_lu); break;
        case smw_other_entry: {
            const int row = change.uind(1), column = change.vind(1);
            solve(r, t, with_l);
            const double uncorrected = t(row);
            solve(t, t, with_pivots);
            // Solves with D plus one entry at (row, column), which alters only t(row). With 6
            // before scaling, an entry of 1, t(column) = 4 and a stored reciprocal of 0.5, it
            // becomes 1.
            t(row) = (uncorrected - change.uval(1) * t(column)) * p.pcval(p.pcdpos(row));
            solve(t, z, with_unit_u);
            break;
        }
        case smw_shift:  // pivots of its own
            solve(r, t, with_l);
            dvmul(n, change.vval, t, t);
            solve(t, z, with_unit_u);
            break;
        case smw_entries:
        case smw_entries_and_opposite_shift:
        case smw_entries_and_shift:
            solve(r, t, with_l);
            // This call stands where the scaling by the pivots would, between the solves with L
            // and the unit U.
            smwgat(n, static_cast<int>(change.vval(1)), p.pcdpos, p.pcval, change.uind, change.vind, change.uval, t,
                   t);
            solve(t, z, with_unit_u);
            break;
        case smw_second_triangle:
        case smw_second_triangle_and_diagonal:
            solve(r, t, with_l);
            // No pivot step precedes this, because usolsmw multiplies by the reciprocal pivots
            // itself.
            usolsmw(n, p.pcptr, p.pcind, p.pcval, p.pcdpos, change.upper_ptr, change.upper_ind, change.upper_val, t,
                    z);
            break;
    }
}

void usolsmw(int n, cints pcptr, cints pcind, creals pcval, cints pcdpos, cints ptr, cints ind, creals val,
             creals x, reals y) {
    for (int i = n; i >= 1; --i) {
        double sum = x(i);
        for (int k = pcdpos(i) + 1; k < pcptr(i + 1); ++k) sum -= pcval(k) * y(pcind(k));
        // The first slot of each row is the reciprocal pivot, so no row may be empty. For x(i) =
        // 10, sums of 2 and 3 and a reciprocal of 0.5, y(i) is 2.5.
        for (int k = ptr(i) + 1; k < ptr(i + 1); ++k) sum -= val(k) * y(ind(k));
        y(i) = val(ptr(i)) * sum;
    }
}

void trisolv2(int n, cints zptr, cints zind, creals zval, cints wptr, cints wind, creals wval, creals x, reals y,
              int variant, int diagonal_in_w) {
    if (variant != 0 && variant != 1) return;
    const auto last = [](cints ptr, creals val, int i) { return val(ptr(i + 1) - 1); };
    dcopy1(n, x, y);
    for (int i = n; i >= 1; --i) {
        double yi = y(i);
        // Variant 1 divides before the column is eliminated, variant 0 after, since its Z has a
        // unit diagonal. With y(i) = 8, last entry 4 and another entry 0.5, the row above loses 1
        // or 4, while y(i) ends as 2 either way.
        if (variant == 1) yi /= last(zptr, zval, i);
        for (int k = zptr(i); k < zptr(i + 1) - 1; ++k) y(zind(k)) -= zval(k) * yi;
        if (variant == 0) yi /= diagonal_in_w ? last(wptr, wval, i) : last(zptr, zval, i);
        y(i) = yi;
    }
    // Column i of W is row i of the lower triangle W^T, so this sweep runs forward over finished
    // values.
    for (int i = 1; i <= n; ++i) {
        double sum = 0;
        for (int k = wptr(i); k < wptr(i + 1) - 1; ++k) sum += wval(k) * y(wind(k));
        y(i) -= sum;
        if (variant == 1) y(i) /= last(wptr, wval, i);
    }
}

}  // namespace torvenix

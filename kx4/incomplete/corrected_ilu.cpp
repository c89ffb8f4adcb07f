/*
 * Builds the record of a small matrix change and turns it, together with an existing factor, into
 * the arrays that a corrected solve reads. smwset translates a position and a value into vectors
 * or lists of terms; smwprep hands such a record to a Correction, which checks sizes and indices
 * and then writes into the object's pcsmwa. Pivots are stored as reciprocals, so shifting one
 * means inverting twice. Some kinds overwrite the reciprocals in the factor itself, and preparing
 * such an object again shifts them again.
 */
#include "kx4/incomplete/corrected_ilu.h"

#include <algorithm>

#include "kx4/common/errors.h"
#include "kx4/common/messages.h"
#include "kx4/common/vectors.h"
#include "kx4/preconditioner/application.h"

namespace torvenix {

namespace {

// Everything starts at zero, so a caller fills in just what its kind uses; the dense rank-one
// kinds leave the indices at 0.
void make_terms(smwrec& change, int count) {
    change.m = count;
    change.m2 = 1;
    change.rows = change.cols = Array<int>(count, 0);
    change.val1 = change.val2 = Array<double>(count, 0.0);
}

/// Terms of one value along a diagonal from (i, j) on, downwards for a `direction` of 1, upwards for -1.
void make_run(smwrec& change, int count, int i, int j, int direction, double value) {
    make_terms(change, count);
    change.val1.fill(value);
    for (int t = 1; t <= count; ++t) {
        change.rows(t) = i + direction * (t - 1);
        change.cols(t) = j + direction * (t - 1);
    }
}

/// The set-up of one object; every part of it checks what it reads of the record.
class Correction {
public:
    Correction(int n, const smwrec& change, prcobj& object) : n_(n), change_(change), object_(object) {}

    void rank_one() {
        // The vectors are dense here, one value per row, so a longer record is accepted but a
        // shorter one would be read past its end.
        require(change_.val1.size() >= n_ && change_.val2.size() >= n_);
        store_vectors(change_.val1, change_.val2);
    }
    void sparse_rank_one() {
        require_terms(change_.m);
        // The check of the terms does not look at val2, which the loop below reads as well.
        require(change_.val2.size() >= change_.m);
        Array<double> left(n_, 0.0), right(n_, 0.0);
        for (int t = 1; t <= change_.m; ++t) {
            // Terms that repeat a row or a column add up: two terms of 1 in row 3 give left(3) =
            // 2.
            left(change_.rows(t)) += change_.val1(t);
            right(change_.cols(t)) += change_.val2(t);
        }
        divide_by_pivots(right);
        store_vectors(left, right);
        divide_by_pivots(object_.pcsmwa.vval);
    }
    void one_entry(bool on_diagonal) {
        // Storing comes first because it checks that the term exists and lies within 1..n; the
        // lines below read it and use it as an index.
        store_terms(1);
        const int row = change_.rows(1);
        if ((row == change_.cols(1)) != on_diagonal) stop_run("error");
        if (on_diagonal) reciprocal(row) = shifted(row, change_.val1(1));
    }
    // The shifted reciprocals go into vval while the factor keeps its own, in contrast to
    // shift_pivots, so a repeated call gives the same result.
    void own_pivots() {
        const double shift = first_of(change_.val1);
        auto& stored = fresh_arrays();
        stored.uind = stored.vind = {0};
        stored.uval = {shift};
        stored.vval.resize(n_);
        for (int i = 1; i <= n_; ++i) stored.vval(i) = shifted(i, shift);
    }
    /// A list of entries; the second vector holds their number.
    void store_terms(int count) {
        require_terms(count);
        auto& stored = fresh_arrays();
        stored.uind = Array<int>(change_.rows.part(1, count));
        stored.vind = Array<int>(change_.cols.part(1, count));
        stored.uval = Array<double>(change_.val1.part(1, count));
        stored.vval = {static_cast<double>(count)};
    }
    // Works on the reciprocals in the factor, so every call adds a further shift. With a sign of
    // -1 and a first value of -0.5 each pivot grows by 0.5. Empty `values` are error 2001, even
    // where store_terms has accepted a list without terms.
    void shift_pivots(double sign, creals values) {
        const double shift = sign * first_of(values);
        for (int i = 1; i <= n_; ++i) reciprocal(i) = shifted(i, shift);
    }
    void second_triangle(bool diagonal_apart) {
        auto& stored = object_.pcsmwa;
        // The pointers are checked before they serve as positions. Strictly increasing ones give
        // every row at least its diagonal slot, and the last one then bounds all rows at once.
        require(change_.m >= 0 && stored.upper_ptr.size() > n_ && stored.upper_ptr(1) >= 1);
        for (int i = 1; i <= n_; ++i) require(stored.upper_ptr(i) < stored.upper_ptr(i + 1));
        require(std::min(stored.upper_ind.size(), stored.upper_val.size()) >= stored.upper_ptr(n_ + 1) - 1);
        // Starts one behind the first position of the row, which is the diagonal slot.
        for (int i = 1; i <= n_; ++i)
            for (int k = stored.upper_ptr(i) + 1; k < stored.upper_ptr(i + 1); ++k)
                require(stored.upper_ind(k) > i && stored.upper_ind(k) <= n_);
        require(!diagonal_apart || stored.upper_val2.size() >= n_);
        stored.uind = stored.vind = Array<int>(change_.m, 0);
        stored.uval = Array<double>(change_.m, 0.0);
        stored.vval = {0};
        // Each slot ends as the reciprocal of the factor's pivot plus a shift: a pivot of 4,
        // stored as 0.25, and a shift of 1 give 0.2. Without a separate diagonal the slot itself
        // is the shift and is overwritten, so a second call on the same triangle would take the
        // earlier result for a shift.
        for (int i = 1; i <= n_; ++i) {
            double& slot = stored.upper_val(stored.upper_ptr(i));
            slot = shifted(i, diagonal_apart ? stored.upper_val2(i) : slot);
        }
    }

    // Static, so that smwprep can test the object's arrays before there is a Correction.
    static void require(bool holds) {
        if (!holds) fail_traced("smwprep", 2001);
    }

private:
    using Arrays = decltype(prcobj::pcsmwa);

    double& reciprocal(int i) const { return object_.pcval(object_.pcdpos(i)); }
    // Takes and returns reciprocals: 0.5 with a shift of 2 is a pivot of 2 + 2 = 4, hence 0.25.
    double shifted(int i, double shift) const { return 1 / (1 / reciprocal(i) + shift); }
    void divide_by_pivots(reals x) const {
        for (int i = 1; i <= n_; ++i) x(i) *= reciprocal(i);
    }

    /// With M = L D V and a unit V, M + b1 b2^T is L (D + u v^T) V for u = L^-1 b1 and v = V^-T b2.
    void store_vectors(creals b1, creals b2) {
        auto& stored = fresh_arrays();
        // Each vector is stored as a single sparse column with n entries, at the positions 1 to n.
        stored.uptr = stored.vptr = {1, n_ + 1};
        stored.uind.resize(n_);
        iident(n_, stored.uind);
        stored.vind = stored.uind;
        stored.uval.resize(n_);
        stored.vval.resize(n_);
        iluapp(n_, object_.pcptr, object_.pcind, object_.pcval, object_.pcdpos, b1, stored.uval, with_l);
        iluappt(n_, object_.pcptr, object_.pcind, object_.pcval, object_.pcdpos, b2, stored.vval, with_unit_u);
    }
    /// Without a second triangle its arrays have one entry each.
    Arrays& fresh_arrays() {
        // second_triangle does not come through here, because the arrays reset below are its
        // input.
        Arrays& stored = object_.pcsmwa;
        stored.upper_ptr = stored.upper_ind = {0};
        stored.upper_val = {0};
        return stored;
    }

    static double first_of(creals values) {
        require(!values.empty());
        return values(1);
    }
    // A count of 0 passes, a negative one does not. The indices are checked because they later
    // address arrays of n entries.
    void require_terms(int count) const {
        require(count >= 0 && std::min({change_.rows.size(), change_.cols.size(), change_.val1.size()}) >= count);
        for (int t = 1; t <= count; ++t)
            for (const int index : {change_.rows(t), change_.cols(t)}) require(index >= 1 && index <= n_);
    }

    int n_;
    // Both are references, so the record and the object must outlive the Correction.
    const smwrec& change_;
    prcobj& object_;
};

}  // namespace

void smwset(int n, const ordpar& parameters, smwrec& change) try {
    const auto index = [n](int value) {
        if (value < 1 || value > n) fail_traced("smwset", 2001);
        return value;
    };
    const double value = -parameters.sigma;
    switch (change.kind) {
        case smw_rank_one:
        case smw_rank_one_between_factors:
            // The product of val1 and the transposed val2 has one nonzero entry, at (i, j): for a
            // sigma of 2 it is 1 times -2.
            make_terms(change, n);
            change.val1(index(parameters.i)) = 1;
            change.val2(index(parameters.j)) = value;
            break;
        case smw_diagonal_entry:
        case smw_other_entry: make_run(change, 1, index(parameters.i), index(parameters.j), 1, value); break;
        case smw_shift: make_run(change, 1, parameters.i, parameters.j, 1, value); break;
        case smw_sparse_rank_one:
            make_run(change, 1, index(parameters.i), index(parameters.j), 1, 1);
            change.val2(1) = value;
            change.ptr1 = change.ptr2 = {1, 2};
            break;
        case smw_entries:
        case smw_entries_and_opposite_shift:
        case smw_entries_and_shift: {
            const int i = index(parameters.i), j = index(parameters.j);
            // For n = 5, the position (3, 1) gives the terms (3,1), (4,2), (5,3), and (1, 3) gives
            // (3,5), (2,4), (1,3).
            if (i > j) make_run(change, n - i + 1, i, j, 1, value);
            else make_run(change, n - j + 1, n - j + 1, n, -1, value);
            if (change.kind == smw_entries_and_shift) change.val2.fill(-parameters.sigma2);
            break;
        }
        case smw_second_triangle:
        case smw_second_triangle_and_diagonal: make_terms(change, 1); break;
    }
} catch (const std::bad_alloc&) { fail_to_allocate("smwset"); }

void smwprep(int n, const smwrec& change, prcobj& preconditioner) try {
    // Recorded before the early return, so that an object without a correction is marked as such
    // too; its other arrays stay as they were.
    preconditioner.pcsmwv = change.kind;
    preconditioner.pcsmwp = change.m2;
    if (change.kind <= 0) return;
    Correction::require(preconditioner.pcdpos.size() >= n && preconditioner.pcptr.size() > n);
    Correction correction(n, change, preconditioner);
    switch (change.kind) {
        case smw_rank_one:
        case smw_rank_one_between_factors: correction.rank_one(); break;
        case smw_diagonal_entry:
        case smw_other_entry: correction.one_entry(change.kind == smw_diagonal_entry); break;
        case smw_sparse_rank_one: correction.sparse_rank_one(); break;
        case smw_shift: correction.own_pivots(); break;
        case smw_entries:
        case smw_entries_and_opposite_shift:
        case smw_entries_and_shift:
            // The terms are checked and stored before a pivot is touched, so a record that is
            // refused leaves the factor unchanged.
            correction.store_terms(change.m);
            if (change.kind == smw_entries_and_opposite_shift) correction.shift_pivots(-1, change.val1);
            if (change.kind == smw_entries_and_shift) correction.shift_pivots(1, change.val2);
            break;
        case smw_second_triangle:
        case smw_second_triangle_and_diagonal:
            correction.second_triangle(change.kind == smw_second_triangle_and_diagonal);
            break;
    }
} catch (const std::bad_alloc&) { fail_to_allocate("smwprep"); }

}  // namespace torvenix

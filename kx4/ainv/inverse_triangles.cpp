/*
 * Inverts a sparse triangular factor column by column, and solves with an incomplete LU factor
 * level by level. The three inversion routines share one forward substitution, which takes the
 * rows of a column from a heap in increasing order; they differ in the rule that admits an entry
 * to the pattern and in the final tolerance. The solver needs the row lists that `lulevs` builds
 * from the same pattern, and expects the reciprocal of each pivot in the diagonal place.
 */
#include "kx4/ainv/inverse_triangles.h"

#include <cmath>
#include <queue>

#include "kx4/common/vectors.h"
#include "kx4/platform/channels.h"
#include "kx4/sparse/buckets.h"

namespace torvenix {

namespace {

/// Forward substitution for one unit vector after another.
class Inversion {
public:
    struct Entry {
        double value;
        int column;  ///< the last one that reached this row; the rest holds for it
        int level;
        bool in_pattern;
    };

    Inversion(int n, cints lptr, cints lind, creals lval, ints ipar)
        : n_(n), lptr_(lptr), lind_(lind), lval_(lval), ipar_(ipar), x_(std::max(n, 0), Entry{}) {}

    /// admit(source, entry) sees every entry after an update from the finished entry `source`, and tells whether it
    /// belongs to the pattern now. Entries off the diagonal are stored unless they are at most `tolerance`.
    template <class Admit>
    void run(ints ptr, ints ind, reals val, double tolerance, Admit admit) {
        // next_ runs on from column to column and is not reset, so an object serves for one run.
        ptr(1) = next_;
        for (int k = 1; k <= n_; ++k) {
            substitute(k, admit);
            write_line(screen, k, "   size of L^{-1} fill ", next_ + count_);
            // Must come before the loop that writes. count_ still includes entries that the
            // tolerance will remove, so it bounds what the column can take.
            check_space();
            // pattern_ was filled in increasing order of rows, so the column comes out sorted. The
            // diagonal entry stays whatever its size, and a NaN stays too, because the comparison
            // is negated.
            for (const int i : pattern_)
                if (i == k || !(std::abs(x_(i).value) <= tolerance)) {
                    ind(next_) = i;
                    val(next_++) = x_(i).value;
                }
            ptr(k + 1) = next_;
        }
        ipar_(element::triangle_entries) = next_ - 1;
    }

    /// The pattern found so far must fit behind the columns before it.
    void check_space() const {
        // With triangle_space 10 and next_ 6, three entries pass, but four are an error although
        // they would end at place 9.
        if (ipar_(element::triangle_space) - next_ <= count_) report_error(51, ipar_);
    }

private:
    template <class Admit>
    void substitute(int k, Admit admit) {
        pattern_.resize(0);
        // Level -1 gives the entries that column k of L reaches directly level 0 in `invltr3`.
        x_(k) = {.value = 1, .column = k, .level = -1, .in_pattern = true};
        count_ = 1;
        // L is lower triangular, so an update reaches only rows below its source. The smallest
        // waiting row has therefore had all its updates when it is popped.
        for (waiting_.push(k); !waiting_.empty();) {
            const int r = waiting_.top();
            waiting_.pop();
            Entry& source = x_(r);
            // A refused row is still on the heap; skipped here, it is neither stored nor a cause
            // of fill.
            if (!source.in_pattern) continue;
            pattern_.append(r);
            source.value *= lval_(lptr_(r));
            for (int p = lptr_(r) + 1; p < lptr_(r + 1); ++p) {
                Entry& entry = reach(lind_(p), k);
                entry.value -= source.value * lval_(p);
                const bool admitted = admit(source, entry);
                // Adds 1 when the entry joins the pattern, -1 when it leaves, and 0 when nothing
                // changes.
                count_ += admitted - std::exchange(entry.in_pattern, admitted);
            }
        }
    }

    // The first visit in column k clears what an earlier column left and queues the row; later
    // visits find the stamp k, so no row is queued twice.
    Entry& reach(int i, int k) {
        if (x_(i).column != k) {
            x_(i) = {.value = 0, .column = k, .level = 0, .in_pattern = false};
            waiting_.push(i);
        }
        return x_(i);
    }

    int n_;
    cints lptr_, lind_;
    creals lval_;
    ints ipar_;
    Array<Entry> x_;
    std::priority_queue<int, std::vector<int>, std::greater<>> waiting_;
    Array<int> pattern_;  ///< its finished rows
    int count_ = 0;       ///< its size, waiting rows included
    int next_ = 1;        ///< place in the result
};

using Entry = Inversion::Entry;

void list_levels(int n, cints level, int& count, ints rows, ints ptr) {
    // Levels count from 1 without gaps, so the largest is also their number.
    count = imaxv(n, level);
    list_by_key(n, count, level, ptr, rows);
}

}  // namespace

void invltr1(int n, cints lptr, cints lind, creals lval, ints ptr, ints ind, reals val, ints ipar, creals rpar) {
    Inversion(n, lptr, lind, lval, ipar)
        .run(ptr, ind, val, rpar(real_element::triangle_drop), [](const Entry&, Entry&) { return true; });
}

void invltr2(int n, cints lptr, cints lind, creals lval, ints ptr, ints ind, reals val, ints ipar, creals rpar) {
    const double tolerance = rpar(real_element::triangle_drop);
    Inversion(n, lptr, lind, lval, ipar).run(ptr, ind, val, tolerance, [=](const Entry&, Entry& entry) {
        // This tests the value before its scaling by the reciprocal diagonal; `run` tests the
        // scaled one again. A dropped entry restarts from 0, and a later update can bring it back.
        const bool small = std::abs(entry.value) <= tolerance;
        if (small) entry.value = 0;
        return !small;
    });
}

void invltr3(int n, cints lptr, cints lind, creals lval, ints ptr, ints ind, reals val, ints ipar) {
    // No magnitude is at most -1, so even exact zeros are stored.
    constexpr double keep_all = -1;
    const int largest = std::max(ipar(element::largest_level), 0);
    Inversion inversion(n, lptr, lind, lval, ipar);
    // An entry outside the pattern keeps its updates: a later source may still bring it in.
    inversion.run(ptr, ind, val, keep_all, [&](const Entry& source, Entry& entry) {
        // With a limit of 1, the unit entry admits level 0, level 0 admits level 1, and level 1
        // admits nothing new. A level is fixed on admission: a later source of lower level does
        // not reduce it.
        if (entry.in_pattern || source.level >= largest) return entry.in_pattern;
        entry.level = source.level + 1;
        // count_ does not include this entry yet; `run` checks again when the column is complete.
        if (entry.level > 0) inversion.check_space();
        return true;
    });
}

void lulevs(int n, cints ia, cints idiag, cints ja, int& nforward, ints frows, ints fptr, int& nbackward,
            ints brows, ints bptr) {
    Array<int> forward(std::max(n, 0), 1), backward = forward;
    for (int i = 1; i <= n; ++i) {
        for (int k = ia(i); k < idiag(i); ++k) forward(i) = std::max(forward(i), forward(ja(k)) + 1);
        // Row i passes its level on to the rows it uses, and its own is final by then, since only
        // smaller rows raise it. If the one entry right of the diagonal is (1, 3), the levels are
        // 1, 1, 2, and row 3 is solved first.
        for (int k = idiag(i) + 1; k < ia(i + 1); ++k) backward(ja(k)) = std::max(backward(ja(k)), backward(i) + 1);
    }
    list_levels(n, forward, nforward, frows, fptr);
    list_levels(n, backward, nbackward, brows, bptr);
}

void lusollv(int n, cints ia, cints ja, creals a, cints idiag, int nforward, cints frows, cints fptr, int nbackward,
             cints brows, cints bptr, creals x, reals y, int job) {
    const auto row_sum = [&](int first, int end) {
        double sum = 0;
        for (int k = first; k < end; ++k) sum += a(k) * y(ja(k));
        return sum;
    };
    if (job >= 0) {
        // The lists hold the levels one after another, so every y that a row needs is ready.
        // Scaling waits for the next loop because these sums need the unscaled values.
        for (const int i : frows.part(1, fptr(nforward + 1) - 1)) y(i) = x(i) - row_sum(ia(i), idiag(i));
        for (int i = 1; i <= n; ++i) y(i) *= a(idiag(i));
    } else {
        dcopy1(n, x, y);
    }
    if (job > 0) return;
    // y is already divided by the pivot, so the sum must be too. With pivot 2, stored as 0.5, a
    // forward value 6 and a sum 2, y goes from 3 to 3 - 2 * 0.5 = 2, which is (6 - 2) / 2.
    for (int level = nbackward; level >= 1; --level)
        for (const int i : brows.part(bptr(level), bptr(level + 1) - bptr(level)))
            y(i) -= row_sum(idiag(i) + 1, ia(i + 1)) * a(idiag(i));
}

}  // namespace torvenix

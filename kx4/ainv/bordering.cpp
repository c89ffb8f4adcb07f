/*
 * Builds sparse approximate factors L^-1 and U^-1 of an inverse step by step. Step k solves with
 * the vectors of the steps before for both borders of the matrix, drops small entries, appends the
 * negated results as new vectors and computes the pivot from them and A. Each factor is stored
 * twice, because one half of a solve combines its compressed vectors and the other half the lists
 * across them. The solves and the product with A share the scratch vector y, so they run strictly
 * in turn.
 */
#include "kx4/ainv/bordering.h"

#include <cmath>

#include "kx4/common/session.h"
#include "kx4/common/sorts.h"
#include "kx4/common/vectors.h"
#include "kx4/platform/channels.h"
#include "kx4/preconditioner/pivots.h"
#include "kx4/sparse/dropping.h"
#include "kx4/sparse/row_combinations.h"

namespace torvenix {

namespace {

/// A sparse vector in the arrays of somebody else.
struct Sparse {
    cints index;
    creals value;
    int count;
};

/// Room for a sparse vector of order n.
struct Packed {
    explicit Packed(int n) : index(n), value(n) {}
    operator Sparse() const { return {index, value, count}; }

    Array<int> index;
    Array<double> value;
    int count = 0;
};

/// List k of the borders, without its diagonal entry.
Sparse border(int k, cints ptr, cints ind, creals val) {
    return {ind.from(ptr(k)), val.from(ptr(k)), ptr(k + 1) - ptr(k) - 1};
}

/// An inverse factor as it grows: compressed, and across that as a list of fixed room for each index.
class InverseFactor {
public:
    InverseFactor(int n, int room, ints ptr, ints ind, reals val)
        : room_(room),
          ptr_(ptr),
          ind_(ind),
          val_(val),
          start_(n),
          length_(n, 0),
          list_ind_(std::int64_t{n} * room),
          list_val_(list_ind_.size()) {
        for (int j = 1; j <= n; ++j) start_(j) = 1 + (j - 1) * room;
        ptr_(1) = 1;
    }

    /// y := the combination x of the compressed vectors, and of the lists across them.
    void combine(Sparse x, Packed& y, ints marker) const {
        rowcmb3(ptr_, ind_, val_, x.value, x.index, x.count, y.value, y.index, y.count, marker);
    }
    void combine_across(Sparse x, Packed& y, ints marker) const {
        rowcmb5(start_, length_, list_ind_, list_val_, x.value, x.index, x.count, y.value, y.index, y.count,
                marker);
    }

    /// Vector k := e_k - x, less the entries whose lists are full. Returns it without its diagonal entry.
    Sparse add(int k, Sparse x) {
        // ptr_(k + 1) is the write cursor of vector k: store moves it on, and at the end it is the
        // start of vector k + 1.
        ptr_(k + 1) = ptr_(k);
        for (int t = 1; t <= x.count; ++t)
            if (length_(x.index(t)) < room_) store(k, x.index(t), -x.value(t));
        // The diagonal goes in last, where border expects it. It needs no test for room: the
        // indices of x lie below k, so list k across is still empty.
        store(k, k, 1);
        return border(k, ptr_, ind_, val_);
    }

private:
    void store(int k, int j, double value) {
        const int place = ptr_(k + 1)++, across = start_(j) + length_(j)++;
        ind_(place) = j;
        list_ind_(across) = k;
        val_(place) = list_val_(across) = value;
    }

    int room_;
    ints ptr_, ind_;
    reals val_;
    Array<int> start_, length_, list_ind_;
    Array<double> list_val_;
};

struct Dropping {
    double tolerance;
    bool relative;
    int most;

    double threshold(const Packed& x) const {
        if (!relative) return tolerance;
        double sum = 0;
        for (int t = 1; t <= x.count; ++t) sum += std::abs(x.value(t));
        // The mean magnitude is divided by the count once more: 5, 0.1 and -0.9 with tolerance 0.3
        // give 0.3 * 6 / 9 = 0.2, so only 0.1 is dropped. The cast keeps the squared count out of
        // int arithmetic.
        return x.count == 0 ? 0 : tolerance * sum / (static_cast<double>(x.count) * x.count);
    }

    void apply(Packed& x) const {
        const double small = threshold(x);
        int kept = 0;
        for (int t = 1; t <= x.count; ++t)
            if (!(std::abs(x.value(t)) <= small)) {
                x.index(++kept) = x.index(t);
                x.value(kept) = x.value(t);
            }
        if (kept > most) absplit(x.value, x.index, kept, most);
        x.count = std::min(kept, most);
    }
};

double reciprocal(double pivot, double floor, int& modifications) {
    // A refused pivot is replaced by the positive floor whatever its sign: with floor 1e-4, -5e-5
    // gives 1e4. Zero is refused even when floor is 0, and smallest_pivot then takes its place.
    if (pivot != 0 && !(std::abs(pivot) < floor)) return 1 / pivot;
    ++modifications;
    return 1 / (floor > 0 ? floor : smallest_pivot);
}

}  // namespace

void invilu1(int n, cints above, cints ic, cints jc, creals ac, cints left, cints ind, creals val, ints lptr,
             ints lind, reals lval, ints uptr, ints uind, reals uval, reals d, ints ipar, creals rpar) {
    using namespace element;
    const std::int64_t slots = 2 * std::int64_t{ipar(lfil)};
    if (slots < 2 || std::min(ipar(lower_space), ipar(upper_space)) <= n * slots) report_error(57, ipar);
    const Dropping rule{rpar(real_element::drop_tolerance), session().mode("invilu1").follow(ipar(dropping)),
                        ipar(lfil)};
    if (n < 1) report_error(61, ipar);

    const int room = std::min(n, std::max(static_cast<int>(slots) - 1, 2));
    const double floor = rpar(real_element::pivot_tolerance) * rpar(real_element::pivot_tolerance);
    InverseFactor lower(n, room, lptr, lind, lval), upper(n, room, uptr, uind, uval);
    Packed y(n), column(n), row(n);
    Array<int> marker(n, 0);

    // x := second D^-1 first b, for U^-1 after L^-1, or for the transposes the other way round.
    const auto half_step = [&](const InverseFactor& first, const InverseFactor& second, Sparse b, Packed& x) {
        first.combine_across(b, y, marker);
        spgmul(d, y.value, y.index, y.count, y.value, y.index, y.count);
        second.combine(y, x, marker);
        rule.apply(x);
    };
    const auto dot = [&](Sparse p, Sparse q) {
        return spdotm(p.value, p.index, p.count, q.value, q.index, q.count, marker);
    };

    for (int k = 1; k <= n; ++k) {
        const Sparse u = border(k, above, ind, val), l = border(k, left, ind, val);
        // Both solves come before either add: after it the lists across would already name vector
        // k, whose d(k) is not known yet.
        half_step(lower, upper, u, column);
        half_step(upper, lower, l, row);
        const Sparse z = upper.add(k, column), w = lower.add(k, row);

        rowcmb3(ic, jc, ac, z.value, z.index, z.count, y.value, y.index, y.count, marker);  // y := A z
        // This is (w, 1) A_k (z, 1) for the leading block A_k of order k. Were nothing dropped,
        // w.u and w.y would cancel; keeping both accounts for the dropped entries. y may have
        // entries from row k on, but w has none there.
        d(k) = reciprocal(val(above(k + 1) - 1) + dot(l, z) + dot(w, u) + dot(w, y), floor, ipar(modifications));
        if (k > 1) write_line(screen, k, " Size of L^{-1}: ", lptr(k + 1), " Size of U^{-1}: ", uptr(k + 1));
    }

    // Only after the loop, since half_step applies d itself and needs the unscaled vectors.
    if (ipar(scale_upper) == 1) rowscl(n, uptr, uval, d);
    ipar(lower_entries) = lptr(n + 1) - 1;
    ipar(upper_entries) = uptr(n + 1) - 1;
    ipar(total_entries) = entry_count("invilu1", std::int64_t{ipar(lower_entries)} + ipar(upper_entries));
}

}  // namespace torvenix

/*
 * Factors n rows chosen out of m, one position at a time. Candidates offers the unused rows in
 * order of preference, and each one offered is eliminated in full, since its pivot is known only
 * then. The search stops at the first pivot that is large enough; the row taken is stored,
 * unlinked from the ring of unused rows and written back to `rows`.
 */
#include "kx4/incomplete/ilut_row_choice.h"

#include "kx4/common/errors.h"
#include "kx4/common/messages.h"
#include "kx4/common/session.h"
#include "kx4/incomplete/ilut_rows.h"

namespace torvenix {

namespace {

constexpr double acceptable_pivot = 0.1, shift = 0.0001;

/// The rows that are not used yet, in the order in which a position tries them.
class Candidates {
public:
    Candidates(int m, cints proposed, cints cptr, cints cind)
        : end_(m + 1), cptr_(cptr), cind_(cind), state_(m, other), tried_at_(m, 0), next_(end_), previous_(end_) {
        // A row may be proposed twice: after its use the state is `used`, and search() passes over
        // the second proposal.
        for (const int row : proposed) state_(row) = listed;
        // With m = 3 the ring runs 1, 2, 3, 4, 1. The extra node 4 spares use() a special case for
        // the first and the last row.
        for (int i = 1; i <= end_; ++i) {
            next_(i) = i % end_ + 1;
            previous_(next_(i)) = i;
        }
    }

    /// Offers each of them once for position k, until accepts(row); returns that row, or 0.
    template <class Accepts>
    int search(int k, int proposed, Accepts accepts) {
        // The stamp k keeps a row rejected at an earlier stage from being eliminated again for the
        // same position.
        const auto tries = [&](int row) { return std::exchange(tried_at_(row), k) != k && accepts(row); };
        if (state_(proposed) == listed && tries(proposed)) return proposed;
        for (int p = cptr_(k); p < cptr_(k + 1); ++p)
            if (state_(cind_(p)) == other && tries(cind_(p))) return cind_(p);
        for (int row = first(); row != end_; row = next_(row))
            if (tries(row)) return row;
        return 0;
    }
    int first() const { return next_(end_); }
    void use(int row) {
        state_(row) = used;
        next_(previous_(row)) = next_(row);
        previous_(next_(row)) = previous_(row);
    }

private:
    enum State : char { other, listed, used };

    int end_;  // closes the ring of the unused rows
    cints cptr_, cind_;
    Array<State> state_;
    Array<int> tried_at_, next_, previous_;
};

double forced_pivot(double pivot, double tolerance, int& modifications) {
    // Zero is tested apart, since a tolerance of 0 would let it pass.
    if (!(std::abs(pivot) < tolerance) && pivot != 0) return pivot;
    ++modifications;
    // A pivot of -0.0001 would be shifted to zero, so it becomes 0.0001.
    return pivot + shift != 0 ? pivot + shift : shift;
}

}  // namespace

void ilutr(int m, int n, cints ia, cints ja, creals a, cints cptr, cints cind, Array<int>& pcptr,
           Array<int>& pcdpos, Array<int>& pcind, Array<double>& pcval, int& data_size, ints rows, double tolerance,
           int& modifications, double drop_tolerance, int& lsize, int dropping, int& size, int& size_l, int& size_u,
           int& info) try {
    if (m < n || std::ranges::any_of(rows.part(1, n), [m](int row) { return row < 1 || row > m; }))
        fail_traced("ilutr", 2001);
    info = modifications = size_u = 0;
    lsize = std::max(lsize, 0);
    data_size = ilut_space(n, lsize, ia(n + 1) - 1);

    IluFactor factor(n, pcptr, pcdpos, pcind, pcval);
    IlutRows work(
        n, factor,
        {.drop_tolerance = drop_tolerance, .relative = session().mode("ilutr").follow(dropping), .extra = lsize});
    Candidates candidates(m, rows.part(1, n), cptr, cind);
    for (int k = 1; k <= n; ++k) {
        const auto pivot_of = [&](int row) {
            const int entries = ia(row + 1) - ia(row);
            work.compute(k, ja.part(ia(row), entries), a.part(ia(row), entries));
            return work.row.pivot();
        };
        // Stands when all pivots are zero; as m >= n, each step still has an unused row.
        int best = candidates.first();
        double largest = 0;
        const int accepted = candidates.search(k, rows(k), [&](int row) {
            const double magnitude = std::abs(pivot_of(row));
            if (magnitude > largest) {
                largest = magnitude;
                best = row;
            }
            return magnitude >= acceptable_pivot;
        });
        // An accepted row is still in `work`, and it is also `best`, as those before it stayed
        // below 0.1. Otherwise `work` holds the last row tried, so the best one is computed again.
        work.store_with(k,
                        accepted != 0 ? work.row.pivot() : forced_pivot(pivot_of(best), tolerance, modifications));
        candidates.use(rows(k) = best);
        size_u += pcptr(k + 1) - pcdpos(k);
    }
    size = pcptr(n + 1) - 1;
    size_l = size - size_u;
} catch (const std::bad_alloc&) { fail_to_allocate("ilutr"); }

}  // namespace torvenix

#include "kx4/incomplete/ltlt.h"

#include "kx4/common/errors.h"
#include "kx4/common/messages.h"
#include "kx4/common/vectors.h"
#include "kx4/incomplete/ldlt_pivots.h"
#include "kx4/platform/blas.h"
#include "kx4/sparse/triangles.h"

namespace torvenix {

namespace {

/// Step k clears column perm(k) below position k + 1 with the row that it brings there.
class ParlettReid {
public:
    ParlettReid(EliminationFrame& frame, int n, ints perm, double drop_tolerance)
        : frame_(frame), perm_(perm), position_(n), marker_(n), drop_tolerance_(drop_tolerance) {
        iident(n, perm);
        iident(n, position_);
    }
    cints positions() const { return position_; }

    /// Returns the pivot, 0 when the column has none.
    double step(int k, int pivoting, double threshold) {
        const int c = perm_(k);
        gather(c, k + 1, below_);
        const int chosen = choose(pivoting, threshold, perm_(k + 1));
        const int p = chosen != 0 ? below_.index(chosen) : perm_(k + 1);
        const double pivot = chosen != 0 ? below_.value(chosen) : 0;
        multipliers_.clear();
        for (int e = 1; e <= below_.size() && chosen != 0; ++e)
            if (e != chosen && !(std::abs(below_.value(e)) < drop_tolerance_))
                multipliers_.append(below_.index(e), below_.value(e) / pivot);
        prmswp(k + 1, perm_, position_, p);
        frame_.make_room(k, multipliers_.size() + 1, multipliers_.size() + 1);
        frame_.store(p, 1, multipliers_);

        gather_partner(p);
        frame_.update(k, frame_.column(c).size(), [&](dsfactor& remaining) {  // A - w l^T - l w^T
            dsupd7(remaining, frame_.step(k, c, partner_, multipliers_, drop_tolerance_));
            dsupd7(remaining, frame_.step(k, c, multipliers_, partner_, drop_tolerance_));
        });
        return pivot;
    }

    /// The first and the last column of L hold nothing but their 1.
    void store_unit_column(int k) {
        frame_.make_room(k, 0, 1);
        frame_.store(perm_(k), 1);
    }

private:
    /// The entries of column j from position `first` on.
    void gather(int j, int first, EntryList& entries) const {
        const ColumnView list = frame_.column(j);
        entries.clear();
        for (int e = 1; e <= list.size(); ++e)
            if (position_(list.row(e)) >= first) entries.append(list.row(e), list.value(e));
    }

    /// The place of the pivot among the entries below the diagonal, 0 when none qualifies. The first wins a tie.
    int choose(int pivoting, double threshold, int next_row) const {
        const auto size = [&](int e) { return std::abs(below_.value(e)); };
        const auto row_length = [&](int e) { return frame_.remaining().rows.len(below_.index(e)); };
        const auto best = [&](double least, auto beats) {
            int chosen = 0;
            for (int e = 1; e <= below_.size(); ++e)
                if (size(e) > 0 && size(e) >= least && (chosen == 0 || beats(e, chosen))) chosen = e;
            return chosen;
        };
        if (pivoting == ltlt_next_entry) return best(0, [&](int e, int) { return below_.index(e) == next_row; });
        const int largest = best(0, [&](int e, int other) { return size(e) > size(other); });
        if (pivoting == ltlt_largest_entry || largest == 0) return largest;
        return best(threshold * size(largest), [&](int e, int other) { return row_length(e) < row_length(other); });
    }

    /// w := column p - (a_pp / 2) l. The finished rows take part: what dropping has left in them reaches neither
    /// L nor T, but it counts in the lengths of the rows and in relative thresholds.
    void gather_partner(int p) {
        gather(p, 1, partner_);
        const double diagonal = frame_.column(p).entry(p);
        int count = partner_.size();
        partner_.resize(count + multipliers_.size());
        spaxpby(1, partner_.value, partner_.index, count, -diagonal / 2, multipliers_.value, multipliers_.index,
                multipliers_.size(), marker_);
        partner_.resize(count);
    }

    EliminationFrame& frame_;
    ints perm_;
    Array<int> position_, marker_;
    double drop_tolerance_;
    EntryList below_, multipliers_, partner_;
};

}  // namespace

void iluts(int n, cints ia, cints ja, creals a, int format, Array<int>& lptr, Array<int>& lind, Array<double>& lval,
           Array<int>& perm, Array<double>& lower, Array<double>& diagonal, Array<double>& upper,
           Array<double>& upper2, Array<int>& interchanges, icspace& space, double& tolerance,
           double& drop_tolerance, int dropping, double threshold, int pivoting, icfill& fill, int& info) try {
    if (pivoting < ltlt_largest_entry || pivoting > ltlt_next_entry) fail_traced("iluts", 2001);
    tolerance = default_pivot_tolerance;
    drop_tolerance = (drop_tolerance + 1e-60) + tolerance;
    const SymmetricInput matrix("iluts", n, ia, ja, a, format, SymmetricInput::both);
    EliminationFrame frame(matrix, dropping, lptr, lind, lval, space, fill);
    perm.resize(n);
    ParlettReid elimination(frame, n, perm, drop_tolerance);
    if (n > 0) elimination.store_unit_column(1);
    for (int k = 1; k <= n - 2; ++k)
        if (std::abs(elimination.step(k, pivoting, threshold)) < tolerance) ++fill.modifications;
    if (n > 1) elimination.store_unit_column(n);
    frame.finish();

    diagonal.resize(n);
    interchanges.resize(n);
    lower.resize(std::max(n - 1, 0));
    upper.resize(lower.size());
    upper2.resize(std::max(n - 2, 0));
    const dspool& columns = frame.remaining().columns;
    gettrid(n, columns.start, columns.ind, columns.len, columns.val, perm, elimination.positions(), lower, diagonal,
            upper);
    info = dgttrf(n, lower, diagonal, upper, upper2, interchanges);
} catch (const std::bad_alloc&) { fail_to_allocate("iluts"); }

}  // namespace torvenix

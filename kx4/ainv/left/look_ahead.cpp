#include "kx4/ainv/left/look_ahead.h"

#include <optional>

#include "kx4/ainv/left/conjugation.h"
#include "kx4/common/errors.h"
#include "kx4/platform/channels.h"

namespace torvenix {

namespace {

constexpr Conjugation::Method look_ahead{"AINVSLA1", Products::by_row, OwnIndex::may_drop, Growth::none};
constexpr double negligible = 1e-10;  // multiple of a column

/// A pair is stored as alpha z' and gamma w + beta z', where w is the column with the small pivot and z' the vector
/// ahead of it.
struct Pair {
    double alpha, beta, gamma;
    double first_d, second_d;  ///< the multipliers of the two columns
    double sigma;              ///< root of the pivot that remains for w
};

class LookAhead : public Conjugation {
public:
    LookAhead(const Compressed& a, const Options& options, Factor& z)
        : Conjugation(a, look_ahead, options, z), pair_of(n, 0) {}

private:
    int step(int i) override {
        const double pivot = build(i);
        const bool small = pivot < pivot_tolerance;
        modifications += small || breaks_down(pivot);
        if (small && progress.level >= 2) write_line(screen, i, " Look-ahead step");
        if (small && i < n) {
            finish_pair(i, pivot);
            return 2;
        }
        finish(i, usable(pivot));
        return 1;
    }

    /// A pair is taken as a whole, whichever of its columns is met; each of them belongs to the other's row.
    void conjugate(WorkColumn& x, int j) override {
        const int first = pair_of(j);
        if (!first) return conjugate_by_row(x, j, j);
        partners.pass(first + 1);
        conjugate_by_row(x, first, first + 1);
        conjugate_by_row(x, first + 1, first);
    }
    void conjugate_by_row(WorkColumn& x, int j, int row) {
        const double multiple = d(j) * row_product(x, row);
        if (!(std::abs(multiple) < negligible)) subtract(x, multiple, j);
    }

    void finish_pair(int i, double pivot) {
        if (!ahead) ahead.emplace(n, look_ahead.own);
        begin(*ahead, i + 1, i);
        sweep(*ahead);
        const double pivot_ahead = row_product(*ahead, i + 1), coupling = row_product(*ahead, i);
        const Pair pair = pivot_ahead <= pivot_tolerance ? both_small() : eliminated(pivot, pivot_ahead, coupling);

        if (scaled) column.scale(pair.gamma);
        if (std::abs(coupling * (1 / (scaled ? std::sqrt(pair.sigma) : pivot))) >= negligible)
            column.subtract(-pair.beta, ahead->indices(), ahead->values(),
                            ahead->threshold(drop_tolerance, relative));
        ahead->scale(pair.alpha);

        pair_of(i) = pair_of(i + 1) = i;
        d(i) = pair.first_d;
        d(i + 1) = pair.second_d;
        store(*ahead, i, Growth::doubling, i);
        store(column, i + 1, Growth::by_need, i);
    }

    /// The 2 x 2 block of the pair, factored with the pivot ahead first.
    Pair eliminated(double pivot, double pivot_ahead, double coupling) {
        pivot_ahead = positive(pivot_ahead);
        const double root = std::sqrt(pivot_ahead), below = coupling / root;
        const double rest = std::abs(pivot - below * below);
        const double sigma = std::sqrt(rest) <= pivot_tolerance ? 1 : std::sqrt(positive(rest));
        if (!scaled) return {1, -coupling / pivot_ahead, 1, 1 / pivot_ahead, 1 / (sigma * sigma), sigma};
        return {1 / root, -below / (sigma * root), 1 / sigma, 1 / floored(root), 1 / sigma, sigma};
    }
    /// The threshold stands in for both pivots.
    Pair both_small() {
        const double t = pivot_tolerance != 0 ? pivot_tolerance : positive(0);
        const double root = std::sqrt(std::abs(t));
        return {t, 0, t, 1 / floored(root), 1 / root, root};
    }

    double floored(double root) {
        if (!(root < pivot_tolerance)) return root;
        ++modifications;
        return pivot_tolerance;
    }
    /// A threshold that is not positive lets pivots pass that have no root to divide by.
    double positive(double pivot) {
        if (!(pivot <= 0)) return pivot;
        ++modifications;
        return usable_pivot(pivot, pivot_tolerance);
    }

    Array<int> pair_of;  // the first column of the pair that a column belongs to; 0 for a single one
    std::optional<WorkColumn> ahead;
};

}  // namespace

void AINVSLA1(int level, int unit, int n, cints ia, cints ja, creals a, Array<int>& zptr, Array<int>& zind,
              Array<double>& zval, int& zsize, Array<double>& dinv, double threshold, double drop,
              int& modifications, int status, int dropping, int& entries, int& info) try {
    info = 0;
    announce_conjugation(level);
    Factor z(look_ahead.routine, n, zptr, zind, zval, zsize);
    LookAhead({ia, ja, a}, {{level, unit}, threshold, drop, status, dropping}, z).run(dinv, modifications, entries);
} catch (const std::bad_alloc&) { fail_to_allocate(look_ahead.routine); }

}  // namespace torvenix

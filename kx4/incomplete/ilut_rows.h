// What ILUT and its variants share: a row of the matrix becomes a row of the factor under a drop tolerance and a
// limit on its length.
#pragma once

#include "kx4/incomplete/ilu_row.h"

namespace torvenix {

struct IlutRule {
    double drop_tolerance = 0;
    bool relative = false;                ///< the tolerance is relative to the size of the row
    int extra = 0;                        ///< entries that L or U may have in a row beyond those of the matrix
    bool keeps_idle_multipliers = false;  ///< also those too small to combine their row
};

template <class Order = GivenOrder>
class IlutRows {
public:
    IluRow<Order> row;

    IlutRows(int n, IluFactor& factor, const IlutRule& rule, Order order = {})
        : row(n, order), factor_(factor), rule_(rule), mean_(n) {}

    /// Makes row i of the factor from a row of the matrix; its pivot may then still be exchanged.
    void compute(int i, cints columns, creals values) {
        norm_ = 0;
        for (const double value : values) norm_ += std::abs(value);
        const double count = static_cast<double>(values.size());
        if (count > 0) norm_ /= count * count;
        const double threshold = rule_.relative ? rule_.drop_tolerance * norm_ : rule_.drop_tolerance;

        row.load(i, columns, values, threshold);
        const std::int64_t lower = row.lower(), upper = row.upper();
        while (const int k = row.next()) {
            const double multiplier = row.take(k) * factor_.reciprocal_pivot(k);
            const bool idle = std::abs(multiplier) * mean_(k) <= threshold;
            if (!idle)
                row.subtract(multiplier, factor_, factor_.diagonal(k) + 1, factor_.pointer(k + 1), threshold);
            if (!idle || rule_.keeps_idle_multipliers) row.keep(k, multiplier);
        }
        row.finish();
        row.limit(lower + rule_.extra, upper + rule_.extra);
    }

    /// Stores row i. A zero pivot is replaced: the result is then 1.
    int store(int i, double tolerance) {
        const bool zero = row.pivot() == 0;
        store_with(i, zero ? (norm_ > 0 ? norm_ : 1) * (rule_.drop_tolerance + tolerance) : row.pivot());
        return zero;
    }
    /// Stores row i with the given pivot in place of its own.
    void store_with(int i, double pivot) {
        double sum = 0;
        for (const double value : row.upper_values()) sum += std::abs(value);
        mean_(i) = sum / static_cast<double>(row.upper_values().size());
        row.store(factor_, 1 / pivot);
    }

private:
    IluFactor& factor_;
    IlutRule rule_;
    double norm_ = 0;     // of the row of the matrix: the sum of magnitudes by the square of their number
    Array<double> mean_;  // magnitude in each finished row of U
};

/// What a factor can hold at most, for the reports. Nothing of that size is reserved.
inline int ilut_space(int n, int lsize, int entries) {
    return saturated(n + 2 * std::int64_t{n} * lsize + entries);
}

}  // namespace torvenix

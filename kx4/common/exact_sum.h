// Sums of products without rounding.
#pragma once

#include <cmath>
#include <numeric>
#include <vector>

namespace torvenix {

/// A sum that loses nothing: what an addition rounds away stays as a part of its own. The parts ascend and share no
/// digits.
class ExactSum {
public:
    void begin(double term) { parts_.assign(1, term); }

    /// Exact unless a product overflows or underflows.
    template <class... Factors>
    void add_product(double u, double v, Factors... more) {
        const double rounded = u * v;
        for (const double part : {rounded, std::fma(u, v, -rounded)}) {
            if constexpr (sizeof...(more) == 0) add(part);
            else add_product(part, more...);
        }
    }

    double value() const { return std::accumulate(parts_.begin(), parts_.end(), 0.0); }

private:
    void add(double term) {
        std::size_t kept = 0;
        for (const double part : parts_) {
            const double sum = term + part, taken = sum - term;
            const double lost = (term - (sum - taken)) + (part - taken);
            if (std::abs(lost) > 0) parts_[kept++] = lost;  // a NaN lives on in the sum
            term = sum;
        }
        parts_.resize(kept);
        parts_.push_back(term);
    }

    std::vector<double> parts_;
};

}  // namespace torvenix

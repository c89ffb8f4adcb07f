// Rules that the members of the incomplete Cholesky family share: how small a pivot may be, what is dropped, how
// the reported length of a factor grows, and what is said when there is no room.
#pragma once

#include <cmath>
#include <string_view>

#include "kx4/platform/array.h"
#include "kx4/preconditioner/pivots.h"
#include "kx4/preconditioner/reported_length.h"

namespace torvenix {

/// The upper triangle of a symmetric matrix by rows, the diagonal first in each (storage code 111).
struct UpperRows {
    int n;
    cints ia, ja;
    creals a;

    int entries() const { return ia(n + 1) - 1; }
    double diagonal(int i) const { return a(ia(i)); }

    /// The diagonal times a factor.
    Array<double> diagonal_times(double factor) const;
    /// The scale of Gill and Murray: the largest of the diagonal magnitudes, the others divided by n, and `least`.
    double scale(double least) const;
    /// The drop tolerance as it stands, or relative: times the sum of row i, its diagonal with its sign and the
    /// others by magnitude, over the square of its length.
    double threshold(int i, double drop_tolerance, bool relative) const;
};

/// Replaces a pivot whose magnitude is below the floor, and counts it. Without a positive floor that is only a
/// zero, which becomes 1.1e-16.
struct PivotFloor {
    double floor;
    int& modifications;

    /// The tolerance as it stands, or relative to the scale of the matrix.
    static PivotFloor of(const UpperRows& matrix, double tolerance, int gill_murray, int& modifications) {
        return {gill_murray == with_gill_murray ? tolerance * matrix.scale(tolerance) : tolerance, modifications};
    }
    double operator()(double pivot) const {
        if (!(std::abs(pivot) < floor) && pivot != 0) return pivot;
        ++modifications;
        return floor > 0 ? floor : default_pivot_tolerance;
    }
};

/// The reported length of a factor of order n.
class FactorRoom : public ReportedLength {
public:
    /// A growth doubles the length, or the position that the room test asked for; either way it adds no more than
    /// about half of the square that is left.
    enum Growth { doubles_length, doubles_need };

    FactorRoom(int n, std::int64_t start, Growth growth = doubles_length)
        : ReportedLength(start), square_(std::int64_t{n} * n), growth_(growth) {}

    /// At step k: grows unless the length exceeds `tested`, and goes on until it holds position `last`.
    void ask(std::int64_t k, std::int64_t tested, std::int64_t last);
    void report(int& data_size, int& reallocations) const {
        data_size = reported();
        reallocations = growths();
    }
    /// Fatal: the memory for a growth was not to be had.
    [[noreturn]] void fail_to_grow(std::string_view routine) const;

private:
    std::int64_t square_;
    Growth growth_;
};

[[noreturn]] void fail_for_capacity(std::string_view routine);  ///< error 1101

}  // namespace torvenix

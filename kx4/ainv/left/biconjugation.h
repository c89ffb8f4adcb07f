// The two passes of the left-looking approximate inverses of a nonsymmetric matrix: Z from A, W from its transpose.
#pragma once

#include <functional>

#include "kx4/ainv/left/factor.h"
#include "kx4/ainv/left/work_column.h"

namespace torvenix {

/// How an update is applied; with any other code none is.
enum updatevariant : int {
    drop_after_update = 1,   ///< the whole column is examined, and keeps its order
    drop_during_update = 2,  ///< only the entries that change
};

class Biconjugation {
public:
    /// What the members of the family differ in.
    struct Method {
        bool relative;            ///< dropping
        bool stabilized = false;  ///< products with A applied to both vectors, not with one of its rows
        int update = drop_after_update;
        bool folded = true;       ///< the columns of Z are divided by their pivots
        bool pivots_of_w = true;  ///< the second pass divides by its own pivots, not by those of Z
    };
    enum Pass { of_z, of_w };
    /// Puts the finished column i into the factor.
    using Store = std::function<void(int i, WorkColumn& column)>;

    Biconjugation(int n, const Method& method);

    /// Computes one factor, with the diagonal entries last, and returns how many of its pivots were replaced.
    int run(Pass pass, const Compressed& rows, const Compressed& columns, Factor& factor, double tolerance,
            const Store& store);
    creals inverse_pivots() const { return d; }

private:
    double multiple(Pass pass, const Compressed& rows, const Factor& factor, int j);
    void subtract(double multiple, cints indices, creals values, double tolerance, PartnerSearch& partners);

    int n;
    Method method;
    WorkColumn column;
    BilinearForm form;
    Array<double> d;
};

}  // namespace torvenix

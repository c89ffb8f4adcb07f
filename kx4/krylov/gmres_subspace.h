// What all GMRES methods share: the basis of the search space, and the small least-squares problem
// min || beta e_1 - H y || that finds the best correction V y in it.
#pragma once

#include "kx4/platform/array.h"

namespace torvenix {

/// Lives in a work vector of n(2m + 8) entries, of which it leaves the vectors at 0, n and 2n to the method; the
/// one at 3n is scratch. When the preconditioner varies, there are n m entries more: the vectors of the basis as it
/// solved them, which x is then combined of. What is short stands close together behind the vectors, and the rest
/// is never touched: in large pages, a few entries make megabytes resident.
class GmresSubspace {
public:
    /// `restart` is the restart length asked for; length() the one that fits the order of the system.
    /// With `long_columns` H has m + 1 columns of n entries, room for reflectors; w is then longer by n.
    GmresSubspace(int n, int restart, reals w, bool varying = false, bool long_columns = false);

    int length() const { return m_; }
    /// Vector k of the basis, up to length() + 1.
    reals basis(int k) const;
    reals solved(int k) const;
    /// Column j of H: the method writes h(1, j) .. h(j, j), `extend` makes it a column of a triangular matrix.
    reals column(int j) const;

    /// A cycle begins with a residual of norm beta.
    void begin(double beta);
    /// Takes column j, whose last entry h(j + 1, j) is `below`, and returns the norm of the new residual.
    double extend(int j, double below);
    /// The product of A with the last vector holds no new direction: the space has all that can be found.
    bool exhausted() const { return exhausted_; }

    /// x := x + V y in the first j vectors, or in fewer when A is singular on them: coefficients so large that
    /// rounding outweighs the residual do harm. Returns the norm of the residual that is left.
    double correct(int j, reals x);
    /// The last correction left vectors out and brought next to nothing: from here no way leads on.
    bool stuck() const { return stuck_; }
    /// y := y + factor(1) v_1 + .. + factor(j) v_j, or with all signs turned.
    void combine(int j, creals factor, double sign, reals y) const {
        combine(&GmresSubspace::basis, j, factor, sign, y);
    }

private:
    using Vectors = reals (GmresSubspace::*)(int) const;
    void combine(Vectors vectors, int j, creals factor, double sign, reals y) const;

    int n_, m_, column_length_;
    reals w_;
    bool varying_;
    reals y_, g_, cosine_, sine_, columns_;
    double start_ = 0, rest_ = 0;  ///< residual norms at the start of the cycle and now
    double scale_ = 0;             ///< largest entry of H so far
    bool exhausted_ = false, stuck_ = false;
};

}  // namespace torvenix

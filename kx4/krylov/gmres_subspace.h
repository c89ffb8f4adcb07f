// What all GMRES methods share: the basis of the search space, and the small least-squares problem
// min || beta e_1 - H y || that finds the best correction V y in it.
#pragma once

#include "kx4/common/array.h"

namespace torvenix {

/// Lives in a work vector of n(2m + 8) entries, of which it leaves the vectors at 0, n and 2n to the method; the
/// one at 3n is scratch.
class GmresSubspace {
public:
    /// `restart` is the restart length asked for; length() the one that fits the order of the system.
    GmresSubspace(int n, int restart, reals w);

    int length() const { return m_; }
    /// Vector k of the basis, up to length() + 1.
    reals basis(int k) const;
    /// Column j of H: the method writes h(1, j) .. h(j, j), `extend` makes it a column of a triangular matrix.
    reals column(int j) const;

    /// A cycle begins with a residual of norm beta.
    void begin(double beta);
    /// Takes column j, whose last entry h(j + 1, j) is `below`, and returns the norm of the new residual.
    double extend(int j, double below);
    /// The product of A with the last vector holds no new direction: the space has all that can be found.
    bool exhausted() const { return exhausted_; }
    /// Nor did it hold anything in the directions before: A is singular on the space.
    bool singular() const { return singular_; }

    /// x := x + V y in the first j vectors.
    void correct(int j, reals x) const;
    /// y := y + factor(1) v_1 + .. + factor(j) v_j, or with all signs turned.
    void combine(int j, creals factor, double sign, reals y) const;

private:
    int n_, m_;
    reals w_;
    reals y_, g_, cosine_, sine_;
    bool exhausted_ = false, singular_ = false;
};

}  // namespace torvenix

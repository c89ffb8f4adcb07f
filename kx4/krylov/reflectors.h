// Householder reflectors that make the basis of a GMRES cycle orthogonal.
//
// Reflector k is I - beta v v^T with v = (0, .., 0, 1, u), the 1 at element k.
#pragma once

#include "kx4/krylov/gmres_subspace.h"
#include "kx4/platform/array.h"

namespace torvenix {

/// Finds the u and beta that clear x(k + 1) .. x(n), and returns what then stands in x(k). For x(k) .. x(n) = 0, u
/// is 0 as well.
double make_reflector(int n, int k, creals x, reals u, double& beta);
/// y := reflector k applied to x; y may be x.
void apply_reflector(int n, int k, double beta, creals u, creals x, reals y);

/// The reflectors P_1, P_2, .. of a cycle. Their vectors stand below the triangle of the columns of `space`.
class Reflectors {
public:
    Reflectors(int n, int most, const GmresSubspace& space) : n_(n), beta_(most), space_(space) {}

    void clear() { count_ = 0; }
    /// x := P_k .. P_1 x
    void apply(reals x) const;
    /// Adds the reflector that clears x behind the next element, and returns what then stands there.
    double append(creals x);
    /// v := P_1 .. P_k e_k, the basis vector of the last reflector.
    void last_vector(reals v) const;

private:
    reals tail(int k) const { return space_.column(k).from(k + 1); }

    int n_;
    int count_ = 0;
    Array<double> beta_;
    const GmresSubspace& space_;
};

}  // namespace torvenix

// The first half of a step of right-looking biconjugation: which unfinished columns the finished column i changes,
// and by which multiple of it. dsupd7 then does the update.
//
// A pivot that is too small is replaced by the tolerance and counted.
#pragma once

#include "kx4/sparse/dynamic_lists.h"

namespace torvenix {

/// What a step finds out, and its scratch. Nothing here costs n a step.
struct aistep {
    explicit aistep(int n)
        : jlist(n), mult(n), pind(n), pval(n), marker(n, 0), w(n, 0.0), list(n), list2(n), marker2(n, 0), u(n) {}

    double pivot = 0;    ///< then its inverse
    Array<int> jlist;    ///< candidates: the other columns that may change
    Array<double> mult;  ///< their products, then their multipliers
    int nj = 0;
    Array<int> pind;  ///< the pivot column
    Array<double> pval;
    int pn = 0;

    Array<int> marker;  ///< all zero between the kernels, as w
    Array<double> w;

    Array<int> list, list2, marker2;  ///< of aiaxcol alone
    Array<double> u;
};

/// Candidates c and products a_i^T z_c, for row i of the matrix. False when column i is not among them: its pivot
/// is structurally zero.
bool ainvdots(cints ia, cints ja, creals a, const dsfactor& z, int i, aistep& step);
/// The same for A^T A, with the pattern of A by rows and A itself by columns. Products below a tenth of the
/// tolerance are left out.
bool aiaxcol(cints ia, cints ja, cints ic, cints jc, creals ac, const dsfactor& z, int i, aistep& step,
             double tolerance);

/// Copies column k, inverts the pivot and turns the products into multipliers. With `scale` the stored column, but
/// not its copy, is divided by the pivot.
void aipvrow(dspool& columns, int k, aistep& step, double tolerance, int& modifications, bool scale);
/// For a symmetric matrix: every pivot becomes positive, and `scale` divides the column and its copy by the root.
void aipvsym(dspool& columns, int k, aistep& step, double tolerance, int& modifications, bool scale);

/// d(j) := z_j^T A z_j for the finished columns of Z.
void aidiagz(int n, cints ia, cints ja, creals a, cints zptr, cints zind, creals zval, reals d);

}  // namespace torvenix

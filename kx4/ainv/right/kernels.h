// The first half of a step of right-looking biconjugation: which unfinished columns the finished column i changes,
// and by which multiple of it. dsupd7 then does the update.
//
// A pivot that is too small is replaced by the tolerance and counted; where that leaves 0, by the smallest pivot.
#pragma once

#include <array>

#include "kx4/sparse/dynamic_lists.h"

namespace torvenix {

/// The smallest 1 x 1 pivot that ainvsr3 takes as it is.
constexpr double least_single_pivot = 1e-8;

/// What a step finds out, and its scratch. Nothing here costs n a step.
struct aistep {
    explicit aistep(std::int64_t n)
        : jlist(n), mult(2 * n), pind(n), pval(2 * n), marker(n, 0), w(n, 0.0), list(n), list2(n), u(n), u2(n) {}

    double pivot = 0;                  ///< then its inverse
    std::array<double, 4> block = {};  ///< the same for a 2 x 2 pivot, by columns; mult and pval then hold pairs
    Array<int> jlist;                  ///< candidates: the other columns that may change
    Array<double> mult;                ///< their products, then their multipliers
    int nj = 0;
    Array<int> pind;  ///< the pivot column
    Array<double> pval;
    int pn = 0;

    Array<int> marker;  ///< all zero between the kernels, as w
    Array<double> w;

    Array<int> list, list2;  ///< two packed products of the matrix with a column
    Array<double> u, u2;
};

// Products with the rows of A.

/// a_row^T z_j
double row_product(cints ia, cints ja, creals a, const dsfactor& z, int row, int j, aistep& step);
/// The same for every unfinished column that the row meets: they are the candidates, in order of first appearance.
void row_products(cints ia, cints ja, creals a, const dsfactor& z, int row, aistep& step);
/// row_products, of which that of column k is the pivot: the last candidate takes its place. False when column k
/// is not among them: its pivot is structurally zero.
bool sr3adot1(cints ia, cints ja, creals a, const dsfactor& z, int row, int k, aistep& step);
/// sr3adot1 for row i and column i.
bool ainvdots(cints ia, cints ja, creals a, const dsfactor& z, int i, aistep& step);
inline constexpr auto aidyrow = ainvdots;
/// Pairs of products with two rows; those of the columns k and k + 1 are the block, 0 for one that is not met.
void sr3adot2(cints ia, cints ja, creals a, const dsfactor& z, int row, int row2, int k, aistep& step);

// Stabilized products z_i^T A z_j. Candidates whose products are below a tenth of the tolerance are left out.

/// As ainvdots otherwise. The pivot comes back whatever its size.
bool saidots(cints ia, cints ja, creals a, const dsfactor& z, int i, aistep& step, double tolerance);
/// saidots, but a pivot below 1e-8 in magnitude becomes 0.001, uncounted.
bool sr3dot1(cints ia, cints ja, creals a, const dsfactor& z, int k, aistep& step, double tolerance);
/// For the 2 x 2 pivot in the columns k and k + 1, as sr3adot2 otherwise.
void sr3dot2(cints ia, cints ja, creals a, const dsfactor& z, int k, aistep& step, double tolerance);
/// saidots for A^T A, with the pattern of A by rows and A itself by columns; `step` has the longer side of A.
bool aiaxcol(cints ia, cints ja, cints ic, cints jc, creals ac, const dsfactor& z, int i, aistep& step,
             double tolerance);

// From products to multipliers.

/// Copies column k, inverts the pivot and turns the products into multipliers. With `scale` the stored column, but
/// not its copy, is divided by the pivot.
void aipvrow(dspool& columns, int k, aistep& step, double tolerance, int& modifications, bool scale);
/// For a symmetric matrix: every pivot becomes positive, and `scale` divides the column and its copy by the root.
void aipvsym(dspool& columns, int k, aistep& step, double tolerance, int& modifications, bool scale);
/// For an indefinite matrix: a pivot keeps its sign, and nothing is scaled.
void sr3fin1(const dspool& columns, int k, aistep& step, double tolerance, int& modifications);
/// The same for the block in the columns k and k + 1. With all four entries below the tolerance it becomes that
/// multiple of the unit matrix, with a determinant that is 0 or not finite 0.001 times the unit matrix.
void sr3fin2(const dspool& columns, int k, aistep& step, double tolerance, int& modifications);

/// d(j) := z_j^T A z_j for the finished columns of Z.
void aidiagz(int n, cints ia, cints ja, creals a, cints zptr, cints zind, creals zval, reals d);

}  // namespace torvenix

// The search for the pivots of the incomplete L D L^T factorization: one row, or two for a 2 x 2 pivot. Rows and
// columns go by their indices in A; the first of equal candidates wins.
#pragma once

#include "kx4/incomplete/right_looking.h"

namespace torvenix {

/// Those with a first pass take 1 x 1 pivots in it as long as they find any. The factorization then starts again,
/// repeats them, and goes on with the second drop tolerance. A search of all columns at each step is quadratic.
enum ldltstrategy : int {
    /// Both rate all columns by their product with their row of A, and turn into ldlt_bunch_kaufman when no rating
    /// reaches 1.1e-16.
    ldlt_best_rated = 1,
    ldlt_sparsest_well_rated = 2,   ///< the shortest column among those within the parameter of the best
    ldlt_bunch_kaufman = 3,         ///< bkpiv
    ldlt_diagonal_unless_tiny = 4,  ///< bkpivt
    ldlt_random = 5,
    ldlt_dominant_first = 6,         ///< a first pass of dgpivpd, then bkpivt
    ldlt_dominant_signs_first = 61,  ///< the first pass goes on with dgpivnd, for a window of steps at most
    /// A first pass of dgpivp, which is repeated without the entries that couple its pivots; then it turns into
    /// ldlt_bunch_kaufman.
    ldlt_positive_first = 9,
    ldlt_rook = 10,            ///< bkpivr
    ldlt_first_stable = 11,    ///< bkpivs; when that finds none, a line on the screen and bkpivr
    ldlt_next_neighbour = 12,  ///< bkpivn1
    ldlt_two_neighbours = 13,  ///< bkpivn
    /// A first pass of row 1 alone, repeated when its length is given as 1; then bkpivt.
    ldlt_first_row_first = 15,
};
bool is_ldlt_strategy(int code);

/// (r, 0) is the 1 x 1 pivot in row r, (-r, s) the 2 x 2 pivot in rows r and s, (0, 0) is none.
struct PivotPair {
    int first = 0, second = 0;

    friend bool operator==(PivotPair, PivotPair) = default;
};

/// The remaining matrix at step k: its rows and columns perm(k..n) are active.
struct ActiveMatrix {
    int n, k;
    const dspool& columns;
    cints perm, iperm;
};

/// What a strategy is given, and what it keeps from step to step.
struct PivotSearch {
    int& strategy;
    double parameter;  ///< alpha of bkpivs; the threshold or factor of a first pass or of a rating
    double& drop_tolerance;
    double second_drop_tolerance;
    int& first_pass_length;
    int window;

    bool second_pass = false;
    Array<int> row_of_step = {}, step_of_row = {};  ///< of the first pass; 0 for a row that it did not choose
    int positive = 0, negative = 0;                 ///< pivots in the first pass of ldlt_dominant_signs_first
    Array<double> scattered_row = {};               ///< all zero between two ratings

    /// Whether the entries of a row stay out of the factor.
    bool withholds(int row) const {
        return second_pass && strategy == ldlt_positive_first && step_of_row(row) != 0;
    }
};

/// The pivot of a step; `matrix` has both triangles. None means that the first pass is over: start again.
PivotPair icbkpiv(const SymmetricInput& matrix, const ActiveMatrix& active, PivotSearch& search);

/// Brings row r to position k; the one there takes its place.
void prmswp(int k, ints perm, ints iperm, int r);

// These begin with the candidate perm(k), whose partner is the row of its largest active entry.

/// The tests of Bunch and Kaufman.
PivotPair bkpiv(const ActiveMatrix& active);
/// The candidate when its diagonal exceeds 6.4e-10; otherwise the same tests with that for their alpha.
PivotPair bkpivt(const ActiveMatrix& active);
/// Goes from partner to partner until a diagonal is large or an entry is the largest of both its columns.
PivotPair bkpivr(const ActiveMatrix& active);
/// The first candidate from position k on that gives a pivot whose growth `alpha` bounds; there may be none.
PivotPair bkpivs(const ActiveMatrix& active, double alpha);
/// The same for perm(k) alone, which first tries the first active row in its list as its partner.
PivotPair bkpivs2(const ActiveMatrix& active, double alpha);
/// The candidate, alone or with one of the next two positions; bkpivn1 looks at the next one only.
PivotPair bkpivn(const ActiveMatrix& active);
PivotPair bkpivn1(const ActiveMatrix& active);

// The active row whose diagonal qualifies and is largest in magnitude; 0 when there is none. A zero never
// qualifies.

int dgpivp(const ActiveMatrix& active, double threshold);  ///< positive and above the threshold
int dgpivn(const ActiveMatrix& active, double threshold);  ///< below minus the threshold
int dgpivpd(const ActiveMatrix& active, double factor);    ///< positive, at least factor times its list's largest
int dgpivnd(const ActiveMatrix& active, double factor);    ///< at most minus that

}  // namespace torvenix

/*
 * Computes norms of rows and columns and multiplies rows or columns by factors. The normalizing
 * routines pass one array, diag, through their steps: it receives the norms, is inverted in place
 * and then serves as the factors. Scaling comes last and is skipped when a norm is 0, so that the
 * matrix is not touched on an error.
 */
#include "kx4/sparse/toolkit/scalings.h"

#include <cmath>

#include "kx4/common/vectors.h"
#include "kx4/sparse/dropping.h"
#include "kx4/sparse/rows.h"
#include "kx4/sparse/toolkit/statistics.h"

namespace torvenix {

namespace {

/// Adds a value to a norm, whose root is taken at the end.
void add(int nrm, double& sum, double value) {
    const double magnitude = std::abs(value);
    if (nrm == 0) {
        // A NaN compares false with everything, so it is taken explicitly; once sum is NaN no
        // later magnitude replaces it.
        if (magnitude > sum || std::isnan(magnitude)) sum = magnitude;
    } else sum += nrm == 1 ? magnitude : value * value;
}

/// d := 1 / d, up to the first 0, whose position is returned.
int invert(int n, reals d) {
    for (int i = 1; i <= n; ++i) {
        if (d(i) == 0) return i;
        d(i) = 1 / d(i);
    }
    return 0;
}

void copy_pattern(int nrow, int job, cints ja, cints ia, ints jb, ints ib) {
    if (job == 0) return;
    for (int k = ia(1); k < ia(nrow + 1); ++k) jb(k) = ja(k);
    icopy1(nrow + 1, ia, ib);
}

}  // namespace

void csrlscl(int nrow, int job, creals a, cints ja, cints ia, creals d, reals b, ints jb, ints ib) {
    for (int i = 1; i <= nrow; ++i)
        for (int k = ia(i); k < ia(i + 1); ++k) b(k) = d(i) * a(k);
    // The pattern follows the values because the loop above still reads its bounds from ia.
    copy_pattern(nrow, job, ja, ia, jb, ib);
}

void csrrscl(int nrow, int job, creals a, cints ja, cints ia, creals d, reals b, ints jb, ints ib) {
    for (int k = ia(1); k < ia(nrow + 1); ++k) b(k) = a(k) * d(ja(k));
    copy_pattern(nrow, job, ja, ia, jb, ib);
}

double vector_norm(int nrm, creals values, double one_more) {
    double sum = 0;
    add(nrm, sum, one_more);
    for (const double value : values) add(nrm, sum, value);
    // For the values 3 and 4, nrm 2 gives the root of 9 + 16, which is 5, while nrm 3 leaves 25.
    return nrm == 2 ? std::sqrt(sum) : sum;
}

void rownrm(int nrow, int nrm, creals a, cints, cints ia, reals diag) {
    for (int i = 1; i <= nrow; ++i) diag(i) = vector_norm(nrm, a.part(ia(i), ia(i + 1) - ia(i)));
}

void colnrm(int nrow, int nrm, creals a, cints ja, cints ia, reals diag) {
    const int columns = column_range(nrow, ia, ja, diag.size());
    // The norms are accumulated in diag itself, so old contents must go first. A column without
    // entries keeps the 0, at which colnsc stops.
    for (int j = 1; j <= columns; ++j) diag(j) = 0;
    for (int k = ia(1); k < ia(nrow + 1); ++k) add(nrm, diag(ja(k)), a(k));
    if (nrm == 2)
        for (int j = 1; j <= columns; ++j) diag(j) = std::sqrt(diag(j));
}

void rownsc(int nrow, int job, int nrm, creals a, cints ja, cints ia, reals diag, reals b, ints jb, ints ib,
            int& ierr) {
    rownrm(nrow, nrm, a, ja, ia, diag);
    ierr = invert(nrow, diag);
    if (!ierr) csrlscl(nrow, job, a, ja, ia, diag, b, jb, ib);
}

void colnsc(int nrow, int job, int nrm, creals a, cints ja, cints ia, reals diag, reals b, ints jb, ints ib,
            int& ierr) {
    colnrm(nrow, nrm, a, ja, ia, diag);
    // The range is the one colnrm used, so exactly the norms written there are inverted.
    ierr = invert(column_range(nrow, ia, ja, diag.size()), diag);
    if (!ierr) csrrscl(nrow, job, a, ja, ia, diag, b, jb, ib);
}

void rmxdg(int n, creals a, cints ja, cints ia, reals dd) {
    Array<int> diagonal(n);
    dgadr(n, ja, ia, diagonal);
    rownrm(n, 0, a, ja, ia, dd);
    // A row without a diagonal entry gets 0. With diagonal 2 and largest magnitude 5 the result is
    // 10.
    for (int i = 1; i <= n; ++i) dd(i) *= diagonal(i) ? std::abs(a(diagonal(i))) : 0;
}

void dgscl(int n, reals a, cints ja, cints ia, reals diag, int job) {
    if (job == 1) rmxdg(n, a, ja, ia, diag);
    else if (job != 0) rownrm(n, 2, a, ja, ia, diag);
    // For job 0 diag still holds the divisors of the caller. A 0 becomes the factor 1, which
    // leaves the row as it is and avoids an infinite factor.
    for (int i = 1; i <= n; ++i) diag(i) = diag(i) == 0 ? 1 : 1 / diag(i);
    rowscl(n, ia, a, diag);
}

}  // namespace torvenix

#include "kx4/ainv/right/kernels.h"

#include <algorithm>
#include <cmath>

#include "kx4/common/vectors.h"
#include "kx4/sparse/row_combinations.h"

namespace torvenix {

namespace {

/// Lists every column that has an entry in one of the rows, in order of first appearance; returns the place of
/// column i, 0 when it is not there.
int gather(const dspool& rows, cints reached, int i, aistep& step) {
    int place = 0, nj = 0;
    for (const int row : reached)
        for (int p = rows.start(row), end = p + rows.len(row); p < end; ++p) {
            const int c = rows.ind(p);
            if (step.marker(c) != 0) continue;
            step.marker(c) = 1;
            step.jlist(++nj) = c;
            if (c == i) place = nj;
        }
    for (int k = 1; k <= nj; ++k) step.marker(step.jlist(k)) = 0;
    step.nj = nj;
    return place;
}

/// Takes the pivot out of the candidates; the last one moves into its place.
bool take_pivot(int place, aistep& step) {
    if (place == 0) return false;
    step.pivot = step.mult(place);
    step.jlist(place) = step.jlist(step.nj);
    step.mult(place) = step.mult(step.nj);
    --step.nj;
    return true;
}

void copy_column(const dspool& columns, int k, aistep& step) {
    step.pn = columns.len(k);
    std::copy_n(columns.ind.from(columns.start(k)).begin(), step.pn, step.pind.begin());
    std::copy_n(columns.val.from(columns.start(k)).begin(), step.pn, step.pval.begin());
}

void scale(reals values, double factor) {
    for (double& value : values) value *= factor;
}

}  // namespace

bool ainvdots(cints ia, cints ja, creals a, const dsfactor& z, int i, aistep& step) {
    const cints row = ja.part(ia(i), ia(i + 1) - ia(i));
    const int place = gather(z.rows, row, i, step);
    const reals w = step.w;
    for (int p = ia(i); p < ia(i + 1); ++p) w(ja(p)) = a(p);
    for (int k = 1; k <= step.nj; ++k) {
        const int c = step.jlist(k);
        double sum = 0;
        for (int p = z.columns.start(c), end = p + z.columns.len(c); p < end; ++p)
            if (const double value = w(z.columns.ind(p)); value != 0) sum += value * z.columns.val(p);
        step.mult(k) = sum;
    }
    for (const int j : row) w(j) = 0;
    return take_pivot(place, step);
}

bool aiaxcol(cints ia, cints ja, cints ic, cints jc, creals ac, const dsfactor& z, int i, aistep& step,
             double tolerance) {
    const reals w = step.w, u = step.u;
    const ints rows = step.list, others = step.list2, marker = step.marker2;
    const auto product = [&](int c, ints list, int& count) {  // u := A z_c
        const int first = z.columns.start(c), length = z.columns.len(c);
        rowcmb1(ic, jc, ac, length, z.columns.ind.part(first, length), z.columns.val.part(first, length), count,
                list, u, marker);
    };

    int ny, reached = 0;
    product(i, rows, ny);
    for (int k = 1; k <= ny; ++k) w(rows(k)) = u(k);
    for (int k = 1; k <= ny; ++k)
        for (int p = ia(rows(k)); p < ia(rows(k) + 1); ++p)
            if (marker(ja(p)) == 0) {
                marker(ja(p)) = 1;
                others(++reached) = ja(p);
            }
    for (int k = 1; k <= reached; ++k) marker(others(k)) = 0;

    const int place = gather(z.rows, others.part(1, reached), i, step);
    for (int k = 1; k <= step.nj; ++k) {
        int nu;
        product(step.jlist(k), others, nu);
        double sum = 0;
        for (int e = 1; e <= nu; ++e)
            if (const double value = w(others(e)); value != 0) sum += value * u(e);
        step.mult(k) = sum;
    }
    for (int k = 1; k <= ny; ++k) w(rows(k)) = 0;
    const bool found = take_pivot(place, step);

    int kept = 0;
    for (int k = 1; k <= step.nj; ++k)
        if (std::abs(step.mult(k)) >= 0.1 * tolerance) {
            step.jlist(++kept) = step.jlist(k);
            step.mult(kept) = step.mult(k);
        }
    step.nj = kept;
    return found;
}

void aipvrow(dspool& columns, int k, aistep& step, double tolerance, int& modifications, bool scaled) {
    if (std::abs(step.pivot) < tolerance) {
        ++modifications;
        step.pivot = tolerance;
    }
    copy_column(columns, k, step);
    step.pivot = 1 / step.pivot;
    if (scaled) scale(columns.val.part(columns.start(k), step.pn), step.pivot);
    scale(step.mult.part(1, step.nj), step.pivot);
}

void aipvsym(dspool& columns, int k, aistep& step, double tolerance, int& modifications, bool scaled) {
    if (step.pivot < tolerance) {
        ++modifications;
        step.pivot = std::max(std::abs(step.pivot), tolerance);
    }
    copy_column(columns, k, step);
    step.pivot = 1 / step.pivot;
    if (scaled) {
        step.pivot = std::sqrt(step.pivot);
        scale(columns.val.part(columns.start(k), step.pn), step.pivot);
        scale(step.pval.part(1, step.pn), step.pivot);
    }
    scale(step.mult.part(1, step.nj), step.pivot);
}

void aidiagz(int n, cints ia, cints ja, creals a, cints zptr, cints zind, creals zval, reals d) {
    Array<int> list(n), place(n, 0);
    Array<double> sum(n);
    for (int j = 1; j <= n; ++j) {
        const int length = zptr(j + 1) - zptr(j);
        const cints rows = zind.part(zptr(j), length);
        const creals z = zval.part(zptr(j), length);
        int count;
        rowcmb1(ia, ja, a, length, rows, z, count, list, sum, place);
        d(j) = spdotm(z, rows, length, sum, list, count, place);
    }
}

}  // namespace torvenix

#include "kx4/ainv/right/kernels.h"

#include <algorithm>
#include <cmath>

#include "kx4/common/vectors.h"
#include "kx4/preconditioner/pivots.h"
#include "kx4/sparse/row_combinations.h"

namespace torvenix {

namespace {

/// What stands in for a pivot of ainvsr3 that is too small, and for the diagonal of a singular 2 x 2 pivot.
constexpr double substitute_pivot = 0.001;

/// A sparse vector that somebody else owns.
struct Packed {
    cints index;
    creals value;
};

Packed row_of(cints ia, cints ja, creals a, int i) {
    const int length = ia(i + 1) - ia(i);
    return {ja.part(ia(i), length), a.part(ia(i), length)};
}

Packed column_of(const dspool& columns, int j) {
    return {columns.ind.part(columns.start(j), columns.len(j)), columns.val.part(columns.start(j), columns.len(j))};
}

/// The combination of the rows of a matrix that z names, built in `index` and `value`.
Packed combination(cints ia, cints ja, creals a, Packed z, ints index, reals value, ints marker) {
    int count;
    rowcmb1(ia, ja, a, static_cast<int>(z.index.size()), z.index, z.value, count, index, value, marker);
    return {index.part(1, count), value.part(1, count)};
}

/// While it lives, a vector lies in the dense array w, which is all zero before and after.
class Scattered {
public:
    Scattered(Packed v, reals w) : index_(v.index), w_(w) {
        for (int e = 1; e <= index_.size(); ++e) w(index_(e)) = v.value(e);
    }
    ~Scattered() {
        for (const int i : index_) w_(i) = 0;
    }

    double dot(Packed z) const {
        double sum = 0;
        for (int e = 1; e <= z.index.size(); ++e)
            if (const double value = w_(z.index(e)); value != 0) sum += value * z.value(e);
        return sum;
    }

private:
    cints index_;
    reals w_;
};

/// Lists every column that has an entry in one of the rows, in order of first appearance.
void gather(const dspool& rows, std::initializer_list<cints> patterns, aistep& step) {
    int nj = 0;
    for (const cints pattern : patterns)
        for (const int row : pattern)
            for (const int c : rows.ind.part(rows.start(row), rows.len(row)))
                if (step.marker(c) == 0) {
                    step.marker(c) = 1;
                    step.jlist(++nj) = c;
                }
    for (int t = 1; t <= nj; ++t) step.marker(step.jlist(t)) = 0;
    step.nj = nj;
}

/// The candidates of a step whose products stand `width` to a column: 1, or 2 for a 2 x 2 pivot.
template <int width>
struct Candidates {
    aistep& step;

    double& product(int t, int which) const { return step.mult(width * (t - 1) + which); }

    /// Finds the columns that one of the vectors meets, and their products with each.
    template <class... Vectors>
    void meet(const dsfactor& z, Vectors... vectors) const {
        gather(z.rows, {vectors.index...}, step);
        int which = 1;
        for (const Packed& vector : {vectors...}) {
            const Scattered v(vector, step.w);
            for (int t = 1; t <= step.nj; ++t) product(t, which) = v.dot(column_of(z.columns, step.jlist(t)));
            ++which;
        }
    }

    /// 0 when column j is not there.
    int place_of(int j) const {
        for (int t = 1; t <= step.nj; ++t)
            if (step.jlist(t) == j) return t;
        return 0;
    }

    void move(int from, int to) const {
        step.jlist(to) = step.jlist(from);
        for (int which = 1; which <= width; ++which) product(to, which) = product(from, which);
    }

    /// The last one takes the place.
    void remove(int place) const {
        if (place != 0) move(step.nj--, place);
    }

    /// Keeps, in order, those with a product of a tenth of the tolerance or more.
    void filter(double tolerance) const {
        const auto matters = [&](double product) { return std::abs(product) >= 0.1 * tolerance; };
        int kept = 0;
        for (int t = 1; t <= step.nj; ++t)
            if (matters(product(t, 1)) || matters(product(t, width))) move(t, ++kept);
        step.nj = kept;
    }
};
using Singles = Candidates<1>;
using Pairs = Candidates<2>;

/// Takes column k out of the candidates; its product is the pivot.
bool take_pivot(int k, aistep& step) {
    const Singles candidates{step};
    const int place = candidates.place_of(k);
    if (place != 0) step.pivot = step.mult(place);
    candidates.remove(place);
    return place != 0;
}

/// Takes the columns k and k + 1 out; their products are the block.
void take_block(int k, aistep& step) {
    const Pairs candidates{step};
    const int first = candidates.place_of(k), second = candidates.place_of(k + 1);
    const auto entry = [&](int place, int which) { return place != 0 ? candidates.product(place, which) : 0; };
    step.block = {entry(first, 1), entry(first, 2), entry(second, 1), entry(second, 2)};
    candidates.remove(std::max(first, second));  // or the other one might move into the freed place, and stay
    candidates.remove(std::min(first, second));
}

void scale(reals values, double factor) {
    for (double& value : values) value *= factor;
}

/// Copies column k and inverts its pivot, which no tolerance may leave at 0.
void finish_column(const dspool& columns, int k, aistep& step, int& modifications) {
    const Packed column = column_of(columns, k);
    step.pn = columns.len(k);
    std::ranges::copy(column.index, step.pind.begin());
    std::ranges::copy(column.value, step.pval.begin());
    if (step.pivot == 0) {
        ++modifications;
        step.pivot = smallest_pivot;
    }
    step.pivot = 1 / step.pivot;
}

/// Copies the columns k and k + 1 as one vector of pairs.
void merge_columns(const dspool& columns, int k, aistep& step) {
    step.pn = 0;
    for (int which = 1; which <= 2; ++which) {
        const Packed column = column_of(columns, k + which - 1);
        for (int e = 1; e <= column.index.size(); ++e) {
            int& place = step.marker(column.index(e));
            if (place == 0) {
                place = ++step.pn;
                step.pind(place) = column.index(e);
                step.pval(2 * place - 1) = step.pval(2 * place) = 0;
            }
            step.pval(2 * (place - 1) + which) = column.value(e);
        }
    }
    for (const int i : step.pind.part(1, step.pn)) step.marker(i) = 0;
}

}  // namespace

double row_product(cints ia, cints ja, creals a, const dsfactor& z, int row, int j, aistep& step) {
    return Scattered(row_of(ia, ja, a, row), step.w).dot(column_of(z.columns, j));
}

void row_products(cints ia, cints ja, creals a, const dsfactor& z, int row, aistep& step) {
    Singles{step}.meet(z, row_of(ia, ja, a, row));
}

bool sr3adot1(cints ia, cints ja, creals a, const dsfactor& z, int row, int k, aistep& step) {
    row_products(ia, ja, a, z, row, step);
    return take_pivot(k, step);
}

bool ainvdots(cints ia, cints ja, creals a, const dsfactor& z, int i, aistep& step) {
    return sr3adot1(ia, ja, a, z, i, i, step);
}

bool saidots(cints ia, cints ja, creals a, const dsfactor& z, int i, aistep& step, double tolerance) {
    Singles{step}.meet(z, combination(ia, ja, a, column_of(z.columns, i), step.list, step.u, step.marker));
    const bool found = take_pivot(i, step);
    Singles{step}.filter(tolerance);
    return found;
}

bool sr3dot1(cints ia, cints ja, creals a, const dsfactor& z, int k, aistep& step, double tolerance) {
    const bool found = saidots(ia, ja, a, z, k, step, tolerance);
    if (std::abs(step.pivot) < least_single_pivot) step.pivot = substitute_pivot;
    return found;
}

bool aiaxcol(cints ia, cints ja, cints ic, cints jc, creals ac, const dsfactor& z, int i, aistep& step,
             double tolerance) {
    const auto image = [&](int j, ints index) {  // A z_j
        return combination(ic, jc, ac, column_of(z.columns, j), index, step.u, step.marker);
    };
    const Packed first = image(i, step.list);
    const Scattered w(first, step.w);

    int reached = 0;  // the pattern of A^T A z_i
    for (const int row : first.index)
        for (int p = ia(row); p < ia(row + 1); ++p)
            if (step.marker(ja(p)) == 0) {
                step.marker(ja(p)) = 1;
                step.list2(++reached) = ja(p);
            }
    for (const int c : step.list2.part(1, reached)) step.marker(c) = 0;

    gather(z.rows, {step.list2.part(1, reached)}, step);
    for (int t = 1; t <= step.nj; ++t) step.mult(t) = w.dot(image(step.jlist(t), step.list2));
    const bool found = take_pivot(i, step);
    Singles{step}.filter(tolerance);
    return found;
}

void sr3adot2(cints ia, cints ja, creals a, const dsfactor& z, int row, int row2, int k, aistep& step) {
    Pairs{step}.meet(z, row_of(ia, ja, a, row), row_of(ia, ja, a, row2));
    take_block(k, step);
}

void sr3dot2(cints ia, cints ja, creals a, const dsfactor& z, int k, aistep& step, double tolerance) {
    Pairs{step}.meet(z, combination(ia, ja, a, column_of(z.columns, k), step.list, step.u, step.marker),
                     combination(ia, ja, a, column_of(z.columns, k + 1), step.list2, step.u2, step.marker));
    take_block(k, step);
    Pairs{step}.filter(tolerance);
}

void aipvrow(dspool& columns, int k, aistep& step, double tolerance, int& modifications, bool scaled) {
    if (std::abs(step.pivot) < tolerance) {
        ++modifications;
        step.pivot = tolerance;
    }
    finish_column(columns, k, step, modifications);
    if (scaled) scale(columns.val.part(columns.start(k), step.pn), step.pivot);
    scale(step.mult.part(1, step.nj), step.pivot);
}

void aipvsym(dspool& columns, int k, aistep& step, double tolerance, int& modifications, bool scaled) {
    if (step.pivot < tolerance) {
        ++modifications;
        step.pivot = std::max(std::abs(step.pivot), tolerance);
    }
    finish_column(columns, k, step, modifications);
    if (scaled) {
        step.pivot = std::sqrt(step.pivot);
        scale(columns.val.part(columns.start(k), step.pn), step.pivot);
        scale(step.pval.part(1, step.pn), step.pivot);
    }
    scale(step.mult.part(1, step.nj), step.pivot);
}

void sr3fin1(const dspool& columns, int k, aistep& step, double tolerance, int& modifications) {
    if (std::abs(step.pivot) < tolerance) {
        ++modifications;
        step.pivot = step.pivot < 0 ? -tolerance : tolerance;
    }
    finish_column(columns, k, step, modifications);
    scale(step.mult.part(1, step.nj), step.pivot);
}

void sr3fin2(const dspool& columns, int k, aistep& step, double tolerance, int& modifications) {
    merge_columns(columns, k, step);
    auto& [b11, b21, b12, b22] = step.block;
    const auto determinant = [&b = step.block] { return b[0] * b[3] - b[2] * b[1]; };
    const auto replace = [&](double diagonal) {
        ++modifications;
        step.block = {diagonal, 0, 0, diagonal};
    };
    if (std::ranges::all_of(step.block, [&](double b) { return std::abs(b) < tolerance; })) replace(tolerance);
    if (determinant() == 0 || !std::isfinite(determinant())) replace(substitute_pivot);

    const double det = determinant();
    step.block = {b22 / det, -b12 / det, -b12 / det, b11 / det};
    for (int t = 1; t <= step.nj; ++t) {
        const double x = step.mult(2 * t - 1), y = step.mult(2 * t);
        step.mult(2 * t - 1) = b11 * x + b12 * y;
        step.mult(2 * t) = b12 * x + b22 * y;
    }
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

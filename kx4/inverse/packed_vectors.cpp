/*
 * Arithmetic on packed sparse vectors that share a marker array: while an operation runs,
 * marker(i) holds the place of index i in one of the vectors, and zero means that i is absent.
 * Each operation that marks clears exactly the places it has set, so the cost stays with the
 * entries and the next call finds zeros again. A vector has room for n entries, which suffices as
 * long as its indices are distinct.
 */
#include "kx4/inverse/packed_vectors.h"

#include <cmath>

#include "kx4/common/sorts.h"
#include "kx4/platform/blas.h"
#include "kx4/sparse/row_combinations.h"

namespace torvenix {

void packedvec::load(cints indices, creals values, int entries) {
    count = entries;
    std::copy_n(indices.begin(), entries, index.begin());
    std::copy_n(values.begin(), entries, value.begin());
}

namespace {

struct Range {
    std::int64_t first, end;
};

/// The sum of x(k) times list index(k), whose entries stand in range(index(k)).
template <class Lists>
void combine(Lists range, cints ind, creals val, const packedvec& x, packedvec& y, ints marker) {
    // y is emptied first, so it must not be the same vector as x.
    y.count = 0;
    for (int k = 1; k <= x.count; ++k) {
        const double factor = x.value(k);
        const Range list = range(x.index(k));
        for (std::int64_t p = list.first; p < list.end; ++p) {
            const int i = ind(p);
            if (const int place = marker(i)) {
                y.value(place) += factor * val(p);
            } else {
                // The first contribution to i opens an entry, later ones are added to it. Twice
                // {1: 4, 2: 1} minus {2: 2, 3: 5} gives {1: 8, 2: 0, 3: -5}: an entry that cancels
                // stays, as a stored zero.
                y.append(i, factor * val(p));
                marker(i) = y.count;
            }
        }
    }
    for (int k = 1; k <= y.count; ++k) marker(y.index(k)) = 0;
}

void mark(const packedvec& x, ints marker) {
    for (int k = 1; k <= x.count; ++k) marker(x.index(k)) = k;
}
void unmark(const packedvec& x, ints marker) {
    for (int k = 1; k <= x.count; ++k) marker(x.index(k)) = 0;
}

}  // namespace

void spcomb(cints ptr, cints ind, creals val, const packedvec& x, packedvec& y, ints marker) {
    combine([&](int j) { return Range{ptr(j), ptr(j + 1)}; }, ind, val, x, y, marker);
}

void spcombb(int lfil, cints cnt, cints ind, creals val, const packedvec& x, packedvec& y, ints marker) {
    const auto block = [&](int j) {
        // Computed in 64 bits because the product may exceed an int. With lfil = 4, column 3
        // starts at position 9.
        const std::int64_t first = std::int64_t{j - 1} * lfil + 1;
        return Range{first, first + cnt(j)};
    };
    combine(block, ind, val, x, y, marker);
}

void sprowmv(int n, cints ia, cints ja, creals a, const packedvec& x, packedvec& y, ints marker) {
    csrspv(n, ia, ja, a, x.value, x.index, x.count, y.value, y.index, y.count, marker);
}

double spsdot(const packedvec& x, const packedvec& y, ints marker) {
    mark(y, marker);
    double sum = 0;
    for (int k = 1; k <= x.count; ++k)
        if (const int place = marker(x.index(k))) sum += x.value(k) * y.value(place);
    unmark(y, marker);
    return sum;
}

void spsaxpy(packedvec& x, const packedvec& y, double alpha, ints marker) {
    mark(y, marker);
    // Entries common to both are updated and their marks cleared, so the marks left over tell the
    // second loop what to append. With alpha = -0.5, {2: 1} and {2: 3, 5: 4} give {2: -0.5, 5:
    // -2}.
    for (int k = 1; k <= x.count; ++k)
        if (int& place = marker(x.index(k))) {
            x.value(k) += alpha * y.value(place);
            place = 0;
        }
    for (int k = 1; k <= y.count; ++k)
        if (int& place = marker(y.index(k))) {
            x.append(y.index(k), alpha * y.value(k));
            place = 0;
        }
}

double spnorm(const packedvec& x) { return dnrm2(x.count, x.value); }

void sptrunc(packedvec& x, double tol, int lfil) {
    if (tol > 0) {
        const double least = tol * spnorm(x);
        // The negated test keeps entries when the comparison fails on a NaN.
        x.filter([&](int k) { return !(std::abs(x.value(k)) < least); });
    }
    if (x.count > lfil) {
        // The split brings the largest entries to the front, so cutting the count drops the rest;
        // the order of the entries may change.
        absplit(x.value, x.index, x.count, lfil);
        x.count = lfil;
    }
}

void sprestr(packedvec& z, const packedvec& p, int lfil, ints marker) {
    mark(p, marker);
    int index = 0;
    double largest = 0;
    // The largest entry off the pattern has to be found before the filter removes it. With p on
    // {1, 4} and lfil = 3, z = {1: 0.2, 2: -0.7, 3: 0.5} becomes {1: 0.2, 2: -0.7}.
    for (int k = 1; k <= z.count; ++k)
        if (marker(z.index(k)) == 0 && std::abs(z.value(k)) > std::abs(largest)) {
            index = z.index(k);
            largest = z.value(k);
        }
    z.filter([&](int k) { return marker(z.index(k)) != 0; });
    if (index != 0 && p.count < lfil) z.append(index, largest);
    unmark(p, marker);
}

}  // namespace torvenix

// A pattern by rows and by columns, with the plain picture of which columns share a row.
#pragma once

#include <algorithm>
#include <set>

#include "kx4/sparse/marks.h"
#include "tests/support/support.h"

namespace torvenix::testing {

struct Pattern : Matrix {
    Array<int> iat, jat, degree;
    std::vector<std::set<int>> neighbours;  ///< by column; element 0 is empty

    explicit Pattern(const Matrix& m) : Matrix(m), iat(n + 1), jat(ja.size()), degree(n), neighbours(n + 1) {
        Array<double> at(a.size());
        trnmk(n, n, ia, ja, a, iat, jat, at);
        for (int i = 1; i <= n; ++i)
            for (int k = ia(i); k < ia(i + 1); ++k)
                for (int l = ia(i); l < ia(i + 1); ++l)
                    if (k != l) neighbours[std::abs(ja(k))].insert(std::abs(ja(l)));
        for (int j = 1; j <= n; ++j) degree(j) = static_cast<int>(neighbours[j].size());
    }

    /// How many of these columns are neighbours of column j.
    int neighbours_among(int j, cints columns) const {
        return static_cast<int>(std::ranges::count_if(columns, [&](int i) { return neighbours[j].contains(i); }));
    }
};

}  // namespace torvenix::testing

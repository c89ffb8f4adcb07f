// What the tests of the incomplete Cholesky family share.
#pragma once

#include "kx4/preconditioner/symmetric_application.h"
#include "kx4/sparse/products.h"
#include "tests/support/support.h"

namespace torvenix::testing {

/// Everything that a factorization may hand back.
struct Factor {
    Array<int> ptr, ind;
    Array<double> val;
    int data_size = 0, modifications = 0, size = -1, reallocations = -1, info = -1;
    int error_space = 0, error_size = -1, error_reallocations = -1;

    int order() const { return static_cast<int>(ptr.size()) - 1; }
    Dense stored() const { return dense(order(), order(), ptr, ind, val); }
    /// M and its inverse, for storage 312.
    Dense product() const {
        return dense(order(), [&](creals x, reals y) { fdfmv(order(), ptr, ind, val, x, y); });
    }
    Operator inverse() const {
        return [this](creals r, reals z) { icsapp(order(), ptr, ind, val, r, z, both_halves); };
    }
};

/// Without a tolerance for pivots the units of a matrix must not matter to its factor.
inline void expect_the_same_in_all_units(const std::function<Factor(const Matrix&)>& factor) {
    const Matrix m = poisson_2d(6);
    const Factor expected = factor(m);
    for (const double unit : {0x1p-60, 0x1p60}) {
        Matrix scaled = m;
        for (double& value : scaled.a) value *= unit;
        Factor f = factor(scaled);
        EXPECT_EQ(f.modifications, expected.modifications);
        for (int i = 1; i <= m.n; ++i)
            for (int k = f.ptr(i); k < f.ptr(i + 1); ++k) f.val(k) *= f.ind(k) == i ? unit : 1 / unit;
        EXPECT_EQ(f.val, expected.val);
    }
}

inline Dense zeros(int n) { return Dense(n, std::vector<double>(n)); }
inline bool contains(const std::string& text, std::string_view part) {
    return text.find(part) != std::string::npos;
}

/// Positive definite, but IC(0) meets a negative pivot in it.
inline Matrix kershaw() { return matrix({{3, -2, 0, 2}, {-2, 3, -2, 0}, {0, -2, 3, -2}, {2, 0, -2, 3}}); }

}  // namespace torvenix::testing

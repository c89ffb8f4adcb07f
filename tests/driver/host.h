// A host of the library: one call of kx4_solve with defaults for what a test does not care about.
#pragma once

#include <algorithm>
#include <cstring>

#include "kx4/driver/entry.h"
#include "tests/support/support.h"

namespace torvenix::testing {

struct Host {
    int method = 35, restart = 30, maxit = 500;
    int sordcod = 0, nordcod = 0;
    int type = 0;
    double rpar = 1e-3;
    int ipar = 5;
    double rtol = 1e-8, atol = 0;
    int scrlev = 0, filelev = 0;

    Array<double> x = {};
    int iter = -1, status = -1;
    double resnorm = -1;

    /// Returns the norm of b - A x relative to that of b.
    double solve(const Matrix& m, const Array<double>& b) {
        const Matrix before = m;
        Array<double> rhs(b);
        x = Array<double>(m.n, -7.0);
        expsolv(m.n, m.ia.data(), m.ja.data(), m.a.data(), rhs.data(), x.data(), method, restart, maxit, sordcod,
                nordcod, type, rpar, ipar, rtol, atol, scrlev, filelev, iter, resnorm, status);
        const auto same_bits = [](const double& u, const double& v) { return std::memcmp(&u, &v, sizeof u) == 0; };
        EXPECT_TRUE(m.ia == before.ia && m.ja == before.ja &&
                    std::equal(m.a.begin(), m.a.end(), before.a.begin(), same_bits))
            << "the host's matrix has changed";
        return residual(m, x, b) / std::max(residual(m, Array<double>(m.n, 0.0), b), 1e-300);
    }
    double solve(const Matrix& m) {
        Array<double> solution(m.n);
        for (int i = 1; i <= m.n; ++i) solution(i) = 1 + i % 7;
        return solve(m, times(m, solution));
    }
};

}  // namespace torvenix::testing

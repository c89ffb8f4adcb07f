// What the tests of the package share: small matrices, dense pictures of them, a caught fatal report.
#pragma once

#include <gtest/gtest.h>

#include <functional>
#include <initializer_list>
#include <string>
#include <vector>

#include "kx4/common/array.h"
#include "kx4/platform/console.h"

namespace torvenix::testing {

/// A square matrix in compressed rows.
struct Matrix {
    int n = 0;
    Array<int> ia, ja;
    Array<double> a;
};

/// Row by row; zeros are not stored.
Matrix matrix(std::initializer_list<std::initializer_list<double>> rows);
/// 5-point Laplacian on a k x k grid: 4 on the diagonal, -1 beside it.
Matrix poisson_2d(int k);
/// The same with convection: nonsymmetric, diagonally dominant; `wind` 0 gives poisson_2d.
Matrix convection_2d(int k, double wind = 0.5);
/// About `per_row` entries in a row beside a diagonal that dominates; the same for the same seed. Sorted rows.
Matrix random_matrix(int n, int per_row, unsigned seed, bool symmetric = false);

/// The full matrix, row by row, duplicates added up: comparable, and readable when a test fails.
using Dense = std::vector<std::vector<double>>;
Dense dense(int nrow, int ncol, cints ia, cints ja, creals a);
inline Dense dense(const Matrix& m) { return dense(m.n, m.n, m.ia, m.ja, m.a); }
Dense transposed(const Dense& m);
Dense product(const Dense& a, const Dense& b);
double largest_difference(const Dense& a, const Dense& b);

/// ||b - A x|| in the Euclidean norm.
double residual(const Matrix& m, creals x, creals b);
/// A x
Array<double> times(const Matrix& m, creals x);

/// Runs `step`, which must end the process, and returns what it left on the screen. A step that comes back fails
/// the test. The end is an exception here, so that locals are released.
std::string fatal_report(const std::function<void()>& step);

/// Makes a folder of its own the working directory while it lives.
class TemporaryFolder {
public:
    TemporaryFolder();
    ~TemporaryFolder();

private:
    std::string before_, path_;
};
/// The contents of a file; a missing one fails the test.
std::string file_text(const std::string& name);

}  // namespace torvenix::testing

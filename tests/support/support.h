// What the tests of the package share: small matrices, dense pictures of them, a caught fatal report.
#pragma once

#include <gtest/gtest.h>

#include <functional>
#include <initializer_list>
#include <string>
#include <vector>

#include "kx4/platform/array.h"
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

/// The upper triangle of a matrix with sorted rows: storage 111 of a symmetric one.
Matrix upper_triangle(const Matrix& m);

/// The full matrix, row by row, duplicates added up: comparable, and readable when a test fails.
using Dense = std::vector<std::vector<double>>;
Dense dense(int nrow, int ncol, cints ia, cints ja, creals a);
inline Dense dense(const Matrix& m) { return dense(m.n, m.n, m.ia, m.ja, m.a); }
Dense identity(int n);
Dense transposed(const Dense& m);
Dense product(const Dense& a, const Dense& b);
double largest_difference(const Dense& a, const Dense& b);

/// ||b - A x|| in the Euclidean norm.
double residual(const Matrix& m, creals x, creals b);
/// A x
Array<double> times(const Matrix& m, creals x);

/// z := M r for some M of order n.
using Operator = std::function<void(creals r, reals z)>;
/// M itself, from its products with the unit vectors.
Dense dense(int n, const Operator& m);
/// Iterations that `cgrc` needs to reduce a residual by 1e-8 with the preconditioner M ~ A^-1, or with none. A run
/// that does not get there fails the test.
int cg_iterations(const Matrix& a, const Operator& m = {});

/// Runs `step`, which must end the process, and returns what it left on the screen. A step that comes back fails
/// the test. The end is an exception here, so that locals are released.
std::string fatal_report(const std::function<void()>& step, const std::string& keyboard = {});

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

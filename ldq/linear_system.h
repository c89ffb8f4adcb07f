// Small dense linear systems, solved by elimination with partial pivoting.
#pragma once

#include <array>
#include <cmath>
#include <utility>

#include "ldq/geometry.h"

namespace ldq {

/// A vector of N values; indices count from 1.
template <int N>
class TMVector {
public:
    void Set(int i, double value) {
        // Check comes first because i - 1 indexes the array directly.
        Check(i, 117, "TMVector::Set");
        values_[i - 1] = value;
    }
    double Get(int i) const {
        Check(i, 111, "TMVector::Get");
        return values_[i - 1];
    }
    void SwapElements(int i, int j) {
        Check(i, 102, "TMVector::SwapElements");
        Check(j, 102, "TMVector::SwapElements");
        std::swap(values_[i - 1], values_[j - 1]);
    }

private:
    static void Check(int i, int line, const char* function) {
        // Refuses 0, negative numbers and anything above N, since i - 1 would then lie outside the
        // array. The other two arguments only tell ThrowError where the call came from.
        if (i < 1 || i > N) ThrowError("Number of the element is greater than size of the vector.", line, function);
    }
    std::array<double, N> values_{};
};

/// A square matrix of order N; indices count from 1.
template <int N>
class TMatrix {
public:
    void Set(int row, int column, double value) {
        CheckRow(row, 70, "TMatrix::Set");
        CheckColumn(column, 72, "TMatrix::Set");
        values_[row - 1][column - 1] = value;
    }
    double Get(int row, int column) const {
        CheckRow(row, 79, "TMatrix::Get");
        CheckColumn(column, 81, "TMatrix::Get");
        return values_[row - 1][column - 1];
    }
    void SwapRows(int a, int b) {
        CheckRow(a, 89, "TMatrix::SwapRows");
        CheckRow(b, 89, "TMatrix::SwapRows");
        std::swap(values_[a - 1], values_[b - 1]);
    }

private:
    static void CheckRow(int row, int line, const char* function) {
        if (row < 1 || row > N)
            ThrowError("Number of the row is greater than number of rows in the matrix.", line, function);
    }
    static void CheckColumn(int column, int line, const char* function) {
        if (column < 1 || column > N)
            ThrowError("Number of the column is greater than number of columns in the matrix.", line, function);
    }
    std::array<std::array<double, N>, N> values_{};
};

enum TSolutions : int {
    no_solution = 0,
    one_solution = 1,
    many_solutions = 2,  ///< a singular system that has not contradicted itself so far
};
/// Solves A x = b. Unless there is one solution, x is set only in part.
template <int N>
int SolveLinearSystem(TMatrix<N> a, TMVector<N>& x, TMVector<N> b) {
    // Elimination makes the matrix upper triangular; the loop after it solves from the last row
    // up. For the rows (0 2 | 2) and (4 1 | 6) the pivot in column 1 is 4, so the rows are
    // swapped. The factor is then 0, and back substitution gives x2 = 2 / 2 = 1 and x1 = (6 - 1) /
    // 4 = 1.25.
    for (int i = 1; i < N; ++i) {
        int pivot = i;
        for (int j = i + 1; j <= N; ++j)
            if (std::abs(a.Get(j, i)) > std::abs(a.Get(pivot, i))) pivot = j;
        // Dividing by so small a pivot would blow up the rows below. Later steps leave row i
        // alone, so its tiny diagonal entry is still there for back substitution to find.
        if (std::abs(a.Get(pivot, i)) < epsilon) continue;
        if (pivot != i) {
            a.SwapRows(pivot, i);
            // The right side moves with its row; x needs no swap, because the columns keep their
            // places.
            b.SwapElements(pivot, i);
        }
        for (int j = i + 1; j <= N; ++j) {
            const double factor = a.Get(j, i) / a.Get(i, i);
            for (int k = i; k <= N; ++k) a.Set(j, k, a.Get(j, k) - factor * a.Get(i, k));
            b.Set(j, b.Get(j) - factor * b.Get(i));
        }
    }
    for (int k = N; k >= 1; --k) {
        double rest = b.Get(k);
        for (int j = k + 1; j <= N; ++j) rest -= a.Get(k, j) * x.Get(j);
        // The row now reads 0 * x(k) = rest, which holds for any x(k) when rest is zero and for
        // none otherwise. The rows above are not looked at any more.
        if (IsZero(a.Get(k, k))) return IsZero(rest) ? many_solutions : no_solution;
        x.Set(k, rest / a.Get(k, k));
    }
    return one_solution;
}

}  // namespace ldq

/*
 * Builds the small test matrices, turns sparse matrices and operators into dense ones for
 * comparison, and wraps solver runs, fatal ends and temporary folders. The generators collect each
 * row in a map from column to value and leave the compressed form to from_rows, which is why their
 * rows come out sorted and free of duplicates. The dense pictures count from 0, the sparse arrays
 * from 1, so indices shift by one wherever the two meet.
 */
#include "tests/support/support.h"

#include <cmath>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <map>
#include <random>
#include <sstream>

#include "kx4/krylov/cg_richardson.h"
#include "kx4/platform/process.h"
#include "tests/support/accelerator.h"

namespace torvenix::testing {

namespace {

// Thrown in place of ending the process, and caught by its type in fatal_report.
struct EndOfProcess {};

// Keys are columns counted from 1. Each pointer is the number of entries so far plus 1, so an
// empty row repeats the pointer before it: {{5, 1}, {2, 0}} gives ia = 1, 3, 4 and ja = 1, 2, 1.
Matrix from_rows(const std::vector<std::map<int, double>>& rows) {
    Matrix m;
    m.n = static_cast<int>(rows.size());
    m.ia.append(1);
    for (const auto& row : rows) {
        for (const auto& [column, value] : row) {
            m.ja.append(column);
            m.a.append(value);
        }
        m.ia.append(static_cast<int>(m.ja.size()) + 1);
    }
    return m;
}

}  // namespace

Matrix matrix(std::initializer_list<std::initializer_list<double>> rows) {
    std::vector<std::map<int, double>> entries;
    for (const auto& row : rows) {
        entries.emplace_back();
        int column = 0;
        for (const double value : row)
            if (++column; value != 0) entries.back()[column] = value;
    }
    return from_rows(entries);
}

Matrix poisson_2d(int k) { return convection_2d(k, 0); }

Matrix convection_2d(int k, double wind) {
    std::vector<std::map<int, double>> rows(static_cast<size_t>(k) * k);
    for (int i = 0; i < k; ++i)
        for (int j = 0; j < k; ++j) {
            const int row = i * k + j;
            auto& entries = rows[row];
            // row counts from 0 but the keys from 1, so row + 1 is the diagonal and row the left
            // neighbour. With k = 3 and wind 0.5 the middle point, row 4, gets 4 in column 5, -1.5
            // and -0.5 in columns 4 and 6, -1.25 and -0.75 in columns 2 and 8.
            entries[row + 1] = 4;
            if (j > 0) entries[row] = -1 - wind;
            if (j < k - 1) entries[row + 2] = -1 + wind;
            if (i > 0) entries[row + 1 - k] = -1 - wind / 2;
            if (i < k - 1) entries[row + 1 + k] = -1 + wind / 2;
        }
    return from_rows(rows);
}

Matrix random_matrix(int n, int per_row, unsigned seed, bool symmetric) {
    // The C++ standard fixes the output of mt19937, and plain remainders follow it, so a seed
    // gives the same matrix everywhere. The order of the draws is part of that: moving one changes
    // the matrices of all tests.
    std::mt19937 next(seed);
    const auto value = [&] { return static_cast<double>(next() % 2000) / 1000 - 1; };
    std::vector<std::map<int, double>> rows(n);
    for (int i = 0; i < n; ++i)
        for (int k = 0; k < per_row; ++k) {
            const int j = static_cast<int>(next() % n);
            // The diagonal is left for the end; no value is drawn here, and the row gets one entry
            // less. A column drawn twice keeps the later value.
            if (j == i) continue;
            const double v = value();
            rows[i][j + 1] = v;
            if (symmetric) rows[j][i + 1] = v;
        }
    // Runs only after all rows are filled, since a symmetric matrix also puts entries into other
    // rows. The diagonal exceeds the sum of the other magnitudes by 1.
    for (int i = 0; i < n; ++i) {
        double sum = 1;
        for (const auto& entry : rows[i]) sum += std::abs(entry.second);
        rows[i][i + 1] = sum;
    }
    return from_rows(rows);
}

Dense dense(int nrow, int ncol, cints ia, cints ja, creals a) {
    Dense full(nrow, std::vector<double>(ncol));
    for (int i = 1; i <= nrow; ++i)
        for (int k = ia(i); k < ia(i + 1); ++k) full.at(i - 1).at(ja(k) - 1) += a(k);
    return full;
}

Dense transposed(const Dense& m) {
    Dense t(m.empty() ? 0 : m[0].size(), std::vector<double>(m.size()));
    for (size_t i = 0; i < m.size(); ++i)
        for (size_t j = 0; j < m[i].size(); ++j) t[j][i] = m[i][j];
    return t;
}

Dense product(const Dense& a, const Dense& b) {
    Dense c(a.size(), std::vector<double>(b.empty() ? 0 : b[0].size()));
    for (size_t i = 0; i < a.size(); ++i)
        for (size_t k = 0; k < b.size(); ++k)
            for (size_t j = 0; j < b[k].size(); ++j) c[i][j] += a[i][k] * b[k][j];
    return c;
}

// Different shapes and NaN both give infinity, so a comparison with a tolerance fails instead of
// passing by accident.
double largest_difference(const Dense& a, const Dense& b) {
    if (a.size() != b.size()) return INFINITY;
    double largest = 0;
    for (size_t i = 0; i < a.size(); ++i) {
        if (a[i].size() != b[i].size()) return INFINITY;
        for (size_t j = 0; j < a[i].size(); ++j) {
            const double difference = std::abs(a[i][j] - b[i][j]);
            if (!(difference <= largest)) largest = difference;
            if (std::isnan(difference)) return INFINITY;
        }
    }
    return largest;
}

Array<double> times(const Matrix& m, creals x) {
    Array<double> y(m.n, 0.0);
    for (int i = 1; i <= m.n; ++i)
        for (int k = m.ia(i); k < m.ia(i + 1); ++k) y(i) += m.a(k) * x(m.ja(k));
    return y;
}

double residual(const Matrix& m, creals x, creals b) {
    const Array<double> ax = times(m, x);
    double sum = 0;
    for (int i = 1; i <= m.n; ++i) sum += (b(i) - ax(i)) * (b(i) - ax(i));
    return std::sqrt(sum);
}

Matrix upper_triangle(const Matrix& m) {
    Matrix upper{m.n, {1}, {}, {}};
    for (int i = 1; i <= m.n; ++i) {
        for (int k = m.ia(i); k < m.ia(i + 1); ++k)
            if (m.ja(k) >= i) {
                upper.ja.append(m.ja(k));
                upper.a.append(m.a(k));
            }
        upper.ia.append(static_cast<int>(upper.ja.size()) + 1);
    }
    return upper;
}

Dense identity(int n) {
    Dense unit(n, std::vector<double>(n, 0.0));
    for (int i = 0; i < n; ++i) unit[i][i] = 1;
    return unit;
}

Dense dense(int n, const Operator& m) {
    Dense columns;
    for (int j = 1; j <= n; ++j) {
        Array<double> unit(n, 0.0), column(n, 0.0);
        unit(j) = 1;
        // Column j of M is its product with unit vector j. The columns are gathered as rows, hence
        // the transposition at the end.
        m(unit, column);
        columns.emplace_back(column.begin(), column.end());
    }
    return transposed(columns);
}

int cg_iterations(const Matrix& a, const Operator& m) {
    Array<double> b(a.n);
    for (int i = 1; i <= a.n; ++i) b(i) = std::cos(i * 0.7 * i) + 0.5;
    Accelerator run(a, b);
    run.preconditioner = m;
    run.rst.rrtol = 1e-8;
    // Work for 4 vectors and 2 more numbers. iside is set afterwards because begin overwrites it.
    run.begin(4 * std::int64_t{a.n} + 2);
    run.ist.iside = m ? 3 : 0;
    do cgrc(a.n, b, run.ist, run.rst, run.w);
    while (run.serve());
    // Measured anew from A, x and b, not taken from the solver; the limit is 100 times looser than
    // the tolerance of the run.
    EXPECT_LE(run.true_residual(), 1e-6 * residual(a, Array<double>(a.n, 0.0), b));
    return run.ist.iiter;
}

std::string fatal_report(const std::function<void()>& step, const std::string& keyboard) {
    ScriptedConsole console(keyboard);
    bool ended = false;
    // The exception unwinds out of the step, destroying its locals. The observer is removed again
    // afterwards, so that later ends of the process are real ones.
    observe_end_of_process([] { throw EndOfProcess{}; });
    try {
        step();
    } catch (const EndOfProcess&) { ended = true; }
    observe_end_of_process(nullptr);
    EXPECT_TRUE(ended) << "the step came back; on the screen:\n" << console.transcript();
    return console.transcript();
}

TemporaryFolder::TemporaryFolder() : before_(std::filesystem::current_path()) {
    std::string pattern = std::filesystem::temp_directory_path() / "kx4-XXXXXX";
    // mkdtemp creates the folder and writes the name it chose over the X's in pattern.
    path_ = mkdtemp(pattern.data());
    std::filesystem::current_path(path_);
}

TemporaryFolder::~TemporaryFolder() {
    // Back to the old directory first, so that the folder is no longer the working directory when
    // it is removed.
    std::filesystem::current_path(before_);
    std::filesystem::remove_all(path_);
}

std::string file_text(const std::string& name) {
    // Binary mode keeps line ends as written, so that tests can compare the text exactly.
    const std::ifstream file(name, std::ios::binary);
    EXPECT_TRUE(file.good()) << "no file " << name;
    std::ostringstream text;
    text << file.rdbuf();
    return text.str();
}

}  // namespace torvenix::testing

/*
 * Checks the row orderings that bring usable entries onto the diagonal, and the scaling that goes
 * with code 35. order() calls ordn1 on a matrix that it may change in place and gathers the
 * results; the tests then compare the dense form with the old one. In these results rows(i) is the
 * old number of the row now at place i, and the scaling factors are natural logarithms.
 */
#include "kx4/ordering/nonsymmetric_ordering.h"

#include <cmath>

#include "kx4/common/text.h"
#include "tests/support/support.h"

namespace torvenix {
namespace {

using namespace testing;

struct Outcome {
    Array<int> rows;
    int code;
    Array<double> columns, of_rows;
};
Outcome order(Matrix& m, int code, int scaling = 0, int apply = 1) {
    // The factor arrays start at 7, so a test that finds 0 in them knows that ordn1 wrote it.
    Outcome o{Array<int>(m.n), code, Array<double>(m.n, 7.0), Array<double>(m.n, 7.0)};
    ordn1(0, -1, m.n, m.n, m.ia, m.ja, m.a, 11, o.rows, o.code, scaling, o.columns, o.of_rows, apply);
    return o;
}

/// Zeros that are stored, as the driver leaves them on the diagonal.
Matrix with_stored_diagonal() { return {2, {1, 3, 5}, {1, 2, 1, 2}, {0, 1, 1, 0}}; }

TEST(NonsymmetricOrdering, FreesTheDiagonalOfZerosThatAreStored) {
    for (const int code : {1, 2, 31, 32, 33, 34, 35}) {
        Matrix m = with_stored_diagonal();
        const Outcome o = order(m, code);
        EXPECT_EQ(o.rows, (Array<int>{2, 1})) << code;
        EXPECT_EQ(dense(m), (Dense{{1, 0}, {0, 1}})) << code;
        // Code 2 comes back as 1 when rows had to move; a later test shows it unchanged where the
        // diagonal has no zeros.
        EXPECT_EQ(o.code, code == 2 ? 1 : code);
    }
}

TEST(NonsymmetricOrdering, EveryCodeHasItsOwnAim) {
    Matrix m = matrix({{6, 3, 9, 1, 0}, {4, 1, 0, 3, 0}, {0, 5, 7, 6, 1}, {9, 4, 6, 8, 3}, {3, 0, 5, 3, 2}});
    // Read the diagonal of the reordered rows: code 34 gives 9 + 5 + 9 + 3 + 2 = 28, code 35 gives
    // 4 * 5 * 9 * 8 * 2 = 2880. The rows of code 35 also add up to 28, but those of code 34
    // multiply to only 2430.
    const std::pair<int, Array<int>> cases[] = {
        {31, {1, 2, 3, 4, 5}},  // any entries
        {32, {2, 3, 1, 5, 4}},  // none below 3
        {33, {1, 3, 5, 2, 4}},  // the same by another way
        {34, {4, 3, 1, 2, 5}},  // the sum 28
        {35, {2, 3, 1, 4, 5}},  // the product 2880
    };
    for (const auto& [code, rows] : cases) EXPECT_EQ(order(m, code, 0, 0).rows, rows) << code;
}

TEST(NonsymmetricOrdering, LeavesRowsAloneWithoutNeed) {
    const Matrix sound = matrix({{0.1, 9}, {9, 0.1}});
    for (const int code : {2, 3, 36}) {
        Matrix m = sound;
        const Outcome o = order(m, code);
        EXPECT_EQ(o.rows, (Array<int>{1, 2}));
        EXPECT_EQ(o.code, code);
        EXPECT_EQ(dense(m), dense(sound));
    }
}

/// Two sizes of numbers, rows in disorder.
Matrix badly_scaled(int n) {
    Matrix m = random_matrix(n, 4, 5);
    Array<int> p(n);
    // This names each row once only while n is no multiple of 7. For n = 50, row 1 comes from row
    // 8 and row 50 from row 1.
    for (int i = 1; i <= n; ++i) p(i) = i * 7 % n + 1;
    Matrix out = m;
    int next = 1;
    for (int i = 1; i <= n; ++i) {
        out.ia(i) = next;
        for (int k = m.ia(p(i)); k < m.ia(p(i) + 1); ++k) {
            out.ja(next) = m.ja(k);
            out.a(next++) = m.a(k) * std::pow(10.0, i % 11 - m.ja(k) % 5);
        }
    }
    return out;
}

TEST(NonsymmetricOrdering, ScalesAndReturnsTheFactorsThatItUsed) {
    const int n = 50;
    const Dense original = dense(badly_scaled(n));
    for (const int scaling : {0, 1, 2, 3}) {
        Matrix m = badly_scaled(n);
        const Outcome o = order(m, 35, scaling);
        const Dense result = dense(m);
        for (int i = 1; i <= n; ++i)
            for (int j = 1; j <= n; ++j) {
                double expected = original[o.rows(i) - 1][j - 1];
                // Row factors go by the old row number, column factors by the column, as columns
                // do not move.
                if (scaling == 1 || scaling == 3) expected *= std::exp(o.of_rows(o.rows(i)));
                if (scaling == 2 || scaling == 3) expected *= std::exp(o.columns(j));
                // The tolerance is relative, so an entry that was zero must stay exactly zero.
                EXPECT_NEAR(result[i - 1][j - 1], expected, 1e-12 * std::abs(expected));
                if (scaling == 3) EXPECT_LE(std::abs(expected), 1 + 1e-12);
            }
        if (scaling != 3) continue;
        for (int i = 0; i < n; ++i) EXPECT_NEAR(std::abs(result[i][i]), 1, 1e-12);
    }
}

TEST(NonsymmetricOrdering, DoesNotScaleASingularMatrix) {
    Matrix m = matrix({{2, 1, 0}, {4, 3, 0}, {5, 0, 0}});
    const Dense before = dense(m);
    const Outcome o = order(m, 35, 3, 0);
    EXPECT_EQ(dense(m), before);
    // A factor of 0 stands for a multiplier of exp(0) = 1.
    EXPECT_EQ(o.columns, (Array<double>{0, 0, 0}));
    EXPECT_EQ(o.of_rows, (Array<double>{0, 0, 0}));

    Matrix zero{2, {1, 2, 3}, {1, 2}, {0, 0}};
    EXPECT_EQ(order(zero, 35, 3).rows, (Array<int>{1, 2}));
}

TEST(NonsymmetricOrdering, RefusesOtherStorage) {
    Matrix m = with_stored_diagonal();
    Array<int> p(3);
    int code = 1;
    EXPECT_NE(fatal_report([&] { ordn1(0, 0, 2, 2, m.ia, m.ja, m.a, 12, p, code, 0, {}, {}, 1); }).find("1051"),
              std::string::npos);
}

TEST(NonsymmetricOrdering, SummaryNamesTheOrderingAndItsPattern) {
    ScriptedConsole console;
    prnord(0, 35, 4);
    prnord(-1, 35, 4);
    const Text name("MPD: maximum product transversal");
    EXPECT_EQ(console.transcript(),
              "\n  ********  nonsymmetric reordering  ********\n"
              "  input nonsymmetric ordering:     " +
                  std::string(std::string_view(name)) + "\n    based on pattern of         a^t+a\n");
}

}  // namespace
}  // namespace torvenix

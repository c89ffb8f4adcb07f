/*
 * Runs ords1 with the codes that have an ordering and checks the permutation, its inverse, the
 * permuted matrix and the record. reorder() works on a copy of the matrix, so a test can compare
 * the result with the original. perm(i) is the old number of the row and column at place i, and
 * invp leads back. The tests go from properties that the codes share, through expected
 * permutations, to triangular storage, unknown codes, tiny systems and a pattern too large to
 * hold; the last two check summaries and names.
 */
#include "kx4/ordering/symmetric_ordering.h"

#include "tests/ordering/graphs.h"

namespace torvenix {
namespace {

using namespace testing;

struct Result {
    Matrix matrix;
    int format;
    ordpar order;
    matrec record;
    Array<int> perm, invp;
};

// Both arrays start at -7, which is no node, so a call that does not write them can be told apart.
// Format 11 holds the whole matrix, 111 its upper triangle; with apply 0 only the permutation is
// computed.
Result reorder(const Matrix& m, int code, int apply = 1, int format = 11, int pattern = 1, int variant = 0) {
    Result r{m, format, {}, {}, Array<int>(m.n, -7), Array<int>(m.n, -7)};
    r.order.osym = code;
    r.order.opatt = pattern;
    r.order.ocmvar = variant;
    ords1(m.n, r.matrix.ia, r.matrix.ja, r.matrix.a, r.format, r.order, r.record, r.perm, r.invp, apply);
    return r;
}

// Numbers that are left out, such as 17 or 30, yield the identity, as a test below shows. A new
// method belongs in this list, since the tests over the codes walk through it.
const int codes[] = {1,  2,  3,  4,  5,  6,  7,  8,  9,  10, 11, 12, 13, 14, 15, 16, 18,
                     19, 20, 31, 32, 33, 60, 61, 70, 71, 72, 73, 74, 75, 76, 81, 82};

TEST(SymmetricOrdering, EveryCodePermutesTheMatrix) {
    const ScriptedConsole console;  // code 32 names the nodes that it moves
    for (const int code : codes)
        for (const int pattern : {0, 1, 2}) {
            SCOPED_TRACE("code " + std::to_string(code) + ", pattern " + std::to_string(pattern));
            const Matrix m = random_matrix(40, 2, 11);
            const Result r = reorder(m, code, 1, 11, pattern);
            ASSERT_TRUE(is_permutation(m.n, r.perm));
            EXPECT_EQ(r.record.mpcode, code);
            const Dense before = dense(m), after = dense(r.matrix);
            for (int i = 1; i <= m.n; ++i) {
                EXPECT_EQ(r.invp(r.perm(i)), i);
                for (int j = 1; j <= m.n; ++j) ASSERT_EQ(after[i - 1][j - 1], before[r.perm(i) - 1][r.perm(j) - 1]);
                // Starts at the second entry of the row, so k - 1 stays inside it and rows with
                // fewer than two entries are passed over. Columns must ascend strictly, which also
                // rules out duplicates.
                for (int k = r.matrix.ia(i) + 1; k < r.matrix.ia(i + 1); ++k)
                    EXPECT_LT(r.matrix.ja(k - 1), r.matrix.ja(k));
            }
            EXPECT_EQ(reorder(m, code, 0, 11, pattern).perm, r.perm);
            EXPECT_EQ(reorder(m, code, 0, 11, pattern).matrix.a, m.a);
        }
}

// No two codes order this matrix alike. The tests of each method tell why its order is right.
TEST(SymmetricOrdering, EveryCodeRunsItsOwnMethod) {
    Matrix m = matrix({{8, 0, 0, 0, 0, 0, 0, 4, 0, 0},
                       {0, 1, 0, 0, 0, 0, 0, 4, 0, 0},
                       {-2, 0, 1, 0, 0, 0, 0, 0, 0, 0},
                       {0, 0, 0, 6, 0, 5, 0, -4, 0, 0},
                       {4, 0, 0, 0, 6, 0, 0, 0, 0, 0},
                       {0, 9, 8, 0, -2, -9, 0, 9, 0, 3},
                       {0, 9, 0, 0, 0, 6, 8, -5, 7, 0},
                       {0, 0, 0, 0, 4, 0, 0, 9, 0, 0},
                       {0, 0, 0, -8, 0, 8, 0, 0, 1, 0},
                       {0, 0, 0, 0, 0, 0, 0, 0, 0, 4}});
    // The last three entries repeat codes 1, 4 and 14 with pattern 2: the orders of 1 and 4
    // change, that of 14 stays.
    const struct {
        int code, pattern;
        Array<int> perm;
    } cases[] = {
        {1, 1, {10, 3, 1, 5, 9, 2, 4, 7, 8, 6}},  {2, 1, {10, 3, 2, 7, 9, 4, 6, 5, 8, 1}},
        {3, 1, {10, 6, 3, 2, 4, 5, 9, 7, 8, 1}},  {4, 1, {1, 8, 7, 9, 5, 4, 2, 3, 6, 10}},
        {5, 1, {10, 4, 7, 2, 9, 6, 1, 8, 5, 3}},  {6, 1, {1, 9, 8, 7, 5, 4, 3, 2, 6, 10}},
        {7, 1, {1, 3, 5, 8, 2, 4, 7, 9, 6, 10}},  {8, 1, {1, 4, 9, 7, 2, 5, 8, 3, 6, 10}},
        {9, 1, {1, 6, 2, 4, 7, 9, 10, 3, 5, 8}},  {10, 1, {1, 2, 4, 10, 3, 5, 7, 6, 8, 9}},
        {11, 1, {1, 3, 6, 10, 2, 7, 8, 5, 4, 9}}, {12, 1, {1, 3, 6, 2, 7, 8, 4, 9, 5, 10}},
        {13, 1, {9, 4, 5, 8, 7, 2, 10, 6, 3, 1}}, {14, 1, {1, 3, 6, 5, 8, 2, 7, 9, 4, 10}},
        {15, 1, {1, 3, 6, 5, 8, 4, 9, 7, 2, 10}}, {16, 1, {1, 3, 6, 5, 10, 8, 2, 7, 9, 4}},
        {18, 1, {1, 3, 5, 6, 10, 8, 2, 4, 7, 9}}, {19, 1, {1, 3, 5, 6, 10, 8, 4, 2, 7, 9}},
        {20, 1, {1, 3, 5, 6, 8, 10, 2, 4, 7, 9}}, {31, 1, {10, 3, 1, 5, 2, 9, 4, 7, 8, 6}},
        {32, 1, {10, 3, 5, 1, 2, 9, 4, 7, 8, 6}}, {33, 1, {10, 3, 5, 2, 9, 1, 4, 7, 8, 6}},
        {60, 1, {10, 6, 1, 5, 8, 9, 4, 3, 2, 7}}, {61, 1, {1, 5, 8, 2, 6, 7, 3, 4, 9, 10}},
        {70, 1, {3, 1, 8, 2, 9, 4, 7, 6, 5, 10}}, {71, 1, {3, 1, 10, 2, 9, 4, 8, 5, 7, 6}},
        {72, 1, {8, 6, 9, 7, 1, 2, 3, 4, 5, 10}}, {73, 1, {8, 1, 6, 2, 9, 4, 3, 5, 7, 10}},
        {74, 1, {8, 1, 10, 6, 9, 7, 2, 3, 4, 5}}, {75, 1, {1, 2, 3, 4, 5, 8, 6, 9, 7, 10}},
        {76, 1, {1, 2, 3, 4, 5, 6, 9, 7, 8, 10}}, {81, 1, {1, 2, 3, 4, 5, 7, 8, 9, 10, 6}},
        {82, 1, {1, 4, 5, 6, 7, 8, 10, 2, 3, 9}}, {1, 2, {10, 9, 3, 5, 8, 1, 2, 7, 4, 6}},
        {4, 2, {1, 4, 8, 7, 2, 5, 9, 3, 6, 10}},  {14, 2, {1, 3, 6, 5, 8, 2, 7, 9, 4, 10}},
    };
    for (const auto& c : cases) {
        ordpar order;
        order.osym = c.code;
        order.opatt = c.pattern;
        // Parameters for the codes that take them. The permutations above depend on these values,
        // so changing one can mean new expected orders.
        order.oncol = 3;
        order.oalpha = 0.9;
        order.obeta = 0.6;
        order.ogamma = order.ominb = 2;
        order.omaxb = 5;
        matrec record;
        Array<int> perm(m.n), invp(m.n);
        ords1(m.n, m.ia, m.ja, m.a, 11, order, record, perm, invp, 0);
        EXPECT_EQ(perm, c.perm) << "code " << c.code << ", pattern " << c.pattern;
    }
}

TEST(SymmetricOrdering, OneTriangleComesBackAsOneTriangle) {
    const ScriptedConsole console;
    const Matrix full = random_matrix(30, 2, 3, true), triangle = upper_triangle(full);
    for (const int code : codes) {
        SCOPED_TRACE(code);
        // The triangle has to be ordered as the symmetric matrix that it stands for: the
        // permutation is the same, and the result is the upper triangle of the whole permuted
        // matrix.
        const Result whole = reorder(full, code), half = reorder(triangle, code, 1, 111);
        EXPECT_EQ(half.format, 111);
        EXPECT_EQ(half.perm, whole.perm);
        EXPECT_EQ(dense(half.matrix), dense(upper_triangle(whole.matrix)));
        const Result kept = reorder(triangle, code, 0, 111);
        EXPECT_EQ(kept.matrix.ja, triangle.ja);
        EXPECT_EQ(kept.format, 111);
    }
}

TEST(SymmetricOrdering, ATriangleWithoutItsWholeDiagonalOverrunsNothing) {
    // Rows 2 and 3 are empty, so not even their diagonal is stored. The ordering alone still works
    // and matches the one for the matrix with column 1 filled in, but applying it ends the run
    // with a report that names getup1.
    const Matrix saddle = matrix({{4, 1, 1}, {0, 0, 0}, {0, 0, 0}});
    EXPECT_EQ(reorder(saddle, 1, 0, 111).perm, reorder(matrix({{4, 1, 1}, {1, 0, 0}, {1, 0, 0}}), 1).perm);
    EXPECT_NE(fatal_report([&] { reorder(saddle, 1, 1, 111); }).find("getup1"), std::string::npos);
}

TEST(SymmetricOrdering, CodesWithoutAnOrderingLeaveTheMatrixAlone) {
    const Matrix m = random_matrix(10, 2, 1);
    // Code 0 does not touch perm, so the -7 remain; the codes in the loop below write the identity
    // and leave mpcode at 0.
    const Result untouched = reorder(m, 0);
    EXPECT_EQ(untouched.perm, Array<int>(m.n, -7));
    for (const int code : {-1, 17, 21, 30, 51, 53, 62, 99, 100, 103, 200}) {
        const Result r = reorder(m, code);
        EXPECT_EQ(r.perm, (Array<int>{1, 2, 3, 4, 5, 6, 7, 8, 9, 10})) << code;
        EXPECT_EQ(r.invp, r.perm);
        EXPECT_EQ(r.matrix.ja, m.ja);
        EXPECT_EQ(r.record.mpcode, 0);
    }
    EXPECT_NE(fatal_report([&] { reorder(m, 1, 1, 12); }).find(" matrix format error"), std::string::npos);
}

TEST(SymmetricOrdering, CuthillMcKeeIsItsReverseReversed) {
    const Matrix m = random_matrix(50, 2, 8);
    for (const int variant : {0, 1, 2}) {
        Array<int> reverse = reorder(m, 4, 0, 11, 1, variant).perm;
        std::reverse(reverse.begin(), reverse.end());
        EXPECT_EQ(reorder(m, 3, 0, 11, 1, variant).perm, reverse) << variant;
    }
}

TEST(SymmetricOrdering, EveryCodeTakesTheSmallestSystems) {
    const ScriptedConsole console;
    for (const int code : codes)
        for (int n = 1; n <= 7; ++n)
            for (int per_row = 0; per_row <= 2; ++per_row)
                EXPECT_TRUE(is_permutation(n, reorder(random_matrix(n, per_row, 10 * n), code).perm))
                    << "code " << code << ", n " << n;
}

// Heavy entries end up beside the diagonal.
TEST(SymmetricOrdering, CouplesStandTogether) {
    const ScriptedConsole console;
    // The couples are 1 and 4 through the 9s, 2 and 3 through the 8s; node 5 has only entries of
    // 1. invp gives the new places, which must differ by one.
    Matrix m = matrix({{1, 0, 0, 9, 1}, {0, 1, 8, 0, 0}, {0, 8, 1, 0, 1}, {9, 0, 0, 1, 0}, {1, 0, 1, 0, 1}});
    for (const int code : {72, 73, 74, 75, 76}) {
        const Result r = reorder(m, code);
        EXPECT_EQ(std::abs(r.invp(1) - r.invp(4)), 1) << code;
        EXPECT_EQ(std::abs(r.invp(2) - r.invp(3)), 1) << code;
    }
}

TEST(SymmetricOrdering, AProductWithoutEndIsRefused) {
    // Any two rows meet in column 1. A pattern that couples such rows has 60000 * 60000 = 3.6e9
    // entries, above the 2147483647 of a 32-bit int, while pattern 1 starts from only 119999
    // stored entries.
    const int n = 60000;
    Matrix m{n, {1}, {}, {}};  // all rows share the first column
    for (int i = 1; i <= n; ++i) {
        m.ja.append(1);
        if (i > 1) m.ja.append(i);
        // Start of the next row, counted from 1: after row 1 with one entry and row 2 with two,
        // ia(3) = 4.
        m.ia.append(static_cast<int>(m.ja.size()) + 1);
    }
    m.a = Array<double>(m.ja.size(), 1.0);
    EXPECT_NE(fatal_report([&] { reorder(m, 1, 0, 11, 2); }).find(" allocation error"), std::string::npos);
    EXPECT_TRUE(is_permutation(n, reorder(m, 1, 0, 11, 1).perm));
}

TEST(OrderingSummary, NamesTheOrderingAndItsPattern) {
    // Unit -1 prints nothing. The 5 passed last shows up as the number of colors for code 10.
    const auto summary = [](int unit, int code, int pattern) {
        const ScriptedConsole console;
        prsord(unit, code, 0, pattern, 5);
        return console.transcript();
    };
    EXPECT_EQ(summary(0, 0, 0), "\n  ******** symmetric reordering  ********\n  input symmetric ordering:  no\n");
    EXPECT_EQ(summary(0, 10, 1),
              "\n  ******** symmetric reordering  ********\n"
              "  input symmetric ordering:  mcl - multicolor reordering\n"
              "  number of colors used:          5\n"
              "  based on pattern of:         a^t+a\n");
    EXPECT_NE(summary(0, 1, 2).find("based on pattern of:         a^t*a"), std::string::npos);
    EXPECT_EQ(summary(-1, 1, 1), "");
}

TEST(OrderingNames, CodesWithoutANameLeaveTheTextAlone) {
    // Codes without a name must not clear the text, unlike blknam, which blanks it for type 4.
    Text text("as it was");
    sordnam(17, text);
    nordnam(3, text);
    gordnam(2, text);
    EXPECT_EQ(text.trimmed(), "as it was");
    sordnam(74, text);
    EXPECT_EQ(text.trimmed(), "maximum-weight matching for a graph with weights from diagonal entries");
    nordnam(35, text);
    EXPECT_EQ(text.trimmed(), "MPD: maximum product transversal");
    gordnam(1, text);
    EXPECT_EQ(text.trimmed(), "block reordering");
}

}  // namespace
}  // namespace torvenix

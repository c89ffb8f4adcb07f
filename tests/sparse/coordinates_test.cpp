/*
 * Checks conversions from coordinate lists to compressed rows and several changes made to
 * compressed rows, such as adding a diagonal or expanding a triangle. Many of the routines work in
 * place: the array of row numbers comes back as row pointers, and the entry count may change. The
 * tests therefore give the arrays spare room where entries are added, and compare pointers,
 * columns or a dense picture after the call.
 */
#include "kx4/sparse/coordinates.h"

#include "tests/support/support.h"

namespace torvenix {
namespace {

using namespace testing;

/// Coordinate lists in arrays that hold `room` entries.
struct Lists {
    int n, nnz, room;
    Array<int> ir, jc;
    Array<double> a;
    Lists(int n, Array<int> rows, Array<int> columns, Array<double> values, int room)
        : n(n), nnz(static_cast<int>(rows.size())), room(room), ir(rows), jc(columns), a(values) {
        // The row numbers are overwritten by n + 1 pointers, which can be more than the room for
        // entries: n = 3 with room 2 needs 4 places.
        ir.resize(std::max(room, n + 1));
        jc.resize(room);
        a.resize(room);
    }
    // Reads ir as row pointers, so it makes sense only after a conversion.
    Dense picture() const { return dense(n, n, ir, jc, a); }
    Array<int> pointers() const { return Array<int>(ir.part(1, n + 1)); }
    Array<int> columns() const { return Array<int>(jc.part(1, nnz)); }
};

TEST(Coordinates, BecomeSortedRowsWithAFullDiagonal) {
    // Room 5 covers the three given entries and two diagonal ones. The two entries at (1, 2) merge
    // into 5 + 1 = 6, and zeros are stored at (1, 1) and (2, 2), leaving 4 entries.
    Lists m(2, {1, 1, 2}, {2, 2, 1}, {5, 1, 3}, 5);
    ScriptedConsole console;
    con2csr(m.n, m.ir, m.jc, m.a, m.nnz, m.room);
    EXPECT_EQ(m.pointers(), (Array<int>{1, 3, 5}));
    EXPECT_EQ(m.columns(), (Array<int>{1, 2, 1, 2}));
    EXPECT_EQ(m.picture(), (Dense{{0, 6}, {3, 0}}));
    EXPECT_EQ(console.transcript(), "");
}

TEST(Coordinates, WithoutRoomForTheDiagonalTellSoAndKeepTheRest) {
    // The two entries fill the room, so the three missing diagonal places cannot be added.
    Lists m(3, {1, 2}, {2, 1}, {5, 3}, 2);
    ScriptedConsole console;
    con2csr(m.n, m.ir, m.jc, m.a, m.nnz, m.room);
    EXPECT_NE(console.transcript().find(" internal error\n"), std::string::npos);
    EXPECT_EQ(m.nnz, 2);
    EXPECT_EQ(m.picture(), (Dense{{0, 5, 0}, {3, 0, 0}, {0, 0, 0}}));
}

TEST(Coordinates, EitherTriangleGivesTheSameRows) {
    // The same matrix given by its lower and its upper triangle; the entry 4 at (2, 1) has to move
    // to row 1, column 2.
    Lists lower(2, {2, 1, 2}, {1, 1, 2}, {4, 1, 2}, 3), upper(2, {1, 1, 2}, {2, 1, 2}, {4, 1, 2}, 3);
    for (Lists* m : {&lower, &upper}) {
        cos2css(m->n, m->ir, m->jc, m->a, m->nnz, m->room);
        EXPECT_EQ(m->pointers(), (Array<int>{1, 3, 4}));
        EXPECT_EQ(m->columns(), (Array<int>{1, 2, 2}));
        EXPECT_EQ(m->picture(), (Dense{{1, 4}, {0, 2}}));
    }
}

TEST(Coordinates, ShuffledListsOfALargerMatrixComeBack) {
    const Matrix m = random_matrix(200, 4, 7);
    const int nnz = m.ia(m.n + 1) - 1;
    Array<int> rows(nnz), columns(nnz);
    Array<double> values(nnz);
    for (int i = 1; i <= m.n; ++i)
        for (int k = m.ia(i); k < m.ia(i + 1); ++k) {
            // The product is formed in 64 bits so that it cannot overflow an int for a long list.
            const int place = static_cast<int>(std::int64_t{k} * 7919 % nnz) + 1;  // 7919 is prime: no place twice
            rows(place) = i;
            columns(place) = m.ja(k);
            values(place) = m.a(k);
        }
    // The room equals the entry count, so whole arrays can be compared with the original, without
    // a tail of unused places.
    Lists lists(m.n, rows, columns, values, nnz);
    con2csrw(m.n, lists.nnz, lists.ir, lists.jc, lists.a);
    EXPECT_EQ(lists.pointers(), m.ia);
    EXPECT_EQ(lists.jc, m.ja);
    EXPECT_EQ(lists.a, m.a);
}

TEST(Coordinates, OptionsChooseAmongRepeatedEntriesAndOrientation) {
    const struct {
        const char *duplicates, *orientation;
        Dense result;
        int nnz;
    } cases[] = {
        {"add    ", "upper", {{0, 7}, {4, 0}}, 2}, {"replace", "upper", {{0, 5}, {4, 0}}, 2},
        {"keep", "upper", {{0, 2}, {4, 0}}, 2},    {"add    ", "lower", {{0, 4}, {7, 0}}, 2},
        {"add    ", "UPPER", {{0, 0}, {0, 0}}, 0},
    };
    // Place (1, 2) receives 2 and then 5: adding gives 7, replacing keeps the last, keeping the
    // first. The orientation lower gives the transpose. The word UPPER is not accepted in capitals
    // and leaves no entries, though the column array is still cleared.
    for (const auto& c : cases) {
        Array<int> columns{2, 2, 1}, rows{1, 1, 2}, pointers(3);
        Array<double> a{2, 5, 4};
        int nnz = 3;
        coicmp(2, nnz, columns, pointers, rows, a, c.duplicates, c.orientation);
        EXPECT_EQ(nnz, c.nnz);
        EXPECT_EQ(dense(2, 2, pointers, rows, a), c.result) << c.duplicates << c.orientation;
        EXPECT_EQ(columns, (Array<int>{0, 0, 0}));
    }
}

TEST(Coordinates, OfMoreColumnsThanRows) {
    // [1 0 0 0 5; 0 0 7 0 0], its first entry in two parts.
    const Dense sum{{1, 0, 0, 0, 5}, {0, 0, 7, 0, 0}};
    Array<int> columns{5, 1, 3, 5}, rows{1, 1, 2, 1}, pointers(3);
    Array<double> a{2, 1, 7, 3};
    int nnz = 4;
    // Only the row count 2 is passed, so column numbers up to 5 must be handled without relying on
    // it.
    coicmp(2, nnz, columns, pointers, rows, a, "add    ", "upper");
    EXPECT_EQ(nnz, 3);
    EXPECT_EQ(dense(2, 5, pointers, rows, a), sum);

    Lists lists(2, {1, 1, 2, 1}, {5, 1, 3, 5}, {2, 1, 7, 3}, 4);
    con2csrw(2, lists.nnz, lists.ir, lists.jc, lists.a);
    EXPECT_EQ(lists.nnz, 3);
    EXPECT_EQ(dense(2, 5, lists.pointers(), lists.jc, lists.a), sum);
}

TEST(Diagonal, IsAddedAtTheHeadOfTriangleRows) {
    // Row 1 lacks its diagonal, so a zero goes in front of 12 and the later entries move up by one
    // into the spare third place.
    Array<int> ia{1, 2, 3}, ja{2, 2, 0};
    Array<double> a{12, 22, 0};
    int nnz = 0, flag = 0;
    insdiag(2, ia, ja, a, nnz, 0, one_triangle, flag);
    EXPECT_EQ(ia, (Array<int>{1, 3, 4}));
    EXPECT_EQ(ja, (Array<int>{1, 2, 2}));
    EXPECT_EQ(a, (Array<double>{0, 12, 22}));
}

TEST(Diagonal, IsAppendedForTheColumnsThatExist) {
    const Array<int> ia{1, 2, 2, 2}, ja{2};
    Array<int> iao(4), jao(3);
    Array<double> ao(3);
    // Row 1 gets its diagonal after the existing column 2, which leaves the row unsorted. Row 3
    // gets none because there are only 2 columns.
    adgcpy(3, 2, ia, ja, Array<double>{12}, iao, jao, ao);
    EXPECT_EQ(iao, (Array<int>{1, 3, 4, 4}));
    EXPECT_EQ(jao, (Array<int>{2, 1, 2}));
}

TEST(Triangle, ExpandsInPlaceAndStaysSorted) {
    const Matrix full = random_matrix(100, 4, 3, true);
    Matrix m;
    m.n = full.n;
    m.ia.append(1);
    for (int i = 1; i <= m.n; ++i) {
        for (int k = full.ia(i); k < full.ia(i + 1); ++k) {
            // Keeps the diagonal and what lies right of it; full is symmetric, so nothing is lost.
            if (full.ja(k) < i) continue;
            m.ja.append(full.ja(k));
            m.a.append(full.a(k));
        }
        m.ia.append(static_cast<int>(m.ja.size()) + 1);
    }
    // Copied before css2csr overwrites the triangle, because css2csrp expands the same pattern
    // without values. The arrays hold just the triangle before the calls and must have the full
    // length afterwards.
    Array<int> ia = m.ia, ja = m.ja;
    css2csr(m.n, m.ia, m.ja, m.a);
    EXPECT_EQ(m.ia, full.ia);
    EXPECT_EQ(m.ja, full.ja);
    EXPECT_EQ(m.a, full.a);
    css2csrp(m.n, ia, ja);
    EXPECT_EQ(ia, full.ia);
    EXPECT_EQ(ja, full.ja);
}

TEST(BipartiteGraph, ReceivesTheListsOfItsSecondSide) {
    // Vertices 1 and 2 list their neighbours among 3 and 4; the zeros are room for the reverse
    // lists. Vertex 3 receives 1, vertex 4 receives 1 and 2, so the 3 entries become 6.
    Array<int> ia{1, 3, 4, 0, 0}, ja{3, 4, 4, 0, 0, 0};
    bipadj(2, 4, ia, ja);
    EXPECT_EQ(ia, (Array<int>{1, 3, 4, 5, 7}));
    EXPECT_EQ(ja, (Array<int>{3, 4, 4, 1, 1, 2}));
}

}  // namespace
}  // namespace torvenix

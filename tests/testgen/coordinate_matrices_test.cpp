/*
 * Checks three generators of sparse test matrices in coordinate form, for the entries they write
 * and for the code they return on refusal. The fixture keeps one set of arrays, one count and one
 * code, which each call overwrites, so an expectation reads what the latest call left behind.
 * Positions, rows and columns count from 1.
 */
#include "kx4/testgen/coordinate_matrices.h"

#include <map>

#include "tests/support/support.h"

namespace torvenix::testing {
namespace {

using Entry = std::tuple<int, int, double>;

class CoordinateMatrices : public ::testing::Test {
protected:
    int rectangular(int m, int n, int q, int index, double alpha, int nn = 400) {
        zlrect(m, n, q, index, alpha, nn, nz, a, col, row, ierr);
        return ierr;
    }
    int cyclic(int n, int q, int nn = 400) {
        zlcycd(a, row, col, n, nz, q, nn, ierr);
        return ierr;
    }
    int banded(int n, int q, int nn = 400) {
        zlband5(n, q, nz, row, col, a, nn, ierr);
        return ierr;
    }
    void expect(int count, const std::map<int, Entry>& entries) {
        EXPECT_EQ(std::tuple(ierr, nz), std::tuple(0, count));
        for (const auto& [k, entry] : entries) EXPECT_EQ(Entry(row(k), col(k), a(k)), entry) << k;
    }

    // The code starts at -1 so that a generator which leaves it unset cannot pass for a success.
    int nz = 0, ierr = -1;
    Array<int> row = Array<int>(400), col = Array<int>(400);
    Array<double> a = Array<double>(400);
};

TEST_F(CoordinateMatrices, EntriesComeInTheirOrder) {
    // The count is index * m + 110: here 2 * 24 + 110 = 158, and 3 * 47 + 110 = 251 for the next
    // matrix.
    rectangular(24, 22, 11, 2, 2);
    expect(158, {{22, {22, 22, 1}},
                 {33, {11, 22, -11}},
                 {34, {12, 1, -12}},
                 {45, {1, 13, 2}},
                 {54, {1, 22, 20}},
                 {100, {23, 1, 1}},
                 {103, {24, 13, -2.5}},
                 {149, {22, 1, 5}},
                 {158, {22, 10, 0.5}}});
    rectangular(47, 23, 11, 3, 2);
    expect(251, {{47, {1, 13, 2}}, {194, {47, 1, 6}}, {195, {47, 12, -8}}, {196, {47, 13, 16}}});
    cyclic(14, 1);
    expect(111, {{15, {1, 2, 2}},
                 {29, {2, 4, -2}},
                 {40, {1, 4, 16}},
                 {51, {1, 5, 100}},
                 {105, {1, 14, 1000}},
                 {106, {14, 1, 15}},
                 {107, {13, 1, -13}},
                 {111, {14, 3, 16}}});
    banded(6, 2);
    // Six diagonal entries come first, then 5 just below (from 7), 5 just above (from 12), 4 two
    // below (from 17) and 4 two above, ending at 24.
    expect(24, {{6, {6, 6, 4}}, {7, {2, 1, -1}}, {12, {1, 2, -1}}, {17, {3, 1, -1}}, {24, {4, 6, -1}}});
}

TEST_F(CoordinateMatrices, NameTheFirstConditionThatFails) {
    // Each call meets one more condition than the one before. In the fifth, 478 * 9000000 + 110 =
    // 4302000110 exceeds an int; wrapped to 32 bits it would be 7032814 and seem to fit the room.
    EXPECT_EQ((std::vector{rectangular(20, 21, 0, 0, 0), rectangular(21, 22, 0, 0, 0),
                           rectangular(22, 22, 12, 0, 0), rectangular(22, 22, 11, 3, 0),
                           rectangular(9000000, 9000, 11, 478, 0, 9000000), rectangular(22, 22, 11, 2, 0)}),
              (std::vector{1, 2, 3, 4, 5, 6}));
    EXPECT_EQ((std::vector{banded(2, 1), banded(3, 3), banded(3, 2, 8)}), (std::vector{1, 2, 3}));
    // A refusal for want of room still leaves the count needed, 3 + 2 * 2 + 2 * 1 = 9 against a
    // room of 8.
    EXPECT_EQ(nz, 9);
    EXPECT_EQ((std::vector{cyclic(20, 2, 134), cyclic(13, 1), cyclic(14, 2)}), (std::vector{3, 1, 2}));
    EXPECT_EQ(nz, 135);
}

}  // namespace
}  // namespace torvenix::testing

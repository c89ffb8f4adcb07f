/*
 * Checks the kernels on packed vectors, which are lists of indices and values with a count.
 * Expected lists are compared in order, so the order in which entries first appear is part of what
 * is tested. The routines share one marker array that has to be all zeros between calls, and the
 * fixture checks it after each test.
 */
#include "kx4/inverse/packed_vectors.h"

#include "tests/support/support.h"

namespace torvenix::testing {
namespace {

packedvec packed(int n, std::initializer_list<std::pair<int, double>> entries) {
    packedvec x(n);
    for (const auto& [i, v] : entries) x.append(i, v);
    return x;
}
using Entries = std::vector<std::pair<int, double>>;
Entries entries(const packedvec& x) {
    Entries list;
    for (int k = 1; k <= x.count; ++k) list.emplace_back(x.index(k), x.value(k));
    return list;
}

class PackedVectors : public ::testing::Test {
protected:
    void TearDown() override { EXPECT_EQ(marker, Array<int>(6, 0)); }
    Array<int> marker = Array<int>(6, 0);
};

TEST_F(PackedVectors, Products) {
    const Matrix m = matrix({{1, 0, 2, 0}, {0, 0, 0, 0}, {0, 3, -2, 0}, {4, 0, 0, 5}});
    packedvec y(4);
    // Row 3 comes first and brings in the indices 2 and 3. Row 1 then adds 2 to the -2 at index 3,
    // and the cancelled entry stays in the list as 0.
    spcomb(m.ia, m.ja, m.a, packed(4, {{3, 1}, {2, 7}, {1, 1}}), y, marker);
    EXPECT_EQ(entries(y), (Entries{{2, 3}, {3, 0}, {1, 1}}));
    // Row 1 gives -2 + 2 = 0 and is left out, unlike the cancelled entry above.
    sprowmv(4, m.ia, m.ja, m.a, packed(4, {{3, 1}, {1, -2}}), y, marker);
    EXPECT_EQ(entries(y), (Entries{{3, -2}, {4, -8}}));
    spcomb(m.ia, m.ja, m.a, packed(4, {}), y, marker);
    EXPECT_EQ(y.count, 0);
    // Blocks of width 3 with 1 and 2 places in use; the nines fill the unused places and must not
    // be read. Index 2 gets 3 * 10 + 1 * 1 = 31.
    spcombb(3, Array<int>{1, 2}, Array<int>{2, 9, 9, 4, 2, 9}, Array<double>{1, 9, 9, 2, 3, 9},
            packed(4, {{2, 10}, {1, 1}}), y, marker);
    EXPECT_EQ(entries(y), (Entries{{4, 20}, {2, 31}}));
}

TEST_F(PackedVectors, SumsAndDotProducts) {
    packedvec x = packed(6, {{5, 1}, {2, 2}});
    const packedvec y = packed(6, {{3, 4}, {2, 3}, {6, 1}});
    EXPECT_EQ(spsdot(x, y, marker), 6);
    spsaxpy(x, y, 2, marker);
    EXPECT_EQ(entries(x), (Entries{{5, 1}, {2, 8}, {3, 8}, {6, 2}}));
    spsaxpy(x, packed(6, {{1, 4}}), 0, marker);
    EXPECT_EQ(entries(x).back(), (std::pair{1, 0.0}));
}

TEST_F(PackedVectors, CutsKeepTheLargest) {
    packedvec x = packed(6, {{1, 3}, {2, 0}, {3, -4}, {4, 0.4}});
    sptrunc(x, 0, 4);
    EXPECT_EQ(x.count, 4);
    // 0.4 goes although it is above 0.1, so the tolerance is relative to the size of the vector.
    sptrunc(x, 0.1, 4);
    EXPECT_EQ(entries(x), (Entries{{1, 3}, {3, -4}}));
    sptrunc(x, 0, 1);
    EXPECT_EQ(entries(x), (Entries{{3, -4}}));

    const packedvec pattern = packed(6, {{2, 1}, {5, 1}}), z = packed(6, {{1, 1}, {4, -9}, {5, 2}, {6, 9}, {2, 0}});
    packedvec grown = z, full = z, first = z, zeros = packed(6, {{1, 0}});
    // Entries on the pattern stay, even a 0, and the largest one outside it joins if there is
    // room. Of equal sizes the first wins, so -9 at index 4 beats 9 at index 6.
    sprestr(grown, pattern, 3, marker);
    EXPECT_EQ(entries(grown), (Entries{{5, 2}, {2, 0}, {4, -9}}));
    sprestr(full, pattern, 2, marker);
    EXPECT_EQ(entries(full), (Entries{{5, 2}, {2, 0}}));
    sprestr(first, packed(6, {}), 1, marker);
    EXPECT_EQ(entries(first), (Entries{{4, -9}}));
    sprestr(zeros, pattern, 3, marker);
    EXPECT_EQ(zeros.count, 0);
}

}  // namespace
}  // namespace torvenix::testing

/*
 * Orders a matrix whose rows are grouped into consecutive blocks, by way of the smaller graph that
 * has one vertex per block. Ordered runs ordsb2 on a copy and keeps the matrix and the
 * permutation, which lists blocks when apply is 0 and rows when it is 1. The tests check the block
 * graph itself, then compare block orders with point orders, with an explicit permutation of the
 * full matrix and with a known separator.
 */
#include "kx4/ordering/block_graph.h"

#include "kx4/common/vectors.h"
#include "kx4/ordering/symmetric_ordering.h"
#include "kx4/sparse/rows.h"
#include "tests/ordering/graphs.h"

namespace torvenix::testing {
namespace {

struct Ordered {
    Matrix m;
    matrec record;
    Array<int> perm;

    Ordered(const Matrix& a, int format, const Array<int>& sizes, int code, int apply, const Array<int>& given = {})
        : m(a), perm(given) {
        ordpar order;
        order.osym = code;
        order.odomains = 2;
        order.omaxb = 3;
        record.mblksz = sizes;
        perm.resize(apply == 1 ? m.n : sizes.size());
        ordsb2(m.n, static_cast<int>(sizes.size()), m.ia, m.ja, m.a, format, order, record, perm, apply);
        EXPECT_EQ(format, by_rows);
    }
};

TEST(BlockGraph, ListsEveryBlockOnceInAscendingOrder) {
    const Matrix m = matrix({{0, 0, 0, 1}, {1, 1, 0, 1}, {0, 0, 0, 0}, {0, 1, 0, 0}});
    const Array<int> sizes{2, 1, 1};
    Array<int> ib(4), jb(qgcount(4, 3, m.ia, m.ja, sizes));
    qgbuild(4, 3, m.ia, m.ja, sizes, ib, jb);
    // Block 1 holds rows 1 and 2, whose columns 4, 1, 2, 4 fall into blocks 3, 1, 1, 3 and are
    // listed as 1, 3. Row 3 is empty, so block 2 has equal bounds in ib.
    EXPECT_EQ(std::pair(ib, jb), std::pair(Array<int>{1, 3, 3, 4}, Array<int>{1, 3, 1}));
    for (const int code : {1, 76, 101}) EXPECT_TRUE(is_permutation(3, Ordered(m, by_rows, sizes, code, 0).perm));
}

TEST(BlockGraph, BlocksOfOneRowAreOrderedAsPoints) {
    Matrix m = poisson_2d(5);
    ordpar order;
    order.osym = 5;
    matrec record;
    Array<int> perm(m.n), invp(m.n);
    ords1(m.n, m.ia, m.ja, m.a, by_rows, order, record, perm, invp, 0);
    EXPECT_EQ(Ordered(m, by_rows, Array<int>(m.n, 1), 5, 0).perm, perm);
}

TEST(BlockGraph, KeepsTheRowsOfABlockTogether) {
    const Matrix full = poisson_2d(4);
    const Array<int> sizes{3, 1, 4, 2, 5, 1}, first{1, 4, 5, 9, 11, 16};
    for (const int code : {1, 4, 18, 60, 61, 73, 100, 103, 104}) {
        const Array<int> given{2, 6, 4, 1, 3, 5}, blocks = Ordered(full, by_rows, sizes, code, 0, given).perm;
        const Ordered applied(upper_triangle(full), one_triangle, sizes, code, 1, given);
        // Of these codes only 104 keeps the order handed in; the others replace it.
        EXPECT_EQ(blocks == given, code == 104);
        Array<int> rows, inverse(full.n);
        // For the given order 2, 6, 4, 1, 3, 5 this yields rows 4, 16, 9, 10, 1, 2, 3 and so on.
        for (const int b : blocks)
            for (int i = 0; i < sizes(b); ++i) rows.append(first(b) + i);
        ASSERT_EQ(applied.perm, rows) << code;
        Matrix expected = full;
        invprm(full.n, rows, inverse);
        csrsperm(full.n, expected.ia, expected.ja, expected.a, rows, inverse);
        EXPECT_EQ(dense(applied.m), dense(expected)) << code;
    }
    const std::string report = fatal_report([&] { Ordered(full, by_rows, sizes, 104, 1, Array<int>(6, 1)); });
    EXPECT_NE(report.find("1061"), std::string::npos);
}

TEST(BlockGraph, DomainsComeBeforeTheirSeparator) {
    for (const int code : {100, 101})  // the rows of a grid form a path
        EXPECT_EQ(Ordered(poisson_2d(7), by_rows, Array<int>(7, 7), code, 0).perm,
                  (Array<int>{5, 6, 7, 1, 2, 3, 4}));
}

}  // namespace
}  // namespace torvenix::testing

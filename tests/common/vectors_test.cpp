/*
 * Checks the vector kernels: strided fills and updates, elementwise operations, sums, norms,
 * permutations, sparse vectors and plane rotations. In the strided fills, copies and updates a
 * negative stride starts at the far end, whereas the sums return 0 for it. The sparse dot product
 * and update use a work array of marks that they set up themselves at the indices they need, so
 * the tests fill it with junk first.
 */
#include "kx4/common/vectors.h"

#include <cmath>
#include <functional>

#include "tests/support/support.h"

namespace torvenix {
namespace {

constexpr double nan = std::numeric_limits<double>::quiet_NaN();
constexpr double infinity = std::numeric_limits<double>::infinity();

TEST(StridedVectors, RunFromTheirFarEndWithANegativeStride) {
    Array<int> v(9, 0);
    ifills(5, 7, v, -2);
    EXPECT_EQ(v, (Array<int>{7, 0, 7, 0, 7, 0, 7, 0, 7}));
    const Array<int> x{1, 2, 3};
    Array<int> y(3);
    icopys(3, x, 1, y, -1);
    EXPECT_EQ(y, (Array<int>{3, 2, 1}));
    // Stride 0 writes the three values into y(1) in turn; x runs backwards as 3, 2, 1, so the last
    // one, 1, remains.
    icopys(3, x, -1, y, 0);
    EXPECT_EQ(y(1), 1);
    Array<double> z{1, 2, 3, 4};
    dfills(4, 9, z, 0);
    dnegs(2, z, 3);
    EXPECT_EQ(z, (Array<double>{-9, 2, 3, -4}));
    ifills(-3, 1, v, 1);
    EXPECT_EQ(v(1), 7);
}

TEST(StridedVectors, AreUpdated) {
    const Array<double> x{nan, 0, 1}, y{5, 6};
    Array<double> z(2);
    // With a factor of 0 x must not be read, since 0 times NaN is NaN and would spoil z.
    daxpys(2, 0, x, 1, y, 1, z, -1);  // x does not count
    EXPECT_EQ(z, (Array<double>{6, 5}));
    // Taken backwards from its far end, this part of x gives 1, 0, hence 2 * 1 + 5 and 2 * 0 + 6.
    daxpys(2, 2, x.from(2), -1, y, 1, z, 1);
    EXPECT_EQ(z, (Array<double>{7, 6}));
    Array<int> v{1, 2, 3, 4, 5};
    iaddcs(2, 10, v, 2);
    EXPECT_EQ(v, (Array<int>{11, 2, 13, 4, 5}));
}

TEST(Vectors, CountOnFromAValue) {
    Array<double> x(3, 0.0);
    dseqs(2, 0.5, x);
    EXPECT_EQ(x, (Array<double>{1.5, 2.5, 0}));
}

TEST(Vectors, AreCombinedElementByElement) {
    // exp(2 log 3) is 9, giving 4 * 9 = 36; half the exponent gives 4 * 3 = 12.
    const Array<double> x{2, 4}, y{6, 20}, logarithms{0, 2 * std::log(3)}, none{0, 0};
    const struct {
        const char* what;
        std::function<void(reals)> operation;
        Array<double> result;
    } cases[] = {
        {"alpha x", [&](reals z) { dscal1(2, 3, x, z); }, {6, 12}},
        {"alpha x + y", [&](reals z) { daxpz(2, 3, x, y, z); }, {12, 32}},
        {"x + y", [&](reals z) { dvadd(2, x, y, z); }, {8, 24}},
        {"x y", [&](reals z) { dvmul(2, x, y, z); }, {12, 80}},
        {"x y, both ends changed", [&](reals z) { dvmuls(2, x, -1, y, z, -1); }, {40, 24}},
        {"y / x", [&](reals z) { dvdiv(2, x, y, z); }, {3, 5}},
        {"1 / sqrt(x)", [&](reals z) { dcopy1(2, x, z), drsqrt(2, z); }, {std::sqrt(0.5), 0.5}},
        {"x exp(l)", [&](reals z) { dcopy1(2, x, z), dscexp(2, z, logarithms); }, {2, 36}},
        {"x exp((l + m) / 2)", [&](reals z) { dcopy1(2, x, z), dscexp2(2, z, logarithms, none); }, {2, 12}},
    };
    for (const auto& c : cases) {
        Array<double> z(2);
        c.operation(z);
        for (int i = 1; i <= 2; ++i) EXPECT_DOUBLE_EQ(z(i), c.result(i)) << c.what;
    }
}

TEST(Sums, OfAStrideBelowOneAreZero) {
    const Array<int> a{1, 2, 3, 4};
    const Array<double> x{1, 2, 3, 4};
    EXPECT_EQ(isums(2, a, 2), 4);
    EXPECT_EQ(isumi(4, a, 1), 10);
    EXPECT_EQ(dsums(2, x, 3), 5);
    EXPECT_EQ(dsums(2, x, 0), 0);
    EXPECT_EQ(isums(2, a, -1), 0);
}

TEST(Norms, AreSafeAndPassNaNOn) {
    // Squaring 3e200 overflows and squaring 3e-200 gives 0, so the norm has to scale its terms.
    // NaN wins even over infinity.
    const struct {
        Array<double> x;
        double largest, norm;
    } cases[] = {
        {{}, 0, 0},
        {{0, 0}, 0, 0},
        {{3, -4}, 4, 5},
        {{3e200, 4e200}, 4e200, 5e200},
        {{3e-200, -4e-200}, 4e-200, 5e-200},
        {{-infinity, 1}, infinity, infinity},
        {{1, nan, 2}, nan, nan},
        {{infinity, nan}, nan, nan},
        {{1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11}, 11, std::sqrt(506.0)},
    };
    // NaN is not equal to itself, so it needs a test of its own.
    const auto expect = [](double value, double expected) {
        if (std::isnan(expected)) EXPECT_TRUE(std::isnan(value));
        else EXPECT_DOUBLE_EQ(value, expected);
    };
    for (const auto& c : cases) {
        const int n = static_cast<int>(c.x.size());
        const Array<double> zero(n, 0.0);
        expect(dmaxa(n, c.x), c.largest);
        expect(dmaxab(n, c.x), c.norm);
        expect(dmaxdf(n, zero, c.x), c.largest);
        expect(dmaxdf2(n, c.x, zero), c.norm);
    }
    EXPECT_EQ(imaxv(2, Array<int>{-4, -2}), 0);
}

TEST(Permutations, GatherAndScatterUndoEachOther) {
    const Array<int> p{3, 1, 2};
    Array<int> inverse(3);
    invprm(3, p, inverse);
    EXPECT_EQ(inverse, (Array<int>{2, 3, 1}));
    Array<double> x{10, 20, 30};
    // Gathering takes x(p(i)) into place i, so 30 comes first; scattering puts place i back into
    // p(i).
    dperm1(3, p, x);
    EXPECT_EQ(x, (Array<double>{30, 10, 20}));
    dscatr(3, p, x);
    EXPECT_EQ(x, (Array<double>{10, 20, 30}));
    icompos(3, inverse, p);
    EXPECT_EQ(inverse, (Array<int>{1, 2, 3}));
    EXPECT_EQ(ifindv(Array<int>{5, 7, 7}, 3, 7), 2);
    EXPECT_EQ(ifindv(p, 3, 9), 0);
}

TEST(SparseVectors, MeetInTheirCommonIndices) {
    const Array<double> xv{1, 2, 3}, yv{10, 20};
    const Array<int> xi{5, 2, 4}, yi{4, 6};
    // The junk shows that no cleared array is needed: places 2, 4, 5 and 6, named by either
    // vector, end at 0 and the others are untouched. With an empty vector the call leaves mark(4)
    // alone.
    Array<int> mark(6, 99);
    EXPECT_EQ(spdotm(xv, xi, 3, yv, yi, 2, mark), 30);
    EXPECT_EQ(mark, (Array<int>{99, 0, 99, 0, 0, 0}));
    mark.fill(99);
    EXPECT_EQ(spdotm(yv, yi, 2, xv, xi, 3, mark), 30);
    EXPECT_EQ(mark, (Array<int>{99, 0, 99, 0, 0, 0}));
    mark.fill(99);
    EXPECT_EQ(spdotm(xv, xi, 0, yv, yi, 2, mark), 0);
    EXPECT_EQ(mark(4), 99);
}

TEST(SparseVectors, AreUpdatedWithFill) {
    Array<double> xv{1, 2, 0, 0};
    Array<int> xi{5, 4, 0, 0}, mark(6, 99);
    int nx = 2;
    // Computes 2x + 3y: index 5 is shared and becomes 2 * 1 + 3 * 1 = 5, index 4 just doubles, and
    // index 6 is appended as fill, so the arrays need spare room. mark holds the place of an index
    // in x, 1 for index 5.
    spaxpby(2, xv, xi, nx, 3, Array<double>{1, 1}, Array<int>{6, 5}, 2, mark);
    EXPECT_EQ(nx, 3);
    EXPECT_EQ(xv, (Array<double>{5, 4, 3, 0}));
    EXPECT_EQ(xi, (Array<int>{5, 4, 6, 0}));
    EXPECT_EQ(mark(5), 1);
}

TEST(SparseVectors, AreFilteredInTheirOrder) {
    const struct {
        const char* op;
        Array<int> left;
    } cases[] = {{"le", {2, 3}}, {"LT", {3}}, {"ge", {1, 2}}, {"GT", {1}}, {"Le", {1, 2, 3}}};
    // An operator in mixed case, such as Le, is not recognised and filters nothing.
    for (const auto& c : cases) {
        Array<double> x{3, 2, 1};
        Array<int> ix{1, 2, 3};
        int n = 3;
        dfiltop(c.op, x, ix, n, 2);
        ix.resize(n);
        EXPECT_EQ(ix, c.left) << c.op;
    }
}

TEST(PlaneRotation, TakesItsPairToTheFirstAxis) {
    // The result takes the sign of the larger of the two by magnitude, so (-4, 3) goes to -5 but
    // (-3, 4) to 5. job is 1 when a is 0 and 2 when b is 0.
    const struct {
        double a, b, r;
        int job;
    } cases[] = {{3, 4, 5, 0}, {-3, 4, 5, 0}, {-4, 3, -5, 0}, {0, 3, 3, 1}, {7, 0, 7, 2}};
    for (const auto& c : cases) {
        double a = c.a, b = c.b, cs = 0, sn = 0;
        int job;
        grotgen(a, b, cs, sn, job);
        EXPECT_EQ(job, c.job);
        EXPECT_DOUBLE_EQ(a, c.r);
        EXPECT_EQ(b, 0);
        // grotgen has overwritten the pair, so it is restored before the stored rotation is
        // applied to it.
        a = c.a, b = c.b;
        grotap(a, b, cs, sn, job);
        EXPECT_DOUBLE_EQ(a, c.r);
        EXPECT_NEAR(b, 0, 1e-15);
    }
}

}  // namespace
}  // namespace torvenix

/*
 * Checks how arrays grow, give memory back and reuse it, and how views count. The reserve tests
 * compare addresses and page residency, so they depend on the order of the allocations. A Reserve
 * is declared before the arrays that draw on it, since locals are destroyed in reverse order; the
 * test that turns this round expects the process to die.
 */
#include "kx4/platform/array.h"

#include <sys/mman.h>

#include "tests/support/support.h"

namespace torvenix {
namespace {

TEST(Array, GrowsAndKeepsItsContents) {
    Array<int> v{1, 2, 3};
    v.resize(1000);
    v(1000) = 7;
    v.resize(3);
    EXPECT_EQ(v, (Array<int>{1, 2, 3}));
    v.append(4);
    EXPECT_EQ(v, (Array<int>{1, 2, 3, 4}));
}

TEST(Array, RefusesLengthsBeyondItsRange) {
    EXPECT_THROW(Array<double>(-1), std::bad_alloc);
    // 2^62 doubles would need 2^65 bytes, more than 64 bits can count.
    EXPECT_THROW(Array<double>(std::int64_t{1} << 62), std::bad_alloc);
}

TEST(Array, IsFilledWithAValueThatItsTypeTakesForEmpty) {
    struct Node {
        int size = 1;
    };
    EXPECT_EQ(Array<Node>(3, Node{})(3).size, 1);
}

TEST(Array, TakesFromTheReserveWhatOthersGaveBack) {
    constexpr int length = 100'000;
    const Reserve reserve(3 * sizeof(int) * length);
    Array<int> first(length, 1), second(length, 2);
    const int* const place = first.data();
    first.release();
    Array<int> third(length / 2, 3), fourth(length / 4, 4);
    EXPECT_EQ(third.data(), place);
    // third fills half of the 100,000 elements that first gave back, and fourth takes 25,000 of
    // the other half, so it still lies before second.
    EXPECT_LT(fourth.data(), second.data());

    third.resize(10 * length);  // more than there is
    EXPECT_EQ(Array<int>(third.part(1, length / 2)), Array<int>(length / 2, 3));
    EXPECT_EQ(second, Array<int>(length, 2));
    third.release();
    fourth.release();
    EXPECT_EQ(Array<int>(length).data(), place);  // what was taken in pieces is whole again
}

TEST(Array, ThatOutgrowsTheReserveSendsItsIdlePagesBack) {
    constexpr int length = 2 << 20;  // four large pages
    const Reserve reserve(3 * sizeof(int) * length);
    Array<int> idle(length, 1);
    const Array<int> neighbour(length, 2);
    // mincore reports residency in bit 0 and takes only page-aligned addresses, so a return of 0
    // also shows that the run starts on a page. The address is captured now because idle gives it
    // up below.
    const auto resident = [first = idle.data()] {
        unsigned char page = 0;
        EXPECT_EQ(mincore(first, 1, &page), 0);
        return (page & 1) != 0;
    };
    idle.release();
    trim_reserve();
    EXPECT_TRUE(resident());  // it waits for the next array
    const Array<int> outside(2 * length);
    EXPECT_FALSE(resident());

    Array<int>(length, 3).release();
    EXPECT_TRUE(resident());
    trim_reserve();
    EXPECT_FALSE(resident());
    EXPECT_EQ(std::ranges::count(neighbour, 2), length);
}

TEST(View, TailsAndPartsCountFromOne) {
    const Array<int> v{1, 2, 3, 4};
    EXPECT_EQ(v.from(3)(1), 3);
    EXPECT_TRUE(v.from(5).empty());
    EXPECT_EQ(Array<int>(v.part(2, 2)), (Array<int>{2, 3}));
}

#ifdef KX4_CHECKED
TEST(View, IsCheckedInTheCheckedBuild) {
    const Array<int> v{1, 2, 3};
    EXPECT_DEATH(static_cast<void>(v(0)), "element 0 of a run of 3");
    EXPECT_DEATH(static_cast<void>(v(4)), "element 4 of a run of 3");
}

TEST(Array, MustNotOutliveTheReserve) {
    const auto outlive = [] {
        Array<int> late;
        // late is declared first and so destroyed last, after the reserve that was there when it
        // grew.
        const Reserve reserve(1'000'000);
        late.resize(100'000);
    };
    EXPECT_DEATH(outlive(), "outlives the reserve");
}
#endif

}  // namespace
}  // namespace torvenix

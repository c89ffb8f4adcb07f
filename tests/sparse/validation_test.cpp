/*
 * Checks the validation of matrices that come from outside and the merging of repeated entries.
 * Validation is driven by a table of small matrices with the code expected for each: 0 for a sound
 * one, 1001 for a column outside 1..n, 2001 for an order or pointers that do not fit the arrays.
 */
#include "kx4/sparse/validation.h"

#include "tests/support/support.h"

namespace torvenix {
namespace {

TEST(MatrixError, TellsWhatIsWrongWithAMatrixFromOutside) {
    constexpr int largest = std::numeric_limits<int>::max();
    const struct {
        const char* what;
        int n;
        Array<int> ia, ja;
        int error;
    } cases[] = {
        {"sound", 3, {1, 3, 3, 4}, {3, 1, 2}, 0},
        {"no rows", 0, {1}, {}, 0},
        {"room behind the entries", 1, {1, 2}, {1, 77}, 0},
        {"column 0", 2, {1, 2, 3}, {1, 0}, 1001},
        {"column n + 1", 2, {1, 2, 3}, {3, 1}, 1001},
        {"a negative order", -1, {1}, {}, 2001},
        {"a missing pointer", 2, {1, 2}, {1}, 2001},
        {"rows that begin at 0", 1, {0, 1}, {1, 1}, 2001},
        {"falling pointers, right at the end", 3, {1, 5, 1, 3}, {1, 2}, 2001},
        {"more entries than there are", 1, {1, largest}, {1}, 2001},
        {"pointers that overflowed", 2, {1, largest, -largest}, {1}, 2001},
    };
    // The name of the case goes into the message, as the loop would not otherwise tell which row
    // failed.
    for (const auto& c : cases) EXPECT_EQ(matrix_error(c.n, c.ia, c.ja), c.error) << c.what;
}

TEST(AddDuplicates, AddsWhereAColumnStoodFirst) {
    Array<int> ia{1, 3, 7, 8}, ja{3, 1, 2, 3, 2, 2, 3};
    Array<double> a{1, 2, 3, 4, 5, 6, 7};
    // Row 2 lists column 2 three times: 3 + 5 + 6 = 14 stays at the first position, before column
    // 3, and row 3 moves up to position 5.
    add_duplicates(3, ia, ja, a);
    EXPECT_EQ(ia, (Array<int>{1, 3, 5, 6}));
    EXPECT_EQ(ja, (Array<int>{3, 1, 2, 3, 3}));
    EXPECT_EQ(a, (Array<double>{1, 2, 14, 4, 7}));

    // Columns beyond the rows.
    ia = {1, 4, 6};
    ja = {3, 1, 3, 3'000'000, 3'000'000};
    a = {1, 2, 4, 5, 6};
    add_duplicates(2, ia, ja, a);
    EXPECT_EQ(ia, (Array<int>{1, 3, 4}));
    EXPECT_EQ(ja, (Array<int>{3, 1, 3'000'000}));
    EXPECT_EQ(a, (Array<double>{5, 2, 11}));
}

}  // namespace
}  // namespace torvenix

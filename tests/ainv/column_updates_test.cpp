/*
 * Exercises the update steps of the approximate inverses on lists kept in pools, from plain bucket
 * updates to block updates and reflections. Helpers turn dense rows into a pool with a chosen
 * amount of free room and turn pools back into dense rows, checking their structure on the way.
 * Several tests sweep over the free room, so that an update meets success, compaction and a full
 * pool at different points. After each step the work arrays have to be zero again, because the
 * next step relies on that.
 */
#include "kx4/ainv/column_updates.h"

#include <set>

#include "kx4/common/vectors.h"
#include "tests/support/support.h"

namespace torvenix::testing {
namespace {

/// The rows of `lists`, packed into a pool with `free` places behind them.
dspool pool_of(const Dense& lists, int free) {
    dspool pool;
    for (const auto& list : lists) {
        // Lists lie one behind the other without gaps, so each starts right after the highest
        // place used so far. An empty list gets a start too, with length 0.
        pool.start.append(pool.hwm + 1);
        for (int i = 1; i <= std::ssize(list); ++i)
            if (list[i - 1] != 0) {
                pool.ind.append(i);
                pool.val.append(list[i - 1]);
            }
        pool.len.append(static_cast<int>(pool.ind.size()) - pool.hwm);
        pool.hwm = static_cast<int>(pool.ind.size());
    }
    // Free places have index 0. The loop runs once more than there are free places, and that last
    // place gets index 1, which marks it as taken and closes the pool. Even a pool with no free
    // room therefore has this one place behind its lists.
    for (int k = 0; k <= free; ++k) {
        pool.ind.append(k == free);
        pool.val.append(0);
    }
    pool.size = static_cast<int>(pool.ind.size());
    return pool;
}

/// Lists of indices alone show ones.
Dense picture(const dspool& pool) {
    const int n = static_cast<int>(pool.len.size());
    // A damaged pool is reported here, before its entries are read. The sum further down makes an
    // index stored twice in a list visible as a wrong value.
    EXPECT_STREQ(pool.fault(n), nullptr);
    Dense lists(n, std::vector<double>(n));
    for (int j = 1; j <= n; ++j)
        for (int p = pool.start(j); p < pool.start(j) + pool.len(j); ++p)
            lists[j - 1][pool.ind(p) - 1] += pool.val.empty() ? 1 : pool.val(p);
    return lists;
}

int stored(const dspool& pool) { return isumi(static_cast<int>(pool.len.size()), pool.len, 1); }

dsfactor factor_of(const Dense& columns, int free_in_columns, int free_in_rows) {
    dsfactor f{pool_of(columns, free_in_columns), pool_of(transposed(columns), free_in_rows)};
    // The row lists carry indices only, so picture shows them as ones and they can be compared
    // with a pattern.
    f.rows.val.release();
    f.entries = stored(f.columns);
    return f;
}

aibuckets empty_buckets(int n, int free) { return {pool_of(Dense(n), free), Array<int>(n, 0), Array<int>(n, 0)}; }

// Sets up a pivot vector by its entries off the diagonal; the pivot itself is given apart.
void load(aistep& step, const Array<int>& indices, const Array<double>& values, double pivot) {
    step.pn = static_cast<int>(indices.size());
    icopy1(step.pn, indices, step.pind);
    dcopy1(step.pn, values, step.pval);
    step.pivot = pivot;
}

// With the rows of U as pivot vectors, the lists become the rows of its inverse, each times its pivot.
TEST(BucketUpdates, InvertATriangleInPoolsOfEverySize) {
    const Matrix u = upper_triangle(convection_2d(3));
    const int n = u.n;
    // Reversing the numbers makes the update work with labels that differ from the positions, so a
    // mix-up of the two cannot go unnoticed.
    Array<int> mirror(n);
    for (int i = 1; i <= n; ++i) mirror(i) = n + 1 - i;
    std::set<std::pair<int, bool>> outcomes;  // status, compacted
    for (int free = 0; free < 200; ++free) {
        aibuckets b = empty_buckets(n, free);
        aistep step(n);
        poolstatus status = room_found;
        for (int k = 1; k <= n && status == room_found; ++k) {
            // The diagonal is the first entry of its row, so the entries of the pivot vector begin
            // one place later and the diagonal serves as the pivot.
            const int first = u.ia(k) + 1, count = u.ia(k + 1) - first;
            load(step, Array<int>(u.ja.part(first, count)), Array<double>(u.a.part(first, count)), u.a(u.ia(k)));
            icompos(count, step.pind, mirror);
            status = aibkup1(n, n, b, step, 0, 0, k, mirror);
            // Both work arrays must come back clean even when the pool was too small.
            ASSERT_EQ(step.w, Array<double>(n, 0.0));
            ASSERT_EQ(dmaxa(step.nj, step.mult), 0);
        }
        const Dense x = picture(b.lists);
        EXPECT_EQ(b.entries, stored(b.lists));
        outcomes.insert({status, b.lists.compactions > 0});
        if (status != room_found) continue;
        Dense left = product(x, dense(u));
        // Each list is a row of the inverse times its pivot, so the product with U has the pivots
        // on its diagonal. Dividing by them has to give the identity.
        for (int i = 0; i < n; ++i) left[i][i] /= u.a(u.ia(i + 1));
        EXPECT_LT(largest_difference(left, identity(n)), 1e-14) << free;
    }
    // The sweep is worth its time only if it reaches stops and completions, each with and without
    // a compaction.
    EXPECT_EQ(outcomes.size(), 4u);
}

TEST(BucketUpdates, ThresholdsAndTheSignsOfTheSecondKind) {
    const Array<int> same{1, 2, 3, 4};
    // Two pivot steps are enough for list 1 to be changed after it was filled. Only the first two
    // lists are returned.
    const auto two_steps = [&](auto update, double relative, double absolute) {
        aibuckets b = empty_buckets(4, 30);
        aistep step(4);
        load(step, {4, 3, 2}, {1, 3, 4}, 0.5);
        EXPECT_EQ(update(4, 4, b, step, relative, absolute, 1, same), room_found);
        load(step, {3}, {1}, 2);
        EXPECT_EQ(update(4, 4, b, step, relative, absolute, 2, same), room_found);
        return Dense{picture(b.lists)[0], picture(b.lists)[1]};
    };
    // Step 1 puts -4, -3 and -1 into list 1. Step 2 divides the -4 by its pivot 2, and the -3
    // becomes -3 - (-2) * 1 = -1. An absolute threshold of 1 then removes the entries of size
    // exactly 1.
    EXPECT_EQ(two_steps(aibkup1, 0, 0), (Dense{{1, -2, -1, -1}, {0, 1, -1, 0}}));
    EXPECT_EQ(two_steps(aibkup1, 0, 1), (Dense{{1, -2, 0, 0}, {0, 1, 0, 0}}));
    // The second kind divides at once and puts -1 / pivot on the diagonal: list 1 begins as (-2,
    // 8, 6, 2), then 8 becomes -4 and 6 becomes 6 + 4 = 10.
    EXPECT_EQ(two_steps(aibkup2, 0, 0), (Dense{{-2, -4, 10, 2}, {0, -0.5, 0.5, 0}}));
    EXPECT_EQ(two_steps(aibkup2, 1, 0), (Dense{{-2, -4, 10, 0}, {0, -0.5, 0, 0}}));
}

TEST(BlockUpdate, AgreesWithTheDenseUpdateOrStopsWithSoundPools) {
    // Column 1 is the pivot column, and gains (1, 1); rows 2 and 5 are the block.
    const Dense columns{
        {0, 1, 2, 0.25, 3}, {0, 5, 0, 1, 0}, {0, 0, 0.5, 0, 0.75}, {0, 0, 4.25, 0, 0}, {0, 0, 0, 0, 1}};
    // For column 2 the update is (0, 5, 0, 1, 0) - 1 * (1, 1, 2, 0.25, 3) = (-1, 4, -2, 0.75, -3).
    // The -3 lies in block row 5 and leaves the column, while the 4 in its own row stays. Column 4
    // loses its 4.25 - 4 = 0.25, which does not exceed the tolerance.
    const Dense updated{
        {0, 1, 2, 0.25, 3}, {-1, 4, -2, 0.75, 0}, {0, 0, 0, 0, 0}, {-2, 0, 0, -0.5, 0}, {2, 0, 4, 0.5, 7}};
    const Array<int> mark{0, 3, 0, 0, 3};
    std::set<int> statuses;
    // One number encodes three amounts of free room. For example, 500 gives 500 % 12 = 8 places
    // for the columns, 41 % 12 = 5 for the rows and 500 / 144 = 3 for the collector.
    for (int room = 0; room < 12 * 12 * 8; ++room) {
        dsfactor f = factor_of(columns, room % 12, room / 12 % 12);
        aicollector collector{pool_of(Dense(5), room / 144), Array<int>(5, 0)};
        aistep step(5);
        step.jlist = {5, 2, 3, 4};
        step.mult = {-2, 1, 0.25, 2};
        step.nj = 4;
        step.pivot = 4;
        const poolstatus status = aiupdrc(5, f, step, 0.25, 1, 3, collector, mark);
        statuses.insert(status);
        ASSERT_EQ(step.w, Array<double>(5, 0.0));
        ASSERT_EQ(dmaxa(step.pn, step.pval), 0);
        ASSERT_EQ(f.entries, stored(f.columns));
        ASSERT_STREQ(collector.lists.fault(5), nullptr);
        // Rows and columns must describe the same pattern after a stop as well, since the caller
        // may enlarge a pool and go on.
        dspool pattern = f.columns;
        pattern.val.release();
        if (collector.entries > 0) pattern.empty(1);  // the pivot column has left the row lists
        ASSERT_EQ(transposed(picture(f.rows)), picture(pattern));
        if (status != room_found) continue;
        ASSERT_EQ(picture(f.columns), updated);
        ASSERT_EQ(Array<int>(step.jlist.part(1, step.nj)), (Array<int>{5, 2, 3, 4, 4}));
        ASSERT_EQ(Array<double>(step.mult.part(1, step.nj)), (Array<double>{2, -3, 0, -2, -6}));
        ASSERT_EQ(collector.lists.val(collector.first(3)), -0.25);
        ASSERT_EQ(collector.lists.hwm, 0);
        ASSERT_EQ(collector.entries, 6);
    }
    // Success and both kinds of full pool have to occur in the sweep, or the checks above would
    // have missed a way out.
    EXPECT_EQ(statuses, (std::set<int>{0, 11, 12}));
}

TEST(BlockUpdate, GoesOnWithTheSameBlockAfterAFullCollector) {
    dsfactor f = factor_of({{1, 1, 1}, {0, 1, 0}, {0, 0, 1}}, 9, 9);
    aicollector collector{pool_of(Dense(3), 2), Array<int>(3, 0)};
    const Array<int> mark{1, 1, 1};
    aistep step(3);
    // The index expression also sets the length of the list to 1.
    step.jlist(step.nj = 1) = 3;
    step.mult(1) = step.pivot = 1;
    ASSERT_EQ(aiupdrc(3, f, step, 0, 1, 1, collector, mark), column_pool_full);
    // Growing must keep what the collector gathered before the stop, because the second call
    // continues the same block with the next pivot.
    collector.lists.grow(5);
    step.nj = 0;
    EXPECT_EQ(aiupdrc(3, f, step, 0, 2, 1, collector, mark), room_found);
    EXPECT_STREQ(collector.lists.fault(3), nullptr);
}

TEST(Reflection, StaysFiniteWhenTheReplacedPivotCancelsTheDiagonal) {
    // The norm sqrt(2) is below the limit 2, so the pivot becomes 1. Added to the diagonal -1 it
    // would leave 0 as a divisor.
    dsfactor f = factor_of({{-1, 1}, {0, 1}}, 0, 0);
    aistep step(2);
    aihhpiv(2, f, step, 1, 1, 2, 1, 0);
    EXPECT_EQ(picture(f.columns)[0], (std::vector<double>{1, 0.5}));
}

TEST(Reflection, FindsAColumnThatMeetsOnlyTheUnitRow) {
    // Columns 1 and 2 share no stored row. What connects them is the unit in row 2 that the
    // reflected column has in addition to its own entries.
    dsfactor f = factor_of(identity(3), 0, 0);
    aistep step(3);
    aihhpiv(3, f, step, 1, 2, 0, 1, 0);
    EXPECT_EQ(Array<int>(step.jlist.part(1, step.nj)), Array<int>{2});
}

TEST(Reflection, MapsTheColumnToItsPivotAndFindsWhatItChanges) {
    const Dense columns{{-3, 4, 0, 0}, {0, 0.5, 0, 1}, {2, 0, 1, 0}, {0, 0, 0, 7}};
    const auto reflect = [&](int j, int unit, double small, double drop, const Array<int>& changed) {
        dsfactor f = factor_of(columns, 0, 0);
        aistep step(4);
        aihhpiv(4, f, step, j, unit, small, 8, drop);
        EXPECT_EQ(Array<int>(step.jlist.part(1, step.nj)), changed);
        EXPECT_EQ(step.w, Array<double>(4, 0.0));
        EXPECT_EQ(step.marker, Array<int>(4, 0));
        return std::pair{step, picture(f.columns)[j - 1]};
    };
    // The column (-3, 4) has norm 5, and the pivot takes the sign of its diagonal. The vector is
    // (-3 - 5, 4) / -8 = (1, -0.5), and the factor 2 / (1 + 0.25) = 1.6 scales the products 2 and
    // -0.25 with columns 3 and 2. Column 4 meets neither row and is not listed.
    const auto [step, v] = reflect(1, 1, 0, 0, {3, 2});
    EXPECT_EQ(step.pivot, -5);
    EXPECT_EQ(v, (std::vector<double>{1, -0.5, 0, 0}));
    EXPECT_DOUBLE_EQ(step.mult(1), 1.6 * 2);
    EXPECT_DOUBLE_EQ(step.mult(2), 1.6 * -0.25);
    reflect(1, 1, 0, 0.05, {3});  // the product 0.25 is just too small
    // The unit in row 3 adds the 1 of column 3 to the product, which makes 2 + 1 = 3.
    EXPECT_DOUBLE_EQ(reflect(1, 3, 0, 0, {3, 2}).first.mult(1), 1.6 * 3);
    EXPECT_EQ(reflect(1, 1, 6, 0, {}).first.pivot, 8);           // replaced
    EXPECT_EQ(reflect(1, 4, 0, 0, {}).second, columns.front());  // the last step
}

TEST(Lists, CompactionFromAFirstPlaceSharesTheFreeRoom) {
    const Dense lists{{1, 2, 0}, {3, 4, 5}, {0, 6, 7}};
    for (const bool values : {true, false}) {
        dspool pool = pool_of(lists, 8);
        pool.empty(2);
        int room = -1;
        if (values) dspcmpa(3, pool, 4, 2, room);
        else dspcmpb(3, pool, 4, room);
        // The 8 free places and the 3 given up by list 2 make 11. The shares are rounded down, to
        // 2 with values and 1 without.
        EXPECT_EQ(room, values ? 11 / 4 : 11 / 8);
        EXPECT_EQ(pool.start, (Array<int>{1, 4, 4}));
        EXPECT_EQ(pool.hwm, 5 + room);
        EXPECT_EQ(picture(pool), (Dense{lists[0], {0, 0, 0}, lists[2]}));
    }
}

TEST(Lists, TheirNormDoesNotOverflow) {
    // The square of 3e200 is beyond the range of a double, so the norm needs scaling. The place is
    // where the list holds its own number: list 1 has no index 1 and gives 0, while list 2 has
    // index 2 at place 3 of the pool.
    const dspool pool = pool_of({{0, 3e200, -4e200}, {0, 2, 0}, {}}, 0);
    int place;
    EXPECT_DOUBLE_EQ(dslnorm(pool, 1, place), 5e200);
    EXPECT_EQ(place, 0);
    EXPECT_EQ(dslnorm(pool, 2, place), 2);
    EXPECT_EQ(place, 3);
    EXPECT_EQ(dslnorm(pool, 3, place), 0);
}

TEST(UnitPattern, KeepsValuesOnlyRightOfTheLeadingBlock) {
    const Matrix m = matrix({{2, 3, 4}, {5, 0, 6}, {7, 0, 8}});
    Matrix b = m;
    aiunipt(3, 2, m.ia, m.ja, m.a, b.ia, b.ja, b.a);
    EXPECT_EQ(dense(b), (Dense{{1, 0, 4}, {0, 0, 6}, {1, 0, 1}}));
}

}  // namespace
}  // namespace torvenix::testing

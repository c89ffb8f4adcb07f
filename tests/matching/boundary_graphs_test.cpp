/*
 * Checks a level-by-level search from a root and the merging of two boundary graphs. The merge
 * runs on random sets, and the expected neighbours are kept by vertex number, because the two
 * inputs refer to vertices by places in different arrays. A last test wants the run to end when a
 * vertex stands twice on one side.
 */
#include "kx4/matching/boundary_graphs.h"

#include <random>
#include <set>

#include "tests/support/support.h"

namespace torvenix {
namespace {

using namespace testing;

TEST(LevelStructure, TakesEligibleVerticesLevelByLevel) {
    // The cycle 1-2-3-4-5-6 with vertex 7 alone; 4 is masked out, 5 carries a negative mask.
    const Array<int> xadj{1, 3, 5, 7, 9, 11, 13, 13}, adjncy{2, 6, 1, 3, 2, 4, 3, 5, 4, 6, 5, 1};
    // Entries levels(l) to levels(l + 1) - 1 of list form level l, here {1}, {2, 6} and {3, 5}.
    // Mode 0 leaves 0 in the mask of the vertices reached, mode 1 their level and mode 2 the 8
    // given in the call; the others keep their mask.
    const struct {
        int root, mode;
        Array<int> levels, list, mask;
    } cases[] = {
        {1, 0, {1, 2, 4, 6}, {1, 2, 6, 3, 5}, {0, 0, 0, 9, 0, 0, 1}},
        {1, 1, {1, 2, 4, 6}, {1, 2, 6, 3, 5}, {1, 2, 3, 9, 3, 2, 1}},
        {1, 2, {1, 2, 4, 6}, {1, 2, 6, 3, 5}, {8, 8, 8, 9, 8, 8, 1}},
        {7, 2, {1, 2}, {7}, {1, 1, 1, 9, -1, 1, 8}},
    };
    for (const auto& c : cases) {
        Array<int> mask{1, 1, 1, 9, -1, 1, 1}, levels(8), list(7);
        int count;
        rootlvl(c.root, xadj, adjncy, count, levels, list, mask, c.mode, 8, 5);
        EXPECT_EQ(count + 1, c.levels.size());
        list.resize(levels(count + 1) - 1);
        levels.resize(count + 1);
        EXPECT_EQ(levels, c.levels);
        EXPECT_EQ(list, c.list);
        EXPECT_EQ(mask, c.mask);
    }
}

TEST(BoundaryGraph, UnitesTheListsOfBothSets) {
    for (unsigned seed = 1; seed <= 100; ++seed) {
        std::mt19937 next(seed);
        const auto coin = [&] { return next() % 2 == 0; };
        // Vertices 1..20 may stand on the one side, 21..40 on the other.
        std::set<int> expected[41];
        Array<int> g, xadj{1}, adjncy, on_other_side;
        for (int v = 21; v <= 40; ++v)
            if (coin()) on_other_side.append(v);
        for (int v = 1; v <= 20; ++v)
            if (coin()) g.append(v);
        const int m1 = static_cast<int>(g.size());
        // adjncy holds places in g, so the one side must fill 1..m1 before the other side is added
        // behind it.
        for (const int v : on_other_side) g.append(v);
        for (int i = 1; i <= m1; ++i) {
            for (int place = m1 + 1; place <= g.size(); ++place)
                if (next() % 4 == 0) {
                    adjncy.append(place);
                    expected[g(i)].insert(g(place));
                }
            xadj.append(static_cast<int>(adjncy.size()) + 1);
        }
        // The second set lists the one side from the other.
        Array<int> h, sptr{1}, sidx;
        for (int v = 21; v <= 40; ++v)
            if (coin()) h.append(v);
        const int k = static_cast<int>(h.size());
        for (int v = 1; v <= 20; ++v)
            if (coin()) h.append(v);
        const int m = static_cast<int>(h.size());
        for (int r = 1; r <= k; ++r) {
            for (int c = k + 1; c <= m; ++c)
                if (next() % 4 == 0) {
                    sidx.append(c);
                    // List r belongs to a vertex of the other side, so the merge has to turn these
                    // lists around: entry c makes h(r) a neighbour of h(c).
                    expected[h(c)].insert(h(r));
                }
            sptr.append(static_cast<int>(sidx.size()) + 1);
        }
        std::set<int> rows(g.begin(), g.begin() + m1);
        rows.insert(h.begin() + k, h.end());

        // The merge works in place and needs room for up to 40 vertices and for the entries of
        // both inputs.
        g.resize(41);
        xadj.resize(42);
        adjncy.resize(adjncy.size() + sidx.size() + 1);
        Array<int> mark(40);
        int count, count2;
        bndmrg(40, m1, k, m, xadj, adjncy, sptr, sidx, g, h, count, count2, mark);
        EXPECT_EQ(std::set<int>(g.begin(), g.begin() + count), rows);
        for (int i = 1; i <= count; ++i) {
            std::set<int> found;
            for (int p = xadj(i); p < xadj(i + 1); ++p) {
                // The other side stands behind the rows, in places count + 1 to count2, and mark
                // leads from a vertex back to its place.
                EXPECT_GT(adjncy(p), count);
                EXPECT_LE(adjncy(p), count2);
                found.insert(g(adjncy(p)));
                EXPECT_EQ(mark(g(adjncy(p))), adjncy(p));
            }
            EXPECT_EQ(found, expected[g(i)]) << "seed " << seed;
        }
    }
}

TEST(BoundaryGraph, EndsTheRunWhenAVertexIsListedTwice) {
    Array<int> xadj(9), adjncy(9), g(9), mark(9);
    int count, count2;
    const auto merge = [&](int m1, int k, int m, const Array<int>& h) {
        // With 5 in every place of g, m1 = 2 is enough to list a vertex twice. Both arrays are
        // refilled because a merge writes to them.
        xadj.fill(1);
        g.fill(5);
        bndmrg(9, m1, k, m, xadj, adjncy, Array<int>{1, 1}, {}, g, h, count, count2, mark);
    };
    EXPECT_EQ(fatal_report([&] { merge(2, 0, 0, {}); }), "  Pruser\n");
    EXPECT_EQ(fatal_report([&] { merge(1, 1, 3, {1, 2, 2}); }), "");
}

}  // namespace
}  // namespace torvenix

/*
 * Checks postmt, which finds the cheapest streets to walk twice so that a closed walk covers every
 * street, and eultour, which lays out such a walk. Tour turns a list of streets into adjacency
 * arrays, and solve runs postmt on them and keeps the printed text. The random test takes its
 * expected totals from two references: all subsets of streets for small towns, and shortest paths
 * with dpmatch for larger ones. It then rebuilds the steps from the arrays and counts them against
 * the streets.
 */
#include "kx4/matching/postman.h"

#include <algorithm>
#include <random>
#include <set>

#include "kx4/matching/perfect.h"
#include "tests/support/support.h"

namespace torvenix::testing {
namespace {

// An undirected edge; Tour enters it in the rows of both ends.
struct Street {
    int from, to, cost;
};

// Rows follow the order of the streets. Before solve, cst holds the cost of each entry; afterwards
// row v lists the vertices from which the walk enters v, closed by a 0 where the row has room
// left.
struct Tour {
    Array<int> ia{1}, ja, cst;
    std::int64_t total = -1;
    int start = 0;
    std::string screen;

    // A loop meets both conditions and takes two places in its own row, so the length of a row is
    // the degree of its vertex.
    Tour(int n, const std::vector<Street>& streets) {
        for (int v = 1; v <= n; ++v) {
            for (const auto& [from, to, cost] : streets) {
                if (from == v) ja.append(to), cst.append(cost);
                if (to == v) ja.append(from), cst.append(cost);
            }
            ia.append(static_cast<int>(ja.size()) + 1);
        }
    }
    // Returns the object itself, so a result obtained from a temporary has to be copied, as the
    // callers do, and not bound to a reference.
    Tour& solve(int top = std::numeric_limits<int>::max()) {
        const ScriptedConsole console;
        postmt(static_cast<int>(ia.size()) - 1, 0, total, ja, cst, ia, top, start, 0);
        screen = console.transcript();
        return *this;
    }
};

/// Connected, with parallel streets and loops.
std::vector<Street> town(int n, int extra, int dearest, std::mt19937& random) {
    const auto draw = [&](int count) { return static_cast<int>(random() % count); };
    std::vector<Street> streets;
    // Each vertex is joined to one of the up to five vertices before it, which makes the town
    // connected.
    for (int v = 2; v <= n; ++v) streets.push_back({v, v - 1 - draw(std::min(v - 1, 5)), draw(dearest + 1)});
    for (int k = 1; k <= extra; ++k) streets.push_back({1 + draw(n), 1 + draw(n), draw(dearest + 1)});
    return streets;
}

int cheapest_of_all_subsets(const std::vector<Street>& streets) {
    int least = std::numeric_limits<int>::max();
    // A set bit means that the street is walked twice. Its ends then keep their parity, so only
    // the other streets count in odd; the walk exists when that leaves no odd vertex. Walking
    // every street twice qualifies too, so a result is certain.
    for (unsigned twice = 0; twice < 1u << streets.size(); ++twice) {
        int odd = 0, cost = 0;
        for (size_t e = 0; e < streets.size(); ++e)
            if (twice >> e & 1) cost += streets[e].cost;
            else odd ^= (1 << streets[e].from) ^ (1 << streets[e].to);
        if (odd == 0) least = std::min(least, cost);
    }
    return least;
}

double cheapest_pairing_of_odd_vertices(int n, const std::vector<Street>& streets) {
    // 1e15 stands for no connection. It exceeds the length of the paths used here and stays below
    // the 1e40 given to dpmatch.
    Dense distance(n + 1, std::vector<double>(n + 1, 1e15));
    std::vector<int> degree(n + 1), odd;
    for (const auto& [i, j, cost] : streets) {
        distance[i][j] = distance[j][i] = std::min<double>(distance[i][j], cost);
        ++degree[i], ++degree[j];
    }
    // Shortest paths between all pairs; k must be the outermost loop, since each pass builds on
    // paths through the lower vertices.
    for (int k = 1; k <= n; ++k)
        for (int i = 1; i <= n; ++i)
            for (int j = 1; j <= n; ++j) distance[i][j] = std::min(distance[i][j], distance[i][k] + distance[k][j]);
    Array<double> triangle;
    for (int v = 1; v <= n; ++v) {
        if (degree[v] % 2 == 0) continue;
        // Distances to the odd vertices found earlier are appended row by row, which is the packed
        // triangle that dpmatch expects.
        for (const int u : odd) triangle.append(distance[v][u]);
        odd.push_back(v);
    }
    Array<int> mate(odd.size());
    double total;
    dpmatch(static_cast<int>(odd.size()), total, mate, triangle, 1e40, 0);
    return total;
}

TEST(Postman, ListsTheDuplicatesAndRecordsTheWalk) {
    // Vertices 2 and 4 have three streets each. The way 2-3-4 costs 2, against 5 by way of vertex
    // 1 and 9 directly, so its two streets are doubled.
    const Tour tour = Tour(4, {{1, 2, 4}, {2, 3, 1}, {3, 4, 1}, {4, 1, 1}, {2, 4, 9}}).solve();
    EXPECT_EQ(tour.total, 2);
    EXPECT_EQ(tour.start, 1);
    EXPECT_EQ(tour.screen,
              "\n\n\n          LIST OF DUPLICATED EDGES :\n\n          (   3,   2)\n          (   4,   3)\n");
    // 1 2 (3 2) 4 (3 4) 1
    EXPECT_EQ(tour.cst, (Array<int>{4, 0, 1, 3, 0, 2, 4, 2, 3, 0}));
}

TEST(Postman, WalkGoesOnAtTheLowestVertexThatItHasEntered) {
    Tour tour(5, {{1, 2, 0}, {2, 3, 0}, {3, 1, 0}, {2, 4, 0}, {4, 5, 0}, {5, 2, 0}});
    Array<int> last(5);
    // Eultour is called directly, on two triangles that share vertex 2. The zero costs leave cst
    // empty for the walk.
    eultour(5, tour.ja, tour.cst, tour.ia, 0, last, tour.start = 3);
    EXPECT_EQ(tour.cst, (Array<int>{2, 0, 3, 5, 0, 0, 1, 0, 2, 0, 4, 0}));  // 3 2 1 3, then 2 4 5 2
    // The place of the last entry written in each row: row 2 begins at 3 and is entered twice,
    // hence 4.
    EXPECT_EQ(last, (Array<int>{1, 4, 7, 9, 11}));
}

TEST(Postman, FindsTheCheapestDuplicatesAndWalksEveryEdge) {
    std::mt19937 random(1);
    for (int trial = 0; trial < 900; ++trial) {
        const bool small = trial % 3 != 0;
        // Small towns have at most 8 vertices and 7 + 5 streets. Twelve streets of 100,000,000
        // still sum to less than the largest int, which the subset search needs.
        const int n = 2 + trial % (small ? 7 : 59), dearest[] = {2, 20, 1000, 100'000'000};
        const auto streets = town(n, static_cast<int>(random() % (small ? 6 : 2 * n)), dearest[trial % 4], random);
        const Tour tour = Tour(n, streets).solve();
        if (tour.screen.find("ERROR") != std::string::npos) {
            // The error is accepted only where no vertex is odd. Odd row starts mean even degrees
            // up to vertex n - 1, and the last degree is then even as well, since each street has
            // two ends.
            for (int v = 1; v <= n; ++v) ASSERT_EQ(tour.ia(v) % 2, 1) << trial;
            continue;
        }
        ASSERT_EQ(tour.total,
                  small ? cheapest_of_all_subsets(streets) : cheapest_pairing_of_odd_vertices(n, streets));

        std::multiset<std::pair<int, int>> steps;
        std::vector<int> surplus(n + 1);
        for (int v = 1; v <= n; ++v)
            for (int k = tour.ia(v); k < tour.ia(v + 1) && tour.cst(k) != 0; ++k) {
                // Steps are stored with the lower vertex first, so both directions of a street
                // compare equal.
                steps.insert(std::minmax(v, tour.cst(k)));
                ++surplus[v], --surplus[tour.cst(k)];
            }
        // A closed walk enters each vertex as often as it leaves it.
        EXPECT_EQ(surplus, std::vector<int>(n + 1)) << trial;
        // Each street takes one step out of the set; what remains are the second walks.
        for (const Street& street : streets)
            ASSERT_TRUE(steps.extract(std::minmax(street.from, street.to))) << trial;
        std::int64_t twice = 0;
        for (const auto& [i, j] : steps) {
            // Parallel streets look alike in the steps, so the cheapest of them is charged.
            int least = std::numeric_limits<int>::max();
            for (const auto& [from, to, cost] : streets)
                if (std::min(from, to) == i && std::max(from, to) == j) least = std::min(least, cost);
            twice += least;
        }
        EXPECT_EQ(twice, tour.total) << trial;
    }
}

TEST(Postman, RefusesWrongInput) {
    // In turn: no odd vertex at all, a negative cost, and a cost that is not below top.
    const std::pair<Tour, int> cases[] = {{Tour(3, {{1, 2, 1}, {2, 3, 1}, {3, 1, 1}}), 1000},
                                          {Tour(3, {{1, 2, 1}, {2, 3, -1}}), 1000},
                                          {Tour(2, {{1, 2, 1000}}), 1000}};
    for (const auto& [before, top] : cases) {
        const Tour tour = Tour(before).solve(top);
        EXPECT_EQ(tour.screen,
                  "\n\n\n\n\n          ERROR CONDITION:\n          THE INPUT DATA ARE NOT OK\n"
                  "          OR TOP IS TOO SMALL\n");
        // Refused input comes back unchanged, with a total of 0.
        EXPECT_EQ(std::tie(tour.total, tour.ja, tour.cst), std::tuple(0, before.ja, before.cst));
    }
    Tour one_way(2, {{1, 2, 8}});
    // The street now costs 8 in one direction and 2 in the other.
    one_way.cst(2) = 2;
    EXPECT_EQ(
        one_way.solve().screen,
        "\n\n\n\n\n          THE OPTIMALITY CONDITIONS ARE VIOLATED\n          PLEASE CHECK YOUR INPUT DATA\n");
}

}  // namespace
}  // namespace torvenix::testing

/*
 * Builds a cheapest perfect matching from a triangle of costs, guided by dual values on the
 * vertices. A greedy pass makes pairs of free vertices along tight edges, then each augmenting
 * search adds one pair until fewer than two vertices are left or no step below half of big
 * remains. The base class runs the search and calls back through the two overrides, which offer it
 * the reduced costs of edges at a blossom.
 */
#include "kx4/matching/perfect.h"

#include <algorithm>
#include <cmath>

#include "kx4/matching/blossoms.h"
#include "kx4/platform/channels.h"

namespace torvenix {
namespace {

/// The blossom method where every two vertices are joined.
class DenseMatching final : BlossomMatching {
public:
    DenseMatching(int n, ints mate, creals tri, double big) : BlossomMatching(n, mate), tri_(tri), big_(big) {}

    int match_greedily();
    /// Adds one pair; false when no finite cost leads to one.
    bool augment_once();
    double total(double tol) const;

private:
    // i and j must differ. Entries of smaller rows come first, so cost(4, 2) reads place 3 + 2 =
    // 5, while cost(3, 3) would read place 4, the cost of (4, 1).
    double cost(int i, int j) const { return i > j ? tri_(start(i) + j) : tri_(start(j) + i); }
    static std::int64_t start(std::int64_t i) { return (i - 1) * (i - 2) / 2; }
    double reduced(int i, int j) const { return cost(i, j) - dual_(i) - dual_(j); }

    void lower_from(int b) override { dpmslo(b); }
    void lower_to(int b) override { dpmslr(b); }
    void dpmslo(int b);
    void dpmslr(int b);

    const creals tri_;
    const double big_;
};

int DenseMatching::match_greedily() {
    int pairs = 0;
    for (int r = 1; r <= n_; ++r) {
        if (mate_(r) != 0) continue;
        double least = infinity;
        int partner = 0;
        for (int v = 1; v <= n_; ++v) {
            if (v == r) continue;
            const double c = cost(r, v) - dual_(v);
            // A new minimum drops the partner found so far, so r is paired only when a free vertex
            // attains the minimum over all vertices. With a dearer partner, no dual_(r) could make
            // that edge tight without exceeding the cost of another.
            if (c < least) partner = 0;
            if (c <= least && partner == 0 && mate_(v) == 0) partner = v;
            least = std::min(least, c);
        }
        if (partner == 0 || !(least < big_ / 2)) continue;
        mate_(r) = partner;
        mate_(partner) = r;
        dual_(r) = least;
        ++pairs;
    }
    return pairs;
}

void DenseMatching::dpmslo(int b) {
    for (int v = 1; v <= n_; ++v)
        if (top(v) != b && label(v) != inner) for_each_vertex(b, [&](int w) { lower({w, v}, reduced(w, v)); });
}

void DenseMatching::dpmslr(int b) {
    for_each_vertex(b, [&](int v) {
        for (int w = 1; w <= n_; ++w)
            if (top(w) != b && label(w) == outer) lower({w, v}, reduced(w, v));
    });
}

bool DenseMatching::augment_once() {
    begin_phase();
    for (;;) {
        double step;
        const int b = choose_step(step);
        if (b == 0 || !(step < big_ / 2)) return false;
        move_duals(step);
        if (act_on(b)) return true;
    }
}

double DenseMatching::total(double tol) const {
    double sum = 0;
    for (int u = 1; u <= n_; ++u) {
        const int v = mate_(u);
        // Takes each pair once, and passes over vertices left alone, whose mate is 0.
        if (v < u) continue;
        if (!(std::abs(reduced(u, v) + common_duals(u, v)) <= tol))
            write_text(standard_output, "0error : the optimality conditions are violated", std::string(10, ' '),
                       "edge (", fixed(u, 3), ",", fixed(v, 3), ")");
        sum += cost(u, v);
    }
    return sum;
}

}  // namespace

void dpmatch(int n, double& total, ints mate, creals tri, double big, double tol) {
    DenseMatching matching(n, mate, tri, big);
    int left = n - 2 * matching.match_greedily();
    while (left >= 2 && matching.augment_once()) left -= 2;
    total = matching.total(tol);
}

}  // namespace torvenix

#include "kx4/matching/perfect.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <vector>

#include "kx4/platform/channels.h"

namespace torvenix {
namespace {

constexpr double infinity = std::numeric_limits<double>::infinity();

/// An edge with a direction: `from` lies on the side that was there first.
struct Edge {
    int from = 0, to = 0;
    Edge turned() const { return {to, from}; }
};

/// Alternating trees grow from all unmatched vertices at once, over edges whose reduced cost is 0; dual values move
/// until there is a new one. An odd cycle of such edges becomes a blossom and acts as one vertex, its base, which
/// is the only one matched outside. Vertices are trivial blossoms with the same numbers.
class DenseMatching {
public:
    DenseMatching(int n, ints mate, creals tri, double big);

    int match_greedily();
    /// Adds one pair; false when no finite cost leads to one.
    bool augment_once();
    double total(double tol) const;

private:
    enum Label : char { none, outer, inner };
    struct Blossom {
        int parent = 0;  ///< the blossom around it
        int base = 0;
        Label label = none;
        Edge entry;        ///< inner: from the tree to this blossom
        double dual = 0;   ///< of a blossom that is not a vertex
        double slack = 0;  ///< least reduced cost from an outer vertex elsewhere, and its edge
        Edge tight;
        std::vector<int> parts;   ///< the cycle, beginning with the part that holds the base
        std::vector<Edge> links;  ///< from each part to the next one
    };

    double cost(int i, int j) const { return i > j ? tri_(start(i) + j) : tri_(start(j) + i); }
    static std::int64_t start(std::int64_t i) { return (i - 1) * (i - 2) / 2; }
    double reduced(int i, int j) const { return cost(i, j) - dual_(i) - dual_(j); }
    bool is_vertex(int b) const { return b <= n_; }
    int top(int v) const { return top_(v); }

    void begin_phase();
    void dpmslo(int b);
    void dpmslr(int b);
    void lower(int w, int v);
    int choose_step(double& step) const;
    void move_duals(double step);

    void grow(int b);
    void expand(int b);
    bool close(Edge edge);
    int next_outer(int b) const;
    void shrink(Edge edge, int common);
    void append_path(int from, int common, Blossom& blossom) const;
    void match_to_root(Edge edge);
    void move_base(int b, int v);
    void set_top(int b, int top);

    template <class Visit>
    void for_each_vertex(int b, Visit visit) const {
        if (is_vertex(b)) return visit(b);
        for (const int part : blossoms_[b].parts) for_each_vertex(part, visit);
    }

    const int n_;
    const ints mate_;
    const creals tri_;
    const double big_;
    Array<double> dual_;
    Array<int> top_;  ///< outermost blossom of a vertex
    std::vector<Blossom> blossoms_;
    std::vector<int> unused_;
};

DenseMatching::DenseMatching(int n, ints mate, creals tri, double big)
    : n_(n), mate_(mate), tri_(tri), big_(big), dual_(n, 0.0), top_(n), blossoms_(n + 1) {
    for (int v = 1; v <= n; ++v) {
        mate_(v) = 0;
        top_(v) = blossoms_[v].base = v;
    }
}

int DenseMatching::match_greedily() {
    int pairs = 0;
    for (int r = 1; r <= n_; ++r) {
        if (mate_(r) != 0) continue;
        double least = infinity;
        int partner = 0;
        for (int v = 1; v <= n_; ++v) {
            if (v == r) continue;
            const double c = cost(r, v) - dual_(v);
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

void DenseMatching::begin_phase() {
    for (int v = 1; v <= n_; ++v) {
        Blossom& b = blossoms_[top(v)];
        b.label = mate_(b.base) == 0 ? outer : none;
        b.slack = infinity;
    }
    for (int v = 1; v <= n_; ++v)
        if (blossoms_[top(v)].base == v && mate_(v) == 0) dpmslo(top(v));
}

/// The edge from the outer vertex w may be the cheapest one to the blossom of v.
void DenseMatching::lower(int w, int v) {
    Blossom& b = blossoms_[top(v)];
    const double c = reduced(w, v);
    if (!(c < b.slack)) return;
    b.slack = c;
    b.tight = {w, v};
}

/// Brings the slacks up to date after blossom b has become outer.
void DenseMatching::dpmslo(int b) {
    for (int v = 1; v <= n_; ++v)
        if (top(v) != b && blossoms_[top(v)].label != inner) for_each_vertex(b, [&](int w) { lower(w, v); });
}

/// Computes the slack of one blossom anew.
void DenseMatching::dpmslr(int b) {
    blossoms_[b].slack = infinity;
    for_each_vertex(b, [&](int v) {
        for (int w = 1; w <= n_; ++w)
            if (top(w) != b && blossoms_[top(w)].label == outer) lower(w, v);
    });
}

/// How far the duals can move, and the blossom that stops them. Of equal steps an outer blossom is taken, the last
/// one.
int DenseMatching::choose_step(double& step) const {
    step = infinity;
    int event = 0;
    for (int v = 1; v <= n_; ++v) {
        const Blossom& b = blossoms_[top(v)];
        const bool never_stops = b.label == inner && is_vertex(top(v));
        if (b.base != v || never_stops) continue;
        const double candidate = b.label == none ? b.slack : (b.label == outer ? b.slack : b.dual) / 2;
        if (b.label == outer ? candidate <= step : candidate < step) {
            step = candidate;
            event = top(v);
        }
    }
    return event;
}

void DenseMatching::move_duals(double step) {
    for (int v = 1; v <= n_; ++v) {
        Blossom& b = blossoms_[top(v)];
        const int sign = b.label == outer ? 1 : b.label == inner ? -1 : 0;
        dual_(v) += sign * step;
        if (b.base != v) continue;
        b.dual += 2 * sign * step;
        b.slack -= (1 + sign) * step;
    }
}

bool DenseMatching::augment_once() {
    begin_phase();
    for (;;) {
        double step;
        const int b = choose_step(step);
        if (b == 0 || !(step < big_ / 2)) return false;
        move_duals(step);
        switch (blossoms_[b].label) {
            case none: grow(b); break;
            case inner: expand(b); break;
            case outer:
                if (close(blossoms_[b].tight)) return true;
        }
    }
}

/// Blossom b joins a tree, and its mate behind it.
void DenseMatching::grow(int b) {
    blossoms_[b].label = inner;
    blossoms_[b].entry = blossoms_[b].tight;
    const int next = top(mate_(blossoms_[b].base));
    blossoms_[next].label = outer;
    dpmslo(next);
}

void DenseMatching::set_top(int b, int top) {
    for_each_vertex(b, [&](int v) { top_(v) = top; });
}

/// Gives an inner blossom back its parts. Those on the way of even length from its entry to its base stay in the
/// tree.
void DenseMatching::expand(int b) {
    const Blossom blossom = std::move(blossoms_[b]);
    blossoms_[b] = {};
    unused_.push_back(b);
    const int size = static_cast<int>(blossom.parts.size());
    for (const int part : blossom.parts) {
        blossoms_[part].parent = 0;
        blossoms_[part].label = none;
        set_top(part, part);
    }
    const int first = static_cast<int>(
        std::find(blossom.parts.begin(), blossom.parts.end(), top(blossom.entry.to)) - blossom.parts.begin());
    Edge entry = blossom.entry;
    const int way = first % 2 == 0 ? -1 : 1;  // parts 1 and 2, 3 and 4, ... are matched
    for (int p = first;; p += 2 * way) {
        const int part = blossom.parts[p % size];
        blossoms_[part].label = inner;
        blossoms_[part].entry = entry;
        if (p % size == 0) break;
        const int behind = p + way;
        blossoms_[blossom.parts[behind]].label = outer;
        entry = way > 0 ? blossom.links[behind] : blossom.links[behind - 1].turned();
    }
    for (const int part : blossom.parts)
        if (blossoms_[part].label != inner) dpmslr(part);
    for (const int part : blossom.parts)
        if (blossoms_[part].label == outer) dpmslo(part);
}

/// The outer blossom two steps nearer to the root of b; 0 behind it.
int DenseMatching::next_outer(int b) const {
    const int m = mate_(blossoms_[b].base);
    return m == 0 ? 0 : top(blossoms_[top(m)].entry.from);
}

/// Follows an edge between two outer blossoms: in one tree it closes a blossom, between two it completes a path.
bool DenseMatching::close(Edge edge) {
    std::vector<char> on_way(blossoms_.size(), false);
    for (int b = top(edge.to); b != 0; b = next_outer(b)) on_way[b] = true;
    int common = top(edge.from);
    while (common != 0 && !on_way[common]) common = next_outer(common);
    if (common != 0) {
        shrink(edge, common);
        return false;
    }
    match_to_root(edge);
    match_to_root(edge.turned());
    return true;
}

/// Appends the blossoms from the outer one `from` up to the common one, which is left out, with their links.
void DenseMatching::append_path(int from, int common, Blossom& blossom) const {
    while (from != common) {
        const int base = blossoms_[from].base, m = mate_(base), between = top(m);
        const Edge entry = blossoms_[between].entry.turned();
        blossom.parts.insert(blossom.parts.end(), {from, between});
        blossom.links.insert(blossom.links.end(), {Edge{base, m}, entry});
        from = top(entry.to);
    }
}

void DenseMatching::shrink(Edge edge, int common) {
    Blossom blossom;
    blossom.base = blossoms_[common].base;
    blossom.label = outer;
    blossom.slack = infinity;
    // From the common blossom down to one end of the edge, over it, and up again.
    append_path(top(edge.from), common, blossom);
    std::reverse(blossom.parts.begin(), blossom.parts.end());
    std::reverse(blossom.links.begin(), blossom.links.end());
    for (Edge& link : blossom.links) link = link.turned();
    blossom.parts.insert(blossom.parts.begin(), common);
    blossom.links.push_back(edge);
    append_path(top(edge.to), common, blossom);

    int b = static_cast<int>(blossoms_.size());
    if (unused_.empty()) {
        blossoms_.emplace_back();
    } else {
        b = unused_.back();
        unused_.pop_back();
    }
    for (const int part : blossom.parts) {
        blossoms_[part].parent = b;
        set_top(part, b);
    }
    blossoms_[b] = std::move(blossom);
    dpmslo(b);
}

/// Matches the ends of the edge, and everything from its `from` side to the root anew.
void DenseMatching::match_to_root(Edge edge) {
    for (;;) {
        const int b = top(edge.from), before = mate_(blossoms_[b].base);
        move_base(b, edge.from);
        mate_(edge.from) = edge.to;
        if (before == 0) return;
        const int between = top(before);
        edge = blossoms_[between].entry;
        move_base(between, edge.to);
        mate_(edge.to) = edge.from;
    }
}

/// Matches the parts of a blossom so that its vertex v is left for an edge to the outside.
void DenseMatching::move_base(int b, int v) {
    if (is_vertex(b)) return;
    int first = v;
    while (blossoms_[first].parent != b) first = blossoms_[first].parent;
    std::vector<int>& parts = blossoms_[b].parts;
    std::vector<Edge>& links = blossoms_[b].links;
    const int size = static_cast<int>(parts.size());
    const int place = static_cast<int>(std::find(parts.begin(), parts.end(), first) - parts.begin());
    move_base(first, v);
    const int way = place % 2 == 0 ? -1 : 1;
    for (int p = place; p % size != 0; p += 2 * way) {
        const int link = way > 0 ? p + 1 : p - 2;  // between the next two parts
        const Edge edge = links[link];
        move_base(parts[link], edge.from);
        move_base(parts[(link + 1) % size], edge.to);
        mate_(edge.from) = edge.to;
        mate_(edge.to) = edge.from;
    }
    std::rotate(parts.begin(), parts.begin() + place, parts.end());
    std::rotate(links.begin(), links.begin() + place, links.end());
    blossoms_[b].base = v;
}

double DenseMatching::total(double tol) const {
    double sum = 0;
    for (int u = 1; u <= n_; ++u) {
        const int v = mate_(u);
        if (v < u) continue;
        double left = reduced(u, v);
        std::vector<char> around(blossoms_.size(), false);
        for (int b = blossoms_[u].parent; b != 0; b = blossoms_[b].parent) around[b] = true;
        for (int b = blossoms_[v].parent; b != 0; b = blossoms_[b].parent)
            if (around[b]) left += blossoms_[b].dual;
        if (!(std::abs(left) <= tol))
            write_text(6, "0error : the optimality conditions are violated", std::string(10, ' '), "edge (",
                       fixed(u, 3), ",", fixed(v, 3), ")");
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

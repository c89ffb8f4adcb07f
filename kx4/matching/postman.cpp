#include "kx4/matching/postman.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <queue>
#include <tuple>

#include "kx4/common/vectors.h"
#include "kx4/matching/blossoms.h"
#include "kx4/platform/channels.h"
#include "kx4/sparse/row_kernels.h"

namespace torvenix {
namespace {

constexpr std::string_view margin = "          ";

template <class T>
using SmallestFirst = std::priority_queue<T, std::vector<T>, std::greater<>>;

struct CostGraph {
    int n;
    cints ia, ja, cost;
};

/// The blossom method on the vertices of odd degree, the sources, where a pair costs its distance in the graph.
/// Distances are never tabulated: a source owns the region within the radius of its dual value, which takes in
/// vertices as it grows and gives them up as it shrinks, and an edge is tight where two regions touch.
class SparseMatching final : BlossomMatching {
public:
    /// Source s is the vertex odd(s); mate counts sources.
    SparseMatching(const CostGraph& graph, cints odd, ints mate);

    /// Adds one pair; false when no step below `limit` leads to one.
    bool augment_once(double limit);
    double reduced_cost(int s, double distance) const {
        return distance - dual_(s) - dual_(mate_(s)) + common_duals(s, mate_(s));
    }

private:
    /// A vertex of the graph. While it is free, source and distance are those of the outer region nearest to it.
    struct Place {
        bool owned = false;
        int source = 0;
        double distance = 0;
        int before = 0;  ///< the vertex that its region took in before it
    };
    /// How far a vertex lies outside the region of its source.
    double gap(const Place& place) const { return place.distance - dual_(place.source); }

    void lower_from(int b) override { slkupd(b); }
    void lower_to(int b) override { slkrcp(b); }
    void slkupd(int b);
    void slkrcp(int b);
    void look_from(int v);
    void look_to(int v);
    void follow(int from, int to, int cost);

    int choose_border(double& step) const;
    void move_border(int v);

    template <class Visit>
    void for_each_place(int b, Visit visit) const {
        for_each_vertex(b, [&](int s) {
            for (int v = newest_(s); v != 0; v = places_(v).before) visit(v);
        });
    }

    const CostGraph graph_;
    Array<Place> places_;
    Array<int> newest_;  ///< vertex of a region, the farthest from its source
};

SparseMatching::SparseMatching(const CostGraph& graph, cints odd, ints mate)
    : BlossomMatching(static_cast<int>(odd.size()), mate), graph_(graph), places_(graph.n), newest_(odd) {
    places_.fill({});
    for (int s = 1; s <= n_; ++s) places_(odd(s)) = {.owned = true, .source = s};
}

/// An edge out of an outer region may be the shortest way to a free vertex or to another blossom.
void SparseMatching::follow(int from, int to, int cost) {
    const Place& here = places_(from);
    Place& there = places_(to);
    const double slack = gap(here) + cost;
    if (!there.owned) {
        if (there.source == 0 || slack < gap(there))
            there = {.source = here.source, .distance = here.distance + cost};
    } else if (top(there.source) != top(here.source) && label(there.source) != inner) {
        lower({here.source, there.source}, slack + gap(there));
    }
}

void SparseMatching::look_from(int v) {
    for (int k = graph_.ia(v); k < graph_.ia(v + 1); ++k) follow(v, graph_.ja(k), graph_.cost(k));
}

void SparseMatching::look_to(int v) {
    for (int k = graph_.ia(v); k < graph_.ia(v + 1); ++k) {
        const Place& neighbour = places_(graph_.ja(k));
        if (neighbour.owned && label(neighbour.source) == outer) follow(graph_.ja(k), v, graph_.cost(k));
    }
}

void SparseMatching::slkupd(int b) {
    for_each_place(b, [&](int v) { look_from(v); });
}

void SparseMatching::slkrcp(int b) {
    for_each_place(b, [&](int v) { look_to(v); });
}

/// The vertex that the border of a region passes next, and how far the duals move until then.
int SparseMatching::choose_border(double& step) const {
    step = infinity;
    int event = 0;
    const auto consider = [&](int v, double candidate) {
        if (candidate < step) std::tie(step, event) = std::pair(candidate, v);
    };
    for (int v = 1; v <= graph_.n; ++v)
        if (!places_(v).owned && places_(v).source != 0) consider(v, gap(places_(v)));
    for (int s = 1; s <= n_; ++s) {
        const Place& last = places_(newest_(s));
        const bool blossom_opens_first = last.before == 0 && !is_vertex(top(s));
        if (label(s) == inner && !blossom_opens_first) consider(newest_(s), -gap(last));
    }
    return event;
}

void SparseMatching::move_border(int v) {
    Place& place = places_(v);
    const int s = place.source;
    if (!place.owned) {
        place.owned = true;
        place.before = std::exchange(newest_(s), v);
        look_from(v);
    } else if (place.before != 0) {
        newest_(s) = place.before;
        place = {};
        look_to(v);
    } else {  // nothing is left of the region: its two neighbours in the tree touch through it
        close({blossoms_[s].entry.from, mate_(s)});
    }
}

bool SparseMatching::augment_once(double limit) {
    for (Place& place : places_)
        if (!place.owned) place.source = 0;
    begin_phase();
    for (;;) {
        double to_blossom, to_border;
        const int b = choose_step(to_blossom), v = choose_border(to_border);
        const double step = std::min(to_blossom, to_border);
        if (!(step < limit)) return false;
        move_duals(step);
        if (to_border < to_blossom) move_border(v);
        else if (act_on(b)) return true;
    }
}

/// Dijkstra's search; it costs what it visits. Marks on the entries do not matter to it.
class ShortestPaths {
public:
    explicit ShortestPaths(const CostGraph& graph)
        : graph_(graph), distance_(graph.n), before_(graph.n), seen_from_(graph.n, 0) {}

    /// The length of a shortest path, infinite when there is none. No two searches have the same start.
    double search(int from, int to) {
        SmallestFirst<std::pair<double, int>> front;
        const auto reach = [&](int v, int before, double distance) {
            if (seen_from_(v) == from && distance_(v) <= distance) return;
            seen_from_(v) = from;
            before_(v) = before;
            front.emplace(distance_(v) = distance, v);
        };
        for (reach(from, 0, 0); !front.empty();) {
            const auto [distance, v] = front.top();
            front.pop();
            if (v == to) return distance;
            if (distance > distance_(v)) continue;
            for (int k = graph_.ia(v); k < graph_.ia(v + 1); ++k)
                reach(std::abs(graph_.ja(k)), v, distance + graph_.cost(k));
        }
        return std::numeric_limits<double>::infinity();
    }
    int before(int v) const { return before_(v); }  ///< on that path; 0 at its start

private:
    const CostGraph graph_;
    Array<double> distance_;
    Array<int> before_, seen_from_;
};

/// Negates both entries of the cheapest edge between x and y, and returns the one in the list of y. Where two paths
/// share an edge, which then costs nothing, the second takes the mark away again.
int dupmark(ints ja, cints cst, cints ia, int x, int y) {
    int cheapest = 0;
    for (const auto& [v, neighbour] : {std::pair(x, y), std::pair(y, x)}) {
        cheapest = 0;
        for (int k = ia(v); k < ia(v + 1); ++k)
            if (std::abs(ja(k)) == neighbour && (cheapest == 0 || cst(k) < cst(cheapest))) cheapest = k;
        if (cheapest != 0) ja(cheapest) = -ja(cheapest);
    }
    return cheapest;
}

void announce(int empty_lines, std::initializer_list<std::string_view> lines) {
    for (int i = 1; i <= empty_lines; ++i) write_line(standard_output);
    for (const std::string_view line : lines) write_text(standard_output, margin, line);
}

void list_duplicates(int n, cints ia, cints ja) {
    announce(3, {"LIST OF DUPLICATED EDGES :"});
    write_line(standard_output);
    for (int v = 2; v <= n; ++v)
        for (int k = ia(v); k < ia(v + 1); ++k)
            if (ja(k) < 0 && -ja(k) <= v)
                write_text(standard_output, margin, "(", fixed(v, 4), ",", fixed(-ja(k), 4), ")");
}

/// For every entry the other one of its edge. Parallel edges with the same mark are paired in their order.
Array<int> twin_entries(int n, cints ia, cints ja) {
    const int entries = ia(n + 1) - 1;
    Array<int> owner(entries), by_edge(entries), twin(entries);
    entry_rows(n, ia, owner);
    const auto edge = [&](int k) {
        const int v = owner(k), u = std::abs(ja(k));
        return std::tuple(std::min(u, v), std::max(u, v), ja(k) < 0);
    };
    iident(entries, by_edge);
    std::ranges::stable_sort(by_edge, {}, edge);
    for (int first = 1, behind = 1; first <= entries; first = behind) {
        while (behind <= entries && edge(by_edge(behind)) == edge(by_edge(first))) ++behind;
        const int count = behind - first;
        for (int i = 0; i < count; ++i) twin(by_edge(first + i)) = by_edge(first + (i + count / 2) % count);
    }
    return twin;
}

}  // namespace

void postmt(int n, int, std::int64_t& total, ints ja, ints cst, cints ia, int top, int& start, float tol) {
    total = 0;
    const CostGraph graph{n, ia, ja, cst};
    Array<int> odd;
    for (int v = 1; v <= n; ++v)
        if ((ia(v + 1) - ia(v)) % 2 != 0) odd.append(v);

    Array<int> mate(odd.size());
    SparseMatching matching(graph, odd, mate);
    bool solvable = !odd.empty() && std::ranges::min(cst.part(1, ia(n + 1) - 1)) >= 0;
    for (std::int64_t left = odd.size(); solvable && left > 0; left -= 2)
        solvable = matching.augment_once(top / 2.0);
    if (!solvable) return announce(5, {"ERROR CONDITION:", "THE INPUT DATA ARE NOT OK", "OR TOP IS TOO SMALL"});

    ShortestPaths paths(graph);
    for (int s = 1; s <= odd.size(); ++s) {
        if (mate(s) < s) continue;
        const int end = odd(mate(s));
        if (!(std::abs(matching.reduced_cost(s, paths.search(odd(s), end))) <= tol))
            return announce(5, {"THE OPTIMALITY CONDITIONS ARE VIOLATED", "PLEASE CHECK YOUR INPUT DATA"});
        for (int v = end; paths.before(v) != 0; v = paths.before(v))
            total += cst(dupmark(ja, cst, ia, v, paths.before(v)));
    }
    list_duplicates(n, ia, ja);
    Array<int> pos1(n);
    eultour(n, ja, cst, ia, top, pos1, start);
}

void eultour(int n, ints ja, ints cst, cints ia, int, ints pos1, int& start) {
    if (start < 1 || start > n) start = 1;
    if (n < 1) return;
    const Array<int> twin = twin_entries(n, ia, ja);
    const int walked = n + 1;
    Array<int> next(ia.part(1, n));  // entry of each list at which the scan goes on
    for (int v = 1; v <= n; ++v) pos1(v) = ia(v) - 1;
    ifill1(ia(n + 1) - 1, 0, cst);

    SmallestFirst<int> entered;
    const auto enter = [&](int v, int from) {
        if (pos1(v) < ia(v)) entered.push(v);
        cst(++pos1(v)) = from;
    };
    for (int v = start;;) {
        if (next(v) == ia(v + 1)) {
            while (!entered.empty() && next(entered.top()) == ia(entered.top() + 1)) entered.pop();
            if (entered.empty()) return;
            v = entered.top();
        }
        const int k = next(v)++, u = ja(k);
        if (u == walked) continue;
        ja(twin(k)) = walked;
        enter(std::abs(u), v);
        if (u < 0) enter(v, -u);
        else v = u;
    }
}

}  // namespace torvenix

#include "kx4/matching/blossoms.h"

#include <algorithm>
#include <utility>

namespace torvenix {

BlossomMatching::BlossomMatching(int n, ints mate) : n_(n), mate_(mate), dual_(n, 0.0), blossoms_(n + 1), top_(n) {
    for (int v = 1; v <= n; ++v) {
        mate_(v) = 0;
        top_(v) = blossoms_[v].base = v;
    }
}

void BlossomMatching::begin_phase() {
    for (int v = 1; v <= n_; ++v) {
        Blossom& b = blossoms_[top(v)];
        b.label = mate_(b.base) == 0 ? outer : none;
        b.slack = infinity;
    }
    for (int v = 1; v <= n_; ++v)
        if (blossoms_[top(v)].base == v && mate_(v) == 0) lower_from(top(v));
}

/// How far the duals can move, and the blossom that stops them. Of equal steps an outer blossom is taken, the last
/// one.
int BlossomMatching::choose_step(double& step) const {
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

void BlossomMatching::move_duals(double step) {
    for (int v = 1; v <= n_; ++v) {
        Blossom& b = blossoms_[top(v)];
        const int sign = b.label == outer ? 1 : b.label == inner ? -1 : 0;
        dual_(v) += sign * step;
        if (b.base != v) continue;
        b.dual += 2 * sign * step;
        b.slack -= (1 + sign) * step;
    }
}

/// Does what the blossom that has stopped the duals calls for; true when that adds a pair.
bool BlossomMatching::act_on(int b) {
    if (blossoms_[b].label == outer) return close(blossoms_[b].tight);
    if (blossoms_[b].label == inner) expand(b);
    else grow(b);
    return false;
}

/// Blossom b joins a tree, and its mate behind it.
void BlossomMatching::grow(int b) {
    blossoms_[b].label = inner;
    blossoms_[b].entry = blossoms_[b].tight;
    const int next = top(mate_(blossoms_[b].base));
    blossoms_[next].label = outer;
    lower_from(next);
}

/// Makes the parts of a blossom outermost ones without a label, and returns what it was.
BlossomMatching::Blossom BlossomMatching::blosplt(int b) {
    Blossom blossom = std::exchange(blossoms_[b], {});
    unused_.push_back(b);
    for (const int part : blossom.parts) {
        blossoms_[part].parent = 0;
        blossoms_[part].label = none;
        blossoms_[part].slack = infinity;
        for_each_vertex(part, [&](int v) { top_(v) = part; });
    }
    return blossom;
}

/// Makes an outermost blossom a part of b.
void BlossomMatching::blosjn(int part, int b) {
    blossoms_[part].parent = b;
    for_each_vertex(part, [&](int v) { top_(v) = b; });
}

/// Gives an inner blossom back its parts. Those on the way of even length from its entry to its base stay in the
/// tree.
void BlossomMatching::expand(int b) {
    const Blossom blossom = blosplt(b);
    const int size = static_cast<int>(blossom.parts.size());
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
        if (blossoms_[part].label != inner) lower_to(part);
    for (const int part : blossom.parts)
        if (blossoms_[part].label == outer) lower_from(part);
}

/// The outer blossom two steps nearer to the root of b; 0 behind it.
int BlossomMatching::next_outer(int b) const {
    const int m = mate_(blossoms_[b].base);
    return m == 0 ? 0 : top(blossoms_[top(m)].entry.from);
}

/// Follows an edge between two outer blossoms: in one tree it closes a blossom, between two it completes a path.
bool BlossomMatching::close(Edge edge) {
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
void BlossomMatching::append_path(int from, int common, Blossom& blossom) const {
    while (from != common) {
        const int base = blossoms_[from].base, m = mate_(base), between = top(m);
        const Edge entry = blossoms_[between].entry.turned();
        blossom.parts.insert(blossom.parts.end(), {from, between});
        blossom.links.insert(blossom.links.end(), {Edge{base, m}, entry});
        from = top(entry.to);
    }
}

void BlossomMatching::shrink(Edge edge, int common) {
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
    for (const int part : blossom.parts) blosjn(part, b);
    blossoms_[b] = std::move(blossom);
    lower_from(b);
}

/// Matches the ends of the edge, and everything from its `from` side to the root anew.
void BlossomMatching::match_to_root(Edge edge) {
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
void BlossomMatching::move_base(int b, int v) {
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

/// The duals of the blossoms that hold both vertices: they do not count in the reduced cost of their edge.
double BlossomMatching::common_duals(int u, int v) const {
    std::vector<char> around(blossoms_.size(), false);
    for (int b = blossoms_[u].parent; b != 0; b = blossoms_[b].parent) around[b] = true;
    double sum = 0;
    for (int b = blossoms_[v].parent; b != 0; b = blossoms_[b].parent)
        if (around[b]) sum += blossoms_[b].dual;
    return sum;
}

}  // namespace torvenix

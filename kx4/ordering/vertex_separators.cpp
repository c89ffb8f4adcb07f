/*
 * Turns a partition of the vertices into nd domains into one with vertex separators, which get
 * part number 0. vtxsep checks the partition, brings its numbers to 1..nd and builds a symmetric
 * graph for ndbisec. The bisection then goes through the binary digits of the domain numbers, the
 * highest first. At each level it cuts out the bipartite graph of the edges between the two
 * halves, finds a maximum matching and moves a vertex cover taken from it into the separator.
 * Vertices moved there take no part in later cuts.
 */
#include "kx4/ordering/vertex_separators.h"

#include <algorithm>
#include <cstdlib>
#include <vector>

#include "kx4/common/errors.h"
#include "kx4/common/sorts.h"
#include "kx4/common/vectors.h"
#include "kx4/matching/boundary_graphs.h"
#include "kx4/matching/scaling_factors.h"
#include "kx4/ordering/graph.h"
#include "kx4/sparse/coordinates.h"
#include "kx4/sparse/formats.h"
#include "kx4/sparse/rows.h"

namespace torvenix {
namespace {

// Domains must be numbered from 1, or the first one would be taken for the separator.
constexpr int separator = 0;

void bisect(int n, int nd, cints gia, cints gja, ints part, decltype(cutbipc) cut) {
    if (n < 1) return;
    // Each cut edge is listed from both of its ends, so twice the length of gja is an upper bound.
    // The product is formed in 64 bits.
    Array<int> sign(nd), bptr(n + 1), badj(2 * std::int64_t{gia(n + 1) - 1});
    Array<int> map(n), transversal(n), mate(n), cover(n);
    for (int level = ilog2up(nd) - 1; level >= 0; --level) {
        // One binary digit of d - 1 chooses the side. With nd = 4, level 1 sets domains 1 and 2
        // against 3 and 4, and level 0 sets 1 and 3 against 2 and 4.
        for (int d = 1; d <= nd; ++d) sign(d) = ((d - 1) >> level) % 2 == 0 ? 1 : -1;
        int na, m, balance, matched, count;
        cut(n, sign, -1, 1, na, m, gia, gja, bptr, badj, map, part, balance);
        if (na == 0) {
            part(1) = separator;
            continue;
        }
        mxtrans(m, bptr, badj, transversal, matched);
        bipmate(na, m, transversal, bptr, badj, mate);
        bipsep(na, m, mate, bptr, badj, balance, count, cover);
        // The cover holds numbers of the bipartite graph; map leads from them back to the
        // vertices.
        iscatc(separator, count, cover, map, part);
    }
}

/// Over any edge to the other side, over the matched one back.
void follow_alternating_paths(cints bptr, cints badj, int start, cints mate, ints label, CoverLabel this_side,
                              CoverLabel other_side) {
    label(start) = this_side;
    for (std::vector<int> waiting{start}; !waiting.empty();) {
        const int v = waiting.back();
        waiting.pop_back();
        for (int k = bptr(v); k < bptr(v + 1); ++k) {
            const int across = badj(k), back = mate(across);
            // The exchange marks and tests in one step, so a vertex reached before, even from
            // another start, is not expanded again and the search ends. A vertex without a mate
            // offers no way back.
            if (std::exchange(label(across), other_side) == other_side || back == 0) continue;
            label(back) = this_side;
            waiting.push_back(back);
        }
    }
}

}  // namespace

void vtxsep(int n, int nd, std::string_view, ints part, cints ia, cints ja, int format, int, int k,
            std::string_view) try {
    constexpr int without_separators = 30;
    if (k == without_separators) return;
    if (format != by_rows) fail("vtxsep", " matrix format not supported", 1031);
    // A k below 1 means domains counted from 0. With nd = 4, the numbers 0..3 are then accepted
    // and become 1..4, which frees 0 for the separator.
    const int shift = k < 1 ? 1 : 0;
    for (const int domain : part.part(1, n))
        if (domain < 1 - shift || domain > nd - shift) fail("vtxsep", " vertex partitioner is incorrect", 1203);
    iaddc(n, shift, part);

    // The covers do not depend on the order of the lists, so this graph serves for a symmetric pattern as well.
    Array<int> sorted(ja.part(1, ia(n + 1) - 1));
    // The sort works on a copy, so the caller's ja keeps its order.
    srtcsp(n, ia, sorted);
    const Graph graph = sum_graph(n, ia, sorted);
    ndbisec(n, nd, graph.xadj, graph.adjncy, part);
} catch (const std::bad_alloc&) { fail_to_allocate("vtxsep"); }

// Here the cut edges are read from the rows of the minus side only, so the graph must list each
// edge at both ends. ndbisec2 reads both sides and merges them.
void ndbisec(int n, int nd, cints gia, cints gja, ints part) { bisect(n, nd, gia, gja, part, cutbipc); }
void ndbisec2(int n, int nd, cints gia, cints gja, ints part) { bisect(n, nd, gia, gja, part, cutbip2); }

void cutbip(int n, cints sign, int minus, int plus, int& na, int& m, cints gia, cints gja, ints bptr, ints badj,
            ints map, cints part, int& bal) {
    // Separator vertices belong to neither side. The test also keeps 0 from being used as an index
    // into sign.
    const auto side = [&](int v) { return part(v) == separator ? 0 : sign(part(v)); };
    na = bal = 0;
    int listed = 0;
    bptr(1) = 1;
    for (int v = 1; v <= n; ++v) {
        bal += (side(v) == minus) - (side(v) == plus);
        if (side(v) != minus) continue;
        for (int k = gia(v); k < gia(v + 1); ++k)
            if (side(gja(k)) == plus) badj(++listed) = gja(k);
        // A vertex without a neighbour across gets no number: na stays, and the next vertex uses
        // the same place.
        if (listed < bptr(na + 1)) continue;
        map(++na) = v;
        bptr(na + 1) = listed + 1;
    }
    m = na;
    Array<int> number(n, 0);
    // Plus vertices are numbered after the na minus ones, in the order of their first appearance.
    // With na = 2 the list 7 5 7 becomes 3 4 3, map(3) = 7, map(4) = 5 and m = 4.
    for (int& v : badj.part(1, listed)) {
        if (number(v) == 0) map(number(v) = ++m) = v;
        v = number(v);
    }
}

void cutbipc(int n, cints sign, int minus, int plus, int& na, int& m, cints gia, cints gja, ints bptr, ints badj,
             ints map, cints part, int& bal) {
    cutbip(n, sign, minus, plus, na, m, gia, gja, bptr, badj, map, part, bal);
    // cutbip lists neighbours for the minus side only. The searches from the other side need lists
    // for the plus vertices too.
    bipadj(na, m, bptr, badj);
}

void cutbip2(int n, cints sign, int minus, int plus, int& na, int& m, cints gia, cints gja, ints bptr, ints badj,
             ints map, cints part, int& bal) {
    Array<int> back_ptr(n + 1), back_adj(gia(n + 1) - 1), back_map(n), mark(n);
    int back_na, back_m;
    // The swapped call comes first because both set bal; the second leaves the value for the sides
    // as the caller named them.
    cutbip(n, sign, plus, minus, back_na, back_m, gia, gja, back_ptr, back_adj, back_map, part, bal);
    cutbip(n, sign, minus, plus, na, m, gia, gja, bptr, badj, map, part, bal);
    // cutbip numbers plus vertices by first appearance, so the lists are sorted by the original
    // vertices behind those numbers before the merge.
    for (int i = 1; i <= na; ++i) std::ranges::sort(badj.part(bptr(i), bptr(i + 1) - bptr(i)), {}, map);
    bndmrg(n, na, back_na, back_m, bptr, badj, back_ptr, back_adj, map, back_map, na, m, mark);
    bipadj(na, m, bptr, badj);
}

void mxtrans2(int n, cints ja, int, cints ia, ints iperm, int& numnz) { mxtrans(n, ia, ja, iperm, numnz); }

void bipmate(int na, int m, cints tr, cints bptr, cints badj, ints mate) {
    ifill1(m, 0, mate);
    // A row's transversal entry counts as a match only if it is in the row's own list; otherwise
    // the row keeps mate 0. For row 2 with tr(2) = 5 in its list, mate(2) = 5 and mate(5) = 2.
    for (int i = 1; i <= na; ++i)
        if (ifindv(badj.from(bptr(i)), bptr(i + 1) - bptr(i), tr(i)) != 0) mate(mate(i) = tr(i)) = i;
}

// The cover joins the vertices reached across an edge from the unmatched ones of either side, and
// one side of the group that no search reached. That group is matched within itself, so either
// side covers its edges. If vertex 1 has neighbours 2 and 3 and mate 2, the search from 3 labels 1
// as left_from_right, and the cover is vertex 1 alone.
void bipsep(int na, int m, cints mate, cints bptr, cints badj, int bal, int& count, ints list) {
    Array<int> label(m, right_unreached);
    ifill1(na, left_unreached, label);
    for (int v = 1; v <= m; ++v)
        if (mate(v) == 0) (v <= na ? altdfsl : altdfsr)(m, bptr, badj, v, mate, label);

    const auto labelled = [&](int wanted) { return std::ranges::count(label, wanted); };
    const auto lean = labelled(right_from_left) - labelled(left_from_right) - bal;
    const bool from_left = std::abs(lean + labelled(left_unreached)) < std::abs(lean - labelled(right_unreached));
    const CoverLabel unreached = from_left ? left_unreached : right_unreached;
    count = 0;
    for (int v = 1; v <= m; ++v)
        if (label(v) == unreached || label(v) == right_from_left || label(v) == left_from_right) list(++count) = v;
}

void altdfsl(int, cints bptr, cints badj, int start, cints mate, ints label) {
    follow_alternating_paths(bptr, badj, start, mate, label, left_from_left, right_from_left);
}

void altdfsr(int, cints bptr, cints badj, int start, cints mate, ints label) {
    follow_alternating_paths(bptr, badj, start, mate, label, right_from_right, left_from_right);
}

}  // namespace torvenix

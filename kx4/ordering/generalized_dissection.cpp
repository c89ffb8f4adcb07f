/*
 * Cuts a graph again and again along a middle level of its breadth-first level structure. ORDERGND
 * either cuts on until no vertex is left, or makes a binary tree of cuts, collects the pieces
 * between them and lays them out domain by domain. The mask links the steps: a vertex with mask 0
 * takes no part in later searches, so a cut has to mark its separator before the next search
 * starts. The running count of separated vertices gives the place in perm for the next separator.
 */
#include "kx4/ordering/generalized_dissection.h"

#include <algorithm>
#include <bit>
#include <set>
#include <vector>

#include "kx4/common/errors.h"
#include "kx4/common/vectors.h"
#include "kx4/matching/boundary_graphs.h"
#include "kx4/ordering/dissection.h"

namespace torvenix {
namespace {

/// Separators gather at the front of perm, and their masks become 0.
struct Dissection {
    const int n;
    const cints xadj, adjncy;
    const ints perm, mask;
    Array<int> xls = Array<int>(n + 1), ls = Array<int>(n);
    int separated = 0;

    /// Returns the root on the far side of the separator.
    int split(int& root) {
        int size, far_root;
        lvlsep(root, xadj, adjncy, size, perm.from(separated + 1), mask, xls, ls, n, 0, 0, far_root);
        separated += size;
        return far_root;
    }

    void split_to_the_end() {
        // split moves its argument to one side of the cut, so the search starts again from v until
        // v itself has gone into a separator. Each call masks at least one vertex, which ends the
        // inner loop.
        for (int v = 1; v <= n; ++v)
            for (int root = v; mask(v) != 0; root = v) split(root);
        ivrev(n, perm);
    }

    void split_into(int domains, ints roots) {
        Array<int> tree{1};  // piece k has the halves 2k and 2k + 1
        // For 4 domains the cuts k = 1, 2, 3 fill tree(2) to tree(7), and tree(4) to tree(7) are
        // the roots of the domains. A single domain still gets one cut.
        for (int k = 1; k < std::max(domains, 2); ++k) {
            int root = tree(k);
            const int far_root = n > 0 ? split(root) : 0;
            if (far_root == 0) stop_run(" Insufficient graph size for this GND mode");
            tree.append(root);
            tree.append(far_root);
        }
        // Vertex 1 may lie in that one separator, and a search cannot start from a vertex with
        // mask 0.
        if (mask(1) == 0) tree(1) = tree(2);  // for a single domain
        icopy1(domains, tree.from(domains), roots);
        ivtail(n, separated, perm);
    }

    struct Piece {
        int domain;
        cints vertices;
    };
    /// The component of each root, then those that no root reaches; their vertices are kept in ls.
    std::vector<Piece> collect_pieces(cints roots) {
        std::vector<Piece> pieces;
        std::set<std::pair<int, int>> by_size;  // and by number
        int collected = 0;
        // The search sets the masks of its component to 0, so the loop over v below meets only
        // pieces that are not yet collected.
        const auto collect = [&](int root, int domain, int size_before) {
            int levels;
            rootlvl(root, xadj, adjncy, levels, xls, ls.from(collected + 1), mask, masks_take_value, 0, n);
            const int size = xls(levels + 1) - 1;
            pieces.push_back({domain, ls.part(collected + 1, size)});
            by_size.emplace(size_before + size, domain);
            collected += size;
        };
        for (int d = 1; d <= roots.size(); ++d) collect(roots(d), d, 0);
        for (int v = 1; v <= n; ++v) {
            if (mask(v) == 0) continue;
            // The smallest domain leaves the set and comes back with the piece added to its size,
            // so the next piece is weighed against current sizes.
            const auto [size, smallest] = by_size.extract(by_size.begin()).value();
            collect(v, smallest, size);
        }
        if (collected + separated != n) stop_run(" Internal error in ORDERGND");
        return pieces;
    }

    /// Domain after domain, and in each the piece that came last first.
    void lay_out(std::vector<Piece> pieces) const {
        std::ranges::reverse(pieces);
        std::ranges::stable_sort(pieces, {}, &Piece::domain);
        int placed = 0;
        for (const Piece& piece : pieces)
            for (const int v : piece.vertices) {
                perm(++placed) = v;
                mask(v) = piece.domain;
            }
    }
};

}  // namespace

void ORDERGND(int n, cints xadj, cints adjncy, ints perm, ints mask, int ndomains, int mode, ints roots) {
    ifill1(n, 1, mask);
    Dissection dissection{n, xadj, adjncy, perm, mask};
    if (mode == dissect_to_the_end) dissection.split_to_the_end();
    if (mode != dissect_into_domains) return;
    if (int levels; !ndlevs(ndomains, levels)) stop_run(" Bad NDOMAINS input for this GND mode");
    dissection.split_into(ndomains, roots);
    dissection.lay_out(dissection.collect_pieces(roots.part(1, ndomains)));
}

void lvlsep(int& root, cints xadj, cints adjncy, int& nsep, ints sep, ints mask, ints xls, ints ls, int maxmask,
            int value, int bound, int& far_root) {
    int nlvl;
    pprnode(root, xadj, adjncy, nlvl, xls, ls, mask, maxmask);
    nsep = far_root = 0;
    if (const int size = xls(nlvl + 1) - 1; nlvl <= 2 || size <= bound) {
        nsep = size;
        icopy1(size, ls, sep);
    } else {
        // 3 levels give 2, while 4 and 5 give 3. From three levels on there is thus a level on
        // either side to supply root and far_root.
        const int middle = nlvl / 2 + 1;
        take_boundary(middle, xadj, adjncy, mask, xls, ls, nsep, sep);
        root = ls(xls(middle - 1));
        far_root = ls(xls(middle + 1));
    }
    isetc(value, nsep, sep, mask);
}

void bfsmark(int root, cints xadj, cints adjncy, ints list, ints mask, int value, int maxmask) {
    Array<int> xls(xadj.size());
    int levels;
    rootlvl(root, xadj, adjncy, levels, xls, list, mask, masks_take_value, value, maxmask);
}

void dommark(int n, cints xadj, cints adjncy, ints list, ints mask, int nd, cints roots) {
    for (int d = 1; d <= nd; ++d) bfsmark(roots(d), xadj, adjncy, list, mask, d, n);
}

void ivtail(int n, int s, ints v) {
    ivrev(s, v);
    // The two stretches may overlap, so the copy runs from the back. Places 1..n - s keep old
    // entries, which lay_out overwrites.
    if (s < n) std::copy_backward(v.begin(), v.begin() + s, v.begin() + n);
}

bool ndlevs(int nd, int& levels) {
    levels = 0;
    if (nd < 1) return false;
    const bool power_of_two = std::has_single_bit(static_cast<unsigned>(nd));
    // 8 gives 3 and true; 12 = 4 * 3 gives 2 + 1 = 3 and false.
    levels = std::countr_zero(static_cast<unsigned>(nd)) + !power_of_two;
    return power_of_two;
}

}  // namespace torvenix

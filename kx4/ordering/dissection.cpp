/*
 * Orders graphs by cutting them at levels of a breadth-first structure, and measures the envelope
 * of a finished block partition. ndgen calls ndsep again and again on what is left, while owdgen
 * calls owdsep once per component and then gathers the pieces. Both fill perm from the front and
 * reverse it at the end, which gives the separators their high numbers. A mask of 0 takes a node
 * out of the graph for later calls. blkenv works separately, with blkreach.
 */
#include "kx4/ordering/dissection.h"

#include <algorithm>
#include <cmath>

#include "kx4/ordering/cuthill_mckee.h"

namespace torvenix {
namespace {

/// The whole component is the separator.
void take_all(int size, cints ls, ints mask, ints separator) {
    for (int i = 1; i <= size; ++i) {
        separator(i) = ls(i);
        mask(ls(i)) = 0;
    }
}

}  // namespace

// The next level is marked -1 for the time of the scan, so that a neighbour there is told from one
// in the same or the previous level. The level must not be the last one, since the level behind it
// is read from xls.
void take_boundary(int level, cints xadj, cints adjncy, ints mask, cints xls, cints ls, int& size, ints separator) {
    const cints next_level = ls.part(xls(level + 1), xls(level + 2) - xls(level + 1));
    for (const int node : next_level) mask(node) = -1;
    for (int i = xls(level); i < xls(level + 1); ++i) {
        const int node = ls(i);
        for (int k = xadj(node); k < xadj(node + 1); ++k) {
            if (mask(adjncy(k)) != -1) continue;
            separator(++size) = node;
            mask(node) = 0;
            // One such neighbour is enough; going on could list the node twice.
            break;
        }
    }
    for (const int node : next_level) mask(node) = 1;
}

void ndgen(int n, cints xadj, cints adjncy, ints perm) {
    Array<int> mask(n, 1), xls(n + 1), ls(n);
    int placed = 0;
    for (int i = 1; i <= n; ++i) {
        // Node i may survive several cuts, so its component is cut until i itself is in a
        // separator. On the path 1-2-3-4-5 the separators are 3, then 1 and 2, then 4 and 5, which
        // reversed gives 5, 4, 2, 1, 3.
        while (mask(i) != 0) {
            int size;
            ndsep(i, xadj, adjncy, mask, size, perm.from(placed + 1), xls, ls);
            placed += size;
        }
    }
    ivflip(n, perm);
}

void ndsep(int root, cints xadj, cints adjncy, ints mask, int& nsep, ints sep, ints xls, ints ls) {
    int nlvl;
    lvlroot(root, xadj, adjncy, mask, nlvl, xls, ls);
    nsep = 0;
    if (nlvl <= 2) {
        nsep = xls(nlvl + 1) - 1;
        take_all(nsep, ls, mask, sep);
    } else {
        // The middle level always has a level behind it here: 3 levels give level 2, 4 give 3, and
        // 5 give 3.
        take_boundary((nlvl + 2) / 2, xadj, adjncy, mask, xls, ls, nsep, sep);
    }
}

void owdgen(int n, cints xadj, cints adjncy, int& nblks, ints xblk, ints perm) {
    Array<int> mask(n, 1), xls(n + 1), ls(n), piece_xls(n + 1);
    int placed = 0;
    nblks = 0;
    const auto close_block = [&](int size) {
        placed += size;
        // The start of the block after the final reversal: with n = 10, a first block of 4 nodes
        // ends up in 7..10 and starts at 10 - 4 + 1 = 7.
        xblk(++nblks) = n - placed + 1;
    };
    for (int i = 1; i <= n; ++i) {
        if (mask(i) == 0) continue;
        int size, nlvl;
        owdsep(i, xadj, adjncy, mask, size, perm.from(placed + 1), nlvl, xls, ls);
        close_block(size);
        for (int j = 1; j < xls(nlvl + 1); ++j) {
            if (mask(ls(j)) == 0) continue;
            const ints piece = perm.from(placed + 1);
            int levels;
            // The piece has its own level pointers and is listed directly in perm, because the
            // loop around it still reads xls and ls.
            lvlbld(ls(j), xadj, adjncy, mask, levels, piece_xls, piece);
            size = piece_xls(levels + 1) - 1;
            for (int k = 1; k <= size; ++k) mask(piece(k)) = 0;
            close_block(size);
        }
    }
    ivflip(n, perm);
    // Blocks were closed from the back, so their starts are descending until this reversal.
    ivflip(nblks, xblk);
    xblk(nblks + 1) = n + 1;
}

void owdsep(int root, cints xadj, cints adjncy, ints mask, int& nsep, ints sep, int& nlvl, ints xls, ints ls) {
    lvlroot(root, xadj, adjncy, mask, nlvl, xls, ls);
    const int size = xls(nlvl + 1) - 1;
    const float width = static_cast<float>(size) / static_cast<float>(nlvl);
    const float distance = 1.0f + std::sqrt((3.0f * width + 13.0f) / 2.0f);  // levels from dissector to dissector
    nsep = 0;
    // The second test ensures that a component which is cut gets at least one dissector.
    if (size < 50 || distance > 0.5f * static_cast<float>(nlvl)) {
        nsep = size;
        return take_all(size, ls, mask, sep);
    }
    for (int i = 1;; ++i) {
        // With 100 nodes in 20 levels the width is 5 and the distance about 4.74, which gives the
        // levels 5, 9, 14 and 19; the next would be 24, behind the last level.
        const int level = static_cast<int>(static_cast<float>(i) * distance + 0.5f);
        if (level >= nlvl) return;
        take_boundary(level, xadj, adjncy, mask, xls, ls, nsep, sep);
    }
}

void blkenv(cints xadj, cints adjncy, cints perm, cints invp, int nblks, cints xblk, View<std::int64_t> xenv,
            std::int64_t& envsze) {
    const int n = xblk(nblks + 1) - 1;
    // Marker 1 keeps the nodes of later blocks out of reach until their own block is opened.
    Array<int> smask(n, 0), marker(n, 1), rchset(n), neighbourhood(n);
    envsze = 1;
    for (int b = 1; b <= nblks; ++b) {
        const cints block = perm.part(xblk(b), xblk(b + 1) - xblk(b));
        for (const int node : block) marker(node) = 0;
        int collected = 0;
        for (int i = xblk(b); i < xblk(b + 1); ++i) {
            int rchsze, nhdsze;
            blkreach(perm(i), xadj, adjncy, smask, marker, rchsze, rchset, nhdsze,
                     neighbourhood.from(collected + 1));
            collected += nhdsze;
            xenv(i) = envsze;
            // Roots come in increasing order and marks stay within a block, so the marker names
            // the first node of the block that reaches this one, directly or through earlier
            // blocks. If that is node 3 of the new order and i is 5, the row holds 2 entries. A
            // node marked by itself adds none.
            envsze += i - invp(marker(perm(i)));
        }
        // Nodes of earlier blocks were collected once per block. Their marks are cleared so that
        // later blocks can pass through them too.
        for (int k = 1; k <= collected; ++k) marker(neighbourhood(k)) = 0;
        for (const int node : block) {
            marker(node) = 0;
            smask(node) = 1;
        }
    }
    // The pointer behind the last row is one more than the number of entries, which envsze then
    // returns.
    xenv(n + 1) = envsze--;
}

void blkreach(int root, cints xadj, cints adjncy, cints smask, ints marker, int& rchsze, ints rchset, int& nhdsze,
              ints nbrhd) {
    rchsze = nhdsze = 0;
    const auto meet = [&](int node) {
        if (marker(node) != 0) return;
        marker(node) = root;
        if (smask(node) > 0) nbrhd(++nhdsze) = node;
        else rchset(++rchsze) = node;
    };
    if (marker(root) <= 0) {
        rchset(++rchsze) = root;
        marker(root) = root;
    }
    const auto meet_neighbours = [&](int node) {
        for (int k = xadj(node); k < xadj(node + 1); ++k) meet(adjncy(k));
    };
    // nbrhd is a queue that grows while it is worked off, so chains of nodes with smask > 0 are
    // followed to their ends.
    int explored = 0;
    for (int k = xadj(root); k < xadj(root + 1); ++k) {
        meet(adjncy(k));
        while (explored < nhdsze) meet_neighbours(nbrhd(++explored));
    }
}

}  // namespace torvenix

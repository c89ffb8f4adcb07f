// Nested dissection by level structures, to the end or down to a number of domains.
//
// Graphs are symmetric; self loops do no harm. A vertex takes part when its mask is not 0 and at most maxmask.
#pragma once

#include "kx4/ordering/cuthill_mckee.h"
#include "kx4/platform/array.h"

namespace torvenix {

enum gndmode : int {
    dissect_to_the_end,  ///< until the pieces have at most two levels
    dissect_into_domains,
};
/// perm(new) = old, with the separators last and the first one found at the end. Other modes only set the masks to
/// 1.
///
/// The domains, ndomains of them, are listed before the separators; a piece that falls off joins the smallest.
/// mask(v) is then the domain of v, 0 in a separator, and roots holds a vertex of each domain. The run ends when
/// ndomains is no power of two, or when a piece to be split has at most two levels, however many vertices.
void ORDERGND(int n, cints xadj, cints adjncy, ints perm, ints mask, int ndomains, int mode, ints roots);

/// A separator from the middle level of the root's component; its masks become `value`, the others 1. root and
/// far_root come to lie on either side of it. A component of at most two levels or `bound` vertices is taken whole,
/// and far_root is 0. xls and ls receive the level structure.
void lvlsep(int& root, cints xadj, cints adjncy, int& nsep, ints sep, ints mask, ints xls, ints ls, int maxmask,
            int value, int bound, int& far_root);

/// Lists the root's component breadth first; its masks become `value`.
void bfsmark(int root, cints xadj, cints adjncy, ints list, ints mask, int value, int maxmask);
/// Gives the component of roots(d) the mask d, for d = 1..nd.
void dommark(int n, cints xadj, cints adjncy, ints list, ints mask, int nd, cints roots);

inline constexpr auto ivrev = ivflip;
/// Moves v(1..s) to the end of v(1..n), in reverse order.
void ivtail(int n, int s, ints v);
/// Whether nd is a power of two. `levels` counts its factors 2, and one more for an odd rest above 1.
bool ndlevs(int nd, int& levels);

}  // namespace torvenix

// Vertex separators between the domains of a partition: the domains are halved level by level, and a minimum cover
// of the edges between the halves becomes separator.
//
// part(v) is the domain of v, from 1 to nd, or 0 in the separator.
#pragma once

#include <string_view>

#include "kx4/platform/array.h"

namespace torvenix {

/// Separates the domains in the graph of A + A^T (storage 11), whatever the mode. With k < 1 they come numbered
/// from 0, and leave numbered from 1; k = 30 does nothing. A number out of range is error 1203. The names are not
/// read.
void vtxsep(int n, int nd, std::string_view name, ints part, cints ia, cints ja, int format, int mode, int k,
            std::string_view second_name);

/// The same for a symmetric graph. At a level that cuts no edge, vertex 1 joins the separator.
void ndbisec(int n, int nd, cints gia, cints gja, ints part);
/// With the cut graphs of `cutbip2`.
void ndbisec2(int n, int nd, cints gia, cints gja, ints part);

/// The bipartite graph of the edges between the domains d with sign(d) = minus and those with sign(d) = plus. Left
/// vertices 1..na lie on the minus side and have lists; right ones na+1..m are numbered as they appear there.
/// map(k) is the vertex of the graph, bal the size of the minus side less that of the plus side.
void cutbip(int n, cints sign, int minus, int plus, int& na, int& m, cints gia, cints gja, ints bptr, ints badj,
            ints map, cints part, int& bal);
/// With lists for the right vertices too.
void cutbipc(int n, cints sign, int minus, int plus, int& na, int& m, cints gia, cints gja, ints bptr, ints badj,
             ints map, cints part, int& bal);
/// As `cutbipc`, and an edge counts from whichever side it is stored. badj has room for twice the cut edges.
void cutbip2(int n, cints sign, int minus, int plus, int& na, int& m, cints gia, cints gja, ints bptr, ints badj,
             ints map, cints part, int& bal);

/// `mxtrans` with its arguments in another order.
void mxtrans2(int n, cints ja, int length, cints ia, ints iperm, int& numnz);
inline constexpr auto mxtrans2w = mxtrans2;
/// The partners in the transversal tr of a bipartite graph; 0 for a vertex without one.
void bipmate(int na, int m, cints tr, cints bptr, cints badj, ints mate);

/// A minimum cover list(1..count), in increasing order, from a largest matching. The vertices that no alternating
/// path reaches are taken from one side, which bal decides.
void bipsep(int na, int m, cints mate, cints bptr, cints badj, int bal, int& count, ints list);

/// Where a vertex lies, and from which side an alternating path reaches it.
enum CoverLabel : int {
    right_from_left = 1,
    left_from_right,
    right_unreached,
    left_from_left,
    right_from_right,
    left_unreached,
};
/// Label what the alternating paths from an unmatched left, or right, vertex reach.
void altdfsl(int m, cints bptr, cints badj, int start, cints mate, ints label);
void altdfsr(int m, cints bptr, cints badj, int start, cints mate, ints label);

}  // namespace torvenix

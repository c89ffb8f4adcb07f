// Threshold partitioning of a matrix graph into dense diagonal blocks.
#pragma once

#include "kx4/platform/array.h"

namespace torvenix {

/// Grows blocks inside the strongly connected components of the graph. A vertex joins a block when that keeps the
/// block's density at `alpha` times the old one, or when the share `beta` of its entries leads into the block; and
/// when one entry between them exceeds `gamma` in magnitude. A block is closed once it has minb vertices; maxb
/// bounds what it accepts. Unless minb is 1, isolated vertices share one block, and so do the other components of
/// one vertex, whatever maxb. Block b has bsize(b) vertices, and perm(new) = old makes the blocks contiguous.
void csr_blockpart(double alpha, double beta, double gamma, int minb, int maxb, int n, int& nblocks, cints ia,
                   cints ja, creals a, ints bsize, ints perm);

/// Reports on the standard error stream. The first always ends the process, the second for errors 5, 9, 10 and 11.
[[noreturn]] void bp_fatal(int code, int block);
void bp_inerr(int code, int row);

/// Connected components of a symmetric graph, told on the screen; returns their number. Component c holds
/// members(first(c)) .. members(first(c + 1) - 1).
int bp_comps(int n, cints xadj, cints adjncy, ints first, ints members);

}  // namespace torvenix

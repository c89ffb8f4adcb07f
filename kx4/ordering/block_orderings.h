// Orderings that gather strongly and densely connected vertices in diagonal blocks.
#pragma once

#include "kx4/platform/array.h"

namespace torvenix {

/// Both return nblocks blocks of bsize(1..nblocks) vertices that perm(new) = old makes contiguous. A vertex joins a
/// block when the block's density with it is at least `alpha` times that before, or when the share `beta` of its
/// neighbours is there, and when an entry above `gamma` in magnitude connects them; below minb vertices a block
/// takes what comes, at maxb it is closed. `tpablc` keeps to strongly connected components (csr_blockpart);
/// unless minb is 1, isolated vertices share one block there, whatever maxb.
void tpablc(int n, int& nblocks, double alpha, double beta, double gamma, int minb, int maxb, cints ia, cints ja,
            creals a, ints bsize, ints perm);
void tpablf(int n, int& nblocks, double alpha, double beta, double gamma, int minb, int maxb, cints ia, cints ja,
            creals a, ints bsize, ints perm);

}  // namespace torvenix

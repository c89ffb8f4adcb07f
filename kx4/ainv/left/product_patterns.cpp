/*
 * Finds the pattern of B A by columns in two calls: `prdcntc` counts the entries of each column,
 * and `prdpatc` sizes its work array by the sum of these counts, which must belong to the same
 * matrices.
 */
#include "kx4/ainv/left/product_patterns.h"

#include <numeric>

#include "kx4/sparse/algebra.h"
#include "kx4/sparse/transpose.h"

namespace torvenix {

void prdcntc(int n, cints ia, cints ja, cints ib, cints jb, int& entries, ints counts) {
    entries = prdcnt(n, n, ib, jb, ia, ja);
    Array<int> iq(n + 1), jq(entries);
    prdpat(n, n, ib, jb, ia, ja, iq, jq);
    std::ranges::fill(counts.part(1, n), 0);
    for (const int column : jq) ++counts(column);
}

void prdpatc(int n, cints ia, cints ja, cints ib, cints jb, ints cp, ints ri, cints counts) {
    Array<int> iq(n + 1), jq(std::accumulate(counts.begin(), counts.begin() + n, std::int64_t{0}));
    prdpat(n, n, ib, jb, ia, ja, iq, jq);
    trnrecp(n, n, iq, jq, cp, ri);
}

}  // namespace torvenix

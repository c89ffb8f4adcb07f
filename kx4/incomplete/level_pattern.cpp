/*
 * Finds where an incomplete LU factorization has entries by searching the graph of A, without
 * numerical values. One search per row gives the entries on and right of the diagonal. The lower
 * part comes from the same search in the transposed graph; its result is transposed back and
 * united with the upper part. The searches for one triangle share work arrays stamped with the row
 * number, so nothing is cleared between rows.
 */
#include "kx4/incomplete/level_pattern.h"

#include "kx4/common/errors.h"
#include "kx4/common/messages.h"
#include "kx4/sparse/algebra.h"
#include "kx4/sparse/rows.h"
#include "kx4/sparse/transpose.h"

namespace torvenix {

namespace {

/// Breadth-first searches from one row after the other.
class LevelSearch {
public:
    LevelSearch(int n, cints ia, cints ja, int level)
        : ia_(ia), ja_(ja), level_(level), queue_(n), depth_(n), found_by_(n, 0) {}

    /// Calls take(i), then take(r) for every r > i that row i reaches. Only nodes below i are passed through.
    template <class Take>
    void from(int i, Take take) {
        int tail = 1;
        queue_(1) = i;
        depth_(i) = 0;
        found_by_(i) = i;
        take(i);
        for (int head = 1; head <= tail; ++head) {
            const int v = queue_(head), depth = depth_(v);
            for (int k = ia_(v); k < ia_(v + 1); ++k) {
                const int r = ja_(k);
                if (found_by_(r) == i) continue;
                // A node is marked even when it is not queued: a later visit comes from the same
                // depth or deeper and could not do better. So a search queues a node at most once,
                // and n places suffice.
                found_by_(r) = i;
                if (r > i) {
                    take(r);
                } else if (depth < level_) {
                    // At level 1 the path 5, 2, 3, 7 gives no entry (5, 7): 2 gets depth 1, and 3
                    // is found from it but not queued. Level 2 queues 3, which then takes 7.
                    queue_(++tail) = r;
                    depth_(r) = depth + 1;
                }
            }
        }
    }

private:
    cints ia_, ja_;
    int level_;
    Array<int> queue_, depth_, found_by_;  // found_by: the row whose search was the last to come by
};

/// The upper parts, unsorted.
void upper_parts(int n, cints ia, cints ja, int level, Array<int>& ib, Array<int>& jb) {
    LevelSearch search(n, ia, ja, level);
    ib = Array<int>(n + 1);
    jb = Array<int>(0);
    ib(1) = 1;
    for (int i = 1; i <= n; ++i) {
        search.from(i, [&](int r) { jb.append(r); });
        ib(i + 1) = entry_count("patlev", jb.size()) + 1;
    }
}

}  // namespace

void patlev(int n, cints ia, cints ja, cints iat, cints jat, int level, Array<int>& ib, Array<int>& jb) try {
    Array<int> upper_ptr, upper, lower_ptr, lower;
    upper_parts(n, ia, ja, level, upper_ptr, upper);
    upper_parts(n, iat, jat, level, lower_ptr, lower);
    trancs6(n, lower_ptr, lower, by_rows);  // now by rows, without the diagonal
    ib = Array<int>(n + 1);
    jb = Array<int>(entry_count("patlev", upper.size() + lower.size()));
    patuni(n, n, upper_ptr, upper, lower_ptr, lower, ib, jb);
} catch (const std::bad_alloc&) { fail_to_allocate("patlev"); }

void patlevu(int n, cints ia, cints ja, int level, Array<int>& ib, Array<int>& jb) try {
    upper_parts(n, ia, ja, level, ib, jb);
    srtcsp(n, ib, jb);
} catch (const std::bad_alloc&) { fail_to_allocate("patlevu"); }

int levcnt(int n, cints ia, cints ja, int level, int i) {
    int count = 0;
    // Each call sets up arrays of length n, so counting all rows this way costs at least n * n.
    LevelSearch(n, ia, ja, level).from(i, [&](int) { ++count; });
    return count;
}

void levrow(int n, cints ia, cints ja, int level, int i, int& count, ints list) {
    count = 0;
    LevelSearch(n, ia, ja, level).from(i, [&](int r) { list(++count) = r; });
}

}  // namespace torvenix

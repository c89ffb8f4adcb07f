#include "kx4/matching/transversal.h"

#include <limits>
#include <utility>

#include "kx4/matching/scaling_factors.h"
#include "kx4/matching/weighted_transversal.h"

namespace torvenix {
namespace {

/// Mark of an index that leads to no free one, and never will: all lines that hold it and can be reached from it
/// hold such indices only.
constexpr int dead_end = std::numeric_limits<int>::max();

}  // namespace

TransversalSearch::TransversalSearch(int n, cints indices, cints starts, cints lengths, ints line_of)
    : indices_(indices),
      starts_(starts),
      lengths_(lengths),
      line_of_(line_of),
      ahead_(n),
      next_(n),
      came_from_(n),
      last_search_(n),
      visited_(n) {
    pattern_has_changed();
}

void TransversalSearch::pattern_has_changed() {
    for (int j = 1; j <= ahead_.size(); ++j) ahead_(j) = starts_(j);
    last_search_.fill(0);
    search_ = 0;
}

void TransversalSearch::begin() {
    ++search_;
    visited_count_ = 0;
}

/// Marks an index that is taken; false when this search has been there, or no search need go there.
bool TransversalSearch::visit(int index) {
    if (last_search_(index) >= search_) return false;
    last_search_(index) = search_;
    visited_(++visited_count_) = index;
    ++visits_;
    return true;
}

bool TransversalSearch::give_up() {
    for (int v = 1; v <= visited_count_; ++v) last_search_(visited_(v)) = dead_end;
    return false;
}

bool TransversalSearch::assign(int line) {
    begin();
    came_from_(line) = 0;
    for (int j = line;;) {
        int end = starts_(j) + lengths_(j);
        int& k = ahead_(j);
        while (k < end && line_of_(indices_(k)) != 0) ++k;
        if (k < end) {
            line_of_(indices_(k++)) = j;
            while ((j = came_from_(j)) != 0) line_of_(indices_(next_(j) - 1)) = j;
            return true;
        }
        next_(j) = starts_(j);
        for (;;) {  // to the line of the next index that is new to this search, or back
            int& place = next_(j);
            while (place < end && !visit(indices_(place))) ++place;
            if (place < end) break;
            if ((j = came_from_(j)) == 0) return give_up();
            end = starts_(j) + lengths_(j);
        }
        const int taken = line_of_(indices_(next_(j)++));
        came_from_(taken) = j;
        j = taken;
    }
}

int TransversalSearch::assign_rest(int first) {
    const int n = static_cast<int>(next_.size());
    Array<int> waiting(n - first + 1), queue(n);
    for (int w = 1; w <= waiting.size(); ++w) waiting(w) = first + w - 1;

    // Round by round a tree of alternating paths grows from every waiting line, until it reaches a free index.
    // Trees share no line, so that each may use its path at once.
    Array<int> root_of(n);   // 0: the line is in no tree
    Array<int> index_of(n);  // of a line in a tree, 0 for a root; a root that has found its index keeps that
    int assigned = 0;
    for (std::int64_t before = -1; before != waiting.size();) {
        before = waiting.size();
        root_of.fill(0);
        int reached = 0;
        for (const int j : waiting) {
            queue(++reached) = root_of(j) = j;
            index_of(j) = 0;
        }
        for (int q = 1; q <= reached; ++q) {
            const int j = queue(q), root = root_of(j);
            for (int k = starts_(j); k < starts_(j) + lengths_(j) && index_of(root) == 0; ++k) {
                int i = indices_(k);
                if (const int taken = line_of_(i); taken == 0) {
                    for (int line = j; i != 0; line = came_from_(line)) {
                        line_of_(i) = line;
                        std::swap(i, index_of(line));
                    }
                } else if (root_of(taken) == 0) {
                    root_of(taken) = root;
                    index_of(taken) = i;
                    came_from_(taken) = j;
                    queue(++reached) = taken;
                }
            }
        }
        int left = 0;
        for (const int j : waiting)
            if (index_of(j) == 0) waiting(++left) = j;
        waiting.resize(left);
        assigned += static_cast<int>(before) - left;
    }
    return assigned;
}

void complete_transversal(int n, ints line_of) {
    Array<bool> taken(n, false);
    for (int i = 1; i <= n; ++i)
        if (line_of(i) != 0) taken(line_of(i)) = true;
    int free_line = 1;
    for (int i = 1; i <= n; ++i) {
        if (line_of(i) != 0) continue;
        while (taken(free_line)) ++free_line;
        line_of(i) = free_line++;
    }
}

void mt21dfs(int n, cints icn, cints ip, cints lenr, ints iperm, int& numnz) {
    for (int i = 1; i <= n; ++i) iperm(i) = 0;
    numnz = 0;
    TransversalSearch search(n, icn, ip, lenr, iperm);
    // Where few indices are free, the search wanders through most of the pattern. After a while the short way is
    // taken.
    constexpr std::int64_t patience = 10'000'000;
    int j = 1;
    for (; j <= n && search.visits() < patience; ++j) numnz += search.assign(j);
    if (j <= n) numnz += search.assign_rest(j);
    if (numnz < n) complete_transversal(n, iperm);
}

void mxtrans(int n, cints ia, cints ja, ints iperm, int& numnz) {
    Array<int> lengths(n);
    for (int i = 1; i <= n; ++i) lengths(i) = ia(i + 1) - ia(i);
    mt21dfs(n, ja, ia, lengths, iperm, numnz);
}

}  // namespace torvenix

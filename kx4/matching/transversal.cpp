#include "kx4/matching/transversal.h"

#include <algorithm>
#include <limits>

#include "kx4/matching/scaling_factors.h"
#include "kx4/matching/weighted_transversal.h"
#include "kx4/sparse/transpose.h"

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

// Lines without an index take the one that is nearest to a free index, from the line that holds it, which then
// looks for another one (push-relabel). The distance of an index is the least number of lines that have to change
// theirs to set it free. What is known of it is a lower bound, which grows as lines move, and is measured anew at
// times.
int enlarge_transversal(int n, cints indices, cints starts, cints lengths, ints line_of) {
    Array<int> ia(n + 1), ja;
    for (int j = 1; j <= n; ++j) {
        ia(j) = static_cast<int>(ja.size()) + 1;
        for (int k = starts(j); k < starts(j) + lengths(j); ++k) ja.append(indices(k));
    }
    ia(n + 1) = static_cast<int>(ja.size()) + 1;
    Array<int> lines_from(n + 1), lines(ja.size());  // that hold an index
    trnrecp(n, n, ia, ja, lines_from, lines);

    Array<int> index_of(n, 0), waiting, displaced;
    for (int i = 1; i <= n; ++i)
        if (line_of(i) != 0) index_of(line_of(i)) = i;
    for (int j = 1; j <= n; ++j)
        if (index_of(j) == 0) waiting.append(j);

    constexpr int out_of_reach = std::numeric_limits<int>::max() - 1;
    Array<int> distance(n), queue(n);
    const auto measure = [&] {
        int reached = 0;
        for (int i = 1; i <= n; ++i) {
            distance(i) = line_of(i) == 0 ? 0 : out_of_reach;
            if (line_of(i) == 0) queue(++reached) = i;
        }
        for (int q = 1; q <= reached; ++q)
            for (int k = lines_from(queue(q)); k < lines_from(queue(q) + 1); ++k) {
                const int i = index_of(lines(k));
                if (i == 0 || distance(i) != out_of_reach) continue;
                distance(i) = distance(queue(q)) + 1;
                queue(++reached) = i;
            }
    };

    int assigned = 0;
    for (int moves = n; !waiting.empty(); waiting.swap(displaced)) {
        displaced.resize(0);
        for (const int j : waiting) {
            if (moves++ == n) {
                measure();
                moves = 1;
            }
            int nearest = 0, least = out_of_reach, second = out_of_reach;
            for (int k = ia(j); k < ia(j + 1); ++k) {
                const int d = distance(ja(k));
                if (d < least) {
                    second = least;
                    least = d;
                    nearest = ja(k);
                } else second = std::min(second, d);
            }
            if (nearest == 0) continue;  // no free index can be reached any more
            const int before = line_of(nearest);
            line_of(nearest) = j;
            index_of(j) = nearest;
            distance(nearest) = std::min(second + 1, out_of_reach);
            if (before == 0) {
                ++assigned;
            } else {
                index_of(before) = 0;
                displaced.append(before);
            }
        }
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

int largest_transversal(int n, cints indices, cints starts, cints lengths, ints line_of, std::int64_t patience) {
    for (int i = 1; i <= n; ++i) line_of(i) = 0;
    TransversalSearch search(n, indices, starts, lengths, line_of);
    int assigned = 0, j = 1;
    for (; j <= n && search.visits() < patience; ++j) assigned += search.assign(j);
    if (j <= n) assigned += enlarge_transversal(n, indices, starts, lengths, line_of);
    if (assigned < n) complete_transversal(n, line_of);
    return assigned;
}

void mt21dfs(int n, cints icn, cints ip, cints lenr, ints iperm, int& numnz) {
    numnz = largest_transversal(n, icn, ip, lenr, iperm, usual_patience);
}

void mxtrans(int n, cints ia, cints ja, ints iperm, int& numnz) {
    Array<int> lengths(n);
    for (int i = 1; i <= n; ++i) lengths(i) = ia(i + 1) - ia(i);
    mt21dfs(n, ja, ia, lengths, iperm, numnz);
}

}  // namespace torvenix

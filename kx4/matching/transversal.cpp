#include "kx4/matching/transversal.h"

#include <limits>

#include "kx4/matching/scaling_factors.h"
#include "kx4/matching/weighted_transversal.h"

namespace torvenix {

TransversalSearch::TransversalSearch(int n, cints indices, cints starts)
    : indices_(indices), starts_(starts), ahead_(n), next_(n), came_from_(n), visited_in_(n, 0) {
    look_again();
}

void TransversalSearch::look_again() {
    for (int j = 1; j <= ahead_.size(); ++j) ahead_(j) = starts_(j);
}

bool TransversalSearch::assign(int line, cints lengths, ints line_of) {
    if (search_ == std::numeric_limits<int>::max()) {
        visited_in_.fill(0);
        search_ = 0;
    }
    ++search_;
    came_from_(line) = 0;
    for (int j = line;;) {
        int end = starts_(j) + lengths(j);
        int& k = ahead_(j);
        while (k < end && line_of(indices_(k)) != 0) ++k;
        if (k < end) {
            line_of(indices_(k++)) = j;
            while ((j = came_from_(j)) != 0) line_of(indices_(next_(j) - 1)) = j;
            return true;
        }
        next_(j) = starts_(j);
        for (;;) {  // to the line of the next index that is new to this search, or back
            int& place = next_(j);
            while (place < end && visited_in_(indices_(place)) == search_) ++place;
            if (place < end) break;
            if ((j = came_from_(j)) == 0) return false;
            end = starts_(j) + lengths(j);
        }
        const int i = indices_(next_(j)++);
        visited_in_(i) = search_;
        came_from_(line_of(i)) = j;
        j = line_of(i);
    }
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
    TransversalSearch search(n, icn, ip);
    for (int j = 1; j <= n; ++j) numnz += search.assign(j, lenr, iperm);
    if (numnz < n) complete_transversal(n, iperm);
}

void mxtrans(int n, cints ia, cints ja, ints iperm, int& numnz) {
    Array<int> lengths(n);
    for (int i = 1; i <= n; ++i) lengths(i) = ia(i + 1) - ia(i);
    mt21dfs(n, ja, ia, lengths, iperm, numnz);
}

}  // namespace torvenix

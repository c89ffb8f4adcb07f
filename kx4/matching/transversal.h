// Maximum transversals: every line of a pattern takes one of its indices, as many lines as possible.
#pragma once

#include <cstdint>

#include "kx4/platform/array.h"

namespace torvenix {

/// Assigns free lines to indices one by one, moving others to other indices of theirs where it must. Line j holds
/// indices(starts(j)) and what follows, lengths(j) of them. line_of(i) is the line of index i, 0 when it is free.
class TransversalSearch {
public:
    TransversalSearch(int n, cints indices, cints starts, cints lengths, ints line_of);

    /// By depth-first search with a look-ahead for free indices. Returns whether the line could be assigned.
    bool assign(int line);
    std::int64_t visits() const { return visits_; }  ///< indices that the searches have passed through

    /// To be called when lengths have changed or an index has become free again.
    void pattern_has_changed();

private:
    void begin();
    bool visit(int index);
    bool give_up();

    const cints indices_, starts_, lengths_;
    const ints line_of_;
    Array<int> ahead_;        ///< place at which the look-ahead of a line goes on
    Array<int> next_;         ///< place at which its depth-first scan goes on
    Array<int> came_from_;    ///< line from which the search came to it, 0 at the root
    Array<int> last_search_;  ///< that visited an index
    Array<int> visited_;      ///< indices visited by this search
    int visited_count_ = 0, search_ = 0;
    std::int64_t visits_ = 0;
};

/// Where few indices are free, a search wanders through most of the pattern. After so many visits
/// enlarge_transversal() gets there sooner.
inline constexpr std::int64_t usual_patience = 1'000'000;

/// mt21dfs, which hands over after `patience` visits. Returns the number of assignments.
int largest_transversal(int n, cints indices, cints starts, cints lengths, ints line_of, std::int64_t patience);

/// Assigns as many of the free lines as possible, all at a time; returns their number.
int enlarge_transversal(int n, cints indices, cints starts, cints lengths, ints line_of);

/// Gives the free indices the free lines, both in increasing order.
void complete_transversal(int n, ints line_of);

}  // namespace torvenix

// Maximum transversals: every line of a pattern takes one of its indices, as many lines as possible.
#pragma once

#include "kx4/common/array.h"

namespace torvenix {

/// Assigns lines to indices one by one, by depth-first search with a look-ahead for free indices. Line j holds
/// indices(starts(j)) and what follows; how many of them count is said at every search, and may change between
/// searches.
class TransversalSearch {
public:
    TransversalSearch(int n, cints indices, cints starts);

    /// Assigns a free line, moving others to other indices of theirs where it must. line_of(i) is 0 for a free
    /// index.
    bool assign(int line, cints lengths, ints line_of);
    /// To be called when an index has become free again: the look-ahead passes each place of a line only once.
    void look_again();

private:
    cints indices_, starts_;
    Array<int> ahead_;       ///< place at which the look-ahead of a line goes on
    Array<int> next_;        ///< place at which its depth-first scan goes on
    Array<int> came_from_;   ///< line from which the search came to it, 0 at the root
    Array<int> visited_in_;  ///< last search that saw an index
    int search_ = 0;
};

/// Gives the free indices the free lines, both in increasing order.
void complete_transversal(int n, ints line_of);

}  // namespace torvenix

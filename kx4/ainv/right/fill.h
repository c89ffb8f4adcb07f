// What a right-looking builder tells of its work.
#pragma once

namespace torvenix {

/// How the build of one factor went.
struct ainvfill {
    int modifications = 0;  ///< pivots that were replaced
    int size = 0;           ///< entries; of two factors, the one whose pivots are not used counts no diagonal
    int most = 0;           ///< largest size of the columns that were not finished, and the step that reached it
    int step = 0;
    int column_compactions = 0;  ///< of the dynamic storage
    int row_compactions = 0;
};

}  // namespace torvenix

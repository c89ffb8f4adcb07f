// Matrices as coordinate text files: a line for each entry, row, column and value. Entries not above the threshold
// in magnitude are left out. The file is the name up to its first blank followed by the extension; the option
// "short" gives 4 significant digits, any other one 10. A file that cannot be written ends the run.
#pragma once

#include <string_view>

#include "kx4/platform/array.h"

namespace torvenix {

/// One matrix with storage code 11, or 111 for one triangle, whose mirror is written too.
void omcsrcoo(int n, cints ia, cints ja, creals a, std::string_view name, std::string_view extension, int storage,
              std::string_view option, double threshold);
/// The same with every stored entry.
void omcsrco1(int n, cints ia, cints ja, creals a, std::string_view name, std::string_view extension, int storage,
              std::string_view option);
/// The two factors of a preconditioner in one file, the second one transposed.
void oprcoo2(int n, cints ia1, cints ja1, creals a1, cints ia2, cints ja2, creals a2, std::string_view name,
             std::string_view extension, int storage, std::string_view option, double threshold);

enum outcode : int {
    coordinate_file = 12,          ///< `name`.matlab
    coordinate_and_hb_file = 500,  ///< besides, the Harwell-Boeing file `name`.hb
};
/// Writes the files of an `outcode`, none for another. One triangle is written as the rows of the full matrix.
void omcsrout(int code, int n, cints ia, cints ja, creals a, int storage, std::string_view name, double threshold);

}  // namespace torvenix

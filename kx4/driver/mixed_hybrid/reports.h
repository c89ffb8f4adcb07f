// What a mixed-hybrid matrix, its grid and its Schur complement are like. Channel 0 is the screen, a negative one
// is silence.
#pragma once

#include <string_view>

namespace torvenix {

void mhinfo(int unit, std::string_view name, int symflag, int dim, int nnz, int nelem, int ninner, int nneum,
            int ndir);
void mhgrid(int unit, int dim, int nelem, int nneum, int ndir);
void mhscinf(int unit, int symflag, int dim, int nnz, int level);

}  // namespace torvenix

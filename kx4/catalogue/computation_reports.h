// What a preconditioner build did, block by block. `sprmode` of the summary says where a block goes: 1 the screen
// and the report channel, 2 the report channel, 3 the screen, otherwise nowhere.
#pragma once

#include <string_view>

#include "kx4/platform/array.h"
#include "kx4/preconditioner/summary.h"

namespace torvenix {

void prcbilu(const precsum& summary, const prcreal& reals);   ///< incomplete LU family
void prcbainv(const precsum& summary, const prcreal& reals);  ///< nonsymmetric approximate inverses
void prcbsim(const precsum& summary, const prcreal& reals);   ///< Jacobi, SSOR, incomplete Cholesky by value
void prcbinv(const precsum& summary, const prcreal& reals);   ///< inverted factors of an incomplete LU
void prcbtism(const precsum& summary, const prcreal& reals);  ///< inverse by bordering

/// A line of 68 characters, by the text mode of the summary.
void prctext(std::string_view text, const precsum& summary);
/// Elements first..last of a vector on the debug channel, when the debug level is 2.
void dbgivec(std::string_view name, cints vector, int first, int last, const precsum& summary);
void dbgrvec(std::string_view name, creals vector, int first, int last, const precsum& summary);

/// The input matrix as the older parameter array describes it.
void prinmatp(cints ipar);

}  // namespace torvenix

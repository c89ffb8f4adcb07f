// What a preconditioner build did, block by block. `sprmode` of the summary says where a block goes.
#pragma once

#include <string_view>

#include "kx4/platform/array.h"
#include "kx4/platform/channels.h"
#include "kx4/preconditioner/summary.h"

namespace torvenix {

/// Calls `block` with each channel of a print mode, the screen first.
template <class Block>
void print_by_mode(int mode, int channel, Block block) {
    if (mode == print_everywhere || mode == print_to_screen) block(screen);
    if (mode == print_everywhere || mode == print_to_report) block(channel);
}

void prcbilu(const precsum& summary, const prcreal& reals);   ///< incomplete LU family
void prcbainv(const precsum& summary, const prcreal& reals);  ///< nonsymmetric approximate inverses
void prcbsim(const precsum& summary, const prcreal& reals);   ///< Jacobi, SSOR, incomplete Cholesky by value
void prcbinv(const precsum& summary, const prcreal& reals);   ///< inverted factors of an incomplete LU
void prcbtism(const precsum& summary, const prcreal& reals);  ///< inverse by bordering

/// A line of 68 characters, by the text mode of the summary.
void prctext(std::string_view text, const precsum& summary);

inline constexpr int debug_vectors = 2;  ///< the one debug level that prints them
/// Elements first..last of a vector, under its name, on the debug channel.
void dbgivec(std::string_view name, cints vector, int first, int last, const precsum& summary);
void dbgrvec(std::string_view name, creals vector, int first, int last, const precsum& summary);
/// Their lines of numbers: ten integers or two reals behind two blanks.
void print_elements(int channel, cints values);
void print_elements(int channel, creals values);

/// The input matrix as the older parameter array describes it.
void prinmatp(cints ipar);

}  // namespace torvenix

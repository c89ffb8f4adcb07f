// Incomplete factorization L T L^T of a symmetric indefinite matrix, T tridiagonal.
#pragma once

namespace torvenix {

/// Releases what the factorization keeps between calls. At present it keeps nothing.
inline void icsvfree() {}

}  // namespace torvenix

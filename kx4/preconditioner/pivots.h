// The pivots that builders take in place of smaller ones.
#pragma once

namespace torvenix {

/// What the solve hands to a builder that asks for a tolerance for diagonal modifications.
constexpr double default_pivot_tolerance = 1.1e-16;
/// The floor of the builders that have one of their own.
constexpr double smallest_pivot = 2.2e-16;

/// The Gill-Murray flag: whether an incomplete Cholesky factorization takes its tolerance for pivots as it stands,
/// or relative to the entries of the matrix.
enum gillmurray : int { without_gill_murray = 0, with_gill_murray = 1 };

}  // namespace torvenix

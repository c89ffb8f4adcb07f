// The pivots that builders take in place of smaller ones.
#pragma once

namespace torvenix {

/// What the solve hands to a builder that asks for a tolerance for diagonal modifications.
constexpr double default_pivot_tolerance = 1.1e-16;
/// The floor of the builders that have one of their own.
constexpr double smallest_pivot = 2.2e-16;

}  // namespace torvenix

// Assignment of n rows to n columns with a dense matrix of costs, in cubic time.
//
// The cost of row r and column k is cost((r - 1) n + k). Row r gets column colofrow(r); rowofcol is the inverse.
// `big` is not read: no finite number has to stand for infinity.
#pragma once

#include <cstdint>

#include "kx4/platform/array.h"

namespace torvenix {

/// The least `total` cost, by shortest augmenting paths. The duals prove it: u(r) + v(k) is at most the cost of
/// (r, k), and equal to it where they are assigned.
void lsapi(int n, int big, cints cost, std::int64_t& total, ints rowofcol, ints colofrow, View<std::int64_t> u,
           View<std::int64_t> v);
/// The same in single precision; values that differ by no more than eps count as equal.
void lsapr(int n, int big, View<const float> cost, float& total, ints rowofcol, ints colofrow, View<float> u,
           View<float> v, float eps);

/// The assignment whose largest cost, z, is least.
void lbapi(int n, int big, cints cost, int& z, ints rowofcol, ints colofrow);

}  // namespace torvenix

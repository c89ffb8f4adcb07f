// A table stored by columns, as dense matrices, ELLPACK and diagonal storage have it.
#pragma once

#include "kx4/platform/array.h"

namespace torvenix {

/// t(i, j) is element (i, j) of a table whose columns are `length` long.
template <class T>
struct Table {
    View<T> values;
    int length;
    T& operator()(int i, int j) const { return values(std::int64_t{j - 1} * length + i); }
};

}  // namespace torvenix

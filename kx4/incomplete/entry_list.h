// A sparse vector that a factorization gathers anew at every step.
#pragma once

#include "kx4/platform/array.h"

namespace torvenix {

struct EntryList {
    Array<int> index;
    Array<double> value;

    int size() const { return static_cast<int>(index.size()); }
    void append(int i, double v) {
        index.append(i);
        value.append(v);
    }
    /// Keeps the memory.
    void resize(int count) {
        index.resize(count);
        value.resize(count);
    }
    void clear() { resize(0); }
    /// Becomes another list with its values changed.
    template <class Change>
    void assign(const EntryList& other, Change change) {
        clear();
        for (int e = 1; e <= other.size(); ++e) append(other.index(e), change(other.value(e)));
    }
};

}  // namespace torvenix

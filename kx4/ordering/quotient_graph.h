// Storage that the minimum degree orderings share.
#pragma once

#include "kx4/platform/array.h"

namespace torvenix {

/// Visits the entries of a list that begins in the storage of `node`: 0 ends it before the storage does, and -k
/// continues it in the storage of node k.
template <class Visit>
void for_each_entry(cints xadj, cints adjncy, int node, Visit visit) {
    int k = xadj(node), end = xadj(node + 1);
    while (k < end) {
        const int entry = adjncy(k++);
        if (entry == 0) return;
        if (entry > 0) {
            visit(entry);
        } else {
            k = xadj(-entry);
            end = xadj(-entry + 1);
        }
    }
}

}  // namespace torvenix

#include "kx4/sparse/block_triangular.h"

#include <algorithm>

namespace torvenix {

// Tarjan's depth-first search, with the road back to the start in `from` in place of a recursion. A component is
// complete when the search leaves the node by which it was entered; its nodes are then on top of the stack.
void blktri(int n, cints icn, cints ip, cints lenr, ints ior, ints ib, int& num) {
    Array<int> number(n, 0);  // place on the stack, 0: not visited, n + 1: in a component
    Array<int> lowest(n), from(n), next(n), stack(n);
    int depth = 0, placed = 0;
    num = 0;
    const auto visit = [&](int v, int parent) {
        from(v) = parent;
        next(v) = ip(v);
        stack(++depth) = v;
        number(v) = lowest(v) = depth;
    };

    for (int start = 1; start <= n; ++start) {
        if (number(start) != 0) continue;
        visit(start, 0);
        for (int v = start; v != 0;) {
            if (next(v) < ip(v) + lenr(v)) {
                const int w = icn(next(v)++);
                if (number(w) == 0) {
                    visit(w, v);
                    v = w;
                } else {
                    lowest(v) = std::min(lowest(v), lowest(w));
                }
                continue;
            }
            if (lowest(v) == number(v)) {
                ib(++num) = placed + 1;
                int w;
                do {
                    w = stack(depth--);
                    ior(++placed) = w;
                    number(w) = lowest(w) = n + 1;
                } while (w != v);
            }
            const int parent = from(v);
            if (parent != 0) lowest(parent) = std::min(lowest(parent), lowest(v));
            v = parent;
        }
    }
}

}  // namespace torvenix

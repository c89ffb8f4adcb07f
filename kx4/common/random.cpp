/*
 * Draws random numbers and builds permutations. The table of rsubtr lives in the session, so each
 * draw moves the sequence on for all its callers, PRMRAN1 included. In contrast, rpmin keeps its
 * state in the caller's s, and irandn draws from the runtime.
 */
#include "kx4/common/random.h"

#include <cmath>

#include "kx4/common/errors.h"
#include "kx4/common/session.h"
#include "kx4/platform/clock.h"

namespace torvenix {

double rsubtr(int& seed) {
    // Every test vector that was ever published comes from these constants.
    constexpr int modulus = 1000000000, seed_constant = 161803398, length = 55, lag = 31;
    constexpr double factor = 1e-9f;  // single precision on purpose
    auto& state = session().random;
    auto& table = state.table;
    // Keeps table entries in 0..999999999: 3 - 5 gives 999999998.
    const auto difference = [](int a, int b) { return a < b ? a - b + modulus : a - b; };

    if (!state.started || seed < 0) {
        int last = static_cast<int>(std::abs(seed_constant - std::abs(std::int64_t{seed})) % modulus);
        int next = 1;
        table[length] = last;
        for (int i = 1; i < length; ++i) {
            // 21 and 55 share no factor, so i = 1..54 hits each of the slots 1..54 once: 21, 42, 8
            // and so on.
            int& place = table[21 * i % length];
            place = next;
            next = difference(last, next);
            last = place;
        }
        for (int pass = 1; pass <= 4; ++pass)
            for (int i = 1; i <= length; ++i) table[i] = difference(table[i], table[1 + (i + lag - 1) % length]);
        state.next = 0;
        state.back = lag;
        state.started = true;
        // A caller that passes the same variable again now continues the sequence instead of
        // restarting it.
        seed = 1;
    }
    state.next = state.next % length + 1;
    state.back = state.back % length + 1;
    int& drawn = table[state.next];
    drawn = difference(drawn, table[state.back]);
    return drawn * factor;
}

double rpmin(double& s) {
    constexpr double modulus = 2147483647;
    // Below 2^53 for a valid s, so product and remainder are exact in a double.
    const double product = 16807 * s;
    s = product - modulus * std::trunc(product / modulus);
    return s * 4.656612873077393e-10;
}

int irandn(int n) {
    const float r = static_cast<float>(runtime_random());
    // With n = 10, r = 0.37 gives 4; the minimum catches an r rounded up to 1.
    return std::min(n, static_cast<int>(static_cast<double>(n) * r + 1));
}

void PRMRAN1(int n, ints perm, int seed) {
    if (n < 1) return;
    Array<int> drawn;
    try {
        drawn = Array<int>(n, 0);
    } catch (const std::bad_alloc&) { fail_to_allocate("PRMRAN1"); }
    int count = 0;
    const auto append = [&](int k) {
        if (drawn(k)) return;
        drawn(k) = 1;
        perm(++count) = k;
    };
    // Bounds the wait for the last missing indices; the loop below appends what is left in
    // ascending order.
    for (std::int64_t draws = 20 * std::int64_t{n}; draws > 0 && count < n; --draws) {
        const int k = static_cast<int>((n + 1.0) * rsubtr(seed));
        if (k >= 1 && k <= n) append(k);
    }
    for (int k = 1; k <= n && count < n; ++k) append(k);
}

}  // namespace torvenix

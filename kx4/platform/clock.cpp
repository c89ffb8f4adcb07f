/*
 * Turns the kernel's usage record of this process and a Mersenne Twister into plain doubles.
 */
#include "kx4/platform/clock.h"

#include <sys/resource.h>

#include <random>

namespace torvenix {

CpuSeconds cpu_seconds() {
    rusage used;
    getrusage(RUSAGE_SELF, &used);
    const auto seconds = [](const timeval& t) {
        return static_cast<double>(t.tv_sec) + 1e-6 * static_cast<double>(t.tv_usec);
    };
    return {seconds(used.ru_utime), seconds(used.ru_stime)};
}

double runtime_random() {
    static std::mt19937 next;
    // A draw is at most 2^32 - 1, so the quotient stays below 1.
    return next() / 4294967296.0;
}

}  // namespace torvenix

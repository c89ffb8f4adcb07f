#include "kx4/platform/clock.h"

#include <sys/resource.h>

#include <ctime>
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

std::string date_and_time() {
    const std::time_t now = std::time(nullptr);
    std::tm local{};
    localtime_r(&now, &local);
    char text[32];
    return {text, std::strftime(text, sizeof text, "%Y-%m-%d %H:%M:%S", &local)};
}

double runtime_random() {
    static std::mt19937 next;
    return next() / 4294967296.0;
}

}  // namespace torvenix

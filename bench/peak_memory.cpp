// The resident memory that a solve adds to its host at its peak, beside what its method needs: the matrix, the
// factor and the vectors. Each solve has a process of its own. A 500 x 500 grid, restart 50.
#include <sys/wait.h>
#include <unistd.h>

#include <cstdio>
#include <fstream>
#include <string>

#include "bench/grids.h"
#include "kx4/driver/entry.h"
#include "kx4/incomplete/ilut.h"

namespace torvenix {
namespace {

// Measures each case in a forked child, so that memory kept by one solve does not count for the
// next. The child builds matrix and vectors, resets the kernel's peak mark, notes its resident
// size, solves and prints the rise beside an estimate. The factor's entries are counted after the
// peak has been read, as that may factorize again.
constexpr int restart = 50, extra_entries = 10;
constexpr double drop_tolerance = 1e-3;

struct Case {
    const char* name;
    int method, type, vectors;
};
constexpr Case cases[] = {
    {"BiCGStab, ILU(0)", 35, 30, 8},
    {"BiCGStab, ILUT", 35, 40, 8},
    {"GMRES, ILU(0)", 21, 30, restart + 1},
    {"GMRES, ILUT", 21, 40, restart + 1},
    {"Householder GMRES, ILU(0)", 20, 30, 2 * (restart + 1)},  // the basis and the reflectors
    {"flexible GMRES, ILU(0)", 26, 30, 2 * restart + 1},
};

// The name must include its colon, since whole words are compared. The kernel's kB are 1024 bytes
// and the result is in units of 10^6, so 1000 kB give 1.024.
double megabytes(const std::string& field) {
    std::ifstream status("/proc/self/status");
    for (std::string word; status >> word && word != field;) {}
    double kilobytes = 0;
    status >> kilobytes;
    return kilobytes * 1024e-6;
}

double factor_entries(const Grid& g, int type) {
    // ILU(0) keeps the pattern of the matrix, so its size is known without factorizing.
    if (type == 30) return static_cast<double>(g.ja.size());
    Array<int> ptr, dpos, ind;
    Array<double> val;
    int room, modifications, size, size_l, size_u, info, lsize = extra_entries;
    ilut1(g.n, g.ia, g.ja, g.a, ptr, dpos, ind, val, room, 1e-16, modifications, drop_tolerance, lsize, 0, size,
          size_l, size_u, info);
    return size;
}

void measure(const Case& c) {
    const Grid g = grid(2, 250'000);
    Array<double> b(g.n, 1.0), x(g.n, 1.0);
    std::ofstream("/proc/self/clear_refs") << 5;  // the peak counts from here
    const double before = megabytes("VmRSS:");
    int nordcod = 0, iterations, status;
    double norm;
    expsolv(g.n, g.ia.data(), g.ja.data(), g.a.data(), b.data(), x.data(), c.method, restart, 2 * restart, 0,
            nordcod, c.type, drop_tolerance, extra_entries, 1e-6, 0, 0, 0, iterations, norm, status);
    const double peak = megabytes("VmHWM:") - before;

    const double entries = static_cast<double>(g.ja.size()) + factor_entries(g, c.type);
    // An entry takes 12 bytes, an 8-byte value and a 4-byte column. Each unknown adds three
    // integers and its vectors: 76 bytes with 8 vectors.
    const double needed = 1e-6 * (12 * entries + (3 * 4 + 8.0 * c.vectors) * g.n);
    std::printf("%-28s %10d %6.0f %7.0f %6.2f\n", c.name, iterations, peak, needed, peak / needed);
}

}  // namespace
}  // namespace torvenix

int main() {
    std::string setting = "unknown";
    std::getline(std::ifstream("/sys/kernel/mm/transparent_hugepage/enabled"), setting);
    std::printf("large pages: %s\n%-28s iterations     MB  needed  ratio\n", setting.c_str(), "");
    for (const torvenix::Case& c : torvenix::cases) {
        // Text still in the buffer would be copied into the child and printed twice.
        std::fflush(stdout);
        if (fork() == 0) {
            torvenix::measure(c);
            return 0;
        }
        wait(nullptr);
    }
}

// The shared library as a host meets it.
#include <dlfcn.h>

#include <cstdio>
#include <cstdlib>
#include <set>

#include "kx4.h"
#include "tests/support/support.h"

namespace torvenix::testing {

namespace {

// KX4_BINARY must be set to the folder of the library; a null pointer cannot be made into a
// string.
std::string library() { return std::string(std::getenv("KX4_BINARY")) + "/libkx4.so"; }

}  // namespace

TEST(Export, TwoNamesAndNoMore) {
    // With -D only the dynamic symbols are listed, and the posix format puts the name first on
    // each line, so the scan takes one word and drops the rest.
    FILE* list = popen(("nm -D --defined-only --format=posix " + library()).c_str(), "r");
    ASSERT_NE(list, nullptr);
    std::set<std::string> names;
    char name[4096];
    while (std::fscanf(list, "%4095s%*[^\n]", name) == 1) names.insert(name);
    pclose(list);
    EXPECT_EQ(names, (std::set<std::string>{"dllattach", "kx4_solve"}));
}

TEST(Export, AHostLoadsTheLibraryAndSolves) {
    TemporaryFolder folder;
    // RTLD_NOW resolves every symbol at once, so a missing one fails here and not in the middle of
    // a solve.
    void* loaded = dlopen(library().c_str(), RTLD_NOW | RTLD_LOCAL);
    ASSERT_NE(loaded, nullptr) << dlerror();
    const auto attach = reinterpret_cast<int (*)(void*, int, void*)>(dlsym(loaded, "dllattach"));
    const auto solve = reinterpret_cast<decltype(&kx4_solve)>(dlsym(loaded, "kx4_solve"));
    ASSERT_TRUE(attach && solve);
    for (const int reason : {0, 1, 2, 3}) EXPECT_EQ(attach(nullptr, reason, nullptr), 1);

    // Indices count from 1. The system is 2x + y = 3 and x + 3y = 4, with the solution (1, 1).
    const int n = 2, ia[] = {1, 3, 5}, ja[] = {1, 2, 1, 2};
    const double a[] = {2, 1, 1, 3}, tolerance = 1e-12, zero = 0;
    const int method = 21, limit = 10, none = 0;  // a host may keep its choices in memory that cannot be written
    // A static constant can lie in read-only pages. The cast only satisfies the signature; a write
    // through this pointer would end the process.
    static const int nordcod = 0;
    double b[] = {3, 4}, x[] = {0, 0}, norm;
    int iterations, status;
    solve(&n, ia, ja, a, b, x, &method, &limit, &limit, &none, const_cast<int*>(&nordcod), &none, &zero, &none,
          &tolerance, &zero, &none, &none, &iterations, &norm, &status);
    EXPECT_EQ(status, 0);
    EXPECT_NEAR(x[0], 1, 1e-10);
    EXPECT_NEAR(x[1], 1, 1e-10);
    dlclose(loaded);
}

}  // namespace torvenix::testing

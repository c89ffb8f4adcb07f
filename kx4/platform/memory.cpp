#include "kx4/platform/memory.h"

#include <sys/mman.h>

namespace torvenix {

void expect_filling(void* first, std::int64_t bytes) {
    constexpr std::int64_t page = 4096, worthwhile = 8 << 20;
    if (bytes < worthwhile) return;
    char* const begin = static_cast<char*>(first);
    const std::int64_t skipped = -reinterpret_cast<std::intptr_t>(begin) & (page - 1);
    madvise(begin + skipped, (bytes - skipped) & -page, MADV_HUGEPAGE);  // a wish: refused, nothing is lost
}

}  // namespace torvenix

#include "kx4/platform/memory.h"

#include <malloc.h>
#include <sys/mman.h>
#include <unistd.h>

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <vector>

#ifdef KX4_CHECKED
#include <sanitizer/asan_interface.h>
#else  // nobody watches over the reserve
#define ASAN_POISON_MEMORY_REGION(memory, bytes) ((void)(memory), (void)(bytes))
#define ASAN_UNPOISON_MEMORY_REGION(memory, bytes) ((void)(memory), (void)(bytes))
#endif

namespace torvenix {

namespace {

constexpr std::size_t large_array = 32 << 10, large_page = 2 << 20;

struct Piece {
    char* first;
    std::size_t length;
    bool taken;
};
std::vector<Piece> reserve;  // its pieces, side by side; empty without a reserve
bool outgrown = false;       // a large page or more had to be found outside of it

auto find_in_reserve(void* memory) {
    return std::find_if(reserve.begin(), reserve.end(), [=](const Piece& piece) { return piece.first == memory; });
}

std::size_t to_next_large_page(const void* memory) {
    return -reinterpret_cast<std::uintptr_t>(memory) % large_page;
}

/// A fresh large page costs a fraction of the small ones in its place. The wish covers all pages of what malloc
/// gave: one for a part would split the mapping, which could then grow only by a copy.
void* in_large_pages(void* memory, std::size_t bytes) {
    if (!memory || bytes < to_next_large_page(memory) + large_page) return memory;
    const std::size_t before = reinterpret_cast<std::uintptr_t>(memory) % sysconf(_SC_PAGESIZE);
    madvise(static_cast<char*>(memory) - before, before + malloc_usable_size(memory),
            MADV_HUGEPAGE);  // refused, nothing is lost
    return memory;
}

/// An array lives outside of the reserve, so what lies idle inside does not serve it.
void make_way_for(std::size_t bytes) {
    if (bytes < large_page || reserve.empty()) return;
    outgrown = true;
    trim_reserve();
}

}  // namespace

void* take_memory(std::size_t bytes) {
    if (bytes >= large_array) {
        const std::size_t length =
            (bytes / 64 + 2) * 64;  // at least 64 more, where the checked build sees overruns
        const auto piece = std::find_if(reserve.begin(), reserve.end(),
                                        [=](const Piece& p) { return !p.taken && p.length >= length; });
        if (piece != reserve.end()) {
            char* const first = piece->first;
            const Piece rest{first + length, piece->length - length, false};
            *piece = {first, length, true};
            if (rest.length > 0) reserve.insert(piece + 1, rest);
            ASAN_UNPOISON_MEMORY_REGION(first, bytes);
            return first;
        }
    }
    make_way_for(bytes);
    return in_large_pages(std::malloc(bytes), bytes);
}

void* resize_memory(void* memory, std::size_t bytes) {
    if (!memory) return take_memory(bytes);
    const auto piece = find_in_reserve(memory);
    if (piece == reserve.end()) return in_large_pages(std::realloc(memory, bytes), bytes);

    // What grows once may grow again, and outside of the reserve the machine can do that without a copy.
    void* const moved = in_large_pages(std::malloc(bytes), bytes);
    if (moved) {
        ASAN_UNPOISON_MEMORY_REGION(memory, piece->length);
        std::memcpy(moved, memory, std::min(bytes, piece->length));
        give_back_memory(memory);
        make_way_for(bytes);
    }
    return moved;
}

void give_back_memory(void* memory) {
    const auto piece = find_in_reserve(memory);
    if (piece == reserve.end()) return std::free(memory);
    ASAN_POISON_MEMORY_REGION(piece->first, piece->length);
    piece->taken = false;
    const auto join_with_next = [](auto at) {
        const auto next = at + 1;
        if (next == reserve.end() || at->taken || next->taken) return;
        at->length += next->length;
        reserve.erase(next);
    };
    join_with_next(piece);
    if (piece != reserve.begin()) join_with_next(piece - 1);
}

void trim_reserve() {
    if (!outgrown) return;
    for (const Piece& piece : reserve) {
        const std::size_t skipped = to_next_large_page(piece.first);
        if (piece.taken || piece.length < skipped + large_page) continue;
        madvise(piece.first + skipped, (piece.length - skipped) / large_page * large_page, MADV_DONTNEED);
    }
}

Reserve::Reserve(std::int64_t bytes) : memory_(std::malloc(bytes + large_page)) {
    if (!memory_) return;  // every array then looks for itself
    char* const first = static_cast<char*>(memory_) + to_next_large_page(memory_);
    if (static_cast<std::size_t>(bytes) >= large_page) in_large_pages(memory_, bytes + large_page);
    reserve.push_back({first, static_cast<std::size_t>(bytes), false});
    ASAN_POISON_MEMORY_REGION(first, bytes);
}

Reserve::~Reserve() {
#ifdef KX4_CHECKED
    if (std::ranges::any_of(reserve, &Piece::taken)) {
        std::fputs("an array outlives the reserve\n", stderr);
        std::abort();
    }
#endif
    for (const Piece& piece : reserve) ASAN_UNPOISON_MEMORY_REGION(piece.first, piece.length);
    reserve.clear();
    outgrown = false;
    std::free(memory_);
}

}  // namespace torvenix

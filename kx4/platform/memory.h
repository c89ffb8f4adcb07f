// Memory for arrays.
#pragma once

#include <cstddef>
#include <cstdint>

namespace torvenix {

/// As malloc, realloc and free. Large pieces come from the reserve while there is one that has room.
void* take_memory(std::size_t bytes);
void* resize_memory(void* memory, std::size_t bytes);
void give_back_memory(void* memory);

/// While it lives, large arrays share one run of memory: what one of them gives back serves the next. To touch
/// fresh memory costs more than most of what a solve does with it; but when an array does not fit, what lies idle
/// goes back to the machine. There is one reserve at a time, and every array that took from it must be gone before
/// it is.
class Reserve {
public:
    explicit Reserve(std::int64_t bytes);
    ~Reserve();
    Reserve(const Reserve&) = delete;
    Reserve& operator=(const Reserve&) = delete;

private:
    void* memory_;
};

/// Between the phases of a solve: once an array has not fitted, the machine gets back the large pages that lie idle
/// in the reserve. As long as all have fitted, those wait for the next one.
void trim_reserve();

}  // namespace torvenix

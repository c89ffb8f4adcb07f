/*
 * Flushes the channels before the observer runs, because an observer that throws never reaches the
 * exit call.
 */
#include "kx4/platform/process.h"

#include <cstdlib>

#include "kx4/platform/channels.h"

namespace torvenix {

namespace {
void (*end_observer)() = nullptr;
}

void end_process(int status) {
    flush_channels();
    if (end_observer) end_observer();
    std::exit(status);
}

void observe_end_of_process(void (*observer)()) { end_observer = observer; }

}  // namespace torvenix

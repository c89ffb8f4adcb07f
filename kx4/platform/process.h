// The end of the process.
#pragma once

namespace torvenix {

/// Writes out every channel and ends the process with a failure status. All fatal reports end here.
[[noreturn]] void end_process(int status = 1);

/// A test may watch: the observer is called instead, and leaves by an exception. Null restores the real end.
void observe_end_of_process(void (*observer)());

}  // namespace torvenix

// Reports by error number: the package knows the message.
#pragma once

#include <cstdint>
#include <limits>
#include <string_view>

#include "kx4/common/text.h"

namespace torvenix {

/// The fixed message of an error number; blank when it has none.
Text errtext(int number);

/// Reports an error by its number on `channel` (when not 0) and on the screen. The severity `fatal` adds the road
/// that led to the routine; from it on the process ends.
void errtrace(int channel, int number, std::string_view routine, int severity);

/// The fatal errtrace report, on the screen and in the run report of the session.
[[noreturn]] void fail_traced(std::string_view routine, int number);

/// A number of entries as a stored index; error 1101 when row pointers cannot hold it.
inline int entry_count(std::string_view routine, std::int64_t entries) {
    if (entries >= std::numeric_limits<int>::max()) fail_traced(routine, 1101);
    return static_cast<int>(entries);
}

/// Where the older routines leave their error: its number, the positions they lack, the info of a LAPACK routine.
struct errword {
    int number = 0;
    int needed = 0;
    int lapack = 0;
    int unit = 0;  ///< run report
};
/// Report in capitals on the screen and on `error.unit`; numbers up to 200 and 801 end the process, others return.
void errnmsg(int number, errword& error);

}  // namespace torvenix

// Session: all that outlives a call. Everything else in the package is local. (Below it, kx4/platform/ keeps the
// open channels, the console and the runtime's random numbers.)
#pragma once

#include <string>
#include <vector>

#include "kx4/common/records.h"
#include "kx4/platform/clock.h"

namespace torvenix {

/// How an elimination drops: by the tolerance itself (mode 0) or relative to the mean of a list (mode 1). Any other
/// mode keeps what the routine was given last.
struct dropmode {
    bool relative = false;

    bool follow(int mode) {
        if (mode == 0 || mode == 1) relative = mode == 1;
        return relative;
    }
};

struct Session {
    std::vector<std::string> routine_names;  ///< the road to the running routine, the run's name first
    struct iolev levels;                     ///< print levels and channels

    /// Table and cursors of the subtractive generator.
    struct {
        int next = 0, back = 0;
        int table[56] = {};
        bool started = false;
    } random;

    CpuSeconds dtarr;  ///< at the last reading of the timer

    dropmode dsupd1, dsupd2, dsupd4, dsupd5, dsupd6, dsupd7;  ///< of the updates in dynamic storage
    dropmode ilut1, ilutp1, ICT, ICT2;                        ///< of the threshold factorizations
    dropmode ainvnl1, AINVNLT1, ainvnl2;                      ///< of the left-looking approximate inverses
};

/// The session of the running call.
inline Session& session() {
    static Session the_session;
    return the_session;
}

}  // namespace torvenix

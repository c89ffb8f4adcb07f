// Session: all that outlives a call. Everything else in the package is local.
#pragma once

#include <string>
#include <vector>

#include "kx4/common/records.h"

namespace torvenix {

struct Session {
    std::vector<std::string> routine_names;  ///< the road to the running routine, the run's name first
    struct iolev levels;                     ///< print levels and channels

    /// Table and cursors of the subtractive generator.
    struct {
        int next = 0, back = 0;
        int table[56] = {};
        bool started = false;
    } random;

    struct {
        float user = 0, system = 0;
    } dtarr;  ///< CPU seconds of the last measured interval
};

/// The session of the running call.
inline Session& session() {
    static Session the_session;
    return the_session;
}

}  // namespace torvenix

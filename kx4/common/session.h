// Session: all that outlives a call. Everything else in the package is local. (Below it, kx4/platform/ keeps the
// open channels, the console and the runtime's random numbers.)
#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "kx4/common/levels.h"
#include "kx4/platform/clock.h"

namespace torvenix {

/// How an elimination drops: by the tolerance itself, or relative to the mean of a list.
enum droprule : int { drop_absolute = 0, drop_relative = 1 };

/// The rule that a routine was given last; any other code keeps it.
struct dropmode {
    bool relative = false;

    bool follow(int rule) {
        if (rule == drop_absolute || rule == drop_relative) relative = rule == drop_relative;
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

    /// The latest answer to each question about a model problem.
    struct {
        int nx = 0, ny = 0, nz = 0, oxo_blocks = 0, scheme = 0, function = 0;
        double anisotropy = 0, alpha = 0;
    } problem;

    CpuSeconds dtarr;  ///< at the last reading of the timer

    /// Which products AINVSL4 forms in the stabilized way.
    struct {
        bool updates = false, pivots = false;
    } stabilized;

    std::string_view basis_reordering = "   ";  ///< as `pinvaidya` named it last

    /// The mode that a routine remembers, under its name.
    dropmode& mode(std::string_view routine) {
        const auto known = modes.find(routine);
        return known != modes.end() ? known->second : modes[std::string(routine)];
    }
    std::map<std::string, dropmode, std::less<>> modes;
};

/// The session of the running call.
inline Session& session() {
    static Session the_session;
    return the_session;
}

}  // namespace torvenix

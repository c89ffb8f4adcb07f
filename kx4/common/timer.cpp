/*
 * Takes user CPU time as the difference from the reading kept in the session, which each call
 * replaces.
 */
#include "kx4/common/timer.h"

#include "kx4/common/session.h"

namespace torvenix {

float dtimer1() {
    const CpuSeconds before = session().dtarr;
    session().dtarr = cpu_seconds();
    return static_cast<float>(session().dtarr.user - before.user);
}

}  // namespace torvenix

#include "kx4/common/timer.h"

#include "kx4/common/session.h"
#include "tests/support/support.h"

namespace torvenix {
namespace {

TEST(Timer, CountsFromTheLastReadingByAnybody) {
    dtimer1();
    session().dtarr.user -= 1000;  // as if that had been long ago
    EXPECT_GE(dtimer2(), 1000);
    EXPECT_LT(dtimer1(), 1000);
}

}  // namespace
}  // namespace torvenix

#include "kx4/common/prompts.h"

#include "kx4/common/errors.h"
#include "kx4/platform/channels.h"

namespace torvenix {

namespace {

template <class T>
void ask(int flag, T& value, std::string_view routine) {
    if (flag >= 1 && try_read_line(0, value).kind == ReadStatus::not_a_number)
        fail(routine, " Error reading a parameter", 2106, "TORVENIX");
}

}  // namespace

void IINTEGER(int flag, int& value) { ask(flag, value, "IINTEGER"); }
void IDOUBLE(int flag, double& value) { ask(flag, value, "IDOUBLE"); }

void prlabr(int unit, std::string_view label, double value) { write_text(unit, label, exponent(value, 20, 10)); }
void prlabi(int unit, std::string_view label, int value) { write_text(unit, label, fixed(value, 15)); }

}  // namespace torvenix

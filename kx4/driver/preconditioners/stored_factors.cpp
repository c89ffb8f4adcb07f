// Factors of an approximate inverse that an earlier solve left in a file.
#include "kx4/common/messages.h"
#include "kx4/driver/preconditioners/sequences.h"
#include "kx4/platform/channels.h"
#include "kx4/sparse/validation.h"

namespace torvenix {

namespace {

constexpr int unit = 56;
constexpr const char* name = "precn1";

void open_named(const Text& file) {
    if (file.trimmed().empty() || !open_to_read(unit, first_word(file))) fail_traced(name, 2105);
}

/// Reads one factor by columns; a file that does not fit the system ends the run.
void read_factor(int n, Array<int>& ptr, Array<int>& ind, Array<double>& val) {
    const auto require = [](bool sound) {
        if (!sound) fail_traced(name, 6);
    };
    int order = 0;
    require(try_read_line(unit, order) && order == n);
    ptr = Array<int>(n + 1, 0);
    require(bool(try_read_line(unit, ints(ptr))));
    require(ptr(n + 1) >= 1);
    ind = Array<int>(ptr(n + 1) - 1, 0);
    val = Array<double>(ptr(n + 1) - 1, 0.0);
    require(bool(try_read_line(unit, ints(ind))) && bool(try_read_line(unit, reals(val))));
    require(matrix_error(n, ptr, ind) == 0);
}

}  // namespace

void read_factors(Build& build) {
    prcobj& p = build.preconditioner;
    open_named(build.parameters.pfnprc);
    read_factor(build.n, p.pcptr, p.pcind, p.pcval);
    read_factor(build.n, p.pcptrw, p.pcindw, p.pcvalw);
    close_channel(unit);
    build.built_pair(apply_wz, 0, 0);
}

}  // namespace torvenix

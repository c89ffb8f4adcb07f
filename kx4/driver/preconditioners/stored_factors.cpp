// Factors of an approximate inverse that an earlier solve left in a file.
#include "kx4/common/errors.h"
#include "kx4/common/messages.h"
#include "kx4/driver/preconditioners/sequences.h"
#include "kx4/files/file_checks.h"
#include "kx4/files/matrix_reader.h"
#include "kx4/platform/channels.h"

namespace torvenix {

namespace {

constexpr int unit = 56;
constexpr const char* name = "precn1";

/// Reads one factor by columns; a file that does not fit the system ends the run.
void read_factor(int n, Array<int>& ptr, Array<int>& ind, Array<double>& val) {
    int order = 0;
    imcsrls(unit, order, {}, {}, {}, 0);
    if (order != n) refuse_file(name, 46, channel_name(unit));
    ptr = allocated<int>(name, std::int64_t{n} + 1, 0);
    imcsrls(unit, order, ptr, {}, {}, 1);
    if (ptr(n + 1) < 1) refuse_file(name, 2001, channel_name(unit));
    const int entries = ptr(n + 1) - 1;
    ind = allocated<int>(name, entries, 0);
    val = allocated<double>(name, entries, 0.0);
    imcsrls(unit, order, ptr, ind, val, 2);
    check_matrix(name, channel_name(unit), n, by_columns, ptr, ind);
}

}  // namespace

void read_factors(Build& build) {
    prcobj& p = build.preconditioner;
    const std::string_view file = first_word(build.parameters.pfnprc);
    if (!open_to_read(unit, file)) fail_traced(name, 2105);
    read_factor(build.n, p.pcptr, p.pcind, p.pcval);
    read_factor(build.n, p.pcptrw, p.pcindw, p.pcvalw);
    close_channel(unit);
    build.built_pair(apply_wz, 0, 0);
}

}  // namespace torvenix

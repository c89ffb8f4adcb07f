#include "kx4/incomplete/ilu_prints.h"

#include "kx4/platform/channels.h"

namespace torvenix {

void print_ilu_parameters(int level, int unit, std::string_view header, double tolerance) {
    if (level < 1) return;
    write_line(unit);
    write_line(unit, header);
    write_line(unit, " tolerance for diagonal modifications:", tolerance);
}

void print_ilu_result(int level, int unit, std::string_view header, int format, int pcclass, int modifications,
                      int size, int size_l, int size_u, int info) {
    if (level < 1) return;
    write_line(unit);
    write_line(unit, header);
    write_line(unit, " preconditioner format on output:", format);
    write_line(unit, " preconditioner class on output:", pcclass);
    write_line(unit, " number of diagonal modifications:", modifications);
    write_line(unit, " size of the preconditioner:", size);
    write_line(unit, "   -- size of the factor l: ", size_l);
    write_line(unit, "   -- size of the factor u: ", size_u);
    write_line(unit, " info status of the preconditioner computation:", info);
}

}  // namespace torvenix

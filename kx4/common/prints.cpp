/*
 * Writes labelled records to a channel when the print level is at least 1; print_block puts an
 * empty line and a heading before them.
 */
#include "kx4/common/prints.h"

#include "kx4/platform/channels.h"

namespace torvenix {

void print_lines(int level, int unit, std::initializer_list<PrintLine> lines) {
    if (level < 1) return;
    for (const PrintLine& line : lines) {
        // Lets a caller keep a conditional record in its braced list.
        if (!line.shown) continue;
        std::visit(
            [&]<class T>(const T& value) {
                if constexpr (std::is_same_v<T, std::monostate>) write_line(unit, line.label);
                else write_line(unit, line.label, value);
            },
            line.value);
    }
}

void print_block(int level, int unit, std::string_view heading, std::initializer_list<PrintLine> lines) {
    if (level < 1) return;
    write_line(unit);
    write_line(unit, heading);
    print_lines(level, unit, lines);
}

}  // namespace torvenix

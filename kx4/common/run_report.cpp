/*
 * Keeps the stack of routine names in the session and writes the run report to a channel; each
 * rnpush needs its rnpop, between rninit and rnfree.
 */
#include "kx4/common/run_report.h"

#include "kx4/common/session.h"
#include "kx4/common/text.h"
#include "kx4/platform/channels.h"

namespace torvenix {

namespace {
constexpr size_t longest_name = 15;
}

void rninit(std::string_view name) {
    rnfree();
    rnpush(name);
}
void rnpush(std::string_view name) { session().routine_names.emplace_back(name.substr(0, longest_name)); }
void rnpop() {
    // A surplus pop does nothing once one name is left.
    if (session().routine_names.size() > 1) session().routine_names.pop_back();
}
void rnfree() { session().routine_names.clear(); }

void logopen(int unit, std::string_view name, std::string_view extension) {
    const std::string_view run = first_word(name);
    const std::string file = std::string(run) + std::string(extension.substr(0, 4));
    // A blank name is reported without trying to open a file.
    if (run.empty() || !open_to_write(unit, file)) write_line(screen, "error opening file ", 2103, 2, file);
}

void logline(int unit, std::string_view line) { write_text(unit, line); }

}  // namespace torvenix

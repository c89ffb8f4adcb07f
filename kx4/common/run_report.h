// The run report and the names of the routines on the way to the running one.
#pragma once

#include <string_view>

namespace torvenix {

void rninit(std::string_view name);  ///< begins with the name of the run
void rnpush(std::string_view name);
void rnpop();  ///< the run's own name stays
void rnfree();

/// Opens the report `name` + `extension` on the channel. A failure is told on the screen; the run goes on.
void logopen(int unit, std::string_view name, std::string_view extension);
/// One line as it stands.
void logline(int unit, std::string_view line);

}  // namespace torvenix

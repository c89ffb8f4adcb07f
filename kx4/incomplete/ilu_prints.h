// The lines that the prints of the ILU family have in common. Below level 1 and on a negative channel they are
// silent.
#pragma once

#include <string_view>

namespace torvenix {

void print_ilu_parameters(int level, int unit, std::string_view header, double tolerance);
void print_ilu_result(int level, int unit, std::string_view header, int format, int pcclass, int modifications,
                      int size, int size_l, int size_u, int info);

}  // namespace torvenix

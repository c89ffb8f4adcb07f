/*
 * Formats the parameter and result blocks shared by the ILU prints, passing level, channel and
 * header on to `print_block`.
 */
#include "kx4/incomplete/ilu_prints.h"

#include "kx4/common/prints.h"

namespace torvenix {

void print_ilu_parameters(int level, int unit, std::string_view header, double tolerance) {
    print_block(level, unit, header, {{" tolerance for diagonal modifications:", tolerance}});
}

void print_ilu_result(int level, int unit, std::string_view header, int format, int pcclass, int modifications,
                      int size, int size_l, int size_u, int info) {
    // The sizes are printed as given, without a check that those of L and U add up to the total.
    // The callers count the diagonal in U, so `size_u` has to include it.
    print_block(level, unit, header,
                {
                    {" preconditioner format on output:", format},
                    {" preconditioner class on output:", pcclass},
                    {" number of diagonal modifications:", modifications},
                    {" size of the preconditioner:", size},
                    {"   -- size of the factor l: ", size_l},
                    {"   -- size of the factor u: ", size_u},
                    {" info status of the preconditioner computation:", info},
                });
}

}  // namespace torvenix

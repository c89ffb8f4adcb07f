/*
 * Supplies what the prints of several symmetric builders share. Two functions only assign options
 * or summary fields, and two pass a heading with labelled values to print_block. The level is not
 * tested here but handed on, so the assignments take place whatever is printed.
 */
#include "kx4/ainv/symmetric_prints.h"

#include "kx4/common/prints.h"
#include "kx4/common/session.h"

namespace torvenix {

// Earlier values of all three options are overwritten; status and tolerance follow the arguments,
// while the dropping rule is fixed.
void reset_conjugation(int& status, double& tolerance, int& dropping, double default_tolerance, pivotplace place) {
    status = place;
    tolerance = default_tolerance;
    dropping = drop_absolute;
}

// `size` and `entries` go to separate fields and are not compared, so they may differ.
void summarize_factor(int format, int size, int modifications, int entries, precsum& summary) {
    summary.soutfmt = format;
    summary.sclass = by_products;
    summary.slim2 = size;
    summary.sdmod = modifications;
    summary.sszz = entries;
}

void print_symmetric_input(int level, int unit, std::string_view heading, double drop, int diagonal_status,
                           double tolerance, int initial_size) {
    print_block(level, unit, heading,
                {
                    {" Drop tolerance:", drop},
                    {" Preconditioner diagonal status:", diagonal_status},
                    {" Tolerance for diagonal modifications:", tolerance},
                    {" Initial size of preconditioner data structures:", initial_size},
                });
}

// The class is printed as passed and not read from a summary, so the caller must keep it in step
// with summarize_factor.
void begin_symmetric_output(int level, int unit, std::string_view heading, int format, int pcclass,
                            int modifications, int final_size) {
    print_block(level, unit, heading,
                {
                    {" Preconditioner format on output:", format},
                    {" Preconditioner class on output:", pcclass},
                    {" Number of diagonal modifications:", modifications},
                    {" Final size of preconditioner data structures:", final_size},
                });
}

}  // namespace torvenix

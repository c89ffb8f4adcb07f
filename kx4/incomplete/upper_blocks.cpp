/*
 * Gives the block factorizations a common pivot step and a common closing report.
 */
#include "kx4/incomplete/upper_blocks.h"

#include "kx4/sparse/dense_blocks.h"

namespace torvenix {

// The block is overwritten in place, its columns `order` apart without gaps. `dpofas` reports
// through `replaced` whether it had to substitute the block, and the caller can add up these
// results.
int factor_pivot_block(int order, reals block, double tolerance) {
    constexpr double largest_entry = 1e20;
    int replaced;
    dpofas(block, order, order, replace_block, replaced, largest_entry, tolerance, 1);
    return replaced;
}

void print_block_output(int level, int unit, std::string_view heading, int& format, int& pcclass,
                        const BlockOutcome& outcome, std::initializer_list<PrintLine> sizes,
                        std::string_view info_label) {
    // Set ahead of the prints, whose lines read them, so the caller gets both at any print level.
    format = outcome.form;
    pcclass = outcome.kind;
    print_block(level, unit, heading,
                {
                    {" Preconditioner format on output: ", format},
                    {" Preconditioner class on output:  ", pcclass},
                    {" Number of diagonal modifications:", outcome.modifications},
                });
    print_lines(level, unit, sizes);
    // The cast keeps the density fractional: 50 entries over 200 give 0.25, not 0.
    print_lines(
        level, unit,
        {
            {" Preconditioner indices            ", outcome.indices},
            {" Preconditioner entries:           ", outcome.entries},
            {" Preconditioner density:           ", static_cast<double>(outcome.entries) / outcome.reference},
            {info_label, outcome.info},
        });
}

}  // namespace torvenix

/*
 * Puts together the input and output prints of the incomplete Cholesky routines from a fixed set
 * of lines and those a routine hands in. The heading goes out first, and the rest passes through
 * one helper that adapts the spelling, except the own lines of an input print. Handing out format,
 * class and summary is kept apart from printing, so it does not depend on the print level.
 */
#include "kx4/incomplete/ic_prints.h"

#include <cctype>
#include <string>

namespace torvenix {

namespace {

void print_common(int level, int unit, Spelling spelling, std::initializer_list<PrintLine> lines) {
    for (const PrintLine& line : lines) {
        // A copy, because the label may have to be changed; it lives until print_lines has
        // returned. Labels must be plain ASCII for tolower.
        std::string label(line.label);
        if (spelling == Spelling::small_letters)
            for (char& letter : label) letter = static_cast<char>(std::tolower(letter));
        print_lines(level, unit, {{label, line.value, line.shown}});
    }
}

}  // namespace

void print_ic_input(int level, int unit, std::string_view heading, std::initializer_list<PrintLine> own,
                    const IcDefaults& defaults) {
    print_block(level, unit, heading, own);
    // Diagonal status and Gill-Murray flag are printed as a constant 0 and the dropping type as
    // fixed text, not taken from the caller. A routine that sets other defaults must hide these
    // lines or have them changed here.
    print_common(level, unit, defaults.spelling,
                 {
                     {" Preconditioner diagonal status:", 0, defaults.shows_diagonal_status},
                     {" Tolerance for diagonal modifications:", defaults.tolerance},
                     {" Gill-Murray relative modification:", 0, defaults.shows_gill_murray},
                     {" Dropping type:  ABSOLUTE", {}, defaults.shows_dropping},
                 });
}

void IcOutcome::hand_out(int& format, int& pcclass) const {
    format = form;
    pcclass = by_solves;
}

void IcOutcome::hand_out(int& format, int& pcclass, precsum& summary) const {
    hand_out(format, pcclass);
    // The same overload fills the summary's own fields, so format and class there agree with those
    // handed to the caller.
    hand_out(summary.soutfmt, summary.sclass);
    summary.slim2 = data_size;
    summary.sdmod = modifications;
    summary.ssztot = size;
}

void print_ic_output(int level, int unit, std::string_view heading, const IcOutcome& outcome,
                     std::initializer_list<PrintLine> before_size, std::initializer_list<PrintLine> after_size,
                     Spelling spelling) {
    print_block(level, unit, heading, {});
    print_common(level, unit, spelling,
                 {
                     {" Preconditioner format on output:", int{outcome.form}},
                     {" Preconditioner class on output:", int{by_solves}},
                     {" Number of diagonal modifications:", outcome.modifications},
                     {" Final size of preconditioner data structures:", outcome.data_size},
                 });
    print_common(level, unit, spelling, before_size);
    print_common(level, unit, spelling, {{" Size of the preconditioner:", outcome.size}});
    print_common(level, unit, spelling, after_size);
    print_common(level, unit, spelling, {{" Info status of the preconditioner computation:", outcome.info}});
}

}  // namespace torvenix

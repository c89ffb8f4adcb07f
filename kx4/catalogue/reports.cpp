/*
 * Prints labelled blocks about a preconditioner: its type before the build, its counters
 * afterwards, and its sizes before and after filtration. Each function builds a list of label and
 * value pairs for print_block, where an optional third member decides whether the line appears.
 * Descriptions come from the type catalogue, and the caller's choice of function decides between
 * the symmetric and the nonsymmetric table. Most functions take their channel as an argument,
 * while prcoutp reads channel and print level from the session, which must therefore be set before
 * the call.
 */
#include "kx4/catalogue/reports.h"

#include <algorithm>

#include "kx4/catalogue/types.h"
#include "kx4/common/prints.h"
#include "kx4/common/session.h"
#include "kx4/platform/channels.h"

namespace torvenix {

namespace {

// Returns the description as a value, so that it can stand inside a list of lines. The temporary
// lives until the end of the whole print_block call, which keeps its trimmed text valid there.
Text nonsymmetric_description(int type) {
    Text text;
    dprntyp(type, text);
    return text;
}
Text symmetric_description(int type) {
    Text text;
    dprstyp(type, text);
    return text;
}

}  // namespace

void prchead(int channel, const precpar& parameters) {
    print_block(1, channel, " **********  Preconditioning **********",
                {{" Preconditioner type               ", parameters.ptype},
                 {" ", nonsymmetric_description(parameters.ptype).trimmed()}});
}

// Lines are chosen by type through two nested groups: the indefinite types get all the counters,
// while types 62 and 75 get just the modifications and the sizes. Type 75 adds its dense
// workspace. The block (1,1) line is left for 332, 336, 338, 339 and 340.
void prcoutp(const precpar& parameters, const prcobj& p) {
    constexpr int silent_type = 9999;
    constexpr int indefinite_types[] = {332, 333, 336, 338, 339, 340, 345, 346, 347, 348, 349};
    const int type = parameters.ptype, channel = session().levels.outunit;
    // Unlike in the other reports, channel 0 is refused here too, so this block does not reach the
    // screen.
    if (channel < 1 || type == silent_type) return;

    const bool indefinite = std::ranges::count(indefinite_types, type) > 0,
               counted = indefinite || type == precond_ilu_levels || type == precond_least_squares;
    print_block(session().levels.filelev, channel, " *** preconditioner output ***",
                {{" preconditioner format:", p.precapp},
                 {" preconditioner class:", p.pcclass},
                 {" number of diagonal modifications:", p.pcndmod, counted},
                 {" final size of the dense workspace:", parameters.pdensz, type == precond_least_squares},
                 {" final size of preconditioner data structures:", p.pcdssz, counted},
                 {" final size of column workspace", p.pccwsz, indefinite},
                 {" final size of row workspace", p.pcrwsz, indefinite},
                 {" maximum size of fill-in:         ", p.pcmxfil, indefinite},
                 {"         reached in step          ", p.pcmxstp, indefinite},
                 {" size of the preconditioner:", p.pcsize, counted},
                 {" no. of col garbage collections:  ", p.pcncgc, indefinite},
                 {" no. of row garbage collections:  ", p.pcnrgc, indefinite},
                 {" number of reallocations:", p.pcnrea, indefinite},
                 {" number of column workspace reallocations:", p.pcncwr, indefinite},
                 {" number of row workspace reallocations:", p.pcnrwr, indefinite},
                 {" dimension of the block (1,1):", p.pcb11, indefinite && type != 333 && type < 345},
                 {" preconditioner output format:", p.precapp},
                 {" info status of the preconditioner computation:", p.pcstat}});
}

// Density is the mean number of entries per row: 12 entries with n = 5 give 2.4, where integer
// division would give 2. n must not be zero. The shift belongs to type 38 and LSIZE to type 49,
// and type 39 has no drop tolerance.
void prcinfo(int channel, int type, int lsize, int indices, int entries, double drop, double shift, int n) {
    const std::string_view shift_label = " Actual diagonal shift:                  ";
    print_block(1, channel, " **********  Preconditioning info  **********",
                {{" Preconditioner description:  ", symmetric_description(type).trimmed()},
                 {" Preconditioner type:              ", type},
                 {" Preconditioner indices            ", indices},
                 {" Preconditioner entries:           ", entries},
                 {" Preconditioner density:           ", static_cast<double>(entries) / n},
                 {shift_label.substr(0, channel == screen ? 41 : 37), shift, type == 38},
                 {" Drop tolerance:                   ", drop, type != 39},
                 {" Additional row/column size LSIZE  ", lsize, type == 49}});
}

namespace {

// Shared by both filtration reports, so that their heading and tolerance line stay the same.
constexpr std::string_view filtration = " ******  Preconditioner filtration ******",
                           filtration_tolerance = " Filtration tolerance                  ";

}  // namespace

void prcfilt1(int channel, int size_before, int size_after, double tolerance) {
    print_block(1, channel, filtration,
                {{filtration_tolerance, tolerance},
                 {" Preconditioner size before filtration ", size_before},
                 {" Preconditioner size after filtration  ", size_after}});
}

void prcfilt2(int channel, int indices_before, int indices_after, int entries_before, int entries_after,
              double tolerance) {
    print_block(1, channel, filtration,
                {{filtration_tolerance, tolerance},
                 {" Preconditioner indices before filtration ", indices_before},
                 {" Preconditioner indices after filtration  ", indices_after},
                 {" Preconditioner entries before filtration ", entries_before},
                 {" Preconditioner entries after filtration  ", entries_after}});
}

// The type is looked up among the symmetric ones: 40 reads "ict (symmetric ilut)" here and
// "nonsymmetric ilut" in prchead.
void prcheads(int channel, int type) {
    print_block(1, channel, " ******  preconditioner computation ******",
                {{" preconditioner type               ", type},
                 {" preconditioner description:  ", symmetric_description(type).trimmed()}});
}

}  // namespace torvenix

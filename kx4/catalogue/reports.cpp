#include "kx4/catalogue/reports.h"

#include <string>

#include "kx4/catalogue/types.h"
#include "kx4/common/session.h"
#include "kx4/platform/channels.h"

namespace torvenix {

namespace {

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
    write_line(channel);
    write_line(channel, " **********  Preconditioning **********");
    write_line(channel, " Preconditioner type               ", parameters.ptype);
    write_line(channel, " ", nonsymmetric_description(parameters.ptype).trimmed());
}

void prcoutp(const precpar& parameters, const prcobj& p) {
    const int type = parameters.ptype, channel = session().levels.outunit;
    if (session().levels.filelev < 1 || channel < 1 || type == 9999) return;

    struct Line {
        std::string_view label;
        int value;
    };
    const Line modifications{" number of diagonal modifications:", p.pcndmod};
    const Line dense_workspace{" final size of the dense workspace:", parameters.pdensz};
    const Line data{" final size of preconditioner data structures:", p.pcdssz};
    const Line size{" size of the preconditioner:", p.pcsize};
    const auto print = [&](std::initializer_list<Line> lines) {
        for (const Line& line : lines) write_line(channel, line.label, line.value);
    };

    write_line(channel);
    write_line(channel, " *** preconditioner output ***");
    print({{" preconditioner format:", p.precapp}, {" preconditioner class:", p.pcclass}});
    switch (type) {
        case 62: print({modifications, data, size}); break;
        case 75: print({modifications, dense_workspace, data, size}); break;
        case 332:
        case 333:
        case 336:
        case 338:
        case 339:
        case 340:
        case 345:
        case 346:
        case 347:
        case 348:
        case 349:
            print({modifications,
                   data,
                   {" final size of column workspace", p.pccwsz},
                   {" final size of row workspace", p.pcrwsz},
                   {" maximum size of fill-in:         ", p.pcmxfil},
                   {"         reached in step          ", p.pcmxstp},
                   size,
                   {" no. of col garbage collections:  ", p.pcncgc},
                   {" no. of row garbage collections:  ", p.pcnrgc},
                   {" number of reallocations:", p.pcnrea},
                   {" number of column workspace reallocations:", p.pcncwr},
                   {" number of row workspace reallocations:", p.pcnrwr}});
            if (type != 333 && type < 345) print({{" dimension of the block (1,1):", p.pcb11}});
            break;
    }
    print({{" preconditioner output format:", p.precapp},
           {" info status of the preconditioner computation:", p.pcstat}});
}

void prcinfo(int channel, int type, int lsize, int indices, int entries, double drop, double shift, int n) {
    write_line(channel);
    write_line(channel, " **********  Preconditioning info  **********");
    write_line(channel, " Preconditioner description:  ", symmetric_description(type).trimmed());
    write_line(channel, " Preconditioner type:              ", type);
    write_line(channel, " Preconditioner indices            ", indices);
    write_line(channel, " Preconditioner entries:           ", entries);
    write_line(channel, " Preconditioner density:           ", static_cast<double>(entries) / n);
    if (type == 38) {
        std::string label = " Actual diagonal shift:";
        label.resize(channel == screen ? 41 : 37, ' ');
        write_line(channel, label, shift);
    }
    if (type != 39) write_line(channel, " Drop tolerance:                   ", drop);
    if (type == 49) write_line(channel, " Additional row/column size LSIZE  ", lsize);
}

namespace {

void filtration_heading(int channel, double tolerance) {
    write_line(channel);
    write_line(channel, " ******  Preconditioner filtration ******");
    write_line(channel, " Filtration tolerance                  ", tolerance);
}

}  // namespace

void prcfilt1(int channel, int size_before, int size_after, double tolerance) {
    filtration_heading(channel, tolerance);
    write_line(channel, " Preconditioner size before filtration ", size_before);
    write_line(channel, " Preconditioner size after filtration  ", size_after);
}

void prcfilt2(int channel, int indices_before, int indices_after, int entries_before, int entries_after,
              double tolerance) {
    filtration_heading(channel, tolerance);
    write_line(channel, " Preconditioner indices before filtration ", indices_before);
    write_line(channel, " Preconditioner indices after filtration  ", indices_after);
    write_line(channel, " Preconditioner entries before filtration ", entries_before);
    write_line(channel, " Preconditioner entries after filtration  ", entries_after);
}

void prcheads(int channel, int type) {
    write_line(channel);
    write_line(channel, " ******  preconditioner computation ******");
    write_line(channel, " preconditioner type               ", type);
    write_line(channel, " preconditioner description:  ", symmetric_description(type).trimmed());
}

}  // namespace torvenix

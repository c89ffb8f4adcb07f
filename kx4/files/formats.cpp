/*
 * Translates layout codes into names, lets the user choose a code or a name, and opens the files
 * behind them. The dialogs share two menus, of which some show only the leading lines, and one
 * builds its lines from the table of names. A code chosen here later decides in imopen3 which
 * files are opened and on which channels. An open that fails ends the run, so a return means that
 * the channels are ready.
 */
#include "kx4/files/formats.h"

#include <algorithm>
#include <span>
#include <string>

#include "kx4/common/errors.h"
#include "kx4/common/prompts.h"
#include "kx4/platform/channels.h"

namespace torvenix {

namespace {

struct Layout {
    int code;
    std::string_view name;
};
// The table serves lookup only and differs from the menus in codes and wording: 4 is "cst format"
// here and "kelm format" in the general menu. A change in one does not reach the other.
constexpr Layout layouts[] = {
    {0, "generated matrix"},
    {1, "harwell-boeing matrix"},
    {2, "csri format"},
    {3, "css format"},
    {4, "cst format"},
    {5, "coordinate symmetric format"},
    {6, "vestrik's mixed hybrid format"},
    {7, "csr (symmetrized css) format"},
    {8, "coordinate nonsymmetric format"},
    {9, "merel format"},
    {10, "smms format"},
    {15, "(cobrett's) variable block vcs format"},
    {35, "kelm format 1"},
    {36, "kelm format 2"},
    {37, "kelm format 3"},
    {38, "kelm format 4"},
    {101, "format of Daskin"},
    {103, "css format of Verlund"},
};

// The order matters, because imformt2 takes the first 11 lines by count. A line put in before the
// mark below means that this count must change too.
constexpr std::string_view general_menu[] = {
    "  =    0: generated matrix",
    "  =    1: harwell-boeing matrix",
    "  =    2: csri format",
    "  =    3: css format",
    "  =    4: kelm format",
    "  =    5: coordinate symmetric format",
    "  =    7: csr  format",
    "  =    8: coordinate nonsymmetric format",
    "  =    9: merel format",
    "  =   10: smms format",
    "  =   12: marca format",
    // imformt2 ends here
    "  =  102: csr format with an additional item (nnz) - Verlund",
    "  =  103: css format with an additional item (nnz) - Verlund",
    "  =  113: css format with a different order of items (nnz)",
    "  =  114: special",
};
// imformt3 shows the first 5 lines, imfspd2 all of them.
constexpr std::string_view symmetric_menu[] = {
    "  <=   1: harwell-boeing matrix",
    "  =    2: csri format",
    "  =    3: css format",
    "  =    5: coordinate symmetric format",
    "  =    7: csr (symmetrized css) format",
    // imformt3 ends here
    "  =    9: merel format",
    "  =   10: smms format",
    "  =   35: kelm format 1",
    "  =   36: kelm format 2",
    "  =   37: kelm format 3",
    "  =   38: kelm format 4",
};

constexpr std::string_view echo = " file input format";
constexpr std::string_view prompt = " enter matrix file format >", spd_prompt = " enter matrix spd file format >";

std::vector<std::string> lines_of(std::span<const std::string_view> menu) { return {menu.begin(), menu.end()}; }

void open_existing(std::string_view routine, int channel, std::string_view file) {
    if (!open_to_read(channel, file)) fail(routine, " error opening matrix file", 2105);
}

}  // namespace

void mfcnam(int code, Text& name) {
    // Searched from the front by code, so the codes need no order; of two equal ones the first
    // would win.
    const Layout* layout = std::ranges::find(layouts, code, &Layout::code);
    name = layout == std::end(layouts) ? "n/a" : layout->name;
}

void imformt(int level, int& code, int answers) {
    choose(level, {prompt, lines_of(general_menu), echo}, code, answers);
}

void imformt2(int level, int& code) {
    Menu menu{prompt, lines_of(std::span(general_menu).first(11))};
    // Code 501 is offered in this dialog alone and has no name in the table, so mfcnam gives "n/a"
    // for it.
    menu.lines.push_back("  =  501: a sequence of matrices in HB format");
    choose(level, menu, code, silence);
}

void imformt3(int level, int& code, int answers) {
    // The answer is kept silent here and noted below in other words than the shared echo.
    choose(level, {prompt, lines_of(std::span(symmetric_menu).first(5))}, code, silence);
    if (level >= 1 && answers >= 1) write_line(answers, " matrix file format", code);
}

void imfspd(int level, int& code, int answers) {
    // The names come from mfcnam, so a code added to this list needs a row in the table as well.
    choose(level, {spd_prompt, menu_lines({0, 1, 2, 3, 5, 7, 9, 10, 101, 103}, mfcnam), echo}, code, answers);
}

void imfspd2(int level, int& code, int answers) {
    choose(level, {spd_prompt, lines_of(symmetric_menu), echo}, code, answers);
}

void imnam2(int level, Text& name, int answers) {
    // Without a dialog the name keeps the value that the caller gave it.
    if (level < 1) return;
    write_line(screen);
    write_line(screen, "  input matrix name >");
    read_name("imnam2", 2104, name);
    if (answers >= 1) write_text(answers, name.trimmed());
}

void imopen2(std::string_view name, int channel, int) {
    // A channel in use is left alone whatever file it holds; the name is not compared.
    if (!is_open(channel)) open_existing("imopen2", channel, first_word(name));
}

void imopen3(int code, std::string_view name, int channel, int) {
    name = name.substr(0, 20);
    // The set ignores the argument `channel` and, unlike the other layouts, does not ask whether
    // its channels are in use.
    if (code == kelm_files || code == kelm_rows) {
        // The cut to 20 characters comes after the suffix is added, so a first word of up to 16
        // characters keeps ".ne1" whole. The other three files have the same names for every
        // matrix.
        open_existing("imopen3", 10, std::string(first_word(name)).append(".ne1").substr(0, 20));
        open_existing("imopen3", 11, "sparind.dat");
        open_existing("imopen3", 12, "sparcol.dat");
        open_existing("imopen3", 13, "sparmat.dat");
    } else if (code != kelm_blocks && !is_open(channel)) open_existing("imopen3", channel, name);
}

void imclose2(int channel) {
    if (!close_channel(channel)) fail("imclose2", " error closing matrix file", 2105);
}

}  // namespace torvenix

/*
 * Asks for the method, its parameters and the output files, storing each answer straight into the
 * caller's variables. The parameter dialogs build a list of settings that point to those
 * variables; show prints the list and change_one reads a number and a value for it. Where the
 * stored value can differ from the typed one, the order of choose, correction and note_answer
 * decides which of them is noted.
 */
#include "kx4/experiments/krylov_menus.h"

#include <algorithm>

#include "kx4/common/prints.h"
#include "kx4/common/prompts.h"
#include "kx4/krylov/iteration_reports.h"
#include "kx4/platform/channels.h"

namespace torvenix {

namespace {

// Shared by ikrypar8 and iochg, whose lists both offer this file.
constexpr std::string_view preconditioner_file_note = "      (name=filnam//.pre; 0=no, 1=yes)  ";

/// A parameter in a numbered list: its line, which ends with its value, and the lines below it.
struct Setting {
    // The number in the label is only text. A setting is found by its place in the list, so labels
    // and order have to agree.
    std::string_view label;
    std::variant<int*, double*> field;
    std::vector<std::string_view> notes = {};
};
using Settings = std::vector<Setting>;

// The result points to the arguments, which therefore have to outlive it. The order fixes the
// numbers: atol is the fourth entry and is changed by answering 4.
Settings krylov_settings(int& criterion, int& true_residual, int& iteration_limit, double& atol, double& rtol) {
    return {{"(1)   stopping criterion =              ",
             &criterion,
             {"      (1: ||r_k|| <= atol,              ", "       11: ||r_k|| <= ||r_0||*rtol+atol)"}},
            {"(2)   true residual computation =       ",
             &true_residual,
             {"      (0: no true residual computation, ", "       1: true residual computation)    "}},
            {"(3)   maximum number of iterations =    ", &iteration_limit},
            {"(4)   absolute residual tolerance =     ", &atol},
            {"(5)   relative residual tolerance =     ", &rtol}};
}

void show(std::string_view heading, const Settings& settings) {
    write_line(screen);
    write_line(screen, heading);
    for (const Setting& setting : settings) {
        // The value is read through the pointer at each showing, so a list built once still shows
        // later changes.
        std::visit([&](auto* field) { write_line(screen, setting.label, *field); }, setting.field);
        for (const std::string_view note : setting.notes) write_line(screen, note);
    }
}

int read_number() {
    int number = 0;
    read_line(keyboard, number);
    return number;
}

/// Tells the screen when it is not.
bool is_in_range(int number, std::int64_t last) {
    // The numbers count from 1: with five settings, 0 and 6 are both refused.
    if (number >= 1 && number <= last) return true;
    write_line(screen, " out of range ");
    return false;
}

/// Reads the number of a setting, then its new value; false when there is no such setting.
bool change_one(const Settings& settings, int answers) {
    const int number = read_number();
    // Returns before anything is noted, so only a valid number gets into the answers, followed by
    // its value.
    if (!is_in_range(number, std::ssize(settings))) return false;
    write_line(screen, " set new value of the parameter ", number);
    note_answer(answers, number, "change");
    // The type behind the pointer decides how the answer is read, as an int or as a double. Number
    // 4 leads to settings[3].
    std::visit(
        [&](auto* field) {
            read_line(keyboard, *field);
            note_answer(answers, *field, "change");
        },
        settings[number - 1].field);
    return true;
}

}  // namespace

void iitmeth(int level, int& method, int answers) {
    if (level < 1) return;
    const Menu menu{" enter nonsymmetric iterative method >",
                    {"  =    0: no iterative method / solve step of a direct method", "  =   20: gmres/householder",
                     "  =   21: gmres/mgs", "  =   22: gmres/cgs", "  =   23: gmres/cgsr",
                     "  =   26: fgmres (toolkit)", "  =   35: bicgstab", "  =   45: tfqmr",
                     "  =   55: tfqmr (toolkit)", "  =  100: cycle: bicgstab, gmres/mgs, tfqmr "},
                    " iterative method"};
    choose(level, menu, method, answers);
    // The place in this table is the short code, so a method added in the middle would change the
    // meaning of the codes after it.
    const Array<int> by_short_code{method_bicgstab,          method_tfqmr,     method_gmres_mgs,
                                   method_gmres_householder, method_gmres_cgs, method_gmres_cgsr};
    // Comes after choose has noted the answer, so the record holds what was typed and gives the
    // same method when read again. An answer of 3 becomes 21; 35 lies past the table and stays.
    if (method >= 1 && method <= by_short_code.size()) method = by_short_code(method);
}

void iitmeth_nr(int level, int& method, int answers) {
    if (level < 1) return;
    constexpr int cgls = 71, lsqr = 72;
    const Menu menu{" enter iterative method type >", menu_lines({cgls, lsqr}, itmdesc), " iterative method type",
                    Refusal{"iitmeth_nr", " error reading iterative method type", 2111}};
    choose(level, menu, method, answers);
    // Reached only from level 1 on; below it, a 0 of the caller stays 0.
    if (method == 0) method = cgls;
}

void irestrt(int level, int& restart, int answers) {
    // Passes silence so that the typed number is not noted; the raised one is noted below. An
    // answer of 1 is stored and noted as 2.
    choose(level, {" enter restart parameter >", {}}, restart, silence);
    if (level >= 1) restart = std::max(restart, 2);
    note_answer(answers, restart, " restart parameter");
}

void ikrychg(int level, int& change, int answers) {
    // When the question is put, an earlier value must not act as the answer. Below level 1 the
    // caller's value is kept and noted.
    if (level >= 1) change = 0;
    choose(level, {" change some default parameters for Krylov space methods? >", {}}, change, silence);
    note_answer(answers, change, " change some Krylov parameters?");
}

void ikrypar(int level, krypar& krylov, int answers) {
    if (level < 1) return;
    const Settings settings = krylov_settings(krylov.icrit, krylov.truers, krylov.maxit, krylov.atol, krylov.rtol);
    // The list is shown again after each change. With five settings, 0 or 6 ends the dialog.
    do show(" which parameter should be changed? ", settings);
    while (change_one(settings, answers));
}

void ikrypar8(int level, int& criterion, int& true_residual, int& iteration_limit, double& rtol, double& atol,
              int& dropping, int& preconditioner_file, int& matrix_file, int answers) {
    if (level < 1) return;
    // The tolerances come in the other order in this signature, rtol before atol; they are swapped
    // back here, so that numbers 4 and 5 mean the same as in ikrypar.
    Settings settings = krylov_settings(criterion, true_residual, iteration_limit, atol, rtol);
    settings.push_back({"(6)   dropping type                     ",
                        &dropping,
                        {"      (0: absolute dropping,            ", "       1: relative dropping)            "}});
    settings.push_back(
        {"(7)   preconditioner into file          ", &preconditioner_file, {preconditioner_file_note}});
    settings.push_back(
        {"(8)   permuted matrix into file         ", &matrix_file, {"      (name=filnam//.prm; 0=no, 1=yes)  "}});
    for (;;) {
        show(" parameters no. 1--8 can be changed: ", settings);
        write_line(screen, " change some parameter (0=no, 1=yes)? ");
        if (const int change = read_number(); change != 1) return note_answer(answers, change, " change");
        // An unknown number is asked for again here, whereas in ikrypar it ends the dialog.
        do write_line(screen, " which one (1--8)? ");
        while (!change_one(settings, answers));
    }
}

void iprtmat(int level, int& printouts, int answers) {
    choose(level, {" matrix printouts (matlab and hb formats)? yes:1, no:0 >", {}}, printouts, silence);
    note_answer(answers, printouts, " level of matrix printouts");
}

void iochg(int level, outctl& output, int answers) {
    if (level < 1) return;
    output.opermat = output.oprec = output.odiff = 0;
    // In the order of the printed numbers: 2 leads to flags[1], which is oprec.
    int* const flags[] = {&output.opermat, &output.oprec, &output.odiff};
    for (int more = 1; more != 0;) {
        print_block(level, screen, " parameters no. 1--3 can be set: ",
                    {{"(1)  permuted matrix into file?        ", output.opermat},
                     {"      (name=filnam//.hb and .mat; 0=no, 1=yes)  "},
                     {"(2)  preconditioner into file?         ", output.oprec},
                     {preconditioner_file_note},
                     {"(3)  difference between matrix and preconditioner?"},
                     {"           base into file              ", output.odiff},
                     {"      (name=filnam//.dif; 0=no, 1=yes)  "}});
        const int number = read_number();
        note_answer(answers, number, "change io");
        // An unknown number ends the dialog with the flags chosen so far, and has already been
        // noted. A flag once set can be cleared only by calling iochg anew.
        if (!is_in_range(number, std::ssize(flags))) return;
        *flags[number - 1] = 1;
        ask(answers, {{" more parameters to change (0/1)? ", &more, "change"}});
    }
}

}  // namespace torvenix

/*
 * Offers lists of preconditioner types and stores the chosen code in the caller's variable. Each
 * function supplies its codes and its own name to one of two builders, and `choose` does the
 * dialog with the menu they return. The texts are mostly produced by the describing routine of the
 * catalogue that the codes belong to, so a list and its routine must be changed together.
 */
#include "kx4/experiments/type_menus.h"

#include "kx4/catalogue/types.h"
#include "kx4/common/prompts.h"
#include "kx4/platform/channels.h"

namespace torvenix {

namespace {

constexpr std::string_view prompt = " enter preconditioning type >";

// `describe` must belong to the same catalogue as the codes: `dprntyp` for nonsymmetric types,
// `dprstyp` for symmetric ones. The routine name is carried in the refusal.
Menu type_menu(std::string_view routine, void (*describe)(int, Text&), const std::vector<int>& codes) {
    return {prompt, menu_lines(codes, describe), " preconditioning type",
            Refusal{routine, " error reading preconditioner type"}};
}

// Unlike the other builder this one leaves the echo label empty, which suits callers that pass
// `silence`. The lines are taken by value because the entry for no preconditioning is put in front
// of them.
Menu block_menu(std::string_view routine, std::vector<std::string> lines) {
    lines.insert(lines.begin(), "  <=  0: no preconditioning");
    return {prompt, lines, {}, Refusal{routine, " Error reading preconditioner type", 2107, "TORVENIX"}};
}

}  // namespace

void iprntyp6(int level, int& code, int answers) {
    Menu menu = type_menu("iprntyp6", dprntyp, {0,  20, 22, 220, 23, 25, 26, 30, 31, 36, 40,
                                                41, 50, 60, 61,  62, 75, 80, 81, 82, 85, 380});
    // The builder's label reads differently, so it is replaced here, before `choose` uses the
    // menu.
    menu.echo = " preconditioner type";
    choose(level, menu, code, answers);
}

void iprnrtyp(int level, int& code, int answers) {
    const std::vector codes{0,   420, 421, 430, 431, 432, 433, 455, 456, 461,
                            462, 463, 464, 465, 466, 467, 471, 472, 481};
    choose(level, type_menu("iprnrtyp", dprntyp, codes), code, answers);
}

void iprstypi(int level, int& code, int answers) {
    const std::vector codes{0,   3,   20,  31,  40,  320, 321, 322, 323, 324, 332, 333, 335, 336, 337, 338,
                            339, 340, 341, 342, 343, 344, 345, 346, 347, 348, 349, 350, 351, 671, 672, 673};
    choose(level, type_menu("iprstypi", dprstyp, codes), code, answers);
}

void iprstyp2(int level, int& code, int answers) {
    choose(level, type_menu("iprstyp2", dprstyp, {0, 31, 40, 45}), code, answers);
}

void iprstyp6(int level, int& code, int answers) {
    const std::vector codes{0,   20,  200, 203, 204, 205, 206, 22, 23, 24, 220, 221, 222, 223,
                            224, 225, 226, 227, 228, 229, 31,  32, 33, 34, 35,  36,  37,  40,
                            42,  43,  44,  45,  48,  52,  53,  54, 55, 62, 65,  110, 361};
    choose(level, type_menu("iprstyp6", dprstyp, codes), code, answers);
}

void IPRSTY4S(int level, int& code) {
    choose(level, block_menu("IPRSTY4S", {"  =  28: AINV static block left-looking precond"}), code, silence);
}

void IPRSTYP6(int level, int& code) {
    choose(level, block_menu("IPRSTYP6", menu_lines({0, 29, 237, 238, 239, 249, 254, 290, 291}, dprstyp)), code,
           silence);
}

}  // namespace torvenix

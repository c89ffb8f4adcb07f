/*
 * Puts one menu per function through choose, which stores the number in the caller's variable.
 * Each passes silence as the answer channel, so a caller that wants a choice on record has to note
 * it itself. Only the pattern menu has a second question, which depends on the first answer.
 */
#include "kx4/experiments/format_menus.h"

#include "kx4/common/prompts.h"
#include "kx4/platform/channels.h"
#include "kx4/testgen/patterns.h"

namespace torvenix {

namespace {
constexpr std::string_view format_prompt = " enter final format of the preconditioner >";
}

// The caller's value is passed in and out through choice, so it has to be set beforehand if the
// level may be below 1.
void iprbfmt(int level, int& choice) {
    const Menu menu{
        format_prompt,
        {"  =    0: explicit inverses of the diagonal blocks", "  =    1: Linpack for diagonal blocks, BS no blas",
         "  =    2: Linpack for diagonal blocks, BS with blas", "  =    3: VSQ format of Cobrett",
         "  =    4: Separate storage of diagonal blocks"}};
    choose(level, menu, choice, silence);
}

void iprffmt(int level, int& choice) {
    const Menu menu{
        format_prompt,
        {"  =    0: CS* format", "  =    1: JAD* format", "  =    2: MJA* format", "  =    3: PMJ* format"}};
    choose(level, menu, choice, silence);
}

void ipraccf(int level, int& choice) {
    const Menu menu{
        " Enter preconditioner format used in accelerator >",
        {"  =   11: CSR family of split symmetric formats", "  =   15: JAD family of split symmetric formats",
         "  =  162: VCR-like variable block symmetric formats"}};
    choose(level, menu, choice, silence);
}

void iprpatm(int level, int& choice) {
    const Menu menu{" enter input preconditioner pattern/matrix >",
                    {"  <=   0: unit matrix", "  =    1: lower bidiagonal matrix"}};
    choose(level, menu, choice, silence);
}

void iainvst(int level, int& choice) {
    const Menu menu{" enter AINV stabilization type >",
                    {"  <=   0: only diagonal stabilization", "  =    1: switch when small diagonal entry found",
                     "  =    2: full stabilization"}};
    choose(level, menu, choice, silence);
}

// A pattern of 0 or less means the original one, so callers must not test for 0 alone.
void iprpatp(int level, int& pattern, double& drop_tolerance) {
    const Menu menu{" enter input part pattern/matrix >",
                    {"  <=   0: original matrix pattern", "  =    1: squared matrix pattern",
                     "  =   20: sparsified matrix pattern", "  =   30: tridiagonal matrix pattern",
                     "  =   31: pentadiagonal matrix pattern"}};
    choose(level, menu, pattern, silence);
    // The level is tested again because choose leaves pattern alone below level 1: a caller may
    // pass in 20 already, and the tolerance must not be asked for then.
    if (level < 1 || pattern != filtered_a_pattern) return;
    write_line(screen);
    ask(silence, {{" enter drop tolerance for pattern filtration >", &drop_tolerance}});
}

}  // namespace torvenix

/*
 * Asks for scalings and orderings with menus and stores the typed integers through the caller's
 * references. The prompts come from `choose` and `ask`, and each menu is built afresh in the call
 * that shows it. Two of the functions pass the answer on as typed, while the scaling menu reads
 * one combined code and splits it by a table into two settings. Where a later step depends on the
 * level or on an earlier answer, the function tests that itself, since only `choose` is told the
 * level.
 */
#include "kx4/experiments/scaling_dialogs.h"

#include "kx4/common/prompts.h"
#include "kx4/platform/channels.h"

namespace torvenix {

void iscltyp(int level, int& global, int& symmetric, int answers) {
    // Each row splits one combined code into the two settings. Code 3, for instance, gives
    // `global` 1 together with `jacobi_scaling`, and code 4 gives `global` 0 with
    // `block_jacobi_scaling`. A new menu line needs a row here too, or its code changes nothing.
    static constexpr struct {
        int code, global, symmetric;
    } scalings[] = {{0, 0, no_symmetric_scaling}, {1, 1, no_symmetric_scaling}, {2, 0, jacobi_scaling},
                    {3, 1, jacobi_scaling},       {4, 0, block_jacobi_scaling}, {7, 0, indefinite_scaling},
                    {8, 0, logarithmic_scaling}};
    // This return cannot be left to `choose`. The local code starts at 0, which has a row in the
    // table, so a silent call would go on to reset both settings of the caller to no scaling.
    if (level < 1) return;
    const Menu menu{
        " enter scaling type >",
        {"  <=   0: no scaling", "  =    1: global scaling", "  =    2: symmetric jacobi scaling",
         "  =    3: global scaling + symmetric jacobi scaling", "  =    4: block symmetric jacobi scaling",
         "  =    7: symmetric indefinite scaling of a permuted matrix",
         "  =    8: symmetric scaling by logarithms (ss30)"},
        " scaling type (combined)"};
    int code = 0;
    choose(level, menu, code, answers);
    // No row matches a code such as 5, and then neither setting is assigned. The codes in the
    // table are distinct, so at most one row applies.
    for (const auto& scaling : scalings)
        if (scaling.code == code) global = scaling.global, symmetric = scaling.symmetric;
}

void iordpat(int level, int& pattern, int answers) {
    const Menu menu{" enter pattern type used for ordering >",
                    {"  =    1: pattern of a^t + a", "  =    2: pattern of a^t * a"},
                    " pattern type"};
    // The level is handed on untested, because nothing follows the menu here that would have to be
    // skipped.
    choose(level, menu, pattern, answers);
}

void iordold(int level, int& code, int& variant, int& domains) {
    // `ask` is given no level, so without this return the number of domains would be asked for
    // even in a silent run.
    if (level < 1) return;
    constexpr int cuthill_mckee = 3, reverse_cuthill_mckee = 4;
    const Menu orderings{" enter input symmetric ordering type >",
                         {"  <=   0: no permutation",
                          "  =    1: multiple minimum degree permutation",
                          "  =    2: quotient minimum degree permutation",
                          "  =    3: cm permutation",
                          "  =    4: rcm permutation",
                          "  =    5: generalized nested dissection",
                          "  =    6: one-way dissection",
                          "  =    7: quotient tree (qt) permutation",
                          "  =    8: qt permutation + rcm for blocks",
                          "  =    9: alternating diagonal ordering",
                          "  =   10: multicolor ordering",
                          "  =   11: spiral ordering",
                          "  =   12: plain dfs preorder",
                          "  =   13: plain dfs postorder",
                          "  =   14: weighted dfs (wdfs) preorder",
                          "  =   15: wdfs preorder with perturbed matrix",
                          "  =   16: level ordering (lo) based on wdfs preorder",
                          "  =   18: mst-wdfs preorder",
                          "  =   19: mst-wdfs preorder with perturbed matrix",
                          "  =   20: lo from mst-wdfs preorder with perturbed matrix",
                          "  =   31: mmd + liu tree rotations for parallelism",
                          "  =   32: mmd + chain reorderings",
                          "  =   33: mmd + jess and kees reordering",
                          "  =  100: permutation induced by external metis partition",
                          "  =  101: permutation induced by metis default recursive bisection",
                          "  =  102: permutation induced by metis default k-way partitioning",
                          "  =  103: permutation induced by metis default k-way volume partitioning",
                          "  =  110: permutation induced by incomplete gnd partition",
                          "  =  120: generate input for metis"}};
    const Menu variants{
        " enter cm-like ordering type >",
        {"  =   0: pseudoperipheral node search, vertex sort ", "  =   1: starting node no. 1, vertex sort",
         "  =   2: starting node no. 1, no sorting, tavik's code"}};
    choose(level, orderings, code, silence);
    // The first answer is already in `code` here. Codes 3 and 4 lead to the second menu; with any
    // other code, even 8, whose text also mentions rcm, `variant` keeps the value it came with.
    if (code == cuthill_mckee || code == reverse_cuthill_mckee) choose(level, variants, variant, silence);
    ask(silence, {{" enter number of domains >", &domains}});
}

}  // namespace torvenix

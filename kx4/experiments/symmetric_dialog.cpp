/*
 * Turns a type code of the symmetric catalogue into the questions for its parameters, or into
 * printed lines of their values. Both directions look the code up in a table whose rows list the
 * types that share the same parameters, and a code without a row gives an empty list, hence no
 * question and no line. Asking takes two rounds, because some questions depend on an answer of the
 * first. Printing knows all values beforehand, so there such lines are in the table at once and
 * carry a flag that hides them.
 */
#include "kx4/experiments/symmetric_dialog.h"

#include "kx4/common/prompts.h"
#include "kx4/experiments/parameter_dialog.h"
#include "kx4/experiments/type_table.h"
#include "kx4/platform/channels.h"

namespace torvenix {

namespace {

// These codes have names because they are tested outside the tables or stand in both of them. The
// two shifted types share one row in each table and one test in `is_shifted`.
constexpr int shifted_cholesky = 38, shifted_block_cholesky = 238, factorized_inverse = 110;
constexpr int support_tree_asked = 86, support_tree_printed = 65;

bool is_shifted(int type) { return type == shifted_cholesky || type == shifted_block_cholesky; }

// The questions hold the addresses of fields of `p`, so the list may not outlive `p`, and an
// answer lands in the structure as soon as it is stored. One field serves several types under
// different wordings: `plevel` receives a series degree, a number of levels or a shift strategy,
// depending on the type.
std::vector<Question> first_questions(precpar& p) {
    const Question drop{" enter drop tolerance for the preconditioner > ", &p.pdrop};
    const Question lsize{" enter lsize length for rows/cols in preconditioner > ", &p.plsize};
    const Question tismenetsky{" enter tismenetsky drop tolerance >", &p.pdrop};
    const Question degree{" enter the neumann series degree > ", &p.plevel};
    const Question drop_l{" enter drop tolerance for the factor l > ", &p.pdrop};
    const Question levels_l{" enter number of levels for l > ", &p.plevel};
    const Question drop_inverse{" enter drop tolerance for inverse of l > ", &p.pdrop2};
    const Question levels_inverse{" enter number of levels for inverse of l > ", &p.plevel2};
    const Question threshold{" enter pivoting threshold > ", &p.pthresh};
    const Question drop_schur{" enter drop tolerance for the schur compl part > ", &p.pdrop2};

    // The order within a row is the order of asking. Type 125 asks for `pdrop`, `plsize` and
    // `pdrop2`, while type 126 ends with `plevel2` instead. `items_of` takes the first row that
    // lists the type, so a code entered in two rows would get only the questions of the earlier
    // one.
    return items_of<Question>(
        p.ptype, {{{20,  21,  22,  24,  26,  29,  30,  31,  42,  43,  44,  90,  130, 200, 203,
                    204, 205, 220, 221, 222, 223, 224, 225, 226, 227, 228, 229, 290, 291, 320,
                    321, 323, 324, 333, 334, 335, 337, 338, 340, 345, 346, 348, 349},
                   {drop}},
                  {{23, 40, 41, 135, 249, 343, 540, 546, 548}, {drop, lsize}},
                  {{27, 52}, {{" enter preconditioner density (nnz(p)/nnz(a) >= n/nnz(a)) > ", &p.pdensity}}},
                  {{28}, {{" enter preconditioner density (nnz(p)/nnz(invl) > ", &p.pdensity}}},
                  {{53}, {{" enter preconditioner density (nnz(p)/nnz(l) >= n/nnz(l)) > ", &p.pdensity}}},
                  {{32}, {tismenetsky, {" enter auxiliary (ajiz-jennings) drop tolerance >", &p.pdrop2}}},
                  {{33}, {{" enter right-looking ic drop tolerance >", &p.pdrop}}},
                  {{34}, {tismenetsky}},
                  {{35, 36}, {tismenetsky, {" enter auxiliary drop tolerance >", &p.pdrop2}}},
                  {{37, 237}, {{" enter ajiz-jennings rejection parameter >", &p.pdrop}}},
                  {{shifted_cholesky, shifted_block_cholesky}, {{" enter shift strategy >", &p.plevel}}},
                  {{48}, {{" enter eijkhout dropping parameter >", &p.pdrop}}},
                  {{50}, {levels_l}},
                  {{54, 55}, {drop, {" enter drop tolerance for the generating sainv >", &p.pdrop2}}},
                  {{62}, {{" enter number of levels", &p.plevel}}},
                  {{70, 71, 92, 93, 94}, {degree}},
                  {{support_tree_asked}, {{" enter number of parts for vaidya's precs > ", &p.pparts}}},
                  {{91}, {drop, degree}},
                  {{100}, {{" enter jacobi polynomial degree > ", &p.plevel}}},
                  {{120, 121, 122}, {drop_l, drop_inverse}},
                  {{123}, {levels_l, drop_inverse}},
                  {{124}, {levels_l, levels_inverse}},
                  {{125}, {drop_l, lsize, drop_inverse}},
                  {{126}, {drop_l, lsize, levels_inverse}},
                  {{127}, {drop_l, levels_inverse}},
                  {{206}, {drop, {" enter number of tested pivots > ", &p.ptested}}},
                  {{254}, {drop, {" enter drop tolerance for the generating bsainv >", &p.pdrop2}}},
                  {{322, 339}, {drop, threshold}},
                  {{332, 336}, {drop, drop_schur}},
                  {{341}, {drop, threshold, drop_schur}},
                  {{342}, {drop, threshold, lsize}},
                  {{350}, {drop_schur}}});
}

/// Those that depend on the first answer.
std::vector<Question> further_questions(precpar& p) {
    // For the shifted types `plevel` holds the strategy just answered, not a number of levels. A
    // growing shift needs a starting value and a limit, which goes to `plevel2`; a single shift
    // needs its value alone, and any other strategy asks nothing more.
    if (is_shifted(p.ptype) && p.plevel == growing_shift)
        return {{" enter initial diagonal matrix shift > ", &p.pshift},
                {" enter critical number of modifications >", &p.plevel2}};
    if (is_shifted(p.ptype) && p.plevel == one_shift) return {{" enter diagonal matrix shift > ", &p.pshift}};
    // With `pparts` at 1 or less the drop tolerance is not asked for and `pdrop` stays as it was;
    // with 4 parts it is asked for.
    if (p.ptype == support_tree_asked && p.pparts > 1)
        return {{" enter drop tolerance for the preconditioner >", &p.pdrop}};
    return {};
}

// One parameter to print. The variant lets whole numbers and reals stand in the same list, and
// `shown` lets a row contain lines that apply only to some values. The label is a view, so it must
// refer to text that outlives the value, as the literals used here do.
struct Value {
    std::variant<int, double> number;
    std::string_view label;
    bool shown = true;
};

}  // namespace

void iprspar(int level, precpar& parameters, int answers) {
    if (level < 1) return;
    write_line(screen);
    // Type 110 has no row in the table. Its two answers go to `psympat` and to the filter of
    // `pfsaiset`, and its pattern menu is the one place where `answers` is used.
    if (parameters.ptype == factorized_inverse)
        return ipattyp(level, parameters.psympat, parameters.pfsaiset.filter, answers);
    ask_parameters(level, silence, first_questions(parameters));
    // This list must be built after the first round has returned, since it is chosen by `plevel`
    // and `pparts` as they stand at that moment. Joining both lists into one call would test the
    // values from before the dialog.
    ask_parameters(level, silence, further_questions(parameters));
}

// The arguments are passed singly and their meaning follows from the type: `levels` is printed as
// a degree, a number of levels or a shift strategy. Arguments that the type's row does not mention
// are ignored.
void prcpars(int channel, int level, int type, double drop, double drop2, int lsize, int levels, int levels2,
             int tested_pivots, double shift, int parts) {
    if (level < 1) return;
    const Value tolerance{drop, " drop tolerance "};
    const Value size{lsize, " additional size "};
    const Value tismenetsky{drop, " Tismenetsky drop tolerance "};
    const Value degree{levels, " Neumann series degree "};
    const Value drop_l{drop, " drop tolerance for the factor L"};
    const Value levels_l{levels, " number of levels for L "};
    const Value drop_inverse{drop2, " drop tolerance for inverse of L "};
    const Value levels_inverse{levels2, " number of levels for inverse of L"};

    // Conditions are settled while the table is built. For type 38 with `levels` equal to
    // `growing_shift`, the strategy, the initial shift and the critical number appear; with
    // `one_shift`, the strategy and one shift. For type 65, one part gives a single line and 4
    // parts give a second one with the drop tolerance.
    const std::vector<Value> values = items_of<Value>(
        type, {{{20,  21,  22,  24,  26,  28,  29,  30,  31,  42,  43,  44,  90,  130, 200,
                 203, 204, 205, 220, 221, 222, 223, 224, 225, 226, 227, 228, 229, 290, 291},
                {tolerance}},
               {{23, 40, 41, 135, 249, 540, 546, 548}, {tolerance, size}},
               {{32}, {tismenetsky, {drop2, " Ajiz-Jennings drop tolerance "}}},
               {{33}, {{drop, " Right-looking IC drop tolerance "}}},
               {{34}, {tismenetsky}},
               {{35, 36}, {tismenetsky, {drop2, " Auxiliary drop tolerance "}}},
               {{37, 237}, {{drop, " Ajiz-Jennings rejection parameter "}}},
               {{shifted_cholesky, shifted_block_cholesky},
                {{levels, " Shift strategy "},
                 {shift, " Initial diagonal matrix shift ", levels == growing_shift},
                 {levels2, " Critical no. of modifications ", levels == growing_shift},
                 {shift, " Diagonal matrix shift ", levels == one_shift}}},
               {{50}, {levels_l}},
               {{54, 55}, {tolerance, {drop2, " drop tolerance for SAINV "}}},
               {{support_tree_printed}, {{parts, " number of parts "}, {drop, tolerance.label, parts > 1}}},
               {{70, 71, 92, 93, 94}, {degree}},
               {{91}, {tolerance, degree}},
               {{100}, {{levels, " Jacobi polynomial degree "}}},
               {{120, 121, 122}, {drop_l, drop_inverse}},
               {{123}, {levels_l, drop_inverse}},
               {{124}, {levels_l, levels_inverse}},
               {{125}, {drop_l, size, drop_inverse}},
               {{126}, {drop_l, size, levels_inverse}},
               {{127}, {drop_l, levels_inverse}},
               {{206}, {tolerance, {tested_pivots, " number of tested pivots"}}},
               {{254}, {tolerance, {drop2, " drop tolerance for BSAINV "}}}});
    // Lines come out in the order of the row. The generic lambda is instantiated for both
    // alternatives, so an integer reaches `write_line` as an integer and is not turned into a real
    // first.
    for (const Value& value : values)
        if (value.shown) std::visit([&](auto number) { write_line(channel, number, value.label); }, value.number);
}

}  // namespace torvenix

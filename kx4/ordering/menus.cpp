/*
 * Runs the dialogs for orderings and blockings from data. A function builds a menu or a list of
 * questions, and choose or ask_parameters puts it to the user and stores the answers in the
 * caller's variables. A type has to be chosen before its parameters are asked for, because iordprm
 * and iblkprm select their questions by order.osym and order.blktyp. The table of blockings feeds
 * the menu, the names and, through blknam, the summary of pblkprt.
 */
#include "kx4/ordering/menus.h"

#include "kx4/common/prints.h"
#include "kx4/common/prompts.h"
#include "kx4/common/session.h"
#include "kx4/ordering/nonsymmetric_ordering.h"
#include "kx4/ordering/symmetric_ordering.h"
#include "kx4/platform/channels.h"

namespace torvenix {
namespace {

// Shared by the three ordering menus. at_end makes the end of input an error too; the refusal in
// ibltyp leaves it out, and there the code stays.
Refusal ordering_refusal(std::string_view routine) {
    return {.routine = routine, .message = " error reading preconditioner type", .at_end = true};
}

// The questions point into `order`, which must therefore outlive them. The block ordering and the
// three threshold blockings share these fields, so weights entered for one replace those of the
// other.
std::vector<Question> threshold_weights(ordpar& order) {
    return {{" enter alpha for TPABLO > ", &order.oalpha, " parameter alpha for tpablo ordering code"},
            {" enter beta for TPABLO > ", &order.obeta, " parameter beta for tpablo ordering code"},
            {" enter gamma for TPABLO > ", &order.ogamma, " parameter gamma for tpablo ordering code"}};
}

std::vector<Question> ordering_questions(ordpar& order) {
    if (order.osym == multicolour_ordering)
        return {
            {" enter number of colors for multicoloring > ", &order.oncol, " number of colors for multicoloring"}};
    if (order.osym == threshold_block_ordering) return threshold_weights(order);
    // The test takes in a whole range of codes: a new ordering numbered between these two would be
    // asked for a number of domains as well.
    if (order.osym >= first_domain_ordering && order.osym <= last_domain_ordering)
        return {
            {" enter number of domains > ", &order.odomains, " number of domains used for symmetric reordering"}};
    return {};
}

std::vector<Question> blocking_questions(ordpar& order) {
    switch (order.blktyp) {
        case similar_rows: return {{" enter level of approximation of blocks tau from (0,1) >", &order.otau}};
        case static_blocks: return {{" enter block size > ", &order.blksiz}};
        case threshold_in_components:
        case threshold_on_cycles:
        case threshold_in_graph: {
            std::vector<Question> questions = threshold_weights(order);
            // The size limits go behind the weights, so the input has to give alpha, beta, gamma,
            // minimum and maximum in this order.
            questions.push_back(
                {" enter min block size for TPABLO > ", &order.ominb, " parameter minb for tpablo ordering code"});
            questions.push_back(
                {" enter max block size for TPABLO > ", &order.omaxb, " parameter maxb for TPABLO ordering code"});
            return questions;
        }
        // All three filtered types keep their tolerance in the same field.
        case filtered_pairs:
        case filtered_extended_pairs:
        case filtered_logarithmic_pairs: return {{" enter filtration tolerance for matching >", &order.ofiltr}};
        default: return {};
    }
}

struct Description {
    blktyp code;
    std::string_view text;
};
// The order of the rows is the order of the menu. A new blocking type needs a row here to be
// offered and named, and a case in blocking_questions if it takes parameters. Codes must differ,
// since blknam would keep the last match.
constexpr Description blockings[] = {
    {no_blocking, "no block structure"},
    {equal_rows, "blocks based on Ashcraft graph compression"},
    {similar_rows, "blocks based on approximate Ashcraft graph compression"},
    {static_blocks, "static block dimensions"},
    {threshold_in_components, "TPABLO v.2 (alpha,beta,gamma) blocks"},
    {transversal_cycles, "Blocks based on WT64 with cycle splitting"},
    {optimal_pairs, "Blocks based on general graph matching"},
    {threshold_on_cycles, "TPABLO v.2 on the top of WT64 with cycle splitting"},
    {heavy_pairs, "Blocks based on approximate general graph matching"},
    {filtered_pairs, "Blocks from approximate filtrated general graph matching"},
    {extended_pairs, "Blocks based on approximate extended graph matching"},
    {filtered_extended_pairs, "Blocks from approximate extended filtrated matching"},
    {threshold_in_graph, "TPABLO (fortran) (alpha,beta,gamma) blocks"},
    {logarithmic_pairs, "Blocks based on approximate graph matching with log weights"},
    {filtered_logarithmic_pairs, "Blocks based on approximate filtrated matching with log weights"},
};

}  // namespace

void iords(int level, int& code, int answers) {
    // This list decides only what the menu shows. The numbers have gaps, so each code is written
    // out, and sordnam supplies its text.
    const std::vector<int> codes = {0,  1,  2,  3,  4,  5,  6,  7,  8,  9,  10, 11, 12, 13, 14, 15, 16,
                                    17, 18, 19, 20, 31, 32, 33, 60, 61, 72, 73, 74, 75, 76, 81, 82};
    choose(level,
           {" enter input permutation type >", menu_lines(codes, sordnam), " symmetric reordering",
            ordering_refusal("iords")},
           code, answers);
}

void iordn(int level, int& code, int& scaling, int answers) {
    choose(level,
           {" enter input row permutation type >", menu_lines({0, 1, 31, 32, 33, 34, 35}, nordnam),
            " nonsymmetric reordering", ordering_refusal("iordn")},
           code, answers);
    // Cleared before the test, so that a value from an earlier choice does not survive a change to
    // another ordering.
    scaling = 0;
    if (code != largest_product_ordering) return;
    // The fixed level 1 brings up this question even when `level` is 0 and the menu above was
    // skipped, provided the code passed in is already the largest product.
    choose(1,
           {" scale the matrix? ",
            {"        0: no scaling", "        1: row scale", "        2: column scale",
             "        3: row and column scale"},
            " nonsymmetric scaling"},
           scaling, answers);
}

void iordg(int level, int& code, int answers) {
    choose(level,
           {" enter input permutation type >", menu_lines({0, 1}, gordnam), " ordering granularity",
            ordering_refusal("iordg")},
           code, answers);
}

void iordprm(ordpar& order) {
    // Both settings come before the level test and so hold in a silent session too, where no
    // question is asked.
    order.opatt = sum_pattern;
    order.ocmvar = from_periphery;
    const iolev& levels = session().levels;
    if (levels.scrlev < 1) return;
    write_line(screen);
    ask_parameters(levels.scrlev, levels.ansunit, ordering_questions(order));
}

void blknam(int code, Text& text) {
    // Emptied first, so a code that is not in the table gives a blank text and not the caller's
    // old one.
    text = Text();
    for (const Description& blocking : blockings)
        if (blocking.code == code) text = blocking.text;
}

void ibltyp(int level, int& code, int answers) {
    // Taken from the table, so that menu and descriptions cannot drift apart.
    std::vector<int> codes;
    for (const Description& blocking : blockings) codes.push_back(blocking.code);
    choose(level,
           {" enter blocking strategy type >", menu_lines(codes, blknam), " blocking strategy type",
            Refusal{"ibltyp", " error reading blocking strategy type"}},
           code, answers);
}

void iblkprm(int level, ordpar& order, int answers) {
    // Leaves before the blank line, so a silent run writes nothing to the screen.
    if (level < 1) return;
    write_line(screen);
    ask_parameters(level, answers, blocking_questions(order));
}

void pblkprt(int unit, const ordpar& order, const matrec& matrix) {
    Text name;
    blknam(order.blktyp, name);
    // The condition at the end of a row tells whether it applies: static_blocks has the row for
    // the block size but not the one for tau, and similar_rows the reverse.
    print_block(1, unit, " ******  block partitioning type computation ******",
                {{" matrix block partitioning type           ", order.blktyp},
                 {" block partitioning description:  ", name.trimmed()},
                 {" number of blocks           ", matrix.mnblk, order.blktyp > no_blocking},
                 {" level of approximation of blocks (tau)", order.otau, order.blktyp == similar_rows},
                 {" matrix block size ", order.blksiz, order.blktyp == static_blocks}});
    if (order.blktyp != threshold_in_components) return;
    // On the screen the labels of beta and gamma end in a blank, on other channels they do not.
    print_lines(1, unit,
                {{" alpha for TPABLO ", order.oalpha},
                 {unit == screen ? " beta for TPABLO " : " beta for TPABLO", order.obeta},
                 {unit == screen ? " gamma for TPABLO " : " gamma for TPABLO", order.ogamma},
                 {" minimum block size for TPABLO", order.ominb},
                 {" maximum block size for TPABLO", order.omaxb}});
}

}  // namespace torvenix

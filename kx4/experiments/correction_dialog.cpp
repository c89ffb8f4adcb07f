/*
 * Holds the names of the matrix corrections and the dialog that fills in their parameters. Tables
 * map a correction type to its questions, and each question carries the address of the field in
 * `ordpar` that its answer goes to, so asking is also storing. `icorpar` runs the tables in turn:
 * position, values, then the name of an auxiliary matrix. The type has to be set beforehand, as it
 * selects the questions.
 */
#include "kx4/experiments/correction_dialog.h"

#include <utility>

#include "kx4/common/prompts.h"
#include "kx4/experiments/type_table.h"
#include "kx4/files/corrections.h"
#include "kx4/platform/channels.h"

namespace torvenix {

namespace {

// The codes have gaps, so the table is searched and not indexed. Each code occurs once, which
// makes the order of the rows irrelevant.
constexpr std::pair<int, std::string_view> names[] = {
    {0, "no correction"},
    {1, "dcr"},
    {2, "manteuffel shift + alpha*i"},
    {3, "making a principal leading block diagonal"},
    {7, "A --> A + sigma*e_n*e_{n-1}^T"},
    {10, "standard absolute symmetric dropping by value"},
    {11, "standard relative symmetric dropping by value"},
    {12, "getting (symmetric) skeleton matrix"},
    {13, "getting (symmetric) skeleton matrix + symmetric dropping"},
    {14, "getting (symmetric) skeleton matrix after symmetric dropping"},
    {20, "sparsified matrix"},
    {21, "sparsified matrix + additional colors"},
    {22, "known diagonal + additional colors"},
    {30, "intersection with tridiagonal pattern"},
    {31, "intersection with 5-diagonal pattern"},
    {40, "sparsified matrix+compensation"},
    {80, "sparsified matrix + error to diagonal"},
    {120, "pattern of another sparsified matrix"},
    {130, "another sparsified matrix (mf reconstruction)"},
    {140, "pattern and values of another sparsified matrix+MMD"},
    {230, "another sparsified matrix (no mf reconstruction)"},
    {244, "another sparsified matrix + SMW updates"},
    {247, "another sparsified matrix + triangular update"},
    {330, "one entry a_{ij} modified + full SMW update"},
    {331, "one entry a_{ij} modified + full SMW (efficient) update"},
    {341, "one entry a_{ij} modified + approximate SMW-based update"},
    {342, "diagonal/subdiagonal  + level 1 approximate SMW-based update"},
    {343, "sparsified diag/subdiag + level 1 approximate SMW-based update"},
    {344, "sparsified diag+subdiag + level 1 approximate SMW-based update"},
    {345, "spars diag+subdiag (different)+level 1 approx SMW-based update"},
    {346, "spars diag/subdiag (different)+triangular update"},
    {347, "spars diag+subdiag + triangular update"},
    {350, "diagonal/subdiagonal  + no update"},
    {353, "sparsified diagonal/subdiagonal  + no update"},
    {354, "sparsified diag+subdiag + no update"},
    {355, "spars diag+subdiag (different) + no update"},
};

/// The entry that changes, or the start of a line of them.
std::vector<Question> position_questions(ordpar& order) {
    // These prompts are shared by the types that change a whole line, where the answers give its
    // start. The types 330, 331 and 341 change a single entry and ask for the same two fields in
    // other words.
    constexpr std::string_view row = " enter starting row index for the updated diagonal >",
                               column = " enter starting column index for the updated diagonal >";
    // The questions point into `order`, which must therefore outlive the list. A type without a
    // row here, such as 2, has no position to ask for.
    return items_of<Question>(order.cortype,
                              {{{330, 331, 341},
                                {{" enter row index for the one-entry rank-1 update >", &order.i,
                                  " row index for the one-entry rank-1 update >"},
                                 {" enter column index for the one-entry rank-1 update >", &order.j,
                                  " column index for the one-entry rank-1 update >"}}},
                               {{342, 343, 344, 345, 346, 347, 350, 353, 354, 355},
                                {{row, &order.i, " starting row index for the updated diagonal >"},
                                 {column, &order.j, " starting column index for the updated diagonal >"}}}});
}

std::vector<Question> value_questions(ordpar& order) {
    // A question is the prompt, the field for the answer and the text under which the answer is
    // noted.
    const Question filter{" enter drop tolerance for pattern filtration >", &order.pattern_drop,
                          " drop tolerance for pattern filtration"};
    // The types that ask for a diagonal value borrow the note of this question, so both kinds of
    // answer are noted in the same words.
    const Question subdiagonal{" enter the additional subdiagonal value >", &order.sigma,
                               " additional diagonal value sigma"};
    // Types 21 and 22 share this text and the field behind it, though one prompt speaks of
    // additional colours and the other of colours allowed.
    constexpr std::string_view colours = " additional number of colors";
    // Several questions store into `sigma`, but no type gets more than one of them; a second would
    // overwrite the first. That is why 345, 346 and 355, which need two values, put the main
    // diagonal into `sigma2`. Types that need no number, such as 1 or 30, have no row and get an
    // empty list.
    return items_of<Question>(
        order.cortype,
        {{{2},
          {{" enter diagonal manteuffel shift for preconditioner >", &order.alpha, " diagonal manteuffel shift"}}},
         {{3},
          {{" enter size of diagonal block for preconditioner >", &order.diagonal_block, " diagonal block size"}}},
         {{7}, {{" enter modification value sigma >", &order.sigma, " modification value sigma"}}},
         {{10, 11, 13},
          {{" enter drop tolerance for dropping >", &order.correction_drop,
            " drop tolerance for preconditioner preprocessing"}}},
         {{20, 40, 80, 120, 130, 140, 230, 244, 247}, {filter}},
         {{21}, {filter, {" enter allowed number of additional colors >", &order.extra_colours, colours}}},
         {{22}, {{" enter allowed number of colors >", &order.extra_colours, colours}}},
         {{330, 331, 341},
          {{" enter value for the one-entry rank-1 update >", &order.sigma, " value sigma for the rank-1 update"}}},
         {{342, 343, 344, 350, 353, 354},
          {{" enter the additional diagonal value >", &order.sigma, subdiagonal.echo}}},
         {{347}, {subdiagonal}},
         {{345, 346, 355},
          {subdiagonal,
           {" enter the additional main diagonal value >", &order.sigma2,
            " main additional diagonal value sigma"}}}});
}

void ask_auxiliary_matrix(int type, Text& name, int answers) {
    // Only corrections that draw on a second matrix need a name; for the rest the field stays as
    // it is.
    if (!is_one_of(type, {cor_pattern_of_b, cor_values_of_b, cor_values_of_ordered_b, cor_b_alone,
                          cor_b_and_low_rank, cor_b_and_triangle}))
        return;
    // The first flag chooses the wording, the second how much of the answer is noted. The two are
    // separate because one type that takes values also has its name noted whole.
    const bool pattern_only = type == cor_pattern_of_b,
               noted_whole = pattern_only || type == cor_values_of_ordered_b;
    ask_name(
        "icorpar",
        pattern_only ? " enter name of the auxiliary pattern matrix >" : " enter name of the auxiliary matrix >",
        name);
    // Only the note is shortened to the first word; `name` keeps the full answer.
    note_answer(answers, noted_whole ? std::string_view(name) : first_word(name),
                pattern_only ? " name of auxiliary pattern matrix" : " name of auxiliary matrix");
}

}  // namespace

void corrnam(int cortype, Text& name) {
    // Cleared first, so an unknown code leaves a blank and not the name from an earlier call.
    name = Text();
    for (const auto& [type, text] : names)
        if (type == cortype) name = text;
}

void icorpar(int flag, ordpar& order, int answers) {
    // Built before anything is asked. That is fine, because the list holds addresses and depends
    // on the type alone, which no question changes.
    const std::vector<Question> values = value_questions(order);
    // An empty list ends the whole dialog, the position and the auxiliary name included. A new
    // type that needs either of these must also have a row in `value_questions`, as every type in
    // `position_questions` has now.
    if (values.empty()) return;
    write_line(screen);
    // Only the position questions receive the flag; the values below are asked without it.
    ask_parameters(flag, answers, position_questions(order));
    ask(answers, values);
    // Asked last, and returns at once for types without an auxiliary matrix.
    ask_auxiliary_matrix(order.cortype, order.auxiliary_name, answers);
}

}  // namespace torvenix

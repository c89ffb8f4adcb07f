/*
 * Asks for the parameters that the chosen preconditioner type needs and stores them in the one
 * record shared by all types. iprnpar branches on ptype: types that need a file name or a pattern
 * have dialogs of their own, the others take their questions from a table. Several fields serve
 * more than one purpose, so the meaning of a stored value depends on ptype, which must be set
 * before the call.
 */
#include "kx4/experiments/parameter_dialog.h"

#include "kx4/catalogue/types.h"
#include "kx4/common/prompts.h"
#include "kx4/experiments/type_table.h"
#include "kx4/inverse/factorized_rows.h"
#include "kx4/platform/channels.h"

namespace torvenix {

namespace {

// The questions hold pointers into p, so p has to stay in place until they have been asked.
std::vector<Question> questions_for(precpar& p) {
    // Takes the question by value, so the shared one keeps its own label.
    const auto echoed = [](Question question, std::string_view label) { return question.echo = label, question; };
    const auto silent = [&](const Question& question) { return echoed(question, {}); };
    // The same wording serves two fields: type 80 stores the tolerance in pcoltol, the types that
    // use column store it in pdrop.
    constexpr std::string_view column_prompt = " enter desired column residual tolerance > ",
                               column_echo = " desired column residual tolerance";

    const Question omega{" enter sor/ssor omega parameter > ", &p.pomega, " sor/ssor omega"};
    // pdrop holds the first or only drop tolerance of a type, pdrop2 the second. For type 125 the
    // second belongs to the inverse of L, for 455 and 456 to the generating sainv.
    const Question drop_z{" enter drop tolerance for the z factor > ", &p.pdrop, " drop tolerance for Z"};
    const Question drop_w{" enter drop tolerance for the w factor > ", &p.pdrop2, " drop tolerance for W"};
    const Question drop{" enter drop tolerance for the factors > ", &p.pdrop, " drop tolerance"};
    const Question drop_whole{" enter drop tolerance for the preconditioner > ", &p.pdrop, " drop tolerance"};
    const Question drop_triangle{" enter drop tolerance for the triangular factor > ", &p.pdrop, " drop tolerance"};
    const Question lsize{" enter lsize length for rows/cols in preconditioner > ", &p.plsize, " lsize length"};
    // pdegree also takes the number of levels for the inverse of L when the type is 126.
    const Question degree{" enter the neumann series degree > ", &p.pdegree, " Neumann series degree"};
    const Question column{column_prompt, &p.pdrop, column_echo};
    const Question inner{" enter maximum number of inner iterations > ", &p.pmaxstp,
                         " maximum number of inner iterations"};
    const Question decrease{" enter desired relative residual decrease for the iterative preconditioner > ",
                            &p.pintol, " desired relative residual decrease"};
    // pinmax limits the inner iterations of whichever method is used: type 721 fills it by a
    // question about GMRES and borrows only the label from here.
    const Question cg_limit{" enter maximum number of iterations for CG preconditioner >", &p.pinmax,
                            " maximum number of iterations"};

    // Each row pairs a set of types with its questions, which are asked in the order written: type
    // 23 asks for the tolerances of Z and W, then for lsize. A new type needs a place in one row,
    // and a new question a field of p to write to.
    return items_of<Question>(
        p.ptype,
        {{{7, 10, 11}, {omega}},
         {{12}, {omega, {" enter a fixed number of steps >", &p.psweep, " number of steps"}}},
         {{20, 21, 22, 24, 26, 27, 28, 29, 220, 820}, {drop_z, drop_w}},
         {{23}, {drop_z, drop_w, lsize}},
         {{40, 41, 135}, {drop, lsize}},
         {{42}, {drop, {" enter desired density of the preconditioner > ", &p.pdensity, " desired density"}}},
         {{62}, {{" enter number of levels > ", &p.plevel, " number of levels"}}},
         {{70}, {{" enter the Neumann series degree > ", &p.pdegree, degree.echo}}},
         {{80},
          {{column_prompt, &p.pcoltol, column_echo},
           inner,
           {" enter maximum column increment > ", &p.pmaxinc, " maximum column increment"}}},
         {{81, 83}, {column, lsize, inner}},
         {{82},
          {column,
           lsize,
           inner,
           {" enter maximum number of outer iterations > ", &p.pmaxout, " maximum number of outer iterations"}}},
         {{85}, {lsize}},
         {{90}, {drop}},
         {{91}, {drop, degree}},
         {{92}, {drop, lsize, degree}},
         {{93}, {silent(degree)}},
         {{94}, {degree}},
         {{125},
          {drop,
           lsize,
           {" enter drop tolerance for the inverse of L > ", &p.pdrop2, " drop tolerance for the inverse of L"}}},
         {{126},
          {drop,
           lsize,
           {" enter number of levels for the inverse of l > ", &p.pdegree, " number of levels for inverse of L"}}},
         {{380}, {{" enter pivoting threshold > ", &p.pthresh, " threshold"}}},
         {{420, 421, 430, 431}, {drop_triangle}},
         {{432}, {drop_whole, lsize}},
         {{455, 456},
          {drop_whole,
           {" enter drop tolerance for the generating sainv >", &p.pdrop2,
            " drop tolerance for the generating SAINV"}}},
         {{461, 462, 463, 464, 465, 466, 467, 471, 472},
          {{" enter drop tolerance for the orthogonal matrix > ", &p.pdrop2,
            " drop tolerance for the orthogonal matrix"},
           echoed(drop_triangle, " drop tolerance for the triangular factor")}},
         {{620}, {silent(drop)}},
         {{711}, {decrease, silent(cg_limit)}},
         {{712, 713}, {decrease, cg_limit}},
         {{721},
          {decrease,
           {" enter maximum number of iterations for GMRES preconditioner >", &p.pinmax, cg_limit.echo},
           {" enter restart parameter for GMRES preconditioner >", &p.pinrst, " GMRES restart parameter"}}},
         {{740}, {drop, echoed(lsize, " lsize value"), decrease, cg_limit}}});
}

void ask_least_squares(int level, precpar& p, int answers) {
    // The pattern comes first because it decides how much more is asked. The drop tolerance below
    // is needed for each pattern.
    ipattyp(level, p.pfsaiset.pattern, p.pfsaiset.filter, answers);
    ask_parameters(level, answers, {{" enter drop tolerance > ", &p.pdrop, " drop tolerance"}});
    // Only this pattern is taken from an auxiliary preconditioner, whose three parameters follow.
    // They use the same fields as type 80, which does not clash since a record has one ptype at a
    // time.
    if (p.pfsaiset.pattern != pattern_of_spai) return;
    ask_parameters(level, answers,
                   {{" enter desired column residual tolerance for aux precond > ", &p.pcoltol,
                     " desired column residual tolerance for aux precond"},
                    {" enter maximum number of inner iterations for aux precond> ", &p.pmaxstp,
                     " maximum number of inner iterations for aux precond"},
                    {" enter maximum column increment for aux precond > ", &p.pmaxinc,
                     " maximum column increment for aux precond"}});
}

}  // namespace

void iprnpar(int level, precpar& parameters, int answers) {
    // Tested here for all branches, because ask_name and ask are not given the level.
    if (level < 1) return;
    write_line(screen);
    switch (parameters.ptype) {
        case precond_least_squares: return ask_least_squares(level, parameters, answers);
        case precond_factors_from_file:
            return ask_name("iprnpar", " enter name of the preconditioner >", parameters.pfnprc);
        case precond_matrix_and_factors_from_files:
            // The matrix is asked for before its preconditioner, and a file of answers has to list
            // them in that order.
            ask_name("iprnpar", " enter name of the auxiliary matrix >", parameters.pfnmat);
            ask_name("iprnpar", " enter name of the auxiliary preconditioner >", parameters.pfnprc);
            return ask(answers, {{" enter preconditioner update type >", &parameters.pfsmw}});
        default: return ask_parameters(level, answers, questions_for(parameters));
    }
}

// Also called by ask_least_squares, with the pattern and filter of its own part of the record.
void ipattyp(int level, int& pattern, double& drop_tolerance, int answers) {
    if (level < 1) return;
    choose(level,
           {" enter pattern for subsequent use (preconditioning) >",
            {"  <=   0: original matrix pattern", "  =    1: squared matrix pattern",
             "  =    2: sparsified matrix pattern", "  =    5: pattern of the (inverse) SPAI preconditioner"},
            " pattern type"},
           pattern, answers);
    // The level needs no second test here, since the function has already returned below level 1.
    // Pattern 5 leaves at this point too; its further questions are put by ask_least_squares.
    if (pattern != sparsified_pattern) return;
    write_line(screen);
    ask(answers, {{" enter drop tolerance for pattern filtration >", &drop_tolerance, " pattern dropping"}});
}

}  // namespace torvenix

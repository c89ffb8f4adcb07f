// What a transformation is called, asks for and reports.
#include <algorithm>

#include "kx4/common/prints.h"
#include "kx4/common/prompts.h"
#include "kx4/files/transformations.h"
#include "kx4/platform/channels.h"

namespace torvenix {

namespace {

// The code is what `ordpar::trtype` holds; the name serves the menu and the report.
struct Transformation {
    int code;
    std::string_view name;
};
// Names and menu both come from this table, so a new transformation needs an entry here, and a
// case in itrpar if it has parameters.
constexpr Transformation transformations[] = {
    {no_transformation, "no transformation"},
    {identity_minus, "A -> I - A"},
    {shifted_diagonal, "A -> A + sigma*I"},
    {shifted_last_diagonals, "A --> A + sigma*[e_{n-k+1}*e_{n-k+1}^t+...+e_n*e_n^t]"},
    {normal_matrix, "A -> A^T*A"},
    {shifted_last_coupling, "A -> A + sigma*e_n*e_{n-1}^T"},
    {shifted_entry, "A -> A + a_{ij}, where a_{ij} = sigma"},
    {filled_line, "A -> A + constant subdiagonal starting at {ij},sigma"},
    {shifted_line, "A -> A + sparsified constant subdiagonal starting at {ij},sigma"},
    {line_against_diagonal, "A -> A + sparsified related diagonal and subdiagonal"},
    {line_and_diagonal, "A -> A + sparsified diagonal and another subdiagonal"},
    {mirrored_line, "A -> A + sparsified subdiagonal (symmetrically)"},
    {two_lines, "A -> A + sparsified 2 (different) subdiagonals"},
    {two_mirrored_lines, "A -> A + sparsified 2 (different) subdiagonals (symmetrically)"},
};

}  // namespace

// Searches the table by code, so the codes need not be consecutive. An unknown code gives a blank
// name.
void trtypnm(int trtype, Text& name) {
    const Transformation* known = std::ranges::find(transformations, trtype, &Transformation::code);
    name = known == std::end(transformations) ? "" : known->name;
}

// The codes are collected in table order and trtypnm is passed along to name them, so the menu
// cannot differ from the names in the report.
void itrtyp(int level, int& trtype, int answers) {
    std::vector<int> codes;
    for (const Transformation& transformation : transformations) codes.push_back(transformation.code);
    choose(level,
           {" enter matrix initial preprocessing transformation type >", menu_lines(codes, trtypnm),
            " matrix initial preprocessing transformation type"},
           trtype, answers);
}

// Expects order.trtype to be chosen already, since it decides the questions. Below level 1 `order`
// keeps its values.
void itrpar(int level, ordpar& order, int answers) {
    if (level < 1) return;
    // Each call is one group of questions with an empty line before it.
    const auto put = [&](const std::vector<Question>& questions) {
        write_line(screen);
        ask_parameters(level, answers, questions);
    };
    // The questions hold addresses within `order`, so answers land there directly. Three of them
    // share sigma and differ just in their texts; a case must not use two of these together, or
    // the second answer would replace the first.
    const Question diagonal{" enter diagonal shift of the input matrix >", &order.sigma, " diagonal shift"},
        off_diagonal{" enter off-diagonal shift of the input matrix >", &order.sigma, " offdiagonal shift"},
        row{" enter starting row index for the modification >", &order.i, " row index of the modification"},
        column{" enter starting column index for the modification >", &order.j,
               " column index of the modification"},
        line{" enter subdiagonal shift of the input matrix >", &order.sigma, " subdiagonal shift"};

    switch (order.trtype) {
        case shifted_diagonal: return put({diagonal});
        // Asks for k, the number of last diagonal entries, and then for the shift they all get.
        case shifted_last_diagonals:
            return put({{" enter number of last diagonal entries to be modified >", &order.k,
                         " number of last entries to be modified"},
                        diagonal});
        case shifted_last_coupling: return put({off_diagonal});
        case shifted_entry:
            return put({{" enter row index for the modification >", &order.i},
                        {" enter column index for the modification >", &order.j},
                        off_diagonal});
        // These four differ in how the line is applied, but they need the same start (i, j) and
        // one shift.
        case filled_line:
        case shifted_line:
        case line_against_diagonal:
        case mirrored_line: return put({row, column, line});
        // Two shifts are needed at once, so the subdiagonal uses sigma and the main diagonal
        // sigma2.
        case line_and_diagonal:
            return put(
                {row,
                 column,
                 line,
                 {" enter main diagonal shift of the input matrix >", &order.sigma2, " main diagonal shift"}});
        case two_lines:
        case two_mirrored_lines:
            // Two groups, one for each line: the first fills i, j and sigma, the second i2, j2 and
            // sigma2. The first call must not return, or the second line would keep its old
            // values.
            put({{" enter starting first row index for the modification >", &order.i,
                  " first row index of the modification"},
                 {" enter starting first column index for the modification >", &order.j,
                  " first column index of the modification"},
                 {" enter first subdiagonal shift of the input matrix >", &order.sigma, " subdiagonal shift"}});
            return put({{" enter starting second row index for the modification >", &order.i2,
                         " second row index of the modification"},
                        {" enter starting second column index for the modification >", &order.j2},
                        {" enter second subdiagonal shift of the input matrix >", &order.sigma2,
                         " second subdiagonal shift"}});
        // No transformation, I - A, A^T*A and unknown codes have no parameters; the empty line is
        // still written.
        default: return put({});
    }
}

// Changes nothing in `order`. An unknown type is reported with a blank name.
void prtrans(int channel, int level, const ordpar& order) {
    const int type = order.trtype;
    Text name;
    trtypnm(type, name);
    // Sigma is reported for these four types, and the two indices for shifted_entry alone; the
    // conditions stand as the last item of their entries below. For a filled_line the report thus
    // has the name and the shift, but not where the line starts.
    const bool tells_shift =
        type == shifted_diagonal || type == shifted_last_coupling || type == shifted_entry || type == filled_line;
    print_block(level, channel, " ******  Linear transformation of the input matrix ******",
                {{" linear transformation type:  ", name.trimmed()},
                 {" row index of the modification ", order.i, type == shifted_entry},
                 {" column index of the modification ", order.j, type == shifted_entry},
                 {" shift size               ", order.sigma, tells_shift}});
}

}  // namespace torvenix

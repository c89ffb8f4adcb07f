/*
 * Fills the two parameter arrays with defaults and lets the user change those that matter for the
 * chosen preconditioner. `dfltprm` belongs before `IPRSPARS`, which offers many current values as
 * examples. The mode word in `ipar` governs the dialog: below 1 nothing is asked, the single
 * questions return their example and `IPRSPARS` leaves both arrays alone.
 */
#include "kx4/experiments/defaults.h"

#include <algorithm>
#include <cmath>
#include <string>
#include <utility>

#include "kx4/common/parameter_arrays.h"
#include "kx4/common/prompts.h"
#include "kx4/experiments/type_table.h"
#include "kx4/platform/channels.h"

namespace torvenix {

namespace {

/// Position and value.
constexpr std::pair<int, int> default_words[] = {
    {13, 1},     {22, 1},   {23, 1},     {26, 1},  {27, 381}, {51, 2},  {61, 2},   {71, 11},  {76, 20}, {77, 10000},
    {78, 20000}, {83, 2},   {94, 10000}, {100, 7}, {101, 7},  {102, 2}, {103, 2},  {106, 1},  {107, 2}, {110, 1},
    {114, 2},    {115, 2},  {117, 1},    {119, 1}, {121, 1},  {141, 1}, {142, 2},  {143, 1},  {148, 5}, {149, 3},
    {150, 1},    {151, 1},  {152, 1},    {158, 1}, {162, 5},  {163, 1}, {164, 1},  {169, 20}, {170, 6}, {177, 1},
    {178, 1},    {179, 55}, {180, 5},    {260, 3}, {265, 1},  {291, 1}, {381, 35}, {382, 21}, {383, 45}};
// Positions that are not listed here are not touched by `dfltprm`.
constexpr std::pair<int, double> default_reals[] = {
    {11, 1e-9}, {12, 1e-8},   {13, 1e-8}, {14, 1e-6}, {31, 1e-240}, {32, 1e-240}, {33, 1e-240},
    {34, 1e-4}, {35, 1e-240}, {40, 0.1},  {76, 1.0},  {80, 0.5},    {81, -0.5}};

bool is_interactive(cints ipar) { return ipar(element::mode) >= 1; }

void show(std::string_view prompt, const Field& example) {
    write_text(screen, prompt);
    write_text(screen, " an example value:", example);
}

// The prompt must not exceed 64 characters, because the difference is unsigned and would wrap to a
// huge count. " Enter Jacobi polynomial degree > " has 34 and gets 30 blanks.
std::string in_64_columns(std::string_view prompt) { return std::string(prompt).append(64 - prompt.size(), ' '); }

/// The larger magnitude of the answer and the example replaces the example.
void ask_tolerance(cints ipar, double& tolerance, std::string_view prompt) {
    double answer;
    SIREALP(ipar, answer, prompt, tolerance);
    // An answer can raise the tolerance but not lower it, and its sign is lost. With 0.1 stored,
    // 0.01 leaves 0.1 and -0.5 gives 0.5.
    tolerance = std::max(std::abs(answer), std::abs(tolerance));
}

// Has no test of the mode, so the caller must have made it. The answer is stored as given, sign
// included.
void ask_without_example(std::string_view prompt, double& value) {
    write_line(screen);
    ask(silence, {{prompt, &value}});
}

}  // namespace

void dfltprm(ints ipar, reals rpar) {
    // Must come before the table is applied, which it would otherwise wipe out. Words without a
    // default are 0 afterwards.
    std::ranges::fill(ipar.part(1, 600), 0);
    for (const auto& [position, value] : default_words) ipar(position) = value;
    for (const auto& [position, value] : default_reals) rpar(position) = value;
}

void SIINTP(cints ipar, int& value, std::string_view prompt, int example) {
    // Set first, so that a silent run ends with the example as the answer. The example is passed
    // by value, which lets a caller give the same element for both.
    value = example;
    if (!is_interactive(ipar)) return;
    show(prompt, fixed(example, 10));
    read_parameter("SIINTP", value);
}

void SIREALP(cints ipar, double& value, std::string_view prompt, double example) {
    value = example;
    if (!is_interactive(ipar)) return;
    show(prompt, exponent(example, 20, 10));
    read_parameter("SIREALP", value);
}

void IPRSPARS(ints ipar, reals rpar) {
    using namespace element;
    using namespace real_element;
    if (!is_interactive(ipar)) return;
    const auto is = [type = ipar(preconditioner_type)](std::initializer_list<int> types) {
        return is_one_of(type, types);
    };
    const auto ask_word = [&](int position, std::string_view prompt) {
        SIINTP(ipar, ipar(position), in_64_columns(prompt), ipar(position));
    };

    // Cleared for every type, so the answer below is compared with 0 and counts at any size, and a
    // type that is not asked keeps 0.
    rpar(drop_tolerance) = 0;
    if (is({32})) SIREALP(ipar, rpar(shift), " Enter initial diagonal matrix shift > ", rpar(shift));
    // Of the types 120 to 127, those missing here, 123 and 124, are asked for a number of levels
    // for L instead.
    if (is({120, 121, 122, 125, 126, 127}))
        ask_tolerance(ipar, rpar(drop_tolerance), " Enter drop tolerance for factor L > ");
    if (is({20,  21,  22,  23,  24,  26,  28,  29,  30,  31,  32,  40,  41,  49,  54,  55,  90,  91,  130, 135,
            200, 203, 204, 205, 206, 220, 221, 222, 223, 224, 225, 226, 227, 228, 229, 290, 291, 540, 546, 548}))
        ask_tolerance(ipar, rpar(drop_tolerance), " Enter drop tolerance for the preconditioner > ");
    if (is({37})) ask_without_example(" Enter Ajiz-Jennings rejection parameter >", rpar(drop_tolerance));
    if (is({54, 55})) ask_without_example(" Enter drop tolerance for the generating SAINV >", rpar(sainv_drop));
    // The example is a fixed 2 and not the word now stored.
    if (is({206})) SIINTP(ipar, ipar(tested_pivots), " Enter number of tested pivots > ", 2);
    if (is({23, 40, 42, 49, 125, 126, 135, 540, 546, 548}))
        ask_word(lfil, " Enter LSIZE length for rows/cols in preconditioner >");
    if (is({50, 123, 124})) ask_word(levels, " Enter number of levels for L > ");
    // Each type from 120 to 127 limits the inverse of L in one way: by a tolerance here, or by
    // levels in the next question. The stored tolerance is not cleared first, so it acts as a
    // lower limit.
    if (is({120, 121, 122, 123, 125}))
        ask_tolerance(ipar, rpar(triangle_drop), in_64_columns(" Enter drop tolerance for inverse of L > "));
    if (is({124, 126, 127})) ask_word(largest_level, " Enter number of levels for inverse of L > ");
    if (is({100})) ask_word(degree, " Enter Jacobi polynomial degree > ");
    // Shares its word with the Jacobi degree; no type is asked for both.
    if (is({70, 71, 91, 92, 93, 94})) ask_word(degree, " Enter the Neumann series degree > ");
}

}  // namespace torvenix

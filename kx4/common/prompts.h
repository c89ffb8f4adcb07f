// Menus and questions at the keyboard. An answer is echoed, with its label behind it, on the channel `answers` when
// that is at least 1, so that the file can be the keyboard of a later run.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

#include "kx4/common/text.h"
#include "kx4/platform/channels.h"

namespace torvenix {

/// With a flag of 1 or more, the next value from the keyboard replaces the default; at end of input the default
/// stays. A wrong value is the fatal error 2106.
void IINTEGER(int flag, int& value);
void IDOUBLE(int flag, double& value);
/// Their read, for a routine that reports under its own name.
void read_parameter(std::string_view routine, int& value);
void read_parameter(std::string_view routine, double& value);

/// Notes an answer; not so without a label.
template <class T>
void note_answer(int answers, const T& value, std::string_view label) {
    if (answers >= 1 && !label.empty()) write_line(answers, value, label);
}

/// Takes the next line of the keyboard as a name; false at end of input, when the name stays. A name of more than
/// `width` characters is not cut: it is the fatal error `error` of the routine.
bool read_name(std::string_view routine, int error, Text& name, int width = Text::width);
/// Shows the prompt and takes the next word of the keyboard as a name, which must come; the rest of its line is
/// dropped. One of more than 100 characters is the fatal error 2106 of the routine.
void ask_name(std::string_view routine, std::string_view prompt, Text& name);

/// One row of a dialog.
struct Question {
    std::string_view prompt;
    std::variant<int*, double*> field;
    std::string_view echo = {};                  ///< without a label the answer is not echoed
    std::vector<std::string_view> choices = {};  ///< lines between the prompt and the answer
};
/// Puts the questions in turn and reads through IINTEGER and IDOUBLE, which get the flag.
void ask_parameters(int flag, int answers, const std::vector<Question>& questions);
/// The same where every answer must come: a wrong one and the end of input end the run.
void ask(int answers, const std::vector<Question>& questions);

/// The fatal report of a menu whose answer is no number. At end of input the code stays, unless `at_end` is set.
struct Refusal {
    std::string_view routine, message;
    int number = 2107;
    std::string_view package = "torvenix";
    bool at_end = false;
};
struct Menu {
    std::string_view prompt;
    std::vector<std::string> lines;
    std::string_view echo = {};
    std::optional<Refusal> refusal = {};  ///< without one the answer must come, as for `ask`
};
/// Shows an empty line, the prompt and the lines, and reads any integer. Does nothing below level 1.
void choose(int level, const Menu& menu, int& code, int answers);
/// The lines "  =  20: name" of some codes; `name` gets a blank text to fill.
std::vector<std::string> menu_lines(const std::vector<int>& codes, void (*name)(int, Text&));

void prlabr(int unit, std::string_view label, double value);  ///< label, then 0.1234567890D+03 in 20 columns
void prlabi(int unit, std::string_view label, int value);     ///< label, then the number in 15 columns

}  // namespace torvenix

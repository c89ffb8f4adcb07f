/*
 * Puts questions on the screen, takes the answers from the keyboard and can note them on a
 * channel. Two rules for a missing answer stand side by side: the read_parameter family lets the
 * end of input pass, while ask and ask_name end the run. Lists of questions share put, which gets
 * the reading rule as a callable. A menu goes through choose, which takes its rule from the
 * optional refusal.
 */
#include "kx4/common/prompts.h"

#include "kx4/common/errors.h"

namespace torvenix {

namespace {

// Only a non-number is fatal; the end of input passes, so the caller goes on with its default.
void check_parameter(std::string_view routine, ReadStatus status) {
    if (status.kind == ReadStatus::not_a_number) fail(routine, " Error reading a parameter", 2106, "TORVENIX");
}

Text whole_name(std::string_view routine, int error, std::string_view name, int width) {
    // The search starts behind the permitted width, so trailing blanks do not count: with width 3,
    // "abc  " passes and "abcd" fails.
    if (name.find_first_not_of(' ', width) != name.npos)
        fail(routine, " name longer than " + std::to_string(width) + " characters", error);
    return name;
}

template <class Read>
void put(int answers, const std::vector<Question>& questions, Read read) {
    for (const Question& question : questions) {
        write_line(screen, question.prompt);
        for (const std::string_view line : question.choices) write_line(screen, line);
        std::visit(
            [&](auto* field) {
                read(*field);
                // Noted whether or not anything was read, so the notes also hold a default that a
                // flag of 0 left in place.
                note_answer(answers, *field, question.echo);
            },
            question.field);
    }
}

}  // namespace

void read_parameter(std::string_view routine, int& value) {
    check_parameter(routine, try_read_line(keyboard, value));
}
void read_parameter(std::string_view routine, double& value) {
    check_parameter(routine, try_read_line(keyboard, value));
}

void IINTEGER(int flag, int& value) {
    if (flag >= 1) read_parameter("IINTEGER", value);
}
void IDOUBLE(int flag, double& value) {
    if (flag >= 1) read_parameter("IDOUBLE", value);
}

bool read_name(std::string_view routine, int error, Text& name, int width) {
    std::string line;
    if (!read_text(keyboard, line)) return false;
    name = whole_name(routine, error, line, width);
    return true;
}

void ask_name(std::string_view routine, std::string_view prompt, Text& name) {
    write_line(screen, prompt);
    // Blank lines are passed over; only the end of input leaves the loop without a name.
    for (std::string line; read_text(keyboard, line);)
        if (const size_t first = line.find_first_not_of(" \t"); first != line.npos) {
            name = whole_name(routine, 2106, first_word(std::string_view(line).substr(first)), Text::width);
            return;
        }
    end_after_failed_read(keyboard, {ReadStatus::at_end});
}

void ask_parameters(int flag, int answers, const std::vector<Question>& questions) {
    // The branch must be settled at compile time, as IINTEGER cannot bind its int& to a double.
    put(answers, questions, [&]<class T>(T& value) {
        if constexpr (std::is_same_v<T, int>) IINTEGER(flag, value);
        else IDOUBLE(flag, value);
    });
}

void ask(int answers, const std::vector<Question>& questions) {
    put(answers, questions, [](auto& value) { read_line(keyboard, value); });
}

void choose(int level, const Menu& menu, int& code, int answers) {
    if (level < 1) return;
    write_line(screen);
    write_line(screen, menu.prompt);
    for (const std::string& line : menu.lines) write_line(screen, line);
    if (const ReadStatus status = try_read_line(keyboard, code); !status) {
        if (!menu.refusal) end_after_failed_read(keyboard, status);
        const Refusal& refusal = *menu.refusal;
        // Without at_end, the end of input falls through to the note below, which then records the
        // unchanged code.
        if (status.kind == ReadStatus::not_a_number || refusal.at_end)
            fail(refusal.routine, refusal.message, refusal.number, refusal.package);
    }
    note_answer(answers, code, menu.echo);
}

std::vector<std::string> menu_lines(const std::vector<int>& codes, void (*name)(int, Text&)) {
    std::vector<std::string> lines;
    for (const int code : codes) {
        Text text;
        name(code, text);
        lines.emplace_back("  =").append(fixed(code, 4)).append(": ").append(text.trimmed());
    }
    return lines;
}

void prlabr(int unit, std::string_view label, double value) { write_text(unit, label, exponent(value, 20, 10)); }
void prlabi(int unit, std::string_view label, int value) { write_text(unit, label, fixed(value, 15)); }

}  // namespace torvenix

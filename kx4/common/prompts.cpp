#include "kx4/common/prompts.h"

#include "kx4/common/errors.h"
#include "kx4/platform/channels.h"

namespace torvenix {

namespace {

template <class T>
void read_parameter(int flag, T& value, std::string_view routine) {
    if (flag >= 1 && try_read_line(0, value).kind == ReadStatus::not_a_number)
        fail(routine, " Error reading a parameter", 2106, "TORVENIX");
}

template <class T>
void echo(int answers, T value, std::string_view label) {
    if (answers >= 1 && !label.empty()) write_line(answers, value, label);
}

template <class Read>
void put(int answers, const std::vector<Question>& questions, Read read) {
    for (const Question& question : questions) {
        write_line(0, question.prompt);
        for (const std::string_view line : question.choices) write_line(0, line);
        std::visit(
            [&](auto* field) {
                read(*field);
                echo(answers, *field, question.echo);
            },
            question.field);
    }
}

}  // namespace

void IINTEGER(int flag, int& value) { read_parameter(flag, value, "IINTEGER"); }
void IDOUBLE(int flag, double& value) { read_parameter(flag, value, "IDOUBLE"); }

bool read_name(std::string_view routine, int error, Text& name, int width) {
    std::string line;
    if (!read_text(0, line)) return false;
    if (line.find_first_not_of(' ', width) != line.npos)
        fail(routine, " name longer than " + std::to_string(width) + " characters", error);
    name = Text(line);
    return true;
}

void ask_parameters(int flag, int answers, const std::vector<Question>& questions) {
    put(answers, questions, [&]<class T>(T& value) {
        if constexpr (std::is_same_v<T, int>) IINTEGER(flag, value);
        else IDOUBLE(flag, value);
    });
}

void ask(int answers, const std::vector<Question>& questions) {
    put(answers, questions, [](auto& value) { read_line(0, value); });
}

void choose(int level, const Menu& menu, int& code, int answers) {
    if (level < 1) return;
    write_line(0);
    write_line(0, menu.prompt);
    for (const std::string& line : menu.lines) write_line(0, line);
    if (const ReadStatus status = try_read_line(0, code); !status) {
        if (!menu.refusal) end_after_failed_read(0, status);
        const Refusal& refusal = *menu.refusal;
        if (status.kind == ReadStatus::not_a_number || refusal.at_end)
            fail(refusal.routine, refusal.message, refusal.number, refusal.package);
    }
    echo(answers, code, menu.echo);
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

/*
 * Routes screen output and keyboard input to the innermost living ScriptedConsole, which `script`
 * points to, or to stdout and stdin when there is none.
 */
#include "kx4/platform/console.h"

#include <sys/stat.h>

#include <cstdio>

namespace torvenix {

namespace {
ScriptedConsole* script = nullptr;
}

// The previous script is kept and put back by the destructor, so nested ones must end in reverse
// order.
ScriptedConsole::ScriptedConsole(std::string input) : input_(std::move(input)), outer_(script) { script = this; }
ScriptedConsole::~ScriptedConsole() { script = outer_; }

bool keyboard_is_file(std::string_view name) {
    struct stat keyboard, file;
    return !script && fstat(fileno(stdin), &keyboard) == 0 && stat(std::string(name).c_str(), &file) == 0 &&
           keyboard.st_dev == file.st_dev && keyboard.st_ino == file.st_ino;
}

void write_to_screen(std::string_view text) {
    if (script) script->screen_.append(text);
    else std::fwrite(text.data(), 1, text.size(), stdout);
}

void flush_screen() { std::fflush(stdout); }

void write_to_error_stream(std::string_view text) { std::fwrite(text.data(), 1, text.size(), stderr); }

bool read_from_keyboard(std::string& line) {
    if (script) {
        const std::string& input = script->input_;
        if (script->next_ == input.size()) return false;
        // Without a further line end, find gives npos and the line runs to the end of the input:
        // "ab\ncd" from 3 gives 5.
        const size_t behind = std::min(input.find('\n', script->next_), input.size() - 1) + 1;
        line.append(input, script->next_, behind - script->next_);
        script->next_ = behind;
        return true;
    }
    // The caller's string may hold text already, so only growth shows that something was read.
    const size_t before = line.size();
    for (int c; (c = std::getc(stdin)) != EOF;) {
        line.push_back(static_cast<char>(c));
        if (c == '\n') break;
    }
    return line.size() > before;
}

}  // namespace torvenix

// The console: the real one, or strings in its place, so that dialogs are tested by a script of answers and the
// transcript that they leave.
#pragma once

#include <string>
#include <string_view>

namespace torvenix {

/// While it lives, the keyboard is `input` and the screen is kept. They nest.
class ScriptedConsole {
public:
    explicit ScriptedConsole(std::string input = {});
    ~ScriptedConsole();
    ScriptedConsole(const ScriptedConsole&) = delete;
    ScriptedConsole& operator=(const ScriptedConsole&) = delete;

    /// What was written to the screen so far.
    const std::string& transcript() const { return screen_; }

private:
    std::string input_, screen_;
    size_t next_ = 0;  ///< first character of the input that was not read yet
    ScriptedConsole* outer_;

    friend void write_to_screen(std::string_view text);
    friend bool read_from_keyboard(std::string& line);
};

/// True when the keyboard is this very file, under whatever name it was given to the process.
bool keyboard_is_file(std::string_view name);

// What the channels see of it. The real console shares the buffers of the host's standard streams, so that the
// lines of both keep their order.
void write_to_screen(std::string_view text);
void flush_screen();
/// The standard error stream, for the few who do not report to a channel.
void write_to_error_stream(std::string_view text);
/// Appends the next line with its line end; false at end of input.
bool read_from_keyboard(std::string& line);

}  // namespace torvenix

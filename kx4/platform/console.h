// The console as strings: dialogs are tested by a script of answers and the transcript that they leave.
#pragma once

#include <string>

namespace torvenix {

/// While it lives, the keyboard is `input` and the screen is kept. They nest.
class ScriptedConsole {
public:
    explicit ScriptedConsole(std::string input = {});
    ~ScriptedConsole();
    ScriptedConsole(const ScriptedConsole&) = delete;
    ScriptedConsole& operator=(const ScriptedConsole&) = delete;

    /// What was written to the screen so far.
    const std::string& transcript() const;

private:
    struct Saved* saved_;
};

}  // namespace torvenix

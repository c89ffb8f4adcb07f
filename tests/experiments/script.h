// Answers for a keyboard, and what a dialog makes of them.
#pragma once

#include <algorithm>
#include <functional>
#include <string>

#include "kx4/platform/channels.h"
#include "tests/support/support.h"

namespace torvenix::testing {

/// A line for each word.
inline std::string keys(std::string words) {
    std::ranges::replace(words, ' ', '\n');
    return words.empty() ? words : words + '\n';
}

inline bool has(const std::string& text, std::string_view part) { return text.find(part) != text.npos; }

inline constexpr int answers = 81;
struct Talk {
    std::string screen, noted;
};

/// Runs a dialog that notes on the channel `answers`. It must take all the words, and no more.
inline Talk talk(const std::string& words, const std::function<void()>& dialog) {
    const TemporaryFolder folder;
    const ScriptedConsole console(keys(words) + "end\n");
    open_to_write(answers, "noted");
    dialog();
    close_channel(answers);
    std::string rest;
    EXPECT_TRUE(read_text(0, rest) && rest == "end") << "left of \"" << words << "\": " << rest;
    while (read_text(0, rest)) {}
    return {console.transcript(), file_text("noted")};
}

}  // namespace torvenix::testing

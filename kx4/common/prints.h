// Prints of labelled values, such as the input and output print around every builder:
//
//     print_block(level, unit, " ** ilut input parameters **",
//                 {{" drop tolerance:", drop_tolerance}, {" dropping type:  absolute"}});
#pragma once

#include <cstdint>
#include <initializer_list>
#include <string_view>
#include <variant>

namespace torvenix {

/// One free-format record: a label, and a number or a text behind it.
struct PrintLine {
    std::string_view label;
    std::variant<std::monostate, std::int64_t, double, std::string_view> value = {};
    bool shown = true;
};

/// Below level 1 and on a negative channel both are silent.
void print_lines(int level, int unit, std::initializer_list<PrintLine> lines);
/// An empty line, the heading, then the lines.
void print_block(int level, int unit, std::string_view heading, std::initializer_list<PrintLine> lines);

}  // namespace torvenix

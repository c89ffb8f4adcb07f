#include "kx4/common/errors.h"

#include "kx4/common/text.h"
#include "kx4/platform/channels.h"
#include "kx4/platform/process.h"

namespace torvenix {

namespace {

/// Writes the report on both channels, once when they are the same, and ends the process if it is fatal.
template <class Report>
void send(int channel, int second, int severity, const Report& report) {
    report(channel);
    if (second != channel) report(second);
    if (severity >= 2) end_process();
}

void write_place(int unit, std::string_view indent, std::string_view routine, std::string_view package) {
    write_text(unit, indent, "found in routine    ", routine);
    write_text(unit, indent, "called within package    ", package);
}

/// Up to its end marker, a backslash and a zero.
std::string_view before_marker(std::string_view text) { return text.substr(0, text.find("\\0")); }

constexpr std::string_view indent = "         ";

}  // namespace

void errstop(int channel, int second, std::string_view package, std::string_view routine, std::string_view message,
             int number, int severity) {
    send(channel, second, severity, [&](int unit) {
        write_text(unit, "       error no. ", fixed(number, 7));
        write_text(unit, indent, " -- ", before_marker(message));
        write_place(unit, indent, before_marker(routine), before_marker(package));
    });
}

void errstop1(int channel, int second, std::string_view package, std::string_view routine, std::string_view message,
              int number, int severity, std::string_view label, int value) {
    send(channel, second, severity, [&](int unit) {
        write_text(unit, "       Error No. ", fixed(number, 7));
        write_text(unit, indent, " -- ", message);
        write_text(unit, indent, " -- -- ", label, fixed(value, 7));
        write_place(unit, indent, routine, package);
    });
}

void errstop2(int channel, int second, std::string_view package, std::string_view routine, std::string_view message,
              int number, int severity, std::string_view name, std::string_view label, int value) {
    const std::string named = std::string(message) + ' ' + std::string(name);
    errstop1(channel, second, package, routine, named, number, severity, label, value);
}

void errstop3(int channel, int second, std::string_view package, std::string_view routine, std::string_view message,
              int number, int severity, std::string_view supplement) {
    send(channel, second, severity, [&](int unit) {
        write_text(unit, "       Error No. ", fixed(number, 7));
        write_text(unit, indent, " -- ", message, " ", supplement);
        write_place(unit, "      ", routine, package);
    });
}

void fail(std::string_view routine, std::string_view message, int number, std::string_view package) {
    errstop(0, 2, package, routine, message, number, 2);
    end_process();
}

void stop_run(std::string_view message) {
    write_line(0, message);
    end_process();
}

}  // namespace torvenix

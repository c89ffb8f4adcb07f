/*
 * Turns an error into a few printed lines and, from severity 2 on, into the end of the process.
 * The errstop functions differ in the lines they write: each hands a lambda to send, errstop2 by
 * way of errstop1, and send runs it for one or two channels before it decides on ending. The fail
 * functions and check_lapack fix channels and severity for their callers. stop_run bypasses send
 * and writes to the screen alone.
 */
#include "kx4/common/errors.h"

#include <cctype>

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
    // Comes after both channels, so that a fatal report is complete in both places before the
    // process ends.
    if (severity >= fatal) end_process();
}

void write_place(int unit, std::string_view indent, std::string_view routine, std::string_view package) {
    write_text(unit, indent, "found in routine    ", routine);
    write_text(unit, indent, "called within package    ", package);
}

/// Up to its end marker, a backslash and a zero.
std::string_view before_marker(std::string_view text) { return text.substr(0, text.find("\\0")); }

constexpr std::string_view indent = "         ";

// Looks at the first character alone and needs a name that is not empty, since front() of an empty
// view is undefined.
bool in_capitals(std::string_view routine) { return std::isupper(routine.front()) != 0; }

}  // namespace

void errstop(int channel, int second, std::string_view package, std::string_view routine, std::string_view message,
             int number, int severity) {
    send(channel, second, severity, [&](int unit) {
        write_text(unit, "       error no. ", fixed(number, 7));
        // This report cuts its texts at the marker; errstop1 and errstop3 print theirs whole.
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
    // The joined text needs an owner: errstop1 takes a view, and this string lives until that call
    // returns.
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
    errstop(screen, run_report, package, routine, message, number, fatal);
    // Severity 2 already ends the process inside send, but errstop is not declared noreturn; this
    // call keeps the promise that fail makes.
    end_process();
}

void fail_to_allocate(std::string_view routine) {
    // fail does not return, so the second call needs no else.
    if (in_capitals(routine)) fail(routine, " Allocation error", 8, "TORVENIX");
    fail(routine, " allocation error", 8);
}

void fail_for_space(std::string_view routine) {
    if (in_capitals(routine)) fail(routine, " Missing space to store the preconditioner", 1603, "TORVENIX");
    fail(routine, " missing space to store the preconditioner", 1603);
}

void fail_for_length(std::string_view routine, std::string_view array, int missing) {
    errstop2(screen, run_report, "torvenix", routine, " allocated space is not sufficient for", 1101, fatal, array,
             " missing space:", missing);
    end_process();
}

void check_lapack(std::string_view routine, std::string_view message, int number, int info) {
    // A negative info counts as a failure too; the report is fatal, so control comes back only for
    // info 0.
    if (info != 0) errstop1(screen, run_report, "torvenix", routine, message, number, fatal, " no.:", info);
}

void stop_run(std::string_view message) {
    write_line(screen, message);
    end_process();
}

}  // namespace torvenix

// Error reports: to the screen and to the run report. A severity of 2 or more is fatal and ends the process.
#pragma once

#include <cstdint>
#include <string_view>

#include "kx4/platform/array.h"

namespace torvenix {

inline constexpr int fatal = 2;  ///< the severity of nearly all reports

/// Four lines (number, message, routine, package) on `channel`, and on `second` when that is another one.
void errstop(int channel, int second, std::string_view package, std::string_view routine, std::string_view message,
             int number, int severity);
/// With a label and a value: a failed step, the info of a dense factorization.
void errstop1(int channel, int second, std::string_view package, std::string_view routine, std::string_view message,
              int number, int severity, std::string_view label, int value);
/// With a name behind the message (an array, a LAPACK routine) and a labelled value.
void errstop2(int channel, int second, std::string_view package, std::string_view routine, std::string_view message,
              int number, int severity, std::string_view name, std::string_view label, int value);
/// With a supplement behind the message.
void errstop3(int channel, int second, std::string_view package, std::string_view routine, std::string_view message,
              int number, int severity, std::string_view supplement);

/// The report that nearly every routine makes: fatal, on the screen and in the run report.
[[noreturn]] void fail(std::string_view routine, std::string_view message, int number,
                       std::string_view package = "torvenix");
/// Error 8 and error 1603, in capitals for a routine whose name is.
[[noreturn]] void fail_to_allocate(std::string_view routine);
[[noreturn]] void fail_for_space(std::string_view routine);
/// Error 1101: a caller's array is too short.
[[noreturn]] void fail_for_length(std::string_view routine, std::string_view array, int missing);
/// Reports a LAPACK routine that has failed; nothing when `info` is 0.
void check_lapack(std::string_view routine, std::string_view message, int number, int info);
/// Ends the process with one line on the screen, for the routines that have no error number.
[[noreturn]] void stop_run(std::string_view message);

/// Memory for a named routine; when there is none, its report is error 8.
template <class T>
Array<T> allocated(std::string_view routine, std::int64_t size) try {
    return Array<T>(size);
} catch (const std::bad_alloc&) { fail_to_allocate(routine); }
template <class T>
Array<T> allocated(std::string_view routine, std::int64_t size, T value) try {
    return Array<T>(size, value);
} catch (const std::bad_alloc&) { fail_to_allocate(routine); }

}  // namespace torvenix

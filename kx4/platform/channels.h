// Numbered channels: every text that the package reads or writes goes through here.
//
// Channel 0 is the console: the screen to write to, the keyboard to read from; and so is channel 6 while no file is
// open on it. A negative channel is silence, and what is written to a channel that is not open is dropped. Output
// is buffered until the channel is closed, the process ends through end_process(), or the console is read.
#pragma once

#include <array>
#include <concepts>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>

#include "kx4/platform/array.h"

namespace torvenix {

inline constexpr int silence = -1, screen = 0, keyboard = 0, run_report = 2, standard_output = 6;

/// The format flag of a file: free-format text, or raw records.
enum fileform : int { text_form = 0, unformatted_form = 1 };

// Files

bool open_to_write(int unit, std::string_view name);  ///< a new file, or an old one emptied
bool open_to_read(int unit, std::string_view name);   ///< an existing file
/// An existing file, or a new one, for records of a fixed length that are read and written by number.
bool open_direct(int unit, std::string_view name, int record_length);
bool open_direct_to_read(int unit, std::string_view name, int record_length);  ///< an existing one
/// False when something that was written could not be stored; the screen tells it too.
bool close_channel(int unit);
bool is_open(int unit);
std::string channel_name(int unit);  ///< name of the open file; empty when there is none
void rewind_channel(int unit);
void flush_channels();
/// True when both names lead to one existing file, by whatever paths and links.
bool is_same_file(std::string_view name, std::string_view other);

// Text out

/// A number in a field of fixed width, aligned to the right. One that is too long loses the 0 before its point,
/// then widens the field. An exponent of three digits has the letter E in any case, which all readers know.
struct Field {
    std::array<char, 72> text;
    int length;
    operator std::string_view() const { return {text.data(), static_cast<size_t>(length)}; }
};
Field fixed(std::int64_t value, int width);
inline Field fixed(int value, int width) { return fixed(static_cast<std::int64_t>(value), width); }
Field fixed(double value, int width, int decimals);                      ///< 3.142
Field exponent(double value, int width, int digits, char letter = 'D');  ///< 0.3142D+01
/// The same for columns that must not widen: an exponent of three digits takes the place of its letter, 0.3142-119.
Field packed_exponent(double value, int width, int digits);
Field scientific(double value, int width, int decimals, char letter = 'E');  ///< 3.142E+00
/// 3.142 with four blanks behind it when 0.1 <= |value| < 10^digits, otherwise 0.3142E-10
Field general(double value, int width, int digits);

/// A record under construction; the end of its life writes it.
class Record {
public:
    explicit Record(int unit);
    ~Record();
    Record(const Record&) = delete;
    Record& operator=(const Record&) = delete;

    void text(std::string_view item);  ///< free format: texts follow one another without a blank
    void number(std::int64_t item);    ///< free format: a blank stands before and after a number
    void number(double item);          ///< shortest text that reads back to the same bits
    void as_it_stands(std::string_view item);

private:
    struct Channel* channel_;
    enum { nothing, a_text, a_number } last_ = nothing;
};

namespace detail {
template <class T>
inline constexpr bool is_field = std::is_same_v<std::remove_cvref_t<T>, Field>;

template <class T>
void free_item(Record& record, const T& item) {
    if constexpr (std::convertible_to<T, std::string_view>) record.text(item);
    else if constexpr (std::integral<T>) record.number(static_cast<std::int64_t>(item));
    else if constexpr (std::floating_point<T>) record.number(static_cast<double>(item));
    else
        for (const auto& element : item) free_item(record, element);  // a run of values
}
}  // namespace detail

/// Writes one record. With a Field among the items everything stands as given:
///     write_line(unit, fixed(i, 7), exponent(x, 20, 10));        "      1    0.1234567890D+03"
/// Otherwise the record is free: it begins with one blank of its own, texts stand as they are (with their own
/// leading blanks), numbers are set off by a blank. Without items it is an empty line.
///     write_line(unit, "seconds:", t, "of", 7);                  " seconds: 0.25 of 7"
template <class... Items>
void write_line(int unit, const Items&... items) {
    Record record(unit);
    if constexpr ((detail::is_field<Items> || ...)) (record.as_it_stands(items), ...);
    else (detail::free_item(record, items), ...);
}

/// Writes one line of texts as they stand.
template <std::convertible_to<std::string_view>... Texts>
void write_text(int unit, const Texts&... texts) {
    Record record(unit);
    (record.as_it_stands(texts), ...);
}

/// Writes a record for each value, as write_line would.
void write_column(int unit, creals values);

// Text in

struct ReadStatus {
    enum Kind { ok, at_end, not_a_number } kind = ok;
    explicit operator bool() const { return kind == ok; }
};

/// A free-format record being read: items are taken one by one, over line ends where needed; the end of its life
/// drops the rest of the last line.
class RecordReader {
public:
    explicit RecordReader(int unit);
    ~RecordReader();
    RecordReader(const RecordReader&) = delete;
    RecordReader& operator=(const RecordReader&) = delete;

    ReadStatus take(int& item);
    ReadStatus take(double& item);
    ReadStatus take(std::string& item);
    ReadStatus take(ints run);
    ReadStatus take(reals run);

private:
    struct Channel* channel_;
};

/// Reads free-format items (int, double, std::string, or a whole View): they are separated by blanks, a comma or
/// line ends, "3*0.5" stands for three of them, an exponent may have the letter D, and two commas in a row leave an
/// item as it was. The rest of the line is dropped. Items that could not be read keep their values.
template <class... Items>
ReadStatus try_read_line(int unit, Items&&... items) {
    RecordReader record(unit);
    ReadStatus status;
    ((status = record.take(items)) && ...);
    return status;
}
[[noreturn]] void end_after_failed_read(int unit, ReadStatus status);
/// The same for a caller who cannot go on without: the run ends with a message at end of input or a wrong item.
template <class... Items>
void read_line(int unit, Items&&... items) {
    if (const ReadStatus status = try_read_line(unit, items...); !status) end_after_failed_read(unit, status);
}
/// Reads the next line as it stands, without its line end; false at end of input.
bool read_text(int unit, std::string& line);
/// The next line that is not blank, from its first item on; it stays unread. Empty at end of input.
std::string peek_line(int unit);

/// The number in one fixed column; blanks are 0. Nothing when it is not a number of its kind.
std::optional<int> integer_field(std::string_view field);
/// Without a decimal point the last `decimals` digits are the fraction.
std::optional<double> real_field(std::string_view field, int decimals = 0);

// Raw records

/// One record of stored values. Records are read back in the lengths in which they were written.
void write_raw(int unit, const void* bytes, std::int64_t length);
/// Takes the first `length` bytes of the next record and skips its rest; false at end of input or when it is
/// shorter.
bool read_raw(int unit, void* bytes, std::int64_t length);
template <class T>
void write_raw(int unit, View<T> values) {
    write_raw(unit, values.data(), values.size() * std::int64_t{sizeof(T)});
}
template <class T>
bool read_raw(int unit, View<T> values) {
    return read_raw(unit, values.data(), values.size() * std::int64_t{sizeof(T)});
}

/// Record `number`, counted from 1, of a channel opened by open_direct.
bool write_direct(int unit, std::int64_t number, const void* bytes, int length);
bool read_direct(int unit, std::int64_t number, void* bytes, int length);

}  // namespace torvenix

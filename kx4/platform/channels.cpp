/*
 * Buffered input and output on numbered channels: lines of free-format text, framed raw records
 * and records of fixed length. A table maps each unit to its open file and keeps one more channel
 * for the console. Text and raw output collect in a channel's buffer until it fills, is flushed or
 * the channel closes; input is parsed in place between two pointers, and refilling may move it.
 * Both directions share one file position, so a change of direction must first settle what the
 * other buffer holds. Fixed-length records bypass the buffers and go straight to the stream.
 */
#include "kx4/platform/channels.h"

#include <unistd.h>

#include <algorithm>
#include <charconv>
#include <cstdio>
#include <cstring>
#include <filesystem>
#include <map>
#include <memory>
#include <vector>

#include "kx4/platform/console.h"
#include "kx4/platform/process.h"

namespace torvenix {

/// An open file, or the console when it has none, with its two buffers. One of them is empty at any time.
struct Channel {
    static constexpr size_t buffer_size = 1 << 16;

    std::FILE* file = nullptr;
    std::string name;
    // Stays 0 unless the file was opened by records.
    int record_length = 0;
    // Once false it stays so; the first failed write is thus still known when the channel closes.
    bool all_stored = true;
    bool stale_byte = false;  ///< of an old file that is being replaced

    std::vector<char> output = std::vector<char>(buffer_size);
    size_t used = 0;

    std::vector<char> input;
    const char* next = nullptr;  ///< the unread part of it
    const char* end = nullptr;

    // Free-format items: the separator that still belongs to the last item, and a repeated one.
    bool comma_expected = false;
    int repeats_left = 0;
    // Empty after an item such as 3*, which leaves three values as they are.
    std::string repeated;

    // Out

    /// For at most half a buffer. Whole pages go out: they cost a file half of what ragged ones do.
    char* room(size_t length) {
        // With 65000 bytes used and 1000 wanted, 61440 go out and the last 3560 move to the front.
        // Less than a page ever stays behind, so half a buffer fits after it.
        if (output.size() - used < length) {
            const size_t whole = used - used % 4096;
            store(output.data(), whole);
            used -= whole;
            std::memmove(output.data(), output.data() + whole, used);
        }
        return output.data() + used;
    }
    void put(const char* text, size_t length) {
        // What is buffered must go out first, or the long text would overtake it.
        if (length > buffer_size / 2) return write_out(), store(text, length);
        std::copy_n(text, length, room(length));
        used += length;
    }
    void put(char c) { *room(1) = c, ++used; }
    template <class Number>
    void put_number(Number value) {
        // A blank and the shortest digits that read back as the same value; 31 characters hold any
        // double or 64-bit integer. 42 adds three bytes, the blank included.
        char* const place = room(32);
        *place = ' ';
        used += std::to_chars(place + 1, place + 32, value).ptr - place;
    }
    void write_out() {
        if (used) store(output.data(), used);
        used = 0;
    }
    void store(const char* text, size_t length) {
        if (!file) return write_to_screen({text, length});
        if (next != end) {  // writing goes on where reading stopped
            // The file stands at the end of what was read ahead: with 100 bytes read and 30 taken
            // it goes back by 70.
            std::fseek(file, -(end - next), SEEK_CUR);
            next = end;
        }
        if (std::fwrite(text, 1, length, file) != length) all_stored = false;
        stale_byte = false;
    }
    // Must run before a close or a read, so that a file to which nothing was written is empty and
    // does not show its leftover byte.
    void empty() {
        if (stale_byte && ftruncate(fileno(file), 0) != 0) all_stored = false;
        stale_byte = false;
    }
    void end_record() {
        put('\n');
        // The console shows each line as soon as it is complete; files wait for a full buffer.
        if (!file) write_out();
    }

    // In

    /// Adds input behind the unread part, which may move.
    bool more() {
        // Callers must keep offsets from `next`, not pointers, across this call, since the buffer
        // may be moved or reallocated.
        const size_t unread = end - next;
        if (!file) {
            // Whatever was written so far, a prompt for instance, must be visible before the wait
            // for the keyboard.
            flush_channels();
            std::string line(next, end);
            if (!read_from_keyboard(line)) return false;
            input.assign(line.begin(), line.end());
            next = input.data();
            end = next + input.size();
            return true;
        }
        begin_reading();
        // Moved before the resize, which may free the storage `next` points into. A full buffer of
        // 65536 unread bytes grows to 196608, so a long line is not copied again for every small
        // addition.
        if (unread) std::memmove(input.data(), next, unread);
        if (input.size() < unread + buffer_size) input.resize(2 * unread + buffer_size);
        const size_t added = std::fread(input.data() + unread, 1, input.size() - unread, file);
        next = input.data();
        end = next + unread + added;
        return added > 0;
    }
    /// Takes `length` bytes, to nowhere when `to` is null; false when the input ends before.
    bool take_bytes(char* to, size_t length) {
        while (length > 0) {
            if (next == end) {
                // A long read skips the buffer, but only once the buffer is drained; otherwise
                // bytes would be lost or come in the wrong order.
                if (to && length >= buffer_size) return begin_reading(), std::fread(to, 1, length, file) == length;
                if (!more()) return false;
            }
            const size_t ready = std::min<size_t>(length, end - next);
            if (to) std::memcpy(to, next, ready), to += ready;
            next += ready;
            length -= ready;
        }
        return true;
    }
    void begin_reading() {
        // C demands a repositioning between writing and reading on the same stream, even one that
        // moves nowhere.
        if (used) write_out(), std::fseek(file, 0, SEEK_CUR);
        empty();
    }
};

namespace {

void close_file(Channel& channel) {
    if (!channel.file) return;
    channel.write_out();
    channel.empty();
    // The close itself can fail, so its result counts before the message is decided on.
    if (std::fclose(channel.file) != 0) channel.all_stored = false;
    channel.file = nullptr;
    if (!channel.all_stored) write_line(screen, "error writing file ", channel.name);
}

/// The open channels; what is still open at the end of the process is written out then.
struct Table {
    Channel console;
    // A map keeps its elements in place, so the pointers that Record and RecordReader hold outlast
    // the opening and closing of other units.
    std::map<int, Channel> files;
    ~Table() {
        for (auto& [unit, channel] : files) close_file(channel);
    }
};
Table& table() {
    static Table the_table;
    return the_table;
}

Channel* find_file(int unit) {
    auto& files = table().files;
    const auto place = files.find(unit);
    return place == files.end() ? nullptr : &place->second;
}
/// Null for silence, and for a channel that is not open.
Channel* find(int unit) {
    // A file opened under the number of the screen takes precedence over the console.
    if (Channel* file = find_file(unit)) return file;
    return unit == screen || unit == standard_output ? &table().console : nullptr;
}

bool open(int unit, std::string_view name, const char* mode, const char* second_mode = nullptr) {
    if (unit < 1) return false;
    // The unit loses its old file even if the new one cannot be opened.
    close_channel(unit);
    // Trailing blanks are not part of the name. For a name of blanks alone the search gives npos,
    // npos + 1 is 0, and the empty path is refused below.
    const std::string path(name.substr(0, name.find_last_not_of(' ') + 1));
    std::error_code ignored;
    if (path.empty() || std::filesystem::is_directory(path, ignored)) return false;
    std::FILE* file = std::fopen(path.c_str(), mode);
    if (!file && second_mode) file = std::fopen(path.c_str(), second_mode);
    if (!file) return false;
    // The channel has its own buffers. With none in the stream, truncating through the descriptor
    // cannot clash with bytes held back there.
    std::setvbuf(file, nullptr, _IONBF, 0);
    Channel& channel = table().files[unit];
    channel.file = file;
    channel.name = path;
    return true;
}

bool open_by_records(int unit, std::string_view name, int record_length, const char* mode,
                     const char* second_mode = nullptr) {
    // The length is tested first, so a bad one leaves the unit's present file open.
    if (record_length < 1 || !open(unit, name, mode, second_mode)) return false;
    find(unit)->record_length = record_length;
    return true;
}

}  // namespace

bool open_to_write(int unit, std::string_view name) {
    if (!open(unit, name, "r+b", "w+b")) return false;
    // Emptied, an old file would be forced to disk at its close, which takes milliseconds. Cut to one byte, which
    // the first write replaces, it is not.
    Channel& channel = table().files[unit];
    // A new file grows to one byte here, which is equally stale. The position remains 0, so the
    // first write lands on it.
    channel.stale_byte = ftruncate(fileno(channel.file), 1) == 0;
    return true;
}
bool open_to_read(int unit, std::string_view name) { return open(unit, name, "rb"); }
bool open_direct(int unit, std::string_view name, int record_length) {
    // The first mode keeps the records of an existing file; the second creates a missing one.
    return open_by_records(unit, name, record_length, "r+b", "w+b");
}
bool open_direct_to_read(int unit, std::string_view name, int record_length) {
    return open_by_records(unit, name, record_length, "rb");
}

bool close_channel(int unit) {
    Channel* channel = find_file(unit);
    if (!channel) return true;
    close_file(*channel);
    // Copied out because the erase destroys the channel.
    const bool all_stored = channel->all_stored;
    table().files.erase(unit);
    return all_stored;
}

bool is_open(int unit) { return find_file(unit) != nullptr; }

std::string channel_name(int unit) {
    const Channel* channel = find_file(unit);
    return channel ? channel->name : std::string();
}

void rewind_channel(int unit) {
    Channel* channel = find_file(unit);
    if (!channel) return;
    // Before the unread input is dropped, since pending output needs it to find its place in the
    // file.
    channel->write_out();
    channel->next = channel->end;
    std::rewind(channel->file);
}

void flush_channels() {
    for (auto& [unit, channel] : table().files) channel.write_out();
    flush_screen();
}

bool is_same_file(std::string_view name, std::string_view other) {
    std::error_code ignored;
    // Compares the files, not the spelling of the names; a missing file gives false.
    return std::filesystem::equivalent(name, other, ignored);
}

// Text out

Record::Record(int unit) : channel_(find(unit)) {}
Record::~Record() {
    if (channel_) channel_->end_record();
}

void Record::text(std::string_view item) {
    if (!channel_) return;
    // Numbers bring their own blank, so only a text after something else needs one: "n =", 5, "ok"
    // gives "n = 5 ok", while two texts in a row are joined.
    if (last_ != a_text) channel_->put(' ');
    channel_->put(item.data(), item.size());
    last_ = a_text;
}

void Record::number(std::int64_t item) {
    if (channel_) channel_->put_number(item);
    last_ = a_number;
}

void Record::number(double item) {
    if (channel_) channel_->put_number(item);
    last_ = a_number;
}

void Record::as_it_stands(std::string_view item) {
    if (channel_) channel_->put(item.data(), item.size());
}

void write_column(int unit, creals values) {
    Channel* const channel = find(unit);
    if (!channel) return;
    for (const double value : values) {
        channel->put_number(value);
        channel->end_record();
    }
}

// Text in

namespace {

// Line ends count too, so a list of items may run over several lines. Without the cast, bytes
// above 127 would be negative where char is signed, and pass for blanks.
bool separates(char c) { return static_cast<unsigned char>(c) <= ' ' || c == ','; }

/// Goes to the next item; false at end of input.
bool find_item(Channel& channel) {
    for (;;) {
        while (channel.next < channel.end && static_cast<unsigned char>(*channel.next) <= ' ') ++channel.next;
        if (channel.next == channel.end) {
            if (!channel.more()) return false;
        } else if (*channel.next == ',' && channel.comma_expected) {
            channel.comma_expected = false;
            ++channel.next;
        } else return true;
    }
}

/// Everything up to the next separator, taken.
std::string_view take_word(Channel& channel) {
    // An offset, so it stays right when more() moves the buffer. The word returned is valid only
    // until the next refill.
    size_t length = 0;
    for (;;) {
        while (channel.next + length < channel.end && !separates(channel.next[length])) ++length;
        if (channel.next + length < channel.end || !channel.more()) break;
    }
    const std::string_view word(channel.next, length);
    channel.next += length;
    return word;
}

/// The usual number, straight from the buffer. False leaves it to the general way.
template <class T>
bool take_plain(Channel& channel, T& item) {
    T value;
    const auto [behind, error] = std::from_chars(channel.next, channel.end, value);
    // A number that touches the end of the buffer may go on in the next piece, and one followed by
    // another character, as in 3*7, is not finished. The item and the position are then untouched.
    if (error != std::errc{} || behind == channel.end || !separates(*behind)) return false;
    item = value;
    channel.next = behind;
    return true;
}
bool take_plain(Channel&, std::string&) { return false; }

ReadStatus convert(std::string_view word, int& item) {
    const std::optional<int> value = integer_field(word);
    if (!value) return {ReadStatus::not_a_number};
    item = *value;
    return {};
}
ReadStatus convert(std::string_view word, double& item) {
    const std::optional<double> value = real_field(word);
    if (!value) return {ReadStatus::not_a_number};
    item = *value;
    return {};
}
ReadStatus convert(std::string_view word, std::string& item) {
    item = word;
    return {};
}

template <class T>
ReadStatus take_item(Channel* channel, T& item) {
    if (!channel) return {ReadStatus::at_end};
    // Repeats come before any new input. For 3*7 the first call stores count and text, then calls
    // itself and lands here, which leaves two for later calls.
    if (channel->repeats_left > 0) {
        --channel->repeats_left;
        return channel->repeated.empty() ? ReadStatus{} : convert(channel->repeated, item);
    }
    if (!find_item(*channel)) return {ReadStatus::at_end};
    // The item keeps its old value, and that counts as success.
    if (*channel->next == ',') {  // nothing between two commas
        ++channel->next;
        return {};
    }
    channel->comma_expected = true;
    if (take_plain(*channel, item)) return {};

    const std::string_view word = take_word(*channel);
    const size_t star = word.find('*');
    // Only digits before the star make a repeat count; a word like a*b is converted as it stands.
    if (star == 0 || star == word.npos || word.find_first_not_of("0123456789") != star) return convert(word, item);
    const std::optional<int> count = integer_field(word.substr(0, star));
    if (!count || *count < 1) return {ReadStatus::not_a_number};
    channel->repeats_left = *count;
    channel->repeated = word.substr(star + 1);
    return take_item(channel, item);
}

template <class T>
ReadStatus take_run(Channel* channel, View<T> run) {
    // Stops at the first failure; the elements before it have already been read.
    for (T& item : run)
        if (const ReadStatus status = take_item(channel, item); !status) return status;
    return {};
}

/// Position of the next line end; false when the input ends without one.
bool find_line_end(Channel& channel, size_t& length) {
    length = 0;
    for (;;) {
        const size_t unread = channel.end - channel.next;
        // `length` bytes were searched before the last refill and are not searched again. On
        // failure it covers all that is left.
        const void* found = unread > length ? std::memchr(channel.next + length, '\n', unread - length) : nullptr;
        length = found ? static_cast<const char*>(found) - channel.next : unread;
        if (found) return true;
        if (!channel.more()) return false;
    }
}

}  // namespace

RecordReader::RecordReader(int unit) : channel_(find(unit)) {}
RecordReader::~RecordReader() {
    if (!channel_) return;
    channel_->comma_expected = false;
    channel_->repeats_left = 0;
    size_t length;
    // Drops the rest of the line, and with it unused repeats, so the next reader begins on a fresh
    // line. `ended` adds one for the line end, if there is one.
    const bool ended = find_line_end(*channel_, length);
    channel_->next += length + ended;
}

ReadStatus RecordReader::take(int& item) { return take_item(channel_, item); }
ReadStatus RecordReader::take(double& item) { return take_item(channel_, item); }
ReadStatus RecordReader::take(std::string& item) { return take_item(channel_, item); }
ReadStatus RecordReader::take(ints run) { return take_run(channel_, run); }
ReadStatus RecordReader::take(reals run) { return take_run(channel_, run); }

void end_after_failed_read(int unit, ReadStatus status) {
    const std::string source = unit == keyboard ? "the keyboard"
                               : is_open(unit)  ? channel_name(unit)
                                                : "a closed channel";
    write_line(screen, "error reading ", source,
               status.kind == ReadStatus::at_end ? ": end of input" : ": not a number");
    end_process();
}

bool read_text(int unit, std::string& line) {
    Channel* channel = find(unit);
    if (!channel) return false;
    size_t length;
    const bool ended = find_line_end(*channel, length);
    // A last line without a line end still counts, and an empty line is a line; only exhausted
    // input gives false.
    if (!ended && length == 0) return false;
    line.assign(channel->next, length);
    channel->next += length + ended;
    if (line.ends_with('\r')) line.pop_back();
    return true;
}

std::string peek_line(int unit) {
    Channel* channel = find(unit);
    if (!channel || !find_item(*channel)) return {};
    size_t length;
    // Must precede the use of `next`, which a refill may change. The line stays unread, but blanks
    // and empty lines before it are gone.
    find_line_end(*channel, length);
    return {channel->next, length};
}

// Raw records

// A record stands between two 32-bit lengths, the common framing of sequential files of stored values. One that is
// too long for them is cut into pieces: a negative length in front says that another piece follows, one behind that
// a piece came before.
namespace {
// Fits a 32-bit length with either sign.
constexpr std::int64_t longest_piece = 2147483639;
}

void write_raw(int unit, const void* bytes, std::int64_t length) {
    Channel* channel = find_file(unit);
    if (!channel) return;
    const char* from = static_cast<const char*>(bytes);
    const auto put_length = [&](std::int64_t value) {
        const auto stored = static_cast<std::int32_t>(value);
        channel->put(reinterpret_cast<const char*>(&stored), sizeof stored);
    };
    bool first = true;
    // Runs once even for length 0, which gives a record of two zero lengths. 3000000000 bytes
    // become a piece of 2147483639, framed by its length negative and positive, and one of
    // 852516361, framed positive and negative.
    do {
        const std::int64_t piece = std::min(length, longest_piece);
        length -= piece;
        put_length(length > 0 ? -piece : piece);
        channel->put(from, piece);
        put_length(first ? piece : -piece);
        from += piece;
        first = false;
    } while (length > 0);
}

bool read_raw(int unit, void* bytes, std::int64_t length) {
    Channel* channel = find_file(unit);
    if (!channel) return false;
    char* to = static_cast<char*>(bytes);
    // The -1 only starts the loop; afterwards the length in front decides whether another piece
    // follows.
    for (std::int32_t piece = -1; piece < 0;) {
        if (!channel->take_bytes(reinterpret_cast<char*>(&piece), sizeof piece)) return false;
        const std::int64_t stored = std::abs(static_cast<std::int64_t>(piece));
        const std::int64_t wanted = std::min(length, stored);
        // Of a piece of 100 bytes with 40 wanted, 40 are copied and 60 + 4 skipped, the length
        // behind included. Further pieces are skipped too, so the channel ends up at the next
        // record.
        if (!channel->take_bytes(to, wanted) || !channel->take_bytes(nullptr, stored - wanted + sizeof piece))
            return false;
        to += wanted;
        length -= wanted;
    }
    // A longer record is fine; a shorter one has been consumed but gives false.
    return length == 0;
}

bool write_direct(int unit, std::int64_t number, const void* bytes, int length) {
    Channel* channel = find_file(unit);
    if (!channel || number < 1 || length > channel->record_length) return false;
    // Record 3 of length 80 begins at byte 160. Fewer bytes than a record leave the rest of it as
    // it was.
    return std::fseek(channel->file, (number - 1) * channel->record_length, SEEK_SET) == 0 &&
           std::fwrite(bytes, 1, length, channel->file) == static_cast<size_t>(length);
}

bool read_direct(int unit, std::int64_t number, void* bytes, int length) {
    Channel* channel = find_file(unit);
    if (!channel || number < 1 || length > channel->record_length) return false;
    // The seek also serves as the repositioning C wants between a write and a read. A record that
    // the file does not hold to the full length asked for gives false.
    return std::fseek(channel->file, (number - 1) * channel->record_length, SEEK_SET) == 0 &&
           std::fread(bytes, 1, length, channel->file) == static_cast<size_t>(length);
}

}  // namespace torvenix

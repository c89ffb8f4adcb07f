// Records of files: read alike as free-format text or unformatted, and written as lines of cells.
#pragma once

#include <cstring>
#include <string>

#include "kx4/platform/channels.h"

namespace torvenix {

/// The records of an open file: some scalars, or one run of values. With a flag that is no `fileform` nothing is
/// read, and the items keep their values.
struct Records {
    int channel, form = text_form;

    bool readable() const { return form == text_form || form == unformatted_form; }

    template <class... Items>
    ReadStatus try_read(Items&&... items) const {
        if (form == text_form) return try_read_line(channel, items...);
        return {!readable() || unpack(items...) ? ReadStatus::ok : ReadStatus::at_end};
    }
    /// A record that is missing or wrong ends the run.
    template <class... Items>
    void read(Items&&... items) const {
        if (const ReadStatus status = try_read(items...); !status) end_after_failed_read(channel, status);
    }

private:
    template <class T>
    bool unpack(View<T> run) const {
        return read_raw(channel, run);
    }
    template <class... Scalars>
    requires(std::is_arithmetic_v<Scalars>&&...) bool unpack(Scalars&... items) const {
        char bytes[(sizeof items + ...)];
        if (!read_raw(channel, bytes, sizeof bytes)) return false;
        const char* next = bytes;
        ((std::memcpy(&items, next, sizeof items), next += sizeof items), ...);
        return true;
    }
};

template <class... Texts>
std::string joined(const Texts&... texts) {
    std::string all;
    (all.append(texts), ...);
    return all;
}

/// The texts cell(begin)..cell(end - 1), `per_line` of them behind a label. No cells make one line too.
template <class Cell>
void write_cells(int channel, std::string_view label, std::int64_t begin, std::int64_t end, int per_line,
                 Cell cell) {
    do {
        Record line(channel);
        line.as_it_stands(label);
        for (int count = 0; count < per_line && begin < end; ++count) line.as_it_stands(cell(begin++));
    } while (begin < end);
}

}  // namespace torvenix

// Files that hold the same records either as free-format text or unformatted.
#pragma once

#include <cstring>

#include "kx4/platform/channels.h"

namespace torvenix {

/// The format flag of a file.
enum fileform : int { text_form = 0, unformatted_form = 1 };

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

}  // namespace torvenix

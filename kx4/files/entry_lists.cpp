/*
 * Hands the entries of an open file to the caller's function one by one and keeps none of them.
 * Two readers are told how many entries to expect; the third finds the end in the data. Indices
 * are not compared with an order here.
 */
#include "kx4/files/entry_lists.h"

#include "kx4/files/file_checks.h"

namespace torvenix {

void read_entries(Records file, int nnz, const TakeEntry& take) {
    int i = 0, j = 0;
    double value = 0;
    for (int k = 1; k <= nnz; ++k) {
        file.read(i, j, value);
        take(i, j, value);
    }
}

void read_up_to_zeros(Records file, const TakeEntry& take, bool quiet) {
    constexpr int unread = -1;
    for (std::int64_t count = 0;;) {
        // These stay -1 where nothing was read, which tells the plain end of the file from a
        // record cut off after its row.
        int i = unread, j = unread;
        double value = 0;
        const ReadStatus status = file.try_read(i, j, value);
        // Tested before the status, so a pair of zeros ends the list even with no value behind it.
        if ((i == 0 && j == 0) || (status.kind == ReadStatus::at_end && i == unread)) return;
        if (!status) {
            write_line(quiet ? silence : screen, " a bad line ends the matrix in ", channel_name(file.channel),
                       " after", count, "entries");
            return;
        }
        if (i == 0 || j == 0) continue;
        take(i, j, value);
        ++count;
    }
}

void read_four_a_line(int channel, int nnz, const TakeEntry& take) {
    std::string line;
    for (int k = 0; k < nnz; ++k) {
        if (k % 4 == 0 && !read_text(channel, line)) end_after_failed_read(channel, {ReadStatus::at_end});
        // Entry k = 6 is the third on the second line: row in columns 41 to 44, column in 45 to
        // 48, value in 49 to 60.
        const std::string_view entry = columns_of(line, 20 * (k % 4) + 1, 20);
        const std::optional<int> i = integer_field(columns_of(entry, 1, 4)),
                                 j = integer_field(columns_of(entry, 5, 4));
        const std::optional<double> value = real_field(columns_of(entry, 9, 12), 5);
        if (!i || !j || !value) end_after_failed_read(channel, {ReadStatus::not_a_number});
        take(*i, *j, *value);
    }
}

}  // namespace torvenix

/*
 * Writes matrices as lines of row, column and value, and on request a Harwell-Boeing file besides.
 * A CoordinateFile opens the file when it is made and filters and formats the entries; the public
 * routines choose which passes to run over the arrays and then close the channel. omcsrout sits on
 * top: it expands one triangle to full rows, then calls omcsrcoo and, for one of its codes,
 * omcsrhb.
 */
#include "kx4/files/matrix_writer.h"

#include <cmath>
#include <string>

#include "kx4/common/errors.h"
#include "kx4/common/messages.h"
#include "kx4/common/text.h"
#include "kx4/files/file_checks.h"
#include "kx4/files/harwell_boeing.h"
#include "kx4/platform/channels.h"
#include "kx4/sparse/coordinates.h"
#include "kx4/sparse/formats.h"

namespace torvenix {

namespace {

constexpr int channel = 91;

/// An open coordinate file.
class CoordinateFile {
public:
    // Opens the file but has no closing counterpart: the routine that makes the object must call
    // close_written after the last pass.
    CoordinateFile(std::string_view name, std::string_view extension, std::string_view option, double threshold)
        : short_(option.substr(0, 4) == "shor"), threshold_(threshold) {
        const std::string file = std::string(first_word(name)).append(first_word(extension));
        if (!open_to_write(channel, file))
            errstop3(screen, run_report, "torvenix", "omcsrcoo", " error opening file ", 2105, fatal, file);
    }

    void rows(int n, cints ia, cints ja, creals a) const {
        for (int i = 1; i <= n; ++i)
            for (int k = ia(i); k < ia(i + 1); ++k) entry(i, ja(k), a(k));
    }
    void columns(int n, cints ia, cints ja, creals a) const {
        for (int i = 1; i <= n; ++i)
            for (int k = ia(i); k < ia(i + 1); ++k) entry(ja(k), i, a(k));
    }
    // Writes the entries of one triangle with row and column exchanged. The diagonal is left out
    // because rows() has written it already.
    void mirror(int n, cints ia, cints ja, creals a) const {
        for (int i = 1; i <= n; ++i)
            for (int k = ia(i); k < ia(i + 1); ++k)
                if (ja(k) != i) entry(ja(k), i, a(k));
    }

private:
    void entry(int row, int column, double value) const {
        // A threshold of 0 drops zeros, and a negative one keeps them, which is how omcsrco1
        // writes each stored entry.
        if (std::abs(value) <= threshold_) return;
        write_line(channel, fixed(row, 7), " ", fixed(column, 6), " ",
                   short_ ? general(value, 10, 4) : general(value, 20, 10));
    }

    bool short_;
    double threshold_;
};

}  // namespace

void omcsrcoo(int n, cints ia, cints ja, creals a, std::string_view name, std::string_view extension, int storage,
              std::string_view option, double threshold) {
    const CoordinateFile file(name, extension, option, threshold);
    file.rows(n, ia, ja, a);
    if (storage == one_triangle) file.mirror(n, ia, ja, a);
    close_written("omcsrcoo", channel);
}

void omcsrco1(int n, cints ia, cints ja, creals a, std::string_view name, std::string_view extension, int storage,
              std::string_view option) {
    omcsrcoo(n, ia, ja, a, name, extension, storage, option, -1);
}

void oprcoo2(int n, cints ia1, cints ja1, creals a1, cints ia2, cints ja2, creals a2, std::string_view name,
             std::string_view extension, int storage, std::string_view option, double threshold) {
    const CoordinateFile file(name, extension, option, threshold);
    file.rows(n, ia1, ja1, a1);
    // The second matrix is written with its indices exchanged. Nothing is merged, so a position
    // held by both matrices gets two lines.
    file.columns(n, ia2, ja2, a2);
    if (storage == one_triangle) file.mirror(n, ia1, ja1, a1);
    close_written("oprcoo2", channel);
}

void omcsrout(int code, int n, cints ia, cints ja, creals a, int storage, std::string_view name, double threshold) {
    if ((storage != by_rows && storage != one_triangle) ||
        (code != coordinate_file && code != coordinate_and_hb_file))
        return;
    // count_mirrors must run first: its result sizes the full arrays, and mirrors goes on to
    // add_mirrors. The nested call passes by_rows, so it does not come back to this branch.
    if (storage == one_triangle) {
        Array<int> mirrors = allocated<int>("omcsrout", n, 0);
        const int entries = entry_count("omcsrout", count_mirrors(n, ia, ja, mirrors));
        Array<int> full_ia = allocated<int>("omcsrout", n + 1), full_ja = allocated<int>("omcsrout", entries);
        Array<double> full_a = allocated<double>("omcsrout", entries);
        add_mirrors(n, ia, ja, a, full_ia, full_ja, full_a, mirrors, true);
        return omcsrout(code, n, full_ia, full_ja, full_a, by_rows, name, threshold);
    }
    // omcsrcoo has closed channel 91 by the time omcsrhb opens it again. The threshold applies to
    // the coordinate file; the Harwell-Boeing file gets the entries unfiltered.
    omcsrcoo(n, ia, ja, a, name, ".matlab", by_rows, "short", threshold);
    if (code == coordinate_and_hb_file)
        omcsrhb(n, ia, ja, a, std::string(first_word(name)) + ".hb", by_rows, "long");
}

}  // namespace torvenix

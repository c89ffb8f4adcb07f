#include "kx4/files/matrix_writer.h"

#include <cmath>
#include <string>

#include "kx4/common/errors.h"
#include "kx4/common/text.h"
#include "kx4/files/harwell_boeing.h"
#include "kx4/platform/channels.h"
#include "kx4/sparse/formats.h"
#include "kx4/sparse/transpose.h"

namespace torvenix {

namespace {

constexpr int channel = 91;

/// An open coordinate file.
class CoordinateFile {
public:
    CoordinateFile(std::string_view name, std::string_view extension, std::string_view option, double threshold)
        : short_(option.substr(0, 4) == "shor"), threshold_(threshold) {
        const std::string file = std::string(first_word(name)).append(first_word(extension));
        if (!open_to_write(channel, file))
            errstop3(0, 2, "torvenix", "omcsrcoo", " error opening file ", 2105, 2, file);
    }
    ~CoordinateFile() { close_channel(channel); }

    void rows(int n, cints ia, cints ja, creals a) const {
        for (int i = 1; i <= n; ++i)
            for (int k = ia(i); k < ia(i + 1); ++k) entry(i, ja(k), a(k));
    }
    void columns(int n, cints ia, cints ja, creals a) const {
        for (int i = 1; i <= n; ++i)
            for (int k = ia(i); k < ia(i + 1); ++k) entry(ja(k), i, a(k));
    }
    void mirror(int n, cints ia, cints ja, creals a) const {
        for (int i = 1; i <= n; ++i)
            for (int k = ia(i); k < ia(i + 1); ++k)
                if (ja(k) != i) entry(ja(k), i, a(k));
    }

private:
    void entry(int row, int column, double value) const {
        if (std::abs(value) <= threshold_) return;
        write_line(channel, fixed(row, 7), fixed(column, 7), " ",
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
}

void omcsrco1(int n, cints ia, cints ja, creals a, std::string_view name, std::string_view extension, int storage,
              std::string_view option) {
    omcsrcoo(n, ia, ja, a, name, extension, storage, option, -1);
}

void oprcoo2(int n, cints ia1, cints ja1, creals a1, cints ia2, cints ja2, creals a2, std::string_view name,
             std::string_view extension, int storage, std::string_view option, double threshold) {
    const CoordinateFile file(name, extension, option, threshold);
    file.rows(n, ia1, ja1, a1);
    file.columns(n, ia2, ja2, a2);
    if (storage == one_triangle) file.mirror(n, ia1, ja1, a1);
}

void omcsrout(int code, int n, cints ia, cints ja, creals a, int storage, std::string_view name, double threshold) {
    if ((storage != by_rows && storage != one_triangle) || (code != 12 && code != 500)) return;
    omcsrcoo(n, ia, ja, a, name, ".matlab", storage, "short", threshold);
    if (code != 500) return;
    const std::string file = std::string(first_word(name)) + ".hb";
    if (storage == by_rows) return omcsrhb(n, ia, ja, a, file, by_rows, "long");

    const std::int64_t entries = 2 * std::int64_t{ia(n + 1) - 1} - n;  // the full matrix of one triangle
    Array<int> full_ia = allocated<int>("omcsrout", n + 1), full_ja = allocated<int>("omcsrout", entries);
    Array<double> full_a = allocated<double>("omcsrout", entries);
    trnsym(n, ia, ja, a, full_ia, full_ja, full_a, 1);
    omcsrhb(n, full_ia, full_ja, full_a, file, by_rows, "long");
}

}  // namespace torvenix

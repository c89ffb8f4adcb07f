// What the tests of files share.
#pragma once

#include <fstream>

#include "kx4/platform/channels.h"
#include "kx4/sparse/matrix.h"
#include "tests/support/support.h"

namespace torvenix::testing {

inline void write_file(const std::string& name, const std::string& text) {
    std::ofstream(name, std::ios::binary) << text;
}

/// An unformatted record of some scalars.
template <class... Scalars>
void write_record(int unit, Scalars... items) {
    std::string bytes;
    (bytes.append(reinterpret_cast<const char*>(&items), sizeof items), ...);
    write_raw(unit, bytes.data(), bytes.size());
}

inline ::testing::AssertionResult holds(const std::string& text, std::string_view part) {
    if (text.find(part) != text.npos) return ::testing::AssertionSuccess();
    return ::testing::AssertionFailure() << "no \"" << part << "\" in\n" << text;
}

/// What a step writes to the screen.
inline std::string screen_of(const std::function<void()>& step, const std::string& keyboard = {}) {
    const ScriptedConsole console(keyboard);
    step();
    return console.transcript();
}

/// A record of compressed rows, or of their upper triangle. For storage 12 the same arrays are read as columns.
inline matrec record_of(const Matrix& rows, int storage = by_rows) {
    const Matrix stored = storage == one_triangle ? upper_triangle(rows) : rows;
    matrec m;
    m.mnrow = m.mncol = stored.n;
    m.mstfmt = storage;
    m.mrowp = stored.ia;
    m.mcoli = stored.ja;
    m.mvals = stored.a;
    return m;
}

/// The whole matrix, whatever its storage.
inline Dense full(const matrec& m) {
    const int n = m.mncol;
    if (m.mstfmt == dense_by_rows) {
        Dense rows(n, std::vector<double>(n));
        for (int i = 0; i < n; ++i) std::copy_n(m.mvals.begin() + i * n, n, rows[i].begin());
        return rows;
    }
    Dense rows = dense(n, n, m.mrowp, m.mcoli, m.mvals);
    if (m.mstfmt == by_columns) return transposed(rows);
    for (int i = 0; m.mstfmt == one_triangle && i < n; ++i)
        for (int j = 0; j < i; ++j) rows[i][j] += rows[j][i];
    return rows;
}

}  // namespace torvenix::testing

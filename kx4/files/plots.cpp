// Both pictures are laid out in single precision.
#include "kx4/files/plots.h"

#include <algorithm>
#include <charconv>
#include <string>

#include "kx4/common/text.h"
#include "kx4/platform/channels.h"

namespace torvenix {

namespace {

enum { row_mode = 0, column_mode = 1, rows_with_diagonal_mode = 2 };

void write_texts(int channel, std::initializer_list<std::string_view> lines) {
    for (const std::string_view line : lines) write_text(channel, line);
}

/// The number that a free-format record shows with the digits of `value`, and no more.
double single(float value) {
    // The shortest digits that give back the float are read as a double: 0.1f becomes 0.1, not
    // 0.10000000149.
    char text[32];
    double shown = value;
    std::from_chars(text, std::to_chars(text, text + sizeof text, value).ptr, shown);
    return shown;
}

// Parentheses and backslashes have a meaning inside a PostScript string, so each gets a backslash:
// a(1) becomes (a\(1\)).
std::string postscript_string(std::string_view text) {
    std::string escaped = "(";
    for (const char c : text) {
        if (c == '(' || c == ')' || c == '\\') escaped += '\\';
        escaped += c;
    }
    return escaped + ")";
}

/// Everything before the picture, whose unit becomes one row or column.
void begin_page(int channel, int nrow, int ncol, std::string_view title, bool title_below, float size, bool in_cm) {
    constexpr float points_per_cm = 28.34645652770996f, margin = 10, bottom = 2, title_room = 1.35f;
    const float paper = in_cm ? 21.0f : 21.59f;
    if (!in_cm) size *= 2.54f;
    // The longer side takes the full size. With 3 rows, 5 columns and size 12 there are 6 units,
    // and the height is 12 * 4 / 6 = 8.
    const int units = std::max(nrow, ncol) + 1;
    const float left = (paper - size) / 2, height = size * (nrow + 1) / units;
    const float stroke = size * points_per_cm / units / 8;
    const auto below = [&](float cm) { return fixed(cm * points_per_cm - stroke - margin, 9, 2); };
    const auto above = [&](float cm, float more) {
        return fixed(cm * points_per_cm + stroke + margin + more * points_per_cm, 9, 2);
    };

    write_texts(channel, {"%!", "%%Creator: PSPLTM routine"});
    write_text(channel, "%%BoundingBox: ", below(left), " ", below(bottom), " ", above(left + size, 0), " ",
               above(height + bottom, title.empty() ? 0 : title_room));
    write_texts(channel, {"%%EndComments", "/cm {72 mul 2.54 div} def", "/mc {72 div 2.54 mul} def",
                          "/pnum { 72 div 2.54 mul 20 string", "cvs print ( ) print} def",
                          "/Cshow {dup stringwidth pop -2 div 0 rmoveto show} def", "gsave"});
    if (!title.empty()) {
        write_line(channel, "/Helvetica findfont ", 0.5, " cm scalefont setfont ");
        // A title above stands 1 cm over the picture, whose top is at height + 2. One below moves
        // the picture up from 2 to 3.35 cm.
        write_line(channel, single(paper / 2), " cm ", single(title_below ? 2.15f : height + 3), " cm moveto ");
        write_text(channel, postscript_string(title), " Cshow");
    }
    write_line(channel, single(left), " cm ", single(!title.empty() && title_below ? 3.35f : bottom),
               " cm translate");
    // Has to come last: later coordinates count rows and columns, while the lines before it use
    // cm.
    write_line(channel, single(size), " cm ", units, " div dup scale ");
}

void write_point(int channel, int x, int y, std::string_view action) {
    write_text(channel, fixed(x, 6), " ", fixed(y, 6), " ", action);
}

void draw_frame(int channel, int nrow, int ncol, cints lines) {
    write_line(channel, 0.25, " setlinewidth");
    write_text(channel, "newpath");
    write_point(channel, 0, 0, " moveto");
    write_point(channel, ncol + 1, 0, " lineto");
    write_point(channel, ncol + 1, nrow + 1, " lineto");
    write_point(channel, 0, nrow + 1, " lineto");
    write_text(channel, "closepath stroke");

    write_line(channel, " 0.2 setlinewidth");
    const auto stroke = [&](float x0, float y0, float x1, float y1) {
        write_text(channel, fixed(x0, 9, 2), " ", fixed(y0, 9, 2), " ", " moveto ");
        write_text(channel, fixed(x1, 9, 2), " ", fixed(y1, 9, 2), " ", " lineto stroke ");
    };
    // Each line runs behind row and column k: with nrow = 10 and k = 4 it lies at y = 6.5, between
    // row 4 at 7 and row 5 at 6, and at x = 4.5.
    for (const int k : lines) {
        stroke(0, nrow - k + 0.5f, ncol + 1, nrow - k + 0.5f);
        stroke(k + 0.5f, 0, k + 0.5f, nrow + 1);
    }
}

int point_size(int order) {
    return order < 50 ? 24 : order <= 100 ? 16 : order <= 300 ? 12 : order <= 500 ? 10 : 8;
}

}  // namespace

// For an empty or blank text the search gives npos, and adding 1 wraps to 0.
int lenttl(std::string_view text) { return static_cast<int>(text.find_last_not_of(' ') + 1); }

void PSPLTM(int nrow, int ncol, int mode, cints ja, cints ia, std::string_view title, int ptitle, float size,
            std::string_view unit, int nlines, cints lines, int channel) {
    begin_page(channel, nrow, ncol, title.substr(0, lenttl(title)), ptitle == 0, size,
               unit.starts_with("cm") || unit.starts_with("CM"));
    draw_frame(channel, nrow, ncol, lines.part(1, std::max(nlines, 0)));
    // Only now does the origin move to the last row and first column, since the frame counts from
    // its own corner. p strokes a bar 0.8 high and 0.8 wide centred on the point, so neighbouring
    // entries stay apart.
    write_texts(channel, {"1 1 translate", "0.8 setlinewidth", "/p {moveto 0 -.40 rmoveto ",
                          "           0  .80 rlineto stroke} def"});
    // y grows upwards, so row 1 lies at nrow - 1 and the last row at 0.
    const auto dot = [&](int row, int column) { write_point(channel, column - 1, nrow - row, " p"); };
    for (int i = 1; i <= (mode == row_mode ? nrow : ncol); ++i) {
        // Only column_mode takes ja as rows; rows_with_diagonal_mode also draws (i, i), besides
        // the entries of ja.
        for (int k = ia(i); k < ia(i + 1); ++k) mode == column_mode ? dot(ja(k), i) : dot(i, ja(k));
        if (mode == rows_with_diagonal_mode) dot(i, i);
    }
    write_text(channel, "showpage");
}

void picpat(int nrow, int ncol, int mode, cints ja, cints ia, std::string_view title, std::string_view key,
            std::string_view type, int job, int channel) {
    // job 11 asks for both, 1 for the reduced picture alone, 10 for the caption alone.
    const bool reduced = job % 10 == 1, with_caption = job / 10 == 1;
    const int n = mode == row_mode ? nrow : ncol, order = std::max(nrow, ncol);
    // The dots of the longer side span 6.84, which with a border of 0.16 fills the box of 7. A 10
    // by 4 matrix has step 0.76, width 2.44 and left 2.28. The max avoids dividing by 0 for order
    // 1.
    const float step = 6.84f / std::max(order - 1, 1);
    const float width = (ncol - 1) * step + 0.16f, height = (nrow - 1) * step + 0.16f;
    const float left = (7 - width) / 2, bottom = (7 - height) / 2, half_dot = reduced ? 0.05f : 0.03f;
    // The text dot begins at its position, so x goes back by half a dot; 0.08 is half the border.
    const float x0 = left + 0.08f - half_dot, y0 = bottom + 0.08f + half_dot;

    write_texts(channel, {reduced ? ".PS 5in" : ".PS", reduced ? ".po 1.8i" : ".po 0.7i",
                          "box invisible wid 7.0 ht 7.0 with .sw at (0.0,0.0) "});
    write_text(channel, "box wid ", fixed(width, 5, 2), " ht ", fixed(height, 5, 2), " with .sw at (",
               fixed(left, 5, 2), ",", fixed(bottom, 5, 2), ")");
    write_text(channel, ".ps ", fixed(point_size(order), 2));
    const auto dot = [&](int row, int column) {
        write_text(channel, "\".\" at ", fixed((column - 1) * step + x0, 6, 3), ",",
                   fixed((nrow - row) * step + y0, 6, 3), " ljust  ");
    };
    for (int i = 1; i <= n; ++i)
        for (int k = ia(i); k < ia(i + 1); ++k) mode == row_mode ? dot(i, ja(k)) : dot(ja(k), i);
    write_text(channel, ".PE");
    if (!with_caption) return;

    const auto first = [](int count, const Text& text) {
        return std::string(std::string_view(text).substr(0, count));
    };
    // .ce 3 centres the three lines that follow, so another caption line needs a higher count.
    write_texts(channel, {".sp 4", ".ll 7i", ".ps 12", ".po 0.7i", ".ce 3"});
    write_text(channel, "Matrix:  ", first(8, key), ",  Type:  ", first(3, type));
    write_text(channel, first(72, title));
    // The difference of the pointers counts the entries wherever ia starts.
    write_text(channel, "Dimension: ", fixed(nrow, 4), " x ", fixed(ncol, 4),
               ",  Nonzero elements: ", fixed(ia(n + 1) - ia(1), 5));
}

}  // namespace torvenix

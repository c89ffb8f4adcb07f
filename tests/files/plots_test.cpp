/*
 * Checks the PostScript page of PSPLTM and the pic drawing of picpat as text. One small pattern is
 * drawn with varied modes, titles and units, and positions in the output are compared, so they can
 * be recomputed from the matrix order and the picture size.
 */
#include "kx4/files/plots.h"

#include "tests/files/support.h"

namespace torvenix {
namespace {

using namespace testing;

// The entries are (1,3) and (2,2), and row 3 is empty. The pattern differs from its transpose, so
// rows and columns can't be mixed up unnoticed.
const Matrix m = matrix({{0, 0, 1}, {0, 1, 0}, {0, 0, 0}});

std::string page(int mode, std::string_view title, int ptitle, std::string_view unit,
                 const Array<int>& lines = {}) {
    return screen_of([&] { PSPLTM(3, 3, mode, m.ja, m.ia, title, ptitle, 4, unit, lines.size(), lines, 0); });
}

TEST(PostScriptPage, PlacesPictureAndTitle) {
    const std::string plain = page(0, "   ", 0, "CM");
    EXPECT_TRUE(plain.starts_with(
        "%!\n%%Creator: PSPLTM routine\n%%BoundingBox:    227.40     43.15    367.87    183.62\n"));
    // The picture is centred on a page 21 cm wide: (21 - 4) / 2 = 8.5. With inches the width is
    // 21.59 cm and the size 4 * 2.54 = 10.16 cm, which gives 5.715.
    EXPECT_TRUE(holds(plain, "gsave\n 8.5  cm  2  cm translate\n 4  cm  4  div dup scale \n"));
    EXPECT_TRUE(
        holds(plain, "     4      4  lineto\n     0      4  lineto\nclosepath stroke\n  0.2 setlinewidth\n1 1 tr"));

    // Parentheses and backslashes delimit and escape PostScript strings, so they need a backslash
    // in front. The trailing blanks are dropped, or the title would be off centre.
    const std::string below = page(0, "f(x) \\  ", 0, "cm");
    EXPECT_TRUE(holds(below, "367.87    221.89\n"));
    EXPECT_TRUE(holds(below, " 10.5  cm  2.15  cm moveto \n(f\\(x\\) \\\\) Cshow\n 8.5  cm  3.35  cm translate"));
    EXPECT_TRUE(holds(page(0, "t", 1, "in"),
                      " 10.795  cm  13.16  cm moveto \n(t) Cshow\n 5.715  cm  2  cm translate\n 10.16 "));
    // The dividing line after row and column 1 lies half a step beyond their dots: at height 3 - 1
    // + 0.5 = 2.5 and at 1 + 0.5 = 1.5 across.
    EXPECT_TRUE(holds(page(0, "", 0, "cm", {1}),
                      "     0.00      2.50  moveto \n     4.00      2.50  lineto stroke \n"
                      "     1.50      0.00  moveto \n     1.50      4.00  lineto stroke \n"));
}

TEST(PostScriptPage, HasADotForEachEntry) {
    // Heights count from the bottom. By rows, (1,3) is at 3 - 1 = 2 across and 3 - 1 = 2 up; mode
    // 1 takes the same arrays by columns and puts it at 0 0. Mode 2 adds a diagonal dot after each
    // row, even the empty one.
    const char* dots[] = {
        "     2      2  p\n     1      1  p\n", "     0      0  p\n     1      1  p\n",
        "     2      2  p\n     0      2  p\n     1      1  p\n     1      1  p\n     2      0  p\n"};
    for (int mode = 0; mode <= 2; ++mode)
        EXPECT_TRUE(holds(page(mode, "", 0, "cm"), std::string("stroke} def\n") + dots[mode] + "showpage\n"));
}

TEST(PicPicture, HasDotsAndACaption) {
    const auto picture = [](const Matrix& a, int mode, int job) {
        return screen_of([&] { picpat(a.n, a.n, mode, a.ja, a.ia, "title", "a long key", "RUA", job, 0); });
    };
    EXPECT_EQ(picture(m, 0, 0),
              ".PS\n.po 0.7i\nbox invisible wid 7.0 ht 7.0 with .sw at (0.0,0.0) \n"
              "box wid  7.00 ht  7.00 with .sw at ( 0.00, 0.00)\n.ps 24\n"
              "\".\" at  6.890, 6.950 ljust  \n\".\" at  3.470, 3.530 ljust  \n.PE\n");
    // The key is cut to eight characters in the caption.
    const std::string reduced = picture(m, 1, 11);
    EXPECT_TRUE(reduced.starts_with(".PS 5in\n.po 1.8i\n"));
    EXPECT_TRUE(holds(reduced, ".ps 24\n\".\" at  0.030, 0.130 ljust"));
    EXPECT_TRUE(holds(reduced, "Matrix:  a long k,  Type:  RUA\ntitle "));
    EXPECT_TRUE(reduced.ends_with("Dimension:    3 x    3,  Nonzero elements:     2\n"));
    // A single entry sits in the middle of the 7.0 box, shifted by 0.03: 3.5 - 0.03 and 3.5 +
    // 0.03.
    EXPECT_TRUE(holds(picture(matrix({{1}}), 0, 0), "at  3.470, 3.530"));
    EXPECT_TRUE(holds(picture(random_matrix(50, 1, 1), 0, 0), ".ps 16\n"));
}

}  // namespace
}  // namespace torvenix

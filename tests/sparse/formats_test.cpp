/*
 * Checks the text that describes a storage format code and the release of a matrix record's
 * arrays.
 */
#include "kx4/sparse/formats.h"

#include "kx4/sparse/matrix.h"
#include "tests/support/support.h"

namespace torvenix {
namespace {

TEST(FormatName, DescribesACodeAndFillsTheFieldWithBlanks) {
    Text text = "what stood here before, and was longer than every description, since it must go away completely";
    fmtnam1(61, text);
    // The description has 64 characters and the blanks bring it to 100, so nothing of the longer
    // old text may show behind it.
    EXPECT_EQ(std::string_view(text),
              "vcu - variable block: inside by columns / outside by rows; udiag" + std::string(36, ' '));
    for (const int code : {111, 312, 0, -11}) {
        fmtnam1(code, text);
        EXPECT_EQ(text.trimmed(), "n/a") << code;
    }
}

TEST(MatrixRecord, ReleasesItsArraysButThoseOfTheJaggedForm) {
    matrec m;
    m.mrowp = m.mcoli = m.mperm = m.mblksz = m.mblkord = m.mblkinv = m.mjperm = Array<int>{1, 2};
    m.mvals = {1, 2};
    drvdeal(m);
    for (const auto* array : {&m.mrowp, &m.mcoli, &m.mperm, &m.mblksz, &m.mblkord, &m.mblkinv})
        EXPECT_EQ(array->size(), 0);
    EXPECT_EQ(m.mvals.size(), 0);
    // mjperm keeps its contents, so its release is left to the caller.
    EXPECT_EQ(m.mjperm, (Array<int>{1, 2}));
}

}  // namespace
}  // namespace torvenix

/*
 * Checks when oprecmh writes a preconditioner to files and what they hold. The calls share one
 * object, which gets its second factor only halfway, so their order matters: before that no file
 * may appear.
 */
#include "kx4/catalogue/preconditioner_files.h"

#include <filesystem>

#include "tests/support/support.h"

namespace torvenix {
namespace {

using namespace testing;

TEST(PreconditionerFiles, AreWrittenForTwoFactorInverses) {
    const TemporaryFolder folder;
    const Matrix z = matrix({{1, 0}, {2, 3}}), w = matrix({{4, 0}, {5, 6}});
    prcobj p;
    p.pcptr = z.ia;
    p.pcind = z.ja;
    p.pcval = z.a;
    precpar parameters;
    // The flag is passed by reference and returned, which shows whether the routine cleared it.
    const auto write = [&](int type, int flag) {
        parameters.ptype = type;
        oprecmh(flag, parameters, p, "m", 0, 2);
        return flag;
    };

    EXPECT_EQ(write(0, 1), 0);
    EXPECT_EQ(write(40, 1), 1);
    EXPECT_EQ(write(21, 1), 1);  // named an inverse, but there is no second factor
    // Covers the calls so far: a flag that stays 1 does not mean that a file was written.
    EXPECT_TRUE(std::filesystem::is_empty("."));

    p.pcptrw = w.ia;
    p.pcindw = w.ja;
    p.pcvalw = w.a;
    write(20, 0);
    EXPECT_TRUE(std::filesystem::is_empty("."));
    write(20, 1);
    // The second factor follows the first and is written transposed: its 5, in row 2 and column 1,
    // appears as 1 2.
    EXPECT_EQ(file_text("m.prec_mt"),
              "      1      1  1.000    \n"
              "      2      1  2.000    \n"
              "      2      2  3.000    \n"
              "      1      1  4.000    \n"
              "      1      2  5.000    \n"
              "      2      2  6.000    \n");
    EXPECT_NE(file_text("m.prec_hb").find("0.1000D+010.2000D+010.3000D+01"), std::string::npos);
}

}  // namespace
}  // namespace torvenix

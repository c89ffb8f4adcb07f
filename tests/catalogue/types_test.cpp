/*
 * Checks the texts and short names looked up for a preconditioner code, where one code can stand
 * for different methods in the symmetric and the nonsymmetric case.
 */
#include "kx4/catalogue/types.h"

#include "tests/support/support.h"

namespace torvenix {
namespace {

TEST(TypeCatalogue, DescribesACodeInEitherMeaning) {
    const struct {
        int code;
        const char *symmetric, *nonsymmetric;
    } cases[] = {
        {0, "no preconditioning", "no preconditioning"},
        {22, "ainv - left-looking version", "ainv - quick left-looking version"},
        {62, "ic by levels (based on Hysom-Pothen preprocessing)", "ilu(k)"},
        {110, "symmetric fsai precconditioner", ""},
        {840, "", "AINV+rank-1 based on given matrix and preconditioner"},
        {1, "", ""},
        {-5, "", ""},
    };
    for (const auto& c : cases) {
        // Both start out filled, so an empty result shows that the lookup blanks the text for a
        // code it does not describe, such as 1 or -5.
        Text symmetric = "before", nonsymmetric = "before";
        dprstyp(c.code, symmetric);
        dprntyp(c.code, nonsymmetric);
        EXPECT_EQ(symmetric.trimmed(), c.symmetric) << c.code;
        EXPECT_EQ(nonsymmetric.trimmed(), c.nonsymmetric) << c.code;
    }
}

TEST(TypeCatalogue, LeavesTheNameOfAnUnknownCodeAlone) {
    Text name = "before";
    nprstyp(36, name);
    EXPECT_EQ(name.trimmed(), "before");
    // Code 36 has a nonsymmetric name but no symmetric one.
    nprntyp(36, name);
    EXPECT_EQ(name.trimmed(), "BL-ILU(0)");
    nprstyp(30, name);
    EXPECT_EQ(name.trimmed(), "IC-VAL-SN");
}

}  // namespace
}  // namespace torvenix

/*
 * Turns a numeric storage-format code into a one-line description by searching a constant table
 * inside its single function; no state is kept between calls.
 */
#include "kx4/sparse/formats.h"

#include <string_view>

namespace torvenix {

void fmtnam1(int code, Text& text) {
    // Not a mirror of stfcode: 13 or 221 have a row here but no enumerator, while 92 and 312 are
    // enumerators without a row. The search does not rely on the increasing order.
    static constexpr struct {
        int code;
        std::string_view description;
    } formats[] = {
        {1, "dnr - dense by rows"},
        {2, "dnc - dense by columns"},
        {11, "cnr - compressed sparse by rows"},
        {12, "cnc - compressed sparse by columns"},
        {13, "msr - modified sparse by rows"},
        {14, "msc - modified sparse by columns"},
        {15, "jad - jagged diagonal"},
        {16, "mja - modified jagged diagonal"},
        {17, "pmj - partitioned jagged diagonal"},
        {31, "dsr - dynamic sparse by rows"},
        {32, "dsc - dynamic sparse by columns"},
        {41, "con - nonsymmetric coordinate format"},
        {42, "cor - rectangular coordinate format"},
        {51, "brr - fixed block inside by rows outside by rows"},
        {52, "bcr - fixed block inside by columns outside by rows"},
        {53, "brc - fixed block inside by rows outside by columns"},
        {54, "bcc - fixed block inside by columns outside by columns"},
        {61, "vcu - variable block: inside by columns / outside by rows; udiag"},
        {62, "vcr - variable block: inside by columns / outside by rows"},
        {221, "ilu-cst format"},
        {225, "ild_lu-cst format"},
        {226, "ild_uu-cst format"},
        {255, "ilu-jad format"},
        {256, "ilu-mja format"},
        {257, "ilu-pmj format"},
        {281, "lbtf-ilu-cst-csr format"},
        {291, "lbtf-ilu-csr format"},
        {295, "lbtf-ilu-jad format"},
        {296, "lbtf-ilu-mja format"},
        {297, "lbtf-ilu-pmj format"},
        {321, "ich - inverse factorized sparse format"},
        {371, "vcj - inverse factorized block sparse format"},
    };
    // Set before the search, so that a code without a row keeps it: 111 gives "n/a", 11 the cnr
    // line.
    text = "n/a";
    // Runs through the whole table without stopping at a match; were a code listed twice, the
    // later row would win.
    for (const auto& format : formats)
        if (format.code == code) text = format.description;
}

}  // namespace torvenix

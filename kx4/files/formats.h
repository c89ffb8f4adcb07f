// Layouts of matrix files: their codes, the menus that offer them, and the opening of a file.
//
// A dialog does nothing when `level` is below 1, and notes the answer on the channel `answers` when that is at
// least 1.
#pragma once

#include <string_view>

#include "kx4/common/text.h"

namespace torvenix {

/// The layouts that some routine treats apart. Arguments and records hold them as plain integers.
enum mfcode : int {
    generated_matrix = 0,
    harwell_boeing_layout = 1,
    mixed_hybrid_layout = 6,
    merel_layout = 9,
    kelm_files = 35,
    kelm_rows = 36,    ///< a set of unformatted files, a record for each row
    kelm_blocks = 38,  ///< unformatted, a record for each block
};

/// Name of a layout; "n/a" for a code without one.
void mfcnam(int code, Text& name);

void imformt(int level, int& code, int answers);  ///< all layouts
void imformt2(int level, int& code);              ///< with sequences of matrices
void imformt3(int level, int& code, int answers);
void imfspd(int level, int& code, int answers);  ///< symmetric positive definite matrices
void imfspd2(int level, int& code, int answers);
/// Asks for the name of the matrix, which is that of its file. Error 2104 for more than 100 characters.
void imnam2(int level, Text& name, int answers);

/// Opens the file that the name holds before its first blank, unless the channel is in use already. Error 2105 when
/// there is none. A channel reads text and unformatted records alike, whatever `unformatted` says.
void imopen2(std::string_view name, int channel, int unformatted);
/// The same by code: 35 and 36 open a set of four files on channels 10 to 13, 38 opens nothing. Others take the
/// whole name, blanks too. A name has 20 characters at most.
void imopen3(int code, std::string_view name, int channel, int unformatted);
void imclose2(int channel);

}  // namespace torvenix

// The lines that the input and output prints of the incomplete Cholesky family have in common. A routine hands in
// its heading and the lines of its own.
#pragma once

#include "kx4/common/prints.h"
#include "kx4/preconditioner/forms.h"
#include "kx4/preconditioner/summary.h"

namespace torvenix {

/// Some routines write the common texts in small letters throughout.
enum class Spelling { capitals, small_letters };

/// The common lines of an input print; they tell the defaults that the print has just set.
struct IcDefaults {
    double tolerance;  ///< for diagonal modifications
    bool shows_diagonal_status = false;
    bool shows_gill_murray = false;
    bool shows_dropping = true;
    Spelling spelling = Spelling::capitals;
};

/// The heading, the routine's own lines; then diagonal status, tolerance, Gill-Murray flag and dropping type.
void print_ic_input(int level, int unit, std::string_view heading, std::initializer_list<PrintLine> own,
                    const IcDefaults& defaults);

/// What every factorization of the family has to tell.
struct IcOutcome {
    int form;
    int data_size, modifications, size, info;

    /// Sets the format and the class, that of a factor applied by solves; the second one fills the summary too.
    void hand_out(int& format, int& pcclass) const;
    void hand_out(int& format, int& pcclass, precsum& summary) const;
};

/// The heading, format, class, modifications and size of the data structures; `before_size`; the size of the
/// preconditioner; `after_size`; the info status. The spelling holds for all but the heading.
void print_ic_output(int level, int unit, std::string_view heading, const IcOutcome& outcome,
                     std::initializer_list<PrintLine> before_size = {},
                     std::initializer_list<PrintLine> after_size = {}, Spelling spelling = Spelling::capitals);

inline PrintLine drop_tolerance_line(double drop_tolerance) { return {" Drop tolerance:", drop_tolerance}; }
inline PrintLine lsize_line(int lsize) { return {" Additional row/column size LSIZE  ", lsize}; }
inline PrintLine reallocations_line(int reallocations) { return {" Number of reallocations:", reallocations}; }

}  // namespace torvenix

// The right-hand side of an experiment: a menu chooses its type, its file is opened, and it is read or computed.
#pragma once

#include <string_view>

#include "kx4/common/text.h"
#include "kx4/files/records.h"
#include "kx4/platform/array.h"

namespace torvenix {

/// Where b comes from. A negative type acts as the first; the builders refuse one beyond the last (error 2001).
enum rhskind : int {
    rhs_of_ones = 0,    ///< b = A (1, ..., 1)
    rhs_of_random = 1,  ///< b = A x for the same pseudo-random x in every run
    rhs_in_file = 2,
    rhs_of_indices = 3,    ///< b = A (1, 2, ..., n)
    rhs_mixed_hybrid = 4,  ///< b = 0
    rhs_zero = 5,          ///< b = 0 and xexact = 0
};

/// The menu; nothing happens below level 1. The name is asked for with `rhs_in_file`, else it is "n/a"; one of more
/// than 100 characters is error 2108. Both answers are noted on the channel `answers` when that is at least 1.
void irhstyp2(int& rhstype, Text& name, int level, int answers);

/// For `rhs_in_file` only: `channel` := that of the matrix when both names are the same, else 9. The file is opened
/// unless the channel is in use, so that reading goes on behind the matrix. Error 2108 when there is no such file.
void IROPEN2(std::string_view name, int& channel, int matrix_channel, std::string_view matrix_name, int rhstype,
             int rhsform);

/// b for a matrix of m rows and n columns in storage 11, 12, 42 (nnz triples) or 111. A file gives nrec blocks of m
/// values, each one record in the `fileform` rhsform. exflag := 1 when b was computed as A xexact, else 0.
void irhs2(int m, int n, int nnz, int nrec, int rhstype, int rhsform, int channel, cints ia, cints ja, creals a,
           reals b, int& exflag, reals xexact, int storage);

/// The description of a type from 0 to 5, blank for others; and a report of the choice.
void rhsdesc(int rhstype, Text& text);
void prrhsin(int channel, int nrhs, int rhstype, std::string_view name);

// The same steps for the older parameter array and for block storage. Channel 16 is always read unformatted.

/// The menu for `ipar`, where a name has 20 characters at most.
void irhstyp(ints ipar);
/// Phase 1 of `ipar` builds b, with A^T for the flag 't'; any other opens the file, and is silent when that fails.
void irhsipar(int n, char transposed, cints ia, cints ja, creals a, reals b, reals xexact, ints ipar);
/// Blocks of one size: storage 52, where the flag 't' says that they are stored by rows, or 152.
void IRHSBCR2(int n, int nbr, char transposed, int nb, cints ib, cints jb, creals a, reals b, int& exflag,
              reals xexact, cints bst, int storage, int rhsform, int rhstype, int channel);
/// Blocks of many sizes: storage 62 or 162. nrec := the blocks that b has.
void IRHSVCR2(int n, int nbr, cints ib, cints jb, cints bst, cints bsz, creals a, reals b, int& nrec, int rhstype,
              int channel, int rhsform, int& exflag, reals xexact, int storage);
/// nrhs right-hand sides, for storage 11, 12, 111 or 92 (nbr blocks of order nb). They stand one after the other in
/// b and in the file of layout 36. With layout 38 both hold row after row, the file in records of fixed length
/// without marks, as write_direct writes them. With storage 92 row r of a computed b is (1, 2, ...) (A xexact)_r.
/// xexact receives n values, for `rhs_of_ones` nrhs times as many.
void IRHS4(int layout, int n, int nrhs, int rhstype, int rhsform, int channel, cints ia, cints ja, creals a,
           reals b, int& exflag, reals xexact, int storage, int nbr, int nb);
/// Opens for IRHS4: "rhs.dat" for layout 36, whatever the type, and `name`.rhs for 38, both on channel 16; for
/// other layouts what IROPEN2 opens.
void IROPEN3(int layout, std::string_view name, int matrix_channel, std::string_view matrix_name, int rhstype,
             int rhsform, int nrhs);

}  // namespace torvenix

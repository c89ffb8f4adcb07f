// Symmetric matrices stored by dense blocks of different sizes (vbcss), and what their incomplete Cholesky
// factorizations share.
//
// Block row and column i have the size bs(i). Block row i of the upper triangle has the blocks ia(i)..ia(i+1)-1,
// the diagonal one first, and stored whole. Block k lies in block column ja(k); its values stand by columns from
// a(bpos(k)) on, and the blocks follow one another in their order.
#pragma once

#include "kx4/common/prints.h"
#include "kx4/platform/array.h"
#include "kx4/preconditioner/forms.h"

namespace torvenix {

struct UpperBlocks {
    int nb;
    cints ia, ja, bpos, bs;
    creals a;

    int blocks() const { return ia(nb + 1) - 1; }
    int values() const { return nb == 0 ? 0 : bpos(blocks()) + bs(nb) * bs(nb) - 1; }
    /// Block k, which lies in block row i.
    creals block(int i, int k) const { return a.part(bpos(k), bs(i) * bs(ja(k))); }
};

/// Leaves the Cholesky factor R of a pivot block in its upper triangle. Where a pivot does not exceed the tolerance
/// R becomes a multiple of the identity; then the result is 1, otherwise 0.
int factor_pivot_block(int order, reals block, double tolerance);

inline PrintLine diagonal_format_line(int format) {
    return {" Format of diagonal blocks of preconditioner:", format};
}

/// What a block factorization has to tell; its density is `entries` over `reference`.
struct BlockOutcome {
    int form;
    int indices, entries, reference, modifications, info;
    pcclass kind = by_solves;
};

/// Sets the format and the class; prints the heading, these two, the modifications, `sizes`, the counts and, after
/// `info_label`, the info status.
void print_block_output(int level, int unit, std::string_view heading, int& format, int& pcclass,
                        const BlockOutcome& outcome, std::initializer_list<PrintLine> sizes = {},
                        std::string_view info_label = " Info status of the preconditioner computation: ");

}  // namespace torvenix

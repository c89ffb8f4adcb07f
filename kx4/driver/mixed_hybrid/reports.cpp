/*
 * Writes the key figures of a matrix, its grid or its Schur complement as labelled lines on a
 * given channel. The numbers are printed as the caller passes them; nothing is computed or
 * compared here. The two matrix reports share the wording for the symmetry flag.
 */
#include "kx4/driver/mixed_hybrid/reports.h"

#include "kx4/common/text.h"
#include "kx4/platform/channels.h"

namespace torvenix {

namespace {

// The flag runs against the usual sense: 0 prints yes and 1 prints no. With another value the
// question stands without an answer.
std::string_view symmetrized(int symflag) { return symflag == 0 ? " yes" : symflag == 1 ? "  no" : ""; }

}  // namespace

// Blank lines set this block off before and after, which the other two reports leave to their
// caller.
void mhinfo(int unit, std::string_view name, int symflag, int dim, int nnz, int nelem, int ninner, int nneum,
            int ndir) {
    write_line(unit);
    write_line(unit, " ******  Mixed-hybrid matrix info ******");
    write_line(unit, " Matrix name: ", first_word(name));
    write_line(unit, " Matrix dimension:", dim);
    write_line(unit, " Is the matrix symmetrized? ", symmetrized(symflag));
    write_line(unit, " Number of matrix nonzero entries:", nnz);
    write_line(unit, " Number of elements:", nelem);
    write_line(unit, " Number of inner interelement faces:", ninner);
    write_line(unit, " Number of Neumann boundary conditions:", nneum);
    write_line(unit, " Number of Dirichlet boundary conditions:", ndir);
    write_line(unit);
}

void mhgrid(int unit, int dim, int nelem, int nneum, int ndir) {
    // The heading depends on the channel: it ends in 9 stars on the screen and in 7 elsewhere, so
    // a comparison of the two outputs finds a difference here.
    write_line(unit, unit == screen ? " *********  grid info for mhf matrices  *********"
                                    : " *********  grid info for mhf matrices  *******");
    write_line(unit, " system dimension =", dim);
    write_line(unit, " number of finite elements =", nelem);
    write_line(unit, " number of neumann conditions =", nneum);
    write_line(unit, " number of dirichlet conditions =", ndir);
}

void mhscinf(int unit, int symflag, int dim, int nnz, int level) {
    write_line(unit, " ******  Schur complement matrix info ******");
    write_line(unit, " Schur complement level:", level);
    write_line(unit, " Schur complement matrix dimension:", dim);
    write_line(unit, " Is the SC matrix symmetrized? ", symmetrized(symflag));
    write_line(unit, " Number of SC matrix nonzero entries:", nnz);
}

}  // namespace torvenix

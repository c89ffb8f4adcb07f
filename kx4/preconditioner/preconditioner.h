// A preconditioner as the solve holds it.
#pragma once

#include "kx4/platform/array.h"
#include "kx4/preconditioner/forms.h"
#include "kx4/preconditioner/parameters.h"

namespace torvenix {

/// The built preconditioner. An array that its form does not use is empty.
struct prcobj {
    int precapp = 0;  ///< application code
    int pcclass = 0;  ///< how it is applied
    int pcb11 = 0;    ///< order of the leading block
    int pcndmod = 0;  ///< diagonal modifications
    int pcsize = 0;   ///< stored entries
    int pcmxfil = 0;  ///< largest fill-in and the step that reached it
    int pcmxstp = 0;
    int pcncwr = 0;  ///< reallocations of the column workspace, of the row workspace, in all
    int pcnrwr = 0;
    int pcnrea = 0;
    int pcstat = 0;  ///< 0 on success
    int pcdssz = 0;  ///< final sizes: data structures, column workspace, row workspace
    int pccwsz = 0;
    int pcrwsz = 0;
    int pcnrgc = 0;  ///< row and column garbage collections
    int pcncgc = 0;

    Array<int> pcptr, pcind, pcdpos;  ///< first or only factor, and where its diagonal entries stand
    Array<double> pcval;
    Array<int> pcptrw, pcindw;  ///< second factor, W
    Array<double> pcvalw;
    Array<double> pcdval;         ///< 1/a_ii of the matrix
    Array<int> pcbdptr, pcbdind;  ///< block-diagonal part
    Array<double> pcbdval;
    Array<int> pcloptr, pcloind;  ///< part left of the diagonal blocks
    Array<double> pcloval;

    Array<int> pcolperm;  ///< columns of the system as the build renumbered them: pcolperm(new) = old
    Array<int> psymperm;  ///< symmetric order into which the build brought the system, new to old

    int pcnproc = 0;  ///< jagged forms: processes, rows of a row block at most
    int pcrbub = 0;
    int pcnrbz = 0, pcnrbw = 0;  ///< row blocks and jagged diagonals of Z (or the only factor) and W
    int pcnjdz = 0, pcnjdw = 0;
    Array<int> pcrbpz, pcrbrz, pcpermz;
    Array<int> pcrbpw, pcrbrw, pcpermw;
    int pcndblk = 0;  ///< diagonal blocks and their first rows
    Array<int> pcdblkb;

    double pcomega = 0;  ///< SSOR: relaxation parameter and sweeps
    int pcnswp = 0;

    Array<int> pcluind, pclui1, pcluptr, pclui2;  ///< sparse LU: see kx4/incomplete/sparse_lu.h
    Array<double> pcluval;
    int pclunl = 0, pclunu = 0;  ///< entries of the matrix and of its factors
    int pclumd = 0;
    double pcluft = 0, pclust = 0;  ///< seconds of its factorization and of its solve

    int pcsmwv = 0;  ///< rank-one corrected form
    int pcsmwp = 0;
    struct {
        Array<int> uptr, uind, vptr,
            vind;  ///< the vectors u and v as one compressed row each, or a list of entries
        Array<double> uval, vval;
        Array<int> upper_ptr, upper_ind;  ///< a second upper triangle, in compressed rows
        Array<double> upper_val;
        Array<double> upper_val2;  ///< its diagonal, where that is given apart
    } pcsmwa;
};

/// Releases the arrays of a preconditioner; the rank-one corrected form stays while `parameters.pkeep` is set.
void prcfree(const precpar& parameters, prcobj& preconditioner);

}  // namespace torvenix

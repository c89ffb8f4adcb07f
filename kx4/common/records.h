// The records of a solve: what was asked for, what was built, and what came out. A field comes with its first
// reader.
#pragma once

#include <cstdint>
#include <memory>

#include "kx4/common/array.h"
#include "kx4/common/text.h"

namespace torvenix {

/// The Krylov method's parameters and, on return, its outcome.
struct krypar {
    int kchg = 0;    ///< the stand-alone driver offers these parameters for change
    int maxit = 0;   ///< iteration limit
    int truers = 0;  ///< 1: check the true residual b - A x after each iteration
    int icrit = 0;   ///< stopping criterion: 1 absolute, 11 relative plus absolute
    int iapp = 0;    ///< initial approximation: 0 the zero vector
    int nrest = 0;   ///< restart length of the GMRES methods
    double atol = 0;
    double rtol = 0;
    double resfin = 0;  ///< out: final residual norm
    int kstatus = 0;    ///< out: why the run stopped, 0 when the criterion was met
    int niter = 0;      ///< out: iterations done
};

/// What a caller asks of the preconditioner.
struct precpar {
    int ptype = 0;      ///< type code
    double pdrop = 0;   ///< drop tolerance (the first factor's, of two)
    double pdrop2 = 0;  ///< drop tolerance of the second factor
    int plsize = 0;     ///< extra room per row or column
    int pdtype = 0;     ///< dropping: 0 absolute, 1 relative to the mean of the list
    int pndmod = 0;     ///< start of the count of diagonal modifications
    int pbldset = 0;
    int plevel = 0;     ///< level of fill of ILU(k)
    int pmaxinc = 0;    ///< entries that SPAI may add to a column in one step
    int pmaxstp = 0;    ///< inner steps of SPAI and of the minimal-residual inverses
    double pintol = 0;  ///< inner iterations: residual decrease, limit, restart of the inner GMRES
    int pinmax = 0;
    int pinrst = 0;
    int pfsmw = 0;  ///< file-based types: setting of the rank-one correction, matrix and factor files
    Text pfnmat;
    Text pfnprc;
    double pomega = 0;  ///< SSOR: relaxation parameter, number of sweeps
    int psweep = 0;
    int pdensz = 0;      ///< dense workspace of the least-squares builders
    double pcoltol = 0;  ///< residual that each column must reach
    int pkeep = 0;       ///< not 0: the rank-one corrected form survives the release of the object
    /// Pattern and size settings of the nonsymmetric factorized inverse: pattern selector (read by the
    /// least-squares inverse too), unit rows and entries of each factor.
    struct {
        int pattern = 0;
        double filter = 0;
        int unit_rows_l = 0, unit_rows_u = 0;
        int size_l = 0, size_u = 0;
    } pfsaiset;
    Array<int> plspat1, plspat2;  ///< pattern of the least-squares inverse
    Array<double> psmwu, psmwv;   ///< vectors of the rank-one correction
};

/// Orderings and block partitions: what is asked, and the counts that come back.
struct ordpar {
    int blktyp = 0;    ///< blocking type
    int blksiz = 0;    ///< size of static blocks
    int osym = 0;      ///< symmetric ordering code
    int odomains = 0;  ///< number of domains
    int ocmvar = 0;    ///< Cuthill-McKee: 0 pseudo-peripheral start, 1 vertex 1, 2 vertex 1 without sorting
    int opatt = 0;     ///< pattern: 1 A^T + A, 2 the product structure, otherwise A itself
    int oncol = 0;     ///< out: colours used by the multicolour ordering
    double otau = 0;   ///< level of approximation
    int ominb = 0;     ///< smallest and largest block
    int omaxb = 0;
    double oalpha = 0;  ///< weights of the threshold block orderings
    double obeta = 0;
    double ogamma = 0;
    double ofiltr = 0;  ///< filtration tolerance
    Array<int> oarray;
    double owthr = 0;  ///< entries not above it stay out of the matrix and preconditioner files
    Text orhsnam;
};

/// Which files a solve leaves behind.
struct outctl {
    int omatpr = 0;
    int opermat = 0;  ///< 1: the matrix after the orderings
    int oprec = 0;    ///< 1: the preconditioner
    int odiff = 0;
};

/// A matrix and what is known of it.
struct matrec {
    int mnrow = 0;
    int mncol = 0;
    int mfilfmt = 0;  ///< file-format code
    int mstfmt = 0;   ///< storage-format code
    int mnnz = 0;     ///< stored entries
    int mnnzs = 0;    ///< entries of the symmetrized pattern
    int mnblk = 0;    ///< blocks of the partition
    int mnnzsv = 0;   ///< entries of the symmetrized matrix
    int mnnzl = 0;    ///< entries strictly below and above the diagonal
    int mnnzu = 0;
    Text mname;
    int mnjd = 0;  ///< jagged-diagonal form: diagonals, row blocks, row order, row block bounds
    int mnrb = 0;
    Array<int> mjperm, mjrbp, mjrbr;
    Array<int> mrowp;  ///< row pointers, column indices and values
    Array<int> mcoli;
    Array<double> mvals;
    bool mcomplete = false;  ///< the rows are known to ascend and to hold their diagonal entries
    int mpcode = 0;                       ///< symmetric ordering applied, below 1 when none was
    Array<int> mperm;                     ///< its permutation: mperm(new) = old
    int mgroup = 0;                       ///< size of the first group of an ordering in two groups
    Array<int> mblksz, mblkord, mblkinv;  ///< block sizes, block order and its inverse
};

/// Summary of one preconditioner build, for the reports.
struct precsum {
    int slim1 = 0, slim2 = 0, slim3 = 0, slim4 = 0, slim5 = 0,
        slim6 = 0;  ///< limits; slim2: final size of the data
    int siapp = 0;  ///< initial approximation of the solve
    int sflag1 = 0;
    int sinfmt = 0;  ///< storage format of the matrix
    int sdmod = 0;   ///< diagonal modifications of the only factor, or of Z; of W
    int sdmodw = 0;
    int sszw = 0;  ///< sizes of W, of Z or the whole factor, and in total
    int sszz = 0;
    int ssztot = 0;
    int soutfmt = 0;  ///< format and class of the preconditioner
    int sclass = 0;
    int stlab = 0;    ///< type code that labels a report block
    int sunit = 0;    ///< channel of the report blocks
    int sprmode = 0;  ///< 0: the report blocks are silent
    int sinner = 0;   ///< inner and outer iterations of the minimal-residual inverses
    int souter = 0;
    int sinit = 0, sdrops = 0, smaxcol = 0, sroom = 0;  ///< their start, dropping, longest column, room for entries
    int sresflag = 0;  ///< at least 1: the residual norm, the error norm was measured
    int serrflag = 0;
    int sszl = 0, sszu = 0;  ///< sizes of L and U, of their inverses
    int sszli = 0, sszui = 0;
    int sfill = 0, sfillt = 0;  ///< fill-in of the factor of A, of A^T: size, largest size, step that reached it
    int smxfil = 0, smxfilt = 0;
    int smxstp = 0, smxstpt = 0;
    int sncgc = 0, snrgc = 0;  ///< column and row garbage collections
    int slsize = 0;            ///< extra room per row or column
    int sreord = 0;            ///< ordering code; that of the inverse by bordering
    int sreordb = 0;
    int snlev = 0;     ///< levels of the inversion
    int stxmode = 0;   ///< where text lines go, as sprmode
    int sdbgunit = 0;  ///< channel and level of the vector prints
    int sdbglev = 0;
};

/// Real parameters that the computation reports print.
struct prcreal {
    double rdrop = 0;  ///< drop tolerance, second drop tolerance, tolerance of a column
    double rdrop2 = 0;
    double rcoltol = 0;
    double rdiagtol = 0;  ///< diagonal and auxiliary tolerance of the stabilized two-factor inverse
    double rauxtol = 0;
    double rresnorm = 0;  ///< sizes of the residual and error norm
    double rerrnorm = 0;
    double rdropinv = 0;  ///< drop tolerance of the inversion
};

/// How a built preconditioner is applied; other codes apply the identity.
enum precapp : int {
    apply_none = 0,
    apply_rows = 11,     ///< approximate inverse by rows
    apply_columns = 12,  ///< approximate inverse by columns
    apply_jacobi = 86,
    apply_ssor = 87,
    apply_ssor_steps = 88,
    apply_sparse_lu = 205,  ///< direct solve, no iterations
    apply_ilu = 211,
    apply_wz = 221,  ///< factored inverse Z W^T
    apply_wz_diagonal = 225,
    apply_block_ilu = 281,
    apply_block_wz = 291,
    apply_ict = 312,       ///< threshold incomplete Cholesky as built; applied by inner CG, 740
    apply_inner_cg = 711,  ///< 711 to 713
    apply_inner_gmres = 721,
    apply_inner_ict = 740,
    apply_rank_one = 1211,
};

/// The built preconditioner. An array that its form does not use is empty.
struct prcobj {
    int precapp = 0;  ///< application code
    int pcclass = 0;  ///< 1 factorization applied by triangular solves, 2 inverse applied by products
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
        Array<int> uptr, vptr, uind, vind, wind, wind2;
        Array<double> uval, vval, wval;
    } pcsmwa;
};

/// Print levels and the channels of a run.
struct iolev {
    int mprunit = 0;  ///< channel and level of the method prints
    int mprlev = 0;
    int ansunit = 81;  ///< answers, right-hand side, matrix, solution
    int rhsunit = 9;
    int matunit = 7;
    int solunit = 3;
    int solflag = 0;
    int outunit = 0;  ///< run report
    int scrlev = 0;   ///< print levels of the screen and of the run report
    int filelev = 0;
};

/// Marks every count of a matrix record as undefined; arrays and the row count stay.
void drvundf(matrec& matrix);
/// Releases the arrays of a matrix record, those of its jagged form excepted.
void drvdeal(matrec& matrix);
void drvordfr(ordpar& order);
/// Releases the arrays of a preconditioner; the rank-one corrected form stays while `parameters.pkeep` is set.
void prcfree(const precpar& parameters, prcobj& preconditioner);
void ppfree(precpar& parameters);

}  // namespace torvenix

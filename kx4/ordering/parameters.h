// The parameters of a problem and of its orderings.
#pragma once

#include "kx4/common/text.h"
#include "kx4/platform/array.h"

namespace torvenix {

/// The blocking types; see blocking.h.
enum blktyp : int {
    no_blocking = 0,
    equal_rows = 1,
    similar_rows = 2,
    static_blocks = 3,
    threshold_in_components = 11,
    transversal_cycles = 12,
    optimal_pairs = 13,
    threshold_on_cycles = 14,
    heavy_pairs = 15,
    filtered_pairs = 16,
    extended_pairs = 17,
    filtered_extended_pairs = 18,
    threshold_in_graph = 19,
    logarithmic_pairs = 20,
    filtered_logarithmic_pairs = 21,
};

/// The symmetric orderings that are treated apart.
enum sordcod : int {
    multicolour_ordering = 10,
    first_weighted_ordering = 14,  ///< from here on the values guide the search
    last_weighted_ordering = 20,
    threshold_block_ordering = 60,
    first_domain_ordering = 100,
    last_domain_ordering = 103,
};

/// Where the Cuthill-McKee orderings start.
enum ocmvar : int {
    from_periphery = 0,
    from_first_vertex = 1,
    unsorted_from_first = 2,  ///< neighbours in their stored order
};

/// The pattern that an ordering goes by; with any other code that of A itself.
enum opatt : int {
    sum_pattern = 1,      ///< A + A^T
    product_pattern = 2,  ///< A A^T
};

/// What happens to a matrix before it is solved with: how it is generated, transformed, corrected and ordered.
struct ordpar {
    // A generated problem
    int gentype = 0;             ///< type code
    int function = 0;            ///< choice of coefficient functions
    int n = 0;                   ///< order of the matrix
    int nx = 0, ny = 0, nz = 0;  ///< grid points in each direction
    int scheme = 0;              ///< convection: 0 central, 1 upwind differences
    Text problem_name;
    int oxo_blocks = 0;  ///< number of 2 x 2 blocks
    double anisotropy = 0;
    double alpha = 0;  ///< diagonal of a Toeplitz matrix; Manteuffel shift of a correction

    // A transformation of the matrix
    int trtype = 0;                ///< type code
    int i = 0, j = 0;              ///< the entry that changes, or the start of a line of them
    int i2 = 0, j2 = 0;            ///< start of a second line
    int k = 0;                     ///< last diagonal entries that are shifted
    double sigma = 0, sigma2 = 0;  ///< what is added

    // A correction: the matrix that a preconditioner is built from. It reads alpha, i, j and the shifts too.
    int cortype = 0;             ///< type code
    int diagonal_block = 0;      ///< order of the leading block that is made diagonal
    double correction_drop = 0;  ///< drop tolerance of the values
    double pattern_drop = 0;     ///< and of the pattern
    int extra_colours = 0;
    Text auxiliary_name;  ///< file of a second matrix
    // What a correction reports
    int removed_entries = 0;  ///< by the diagonal compensation, and their Frobenius norm
    double removed_norm = 0;
    double matrix_norm = 0;     ///< Frobenius norm of A
    int corrected_entries = 0;  ///< of the corrected matrix
    int column_groups = 0;

    // Orderings and block partitions, and the counts that come back
    int blktyp = 0;    ///< blocking type
    int blksiz = 0;    ///< size of static blocks
    int osym = 0;      ///< symmetric ordering code (sordcod)
    int odomains = 0;  ///< number of domains
    int ocmvar = 0;    ///< Cuthill-McKee variant
    int opatt = 0;     ///< pattern of the ordering
    int oncol = 0;     ///< colours asked of, and used by, the multicolour ordering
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

inline void drvordfr(ordpar& order) { order.oarray.release(); }

}  // namespace torvenix

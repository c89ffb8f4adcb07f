/*
 * Saves the factors of a finished approximate inverse through the coordinate and Harwell-Boeing
 * writers, once the flag, the type code and the pointer arrays all allow it.
 */
#include "kx4/catalogue/preconditioner_files.h"

#include <string>

#include "kx4/files/harwell_boeing.h"
#include "kx4/files/matrix_writer.h"

namespace torvenix {

void oprecmh(int& flag, const precpar& parameters, const prcobj& p, const Text& name, double threshold, int n) {
    const int type = parameters.ptype;
    if (type == 0) flag = 0;
    const bool approximate_inverse = (type >= 20 && type <= 29) || (type >= 200 && type <= 229);
    // Pointers of n rows take n + 1 elements, so a shorter array holds no complete factor.
    const bool two_factors = p.pcptr.size() > n && p.pcptrw.size() > n;
    if (flag != 1 || !approximate_inverse || !two_factors) return;

    oprcoo2(n, p.pcptr, p.pcind, p.pcval, p.pcptrw, p.pcindw, p.pcvalw, name, ".prec_mt", by_rows, "short",
            threshold);
    omcsrhb(n, p.pcptr, p.pcind, p.pcval, std::string(first_word(name)) + ".prec_hb", by_rows, "short");
}

}  // namespace torvenix

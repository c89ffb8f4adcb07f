/*
 * Computes a triangular factor L by rows from the coefficients that arise while the columns of Z
 * are made conjugate. Conjugation runs over the columns and calls conjugate for a column against
 * an earlier one, then finish; the overrides do the work on Z and also copy coefficients and
 * diagonal into L. Z itself is only a means here: its arrays are local to rifsl3, and just its
 * sizes and entry count go back to the caller.
 */
#include "kx4/inverse/robust/left_looking.h"

#include "kx4/ainv/left/conjugation.h"
#include "kx4/ainv/symmetric_prints.h"
#include "kx4/common/errors.h"
#include "kx4/common/prints.h"
#include "kx4/preconditioner/forms.h"

namespace torvenix {

namespace {

constexpr Conjugation::Method robust{"rifsl3", Products::stabilized, OwnIndex::stays, Growth::repeated_doubling};

/// Keeps the coefficients of column i as row i of L.
class RobustFactorization : public Conjugation {
public:
    RobustFactorization(const Compressed& a, const Options& options, Factor& z, Factor& l, double drop)
        : Conjugation(a, robust, options, z), l(l), drop(drop) {}

private:
    void conjugate(WorkColumn& x, int j) override {
        // The coefficient goes into L as it is, before multiple() turns it into the factor for the
        // update.
        const double p = coefficient(x, j);
        if (std::abs(p) >= drop) {
            l.make_room(Growth::doubling, row, 1);
            l.append(j, p);
        }
        // The update is made even when the coefficient was too small for L, so `drop` thins out L
        // without altering Z; the dropping in Z has its own tolerance, drop_z.
        subtract(x, multiple(p, j), j);
    }
    void finish(int i, double pivot) override {
        // The base class has to finish the column first, because d(i) is read below.
        Conjugation::finish(i, pivot);
        if (l.entries() == l.room()) l.make_room(Growth::doubling, i, 1);  // the diagonal may take the last place
        l.append(i, d(i));
        // The diagonal is the last entry of its row. `row` moves on only here, so each finished
        // column closes exactly one row, and coefficients that come later belong to the next.
        l.close(row++);
    }

    Factor& l;
    double drop;
    int row = 1;  // that is open
};

}  // namespace

void rifsl3(int level, int unit, int n, cints ia, cints ja, creals a, int& zsize, Array<int>& lptr,
            Array<int>& lind, Array<double>& lval, int& size, Array<double>& dinv, double tolerance, double drop,
            double drop_z, int& modifications, int status, int dropping, int& entries_z, int& entries,
            int& info) try {
    info = 0;
    announce_conjugation(level);
    Array<int> zptr, zind;
    Array<double> zval;
    // The sizes are handed to the stores together with the arrays. L lives in the arrays of the
    // caller, while those of Z are released on return.
    Factor z(robust.routine, n, zptr, zind, zval, zsize), l(robust.routine, n, lptr, lind, lval, size);
    RobustFactorization({ia, ja, a}, {{level, unit}, tolerance, drop_z, status, dropping}, z, l, drop)
        .run(dinv, modifications, entries_z);
    // Counted after run(), when all rows are closed; the diagonal entries are included.
    entries = l.entries();
} catch (const std::bad_alloc&) { fail_to_allocate(robust.routine); }

void pinrifl(int level, int unit, double drop, double drop_z, int zsize, int size, int& status, double& tolerance,
             int& dropping, double default_tolerance) {
    // The reset comes before the print, so the report shows the status and tolerance that will
    // apply and not what the caller passed in.
    reset_conjugation(status, tolerance, dropping, default_tolerance);
    print_block(level, unit, " ** left-looking rif input parameters **",
                {
                    {" drop tolerance:", drop},
                    {" drop tolerance for the related sainv: ", drop_z},
                    {" preconditioner diagonal status:", status},
                    {" tolerance for diagonal modifications:", tolerance},
                    {" initial size of preconditioner data structures:", size},
                    {" initial size of sainv data structures:", zsize},
                });
}

void poutrifl(int level, int unit, int& format, int& pcclass, int zsize, int size, int modifications, int entries_z,
              int entries, int info, precsum& summary) {
    // The format has to be set first, since summarize_factor() receives it for the summary.
    // Format, class and summary are filled in whatever the print level is.
    format = robust_factor_by_rows;
    pcclass = by_products;
    summarize_factor(format, size, modifications, entries, summary);
    print_block(level, unit, " ** left-looking sainv output parameters **",
                {
                    {" preconditioner format on output:", format},
                    {" preconditioner class on output:", pcclass},
                    {" number of diagonal modifications:", modifications},
                    {" final size of preconditioner data structures:", size},
                    {" final size of related sainv data structures:", zsize},
                    {" size of the preconditioner:", entries},
                    {" size of the sainv:", entries_z},
                    {" info status of the preconditioner computation:", info},
                });
}

}  // namespace torvenix

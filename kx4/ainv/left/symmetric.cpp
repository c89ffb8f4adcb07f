/*
 * Builds the factor Z through the shared Conjugation class. Each entry point picks a Method, wraps
 * the caller's arrays in a Factor and lets run fill in the columns, the reciprocal pivots and the
 * counts. Two subclasses change single steps: LimitedColumns cuts a column down just before it is
 * stored, and StabilizedOnDemand rebuilds one whose pivot is too small. Moving the diagonal,
 * rescaling and trimming work on the finished factor and so come after run. The stabilization
 * flags live in the session and pass from one AINVSL4 call to the next.
 */
#include "kx4/ainv/left/symmetric.h"

#include "kx4/ainv/left/conjugation.h"
#include "kx4/ainv/right/kernels.h"
#include "kx4/common/errors.h"
#include "kx4/common/session.h"
#include "kx4/common/vectors.h"
#include "kx4/platform/channels.h"
#include "kx4/preconditioner/forms.h"
#include "kx4/preconditioner/pivots.h"
#include "kx4/sparse/dropping.h"

namespace torvenix {

namespace {

using Method = Conjugation::Method;
// These constants hold what sets the routines apart: how products with A are formed, whether a
// column may lose its own index, and how the arrays grow. The two limited ones differ in name
// alone; the smaller limit comes from the call in AINVSLT2.
constexpr Method limited{"AINVSLT1", Products::by_row, OwnIndex::stays, Growth::by_room};
constexpr Method limited_to_one_less{"AINVSLT2", Products::by_row, OwnIndex::stays, Growth::by_room};
constexpr Method rescaled{"ainvsl1", Products::by_row, OwnIndex::may_drop, Growth::by_room};
constexpr Method in_fixed_room{"AINVSL2", Products::stabilized, OwnIndex::may_drop, Growth::none};
constexpr Method stabilized{"AINVSL3", Products::stabilized, OwnIndex::stays, Growth::by_need};
constexpr Method stabilized_on_demand{"AINVSL4", Products::by_row, OwnIndex::stays, Growth::by_need};

void announce(int level) {
    if (level >= 2) write_line(screen, " Symmetric left looking approximate inverse biconjugation");
}

/// Stores only the largest entries of a column.
class LimitedColumns : public Conjugation {
public:
    // A limit below 1 becomes n, which cuts nothing, since a column has at most n entries.
    LimitedColumns(const Compressed& a, const Method& method, const Options& options, Factor& z, int limit)
        : Conjugation(a, method, options, z), limit(limit < 1 ? n : limit) {}

private:
    void finish(int i, double pivot) override {
        divide(i, pivot);
        // This has to come before the limit: it clears the places of the entries up to the current
        // size, so entries cut off earlier would keep theirs and seem present in the next column.
        column.finish();
        // A limit of 3 on a column of 5 entries keeps the own index and the 2 largest of the other
        // 4.
        column.limit(limit);
        store(column, i, growth, i);
    }

    int limit;
};

void build_limited(const Method& method, Progress prints, int n, const Compressed& a, Array<int>& zptr,
                   Array<int>& zind, Array<double>& zval, int& zsize, int dropping, double drop, int limit,
                   int& modifications, int& entries) try {
    if (prints.level >= 2) write_line(screen, " Nonsymmetric left looking AINV algorithm");
    Factor z(method.routine, n, zptr, zind, zval, zsize);
    z.tell_growth(" Reallocating Z to", prints);
    const Progress progress = Progress::apart(prints.level, prints.unit, prints.screen_level);
    // The reciprocal pivots are not handed back, as with pivots_in_columns they are already part
    // of the columns.
    Array<double> dinv;
    LimitedColumns(a, method, {progress, smallest_pivot, drop, pivots_in_columns, dropping}, z, limit)
        .run(dinv, modifications, entries);
    // WorkColumn::limit spares the first entry as the own index, so the diagonal can move to the
    // end only when all columns are stored.
    z.move_diagonal_last();
} catch (const std::bad_alloc&) { fail_to_allocate(method.routine); }

/// Gives every column unit A-norm, and returns how many norms had to be replaced.
int rescale_columns(int n, const Compressed& a, cints zptr, cints zind, reals zval, double tolerance) {
    Array<double> norms(n);
    aidiagz(n, a.ptr, a.ind, a.val, zptr, zind, zval, norms);
    int replaced = 0;
    // Norms at or below zero are replaced before the roots are taken; a tiny positive one passes
    // unchanged, even below the tolerance. A norm of -4 becomes 4 if the tolerance is no larger.
    for (double& norm : norms)
        if (norm <= 0) {
            norm = usable_pivot(norm, tolerance);
            ++replaced;
        }
    drsqrt(n, norms);
    // zptr delimits columns here, so the row scaling multiplies whole columns. A column with z^T A
    // z = 4 needs the factor 1/2, since this value grows with the square of the scale.
    rowscl(n, zptr, zval, norms);
    return replaced;
}

/// Answers a small pivot with a second attempt in the stabilized form, and stays in that form.
class StabilizedOnDemand : public Conjugation {
public:
    StabilizedOnDemand(const Compressed& a, const Options& options, Factor& z, int stabilization)
        : Conjugation(a, stabilized_on_demand, options, z) {
        // The first flag is for the coefficients of the updates, the second for the pivots. An
        // unlisted code takes both from the session, including a switch that build made during an
        // earlier call.
        switch (stabilization) {
            case stabilize_pivots: stabilize(false, true); break;
            case stabilize_nothing: stabilize(false, false); break;
            case stabilize_all: stabilize(true, true); break;
            default: stabilize(session().stabilized.updates, session().stabilized.pivots);
        }
    }

private:
    double build(int i) override {
        const double first_pivot = Conjugation::build(i);
        // A NaN compares false with the tolerance, so it is returned from here without a second
        // attempt.
        if (!(first_pivot < pivot_tolerance)) return first_pivot;
        stabilize(true, true);
        // WorkColumn::begin resets the size but not the places, so without this the indices of the
        // first attempt would still count as present in the second.
        column.finish();
        return Conjugation::build(i);
    }
    // Writing the session along with the members makes the choice last beyond this object.
    void stabilize(bool updates, bool pivots) {
        session().stabilized.updates = stabilized_updates = updates;
        session().stabilized.pivots = stabilized_pivots = pivots;
    }
};

}  // namespace

void AINVSLT1(int level, int unit, int screen_level, int n, cints ia, cints ja, creals a, Array<int>& zptr,
              Array<int>& zind, Array<double>& zval, int& zsize, int dropping, double& tolerance, double drop,
              int lsize, int& modifications, int& entries, int& info) {
    info = 0;
    tolerance = smallest_pivot;
    build_limited(limited, {level, unit, screen_level}, n, {ia, ja, a}, zptr, zind, zval, zsize, dropping, drop,
                  lsize, modifications, entries);
}

void AINVSLT2(int level, int unit, int screen_level, int n, cints ia, cints ja, creals a, Array<int>& zptr,
              Array<int>& zind, Array<double>& zval, int& zsize, int dropping, double& tolerance, double drop,
              int lsize, int& modifications, int& entries, int& info) {
    info = 0;
    tolerance = smallest_pivot;
    // An lsize of 5 gives the limit 4; 1 and anything below give 0, which LimitedColumns takes as
    // no limit. Taking the maximum first keeps the subtraction from overflowing.
    build_limited(limited_to_one_less, {level, unit, screen_level}, n, {ia, ja, a}, zptr, zind, zval, zsize,
                  dropping, drop, std::max(lsize, 1) - 1, modifications, entries);
}

void ainvsl1(int level, int unit, int n, cints ia, cints ja, creals a, Array<int>& zptr, Array<int>& zind,
             Array<double>& zval, int& zsize, double tolerance, double drop, int& modifications, int status,
             int& status_out, int dropping, int& entries, int rescale, int& info) try {
    info = 0;
    status_out = pivots_in_columns;
    if (level >= 2) write_line(screen, " symmetric left looking approximate inverse biconjugation");
    Factor z(rescaled.routine, n, zptr, zind, zval, zsize);
    Array<double> dinv;
    Conjugation({ia, ja, a}, rescaled, {{level, unit}, tolerance, drop, status, dropping}, z)
        .run(dinv, modifications, entries);
    // Replaced norms are added to the pivots that run has counted, so one column can count twice.
    if (rescale == 1) modifications += rescale_columns(z.order(), {ia, ja, a}, zptr, zind, zval, tolerance);
    z.trim();
} catch (const std::bad_alloc&) { fail_to_allocate(rescaled.routine); }

void AINVSL3(int level, int unit, int n, cints ia, cints ja, creals a, Array<int>& zptr, Array<int>& zind,
             Array<double>& zval, int& zsize, Array<double>& dinv, double tolerance, double drop,
             int& modifications, int status, int dropping, int& entries, int& info) try {
    info = 0;
    announce(level);
    Factor z(stabilized.routine, n, zptr, zind, zval, zsize);
    Conjugation({ia, ja, a}, stabilized, {{level, unit}, tolerance, drop, status, dropping}, z)
        .run(dinv, modifications, entries);
} catch (const std::bad_alloc&) { fail_to_allocate(stabilized.routine); }

void AINVSL2(int n, cints ia, cints ja, creals a, ints zptr, ints zind, reals zval, int zsize, reals dinv,
             int level, int unit, double tolerance, double drop, int& modifications, int status, int dropping,
             int& entries) try {
    announce(level);
    // The sum is formed in 64 bits, so that a zsize equal to the largest int does not overflow.
    Factor z(in_fixed_room.routine, n, zptr, zind, zval, std::int64_t{zsize} + 1);
    Array<double> d;
    Conjugation({ia, ja, a}, in_fixed_room, {{level, unit, level}, tolerance, drop, status, dropping}, z)
        .run(d, modifications, entries);
    // The caller's dinv is written only after a complete run, and must have room for all of d.
    std::ranges::copy(d, dinv.begin());
} catch (const std::bad_alloc&) { fail_to_allocate(in_fixed_room.routine); }

void AINVSL4(int level, int unit, int n, cints ia, cints ja, creals a, Array<int>& zptr, Array<int>& zind,
             Array<double>& zval, int& zsize, Array<double>& dinv, double tolerance, double drop,
             int& modifications, int status, int dropping, int& entries, int stabilization, int& info) try {
    info = 0;
    announce(level);
    Factor z(stabilized_on_demand.routine, n, zptr, zind, zval, zsize);
    // The constructor applies the stabilization code before run starts, so the session is changed
    // even if the run fails.
    StabilizedOnDemand({ia, ja, a}, {{level, unit}, tolerance, drop, status, dropping}, z, stabilization)
        .run(dinv, modifications, entries);
} catch (const std::bad_alloc&) { fail_to_allocate(stabilized_on_demand.routine); }

}  // namespace torvenix

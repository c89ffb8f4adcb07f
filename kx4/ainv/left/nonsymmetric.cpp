/*
 * Builds the two factors of a nonsymmetric approximate inverse in two passes over the same matrix,
 * first Z and then W. The three entry points set up the factors, choose the drop rule, the column
 * limit and the kind of growth, and leave the work to `build`. There each finished column is
 * handed to a callback that cuts it to the limit, makes room, stores it and reports progress.
 */
#include "kx4/ainv/left/nonsymmetric.h"

#include "kx4/ainv/left/biconjugation.h"
#include "kx4/common/errors.h"
#include "kx4/common/session.h"
#include "kx4/platform/channels.h"

namespace torvenix {

namespace {

/// How the finished columns are kept.
struct Storage {
    // The value n sets no real limit, as a column has at most n different indices.
    int limit;  ///< of entries in a column
    Growth growth;
    Progress progress;
};

/// Z from A, W from its transpose.
void build(const Biconjugation::Method& method, const Storage& storage, const Compressed& rows,
           const Compressed& columns, Factor& z, Factor& w, double drop_z, double drop_w, int& modifications_z,
           int& modifications_w) {
    // The order matters: the limit comes first so that room is made only for the entries that
    // stay, and the room comes before `store`, which does not check it. Progress is written last,
    // so the fill it shows includes the new column.
    const auto into = [&](Factor& factor) {
        return [&](int i, WorkColumn& column) {
            column.limit(storage.limit);
            factor.make_room(storage.growth, i, column.size());
            factor.store(i, column.indices(), column.values());
            storage.progress.column(i, factor.entries());
        };
    };
    Biconjugation passes(z.order(), method);
    modifications_z = passes.run(Biconjugation::of_z, rows, columns, z, drop_z, into(z));
    // Rows and columns change places, which makes this pass work on the transpose of A.
    modifications_w = passes.run(Biconjugation::of_w, columns, rows, w, drop_w, into(w));
    // Growth leaves spare places at the end: with room for 16 entries and 10 stored, the arrays
    // are cut to 10.
    z.trim();
    w.trim();
}

constexpr std::string_view plain = "ainvnl1", limited = "AINVNLT1", stabilized = "ainvnl2";

}  // namespace

void ainvnl1(int n, cints ia, cints ja, creals a, cints ic, cints jc, creals ac, Array<int>& zptr, Array<int>& zind,
             Array<double>& zval, int& zsize, Array<int>& wptr, Array<int>& wind, Array<double>& wval, int& wsize,
             int level, int unit, int screen_level, int dropping, double drop_z, double drop_w,
             int& modifications_z, int& modifications_w) try {
    if (level >= 2) write_line(screen, " nonsymmetric left looking ainv algorithm");
    Factor z(plain, n, zptr, zind, zval, zsize), w(plain, n, wptr, wind, wval, wsize);
    // Has to precede `build`, where the arrays grow. These messages use the unit as given, whereas
    // `Progress::apart` silences the progress lines when the unit is 0 or negative.
    z.tell_growth(" reallocating z to", {level, unit, screen_level});
    w.tell_growth(" reallocating w to", {level, unit, screen_level});
    build({session().mode(plain).follow(dropping)},
          {n, Growth::by_room, Progress::apart(level, unit, screen_level)}, {ia, ja, a}, {ic, jc, ac}, z, w, drop_z,
          drop_w, modifications_z, modifications_w);
} catch (const std::bad_alloc&) { fail_to_allocate(plain); }

void AINVNLT1(int n, cints ia, cints ja, creals a, cints ic, cints jc, creals ac, Array<int>& zptr,
              Array<int>& zind, Array<double>& zval, int& zsize, Array<int>& wptr, Array<int>& wind,
              Array<double>& wval, int& wsize, int level, int unit, int screen_level, int dropping, double drop_z,
              double drop_w, int lsize, int& modifications_z, int& modifications_w) try {
    if (level >= 2) write_line(screen, " Nonsymmetric left looking AINV algorithm");
    Factor z(limited, n, zptr, zind, zval, zsize), w(limited, n, wptr, wind, wval, wsize);
    z.tell_growth(" Reallocating Z to", {level, unit, screen_level});
    w.tell_growth(" Reallocating W to", {level, unit, screen_level});
    // The drop rule is looked up under this routine's own name. With n = 100, an `lsize` of 5
    // keeps at most 5 entries in a column, and an `lsize` of 0 becomes 100.
    build({session().mode(limited).follow(dropping)},
          {lsize < 1 ? n : lsize, Growth::by_room, Progress::apart(level, unit, screen_level)}, {ia, ja, a},
          {ic, jc, ac}, z, w, drop_z, drop_w, modifications_z, modifications_w);
} catch (const std::bad_alloc&) { fail_to_allocate(limited); }

void ainvnl2(int n, cints ia, cints ja, creals a, cints ic, cints jc, creals ac, Array<int>& zptr, Array<int>& zind,
             Array<double>& zval, int zsize, Array<int>& wptr, Array<int>& wind, Array<double>& wval, int wsize,
             int level, int unit, int dropping, double drop_z, double drop_w, int& modifications_z,
             int& modifications_w) try {
    if (level >= 2) write_line(screen, " nonsymmetric left looking ainv preconditioner");
    Factor z(stabilized, n, zptr, zind, zval, zsize), w(stabilized, n, wptr, wind, wval, wsize);
    // With `Growth::none` the rooms stay as they are, which is why the sizes can be passed by
    // value here. A factor may fill its room to the last place.
    build({.relative = session().mode(stabilized).follow(dropping), .stabilized = true},
          {n, Growth::none, {level, unit}}, {ia, ja, a}, {ic, jc, ac}, z, w, drop_z, drop_w, modifications_z,
          modifications_w);
} catch (const std::bad_alloc&) { fail_to_allocate(stabilized); }

}  // namespace torvenix

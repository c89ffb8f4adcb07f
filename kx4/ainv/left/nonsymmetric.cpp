#include "kx4/ainv/left/nonsymmetric.h"

#include "kx4/ainv/left/work_column.h"
#include "kx4/common/errors.h"
#include "kx4/common/growth.h"
#include "kx4/common/session.h"
#include "kx4/platform/channels.h"
#include "kx4/preconditioner/pivots.h"

namespace torvenix {

namespace {

/// A factor that is stored column by column.
struct Factor {
    Array<int>&ptr, &ind;
    Array<double>& val;
    int& size;           ///< room for entries
    const char* growth;  ///< told when there is more room; null when the room is fixed

    void begin(int n) {
        size = std::max(size, 0);
        ptr = Array<int>(n + 1);
        ind = Array<int>(size);
        val = Array<double>(size);
        ptr(1) = 1;
    }
    cints indices(int j) const { return ind.part(ptr(j), ptr(j + 1) - ptr(j)); }
    creals values(int j) const { return val.part(ptr(j), ptr(j + 1) - ptr(j)); }
    void store(int j, cints indices, creals values) {
        std::copy(indices.begin(), indices.end(), ind.from(ptr(j)).begin());
        std::copy(values.begin(), values.end(), val.from(ptr(j)).begin());
        ptr(j + 1) = ptr(j) + static_cast<int>(indices.size());
    }
    /// The diagonal entry of a column, so far its first, becomes its last.
    void finish(int n) {
        for (int j = 1; j <= n; ++j) {
            std::swap(ind(ptr(j)), ind(ptr(j + 1) - 1));
            std::swap(val(ptr(j)), val(ptr(j + 1) - 1));
        }
        ind.resize(ptr(n + 1) - 1);
        val.resize(ptr(n + 1) - 1);
    }
};

/// What the members of the family differ in.
struct Method {
    int limit;  ///< of entries in a column
    int level, unit, screen_level;
    bool relative;            ///< dropping
    bool stabilized = false;  ///< products with A applied to both vectors, not with one of its rows
};

class Biconjugation {
public:
    Biconjugation(int n, const Method& method)
        : n(n), method(method), column(n), d(n), product(method.stabilized ? n : 0, 0.0) {}

    /// Computes one factor and returns how many of its pivots were replaced. The matrix is A for Z, its transpose
    /// for W.
    int run(const Compressed& rows, const Compressed& columns, Factor factor, double tolerance, bool is_z) {
        PartnerSearch partners(n, rows, columns);
        int modifications = 0;
        factor.begin(n);
        for (int i = 1; i <= n; ++i) {
            column.begin(i);
            partners.begin(i);
            while (const int j = partners.next(column)) {
                double multiple;
                if (!is_z) multiple = d(j) * column.dot(rows.indices(j), rows.values(j));
                else if (method.stabilized) multiple = form(rows, factor.indices(j), factor.values(j)) / d(j);
                else multiple = column.dot(rows.indices(j), rows.values(j));
                const double threshold = column.threshold(tolerance, method.relative);
                const int kept = column.subtract(multiple, factor.indices(j), factor.values(j), threshold);
                for (const int k : column.indices().from(kept + 1)) partners.admit(k);
            }

            double pivot = method.stabilized ? form(rows, column.indices(), column.values())
                                             : column.dot(rows.indices(i), rows.values(i));
            if (std::abs(pivot) < smallest_pivot) {
                pivot = smallest_pivot;
                ++modifications;
            }
            d(i) = 1 / pivot;
            if (is_z) column.scale(d(i));

            column.finish();
            column.limit(method.limit);
            make_room(factor, i, std::int64_t{factor.ptr(i)} - 1 + column.size());
            factor.store(i, column.indices(), column.values());
            report(i, factor.ptr(i + 1) - 1);
        }
        factor.finish(n);
        return modifications;
    }

private:
    /// x^T A z for a packed x and the working column z.
    double form(const Compressed& rows, cints indices, creals x) {
        for (int k = 1; k <= indices.size(); ++k) {
            const cints row = rows.indices(indices(k));
            const creals values = rows.values(indices(k));
            for (int p = 1; p <= row.size(); ++p) product(row(p)) += x(k) * values(p);
        }
        const cints own = column.indices();
        const creals z = column.values();
        double sum = 0;
        for (int s = 1; s <= own.size(); ++s) sum += z(s) * product(own(s));
        for (const int i : indices)
            for (const int j : rows.indices(i)) product(j) = 0;
        return sum;
    }

    void make_room(Factor& factor, std::int64_t i, std::int64_t entries) const {
        if (!factor.growth) {
            if (entries > factor.size) fail("ainvnl2", " missing space to store the preconditioner", 1603);
            return;
        }
        if (entries < factor.size) return;
        const std::int64_t size = factor.size, expected = (std::int64_t{n} * n - i * (i - 1) / 2) / 2;
        const std::int64_t increment = std::max(std::min(size, expected), entries + 1 - size);
        realloci(factor.ind, size, increment);
        factor.size = static_cast<int>(reallocr(factor.val, size, increment));
        if (method.screen_level >= 1) write_line(0, factor.growth, factor.size);
        if (method.level >= 1) write_line(method.unit, factor.growth, factor.size);
    }

    void report(int i, int entries) const {
        const auto due = [&](int l) { return l == 2 && i % 100 == 0 || l >= 3; };
        if (method.unit > 0 && due(method.level)) write_line(method.unit, " nit =", i, " fill = ", entries);
        if (due(method.screen_level)) write_line(0, " nit =", i, " fill = ", entries);
    }

    int n;
    Method method;
    WorkColumn column;
    Array<double> d;        // inverse pivots
    Array<double> product;  // all zero in between
};

/// Z from A, W from its transpose.
void build(Biconjugation pass, const Compressed& rows, const Compressed& columns, Factor z, Factor w, double drop_z,
           double drop_w, int& modifications_z, int& modifications_w) {
    modifications_z = pass.run(rows, columns, z, drop_z, true);
    modifications_w = pass.run(columns, rows, w, drop_w, false);
}

}  // namespace

void ainvnl1(int n, cints ia, cints ja, creals a, cints ic, cints jc, creals ac, Array<int>& zptr, Array<int>& zind,
             Array<double>& zval, int& zsize, Array<int>& wptr, Array<int>& wind, Array<double>& wval, int& wsize,
             int level, int unit, int screen_level, int dropping, double drop_z, double drop_w,
             int& modifications_z, int& modifications_w) try {
    if (level >= 2) write_line(0, " nonsymmetric left looking ainv algorithm");
    const Method method{n, level, unit, screen_level, session().mode("ainvnl1").follow(dropping)};
    build({n, method}, {ia, ja, a}, {ic, jc, ac}, {zptr, zind, zval, zsize, " reallocating z to"},
          {wptr, wind, wval, wsize, " reallocating w to"}, drop_z, drop_w, modifications_z, modifications_w);
} catch (const std::bad_alloc&) { fail("ainvnl1", " allocation error", 8); }

void AINVNLT1(int n, cints ia, cints ja, creals a, cints ic, cints jc, creals ac, Array<int>& zptr,
              Array<int>& zind, Array<double>& zval, int& zsize, Array<int>& wptr, Array<int>& wind,
              Array<double>& wval, int& wsize, int level, int unit, int screen_level, int dropping, double drop_z,
              double drop_w, int lsize, int& modifications_z, int& modifications_w) try {
    if (level >= 2) write_line(0, " Nonsymmetric left looking AINV algorithm");
    const Method method{lsize < 1 ? n : lsize, level, unit, screen_level,
                        session().mode("AINVNLT1").follow(dropping)};
    build({n, method}, {ia, ja, a}, {ic, jc, ac}, {zptr, zind, zval, zsize, " Reallocating Z to"},
          {wptr, wind, wval, wsize, " Reallocating W to"}, drop_z, drop_w, modifications_z, modifications_w);
} catch (const std::bad_alloc&) { fail("AINVNLT1", " Allocation error", 8, "TORVENIX"); }

void ainvnl2(int n, cints ia, cints ja, creals a, cints ic, cints jc, creals ac, Array<int>& zptr, Array<int>& zind,
             Array<double>& zval, int zsize, Array<int>& wptr, Array<int>& wind, Array<double>& wval, int wsize,
             int level, int unit, int dropping, double drop_z, double drop_w, int& modifications_z,
             int& modifications_w) try {
    if (level >= 2) write_line(0, " nonsymmetric left looking ainv preconditioner");
    const Method method{n, level, unit, unit == 0 ? level : 0, session().mode("ainvnl2").follow(dropping), true};
    build({n, method}, {ia, ja, a}, {ic, jc, ac}, {zptr, zind, zval, zsize, nullptr},
          {wptr, wind, wval, wsize, nullptr}, drop_z, drop_w, modifications_z, modifications_w);
} catch (const std::bad_alloc&) { fail("ainvnl2", " allocation error", 8); }

}  // namespace torvenix

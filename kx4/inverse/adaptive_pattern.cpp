#include "kx4/inverse/adaptive_pattern.h"

#include <cmath>

#include "kx4/common/errors.h"
#include "kx4/common/messages.h"
#include "kx4/common/prints.h"
#include "kx4/common/vectors.h"
#include "kx4/inverse/growing_least_squares.h"
#include "kx4/platform/channels.h"
#include "kx4/sparse/transpose.h"

namespace torvenix {

namespace {

/// Distinct numbers from 1 to n in the order in which they came.
class OrderedSet {
public:
    explicit OrderedSet(int n) : place_(n, 0) {}

    int size() const { return static_cast<int>(list_.size()); }
    int operator()(int k) const { return list_(k); }
    ints from(int k) { return list_.from(k); }
    int place(int number) const { return place_(number); }  ///< 0 when it is not there
    void add(int number) {
        if (place_(number) != 0) return;
        list_.append(number);
        place_(number) = size();
    }
    void shrink(int size) {
        for (const int number : from(size + 1)) place_(number) = 0;
        list_.resize(size);
    }

private:
    Array<int> list_, place_;
};

/// The column of M in work.
class AdaptiveColumn {
public:
    AdaptiveColumn(int n, cints ic, cints jc, creals ac, cints ia, cints ja)
        : ic_(ic),
          jc_(jc),
          ac_(ac),
          ia_(ia),
          ja_(ja),
          rows_(n),
          columns_(n),
          problem_("spai"),
          square_(n),
          residual_(n, 0.0),
          work_(n) {
        for (int j = 1; j <= n; ++j) {
            const double norm = dnrm2(ic(j + 1) - ic(j), ac.from(ic(j)));
            square_(j) = norm * norm;
        }
    }

    /// Begins column k: only its own place is allowed.
    void spaiset(int k) {
        k_ = k;
        rows_.shrink(0);
        columns_.shrink(0);
        columns_.add(k);
        problem_.begin();
        extend(1);
    }

    double residual_norm() const { return problem_.residual_norm(); }

    /// Allows at most `most` more places, the best of those that are no worse than the mean. False when there is
    /// no place left.
    bool grow(int most) {
        const int before = columns_.size();
        spaicand();
        Array<int> candidates(columns_.from(before + 1));
        columns_.shrink(before);
        int count = score(candidates);
        if (count < 1) return false;
        if (most < 1) return true;
        if (count > most) psortas(count, scores_, candidates, most, "AS");
        count = std::min(count, most);
        for (int k = 1; k <= count; ++k) columns_.add(candidates(k));
        return extend(count);
    }

    int size() const { return columns_.size(); }
    int place(int k) const { return columns_(k); }
    void solve(reals x) { problem_.solve(x); }

private:
    /// Adds every column with an entry in one of the rows.
    void spaicand() {
        for (int t = 1; t <= rows_.size(); ++t)
            for (int p = ia_(rows_(t)); p < ia_(rows_(t) + 1); ++p) columns_.add(ja_(p));
    }
    /// Adds the rows of the last `count` columns; row k has its place behind those of column k.
    void spaiaddr(int count) {
        for (const int j : columns_.from(columns_.size() - count + 1))
            for (int p = ic_(j); p < ic_(j + 1); ++p) rows_.add(jc_(p));
        rows_.add(k_);
    }
    /// Writes their values into the least-squares problem.
    void spaiinid(int count) {
        const ints added = columns_.from(columns_.size() - count + 1);
        problem_.extend(rows_.size(), count);
        for (int t = 1; t <= count; ++t)
            for (int p = ic_(added(t)); p < ic_(added(t) + 1); ++p) problem_.entry(rows_.place(jc_(p)), t) = ac_(p);
    }
    /// Takes the last `count` columns into the problem. What depends on the columns before it has to go again;
    /// false when that is all of them.
    bool extend(int count) {
        spaiaddr(count);
        spaiinid(count);
        const int taken = problem_.factor(rows_.place(k_));
        columns_.shrink(columns_.size() - count + taken);
        return taken > 0;
    }

    /// Scores each candidate with the square of the residual norm that it alone would leave, and keeps those up to
    /// the mean. Returns their number.
    int score(ints candidates) {
        problem_.residual(work_);
        for (int t = 1; t <= rows_.size(); ++t) residual_(rows_(t)) = work_(t);
        const double square = residual_norm() * residual_norm();
        scores_.resize(0);
        double sum = 0, smallest = std::numeric_limits<double>::infinity();
        for (const int j : candidates) {
            if (square_(j) == 0) continue;
            double product = 0;
            for (int p = ic_(j); p < ic_(j + 1); ++p) product += residual_(jc_(p)) * ac_(p);
            scores_.append(square - product * product / square_(j));
            candidates(scores_.size()) = j;
            sum += scores_(scores_.size());
            smallest = std::min(smallest, scores_(scores_.size()));
        }
        for (int t = 1; t <= rows_.size(); ++t) residual_(rows_(t)) = 0;
        if (scores_.empty()) return 0;
        int count = static_cast<int>(scores_.size());
        dfiltop("le", scores_, candidates, count, std::max(sum / count, smallest));  // the mean is rounded
        return count;
    }

    cints ic_, jc_;
    creals ac_;
    cints ia_, ja_;
    int k_ = 0;
    OrderedSet rows_, columns_;  // of A: those in which the column of M can reach something; those it combines
    GrowingLeastSquares problem_;
    Array<double> square_;    // of the norm of each column of A
    Array<double> residual_;  // by row of A; all zero in between
    Array<double> work_, scores_;
};

}  // namespace

int spai(int level, int n, cints ic, cints jc, creals ac, cints ia, cints ja, Array<int>& mp, Array<int>& mi,
         Array<double>& mv, double eps, int maxinc, int maxstep) try {
    AdaptiveColumn column(n, ic, jc, ac, ia, ja);
    Array<int> ptr(n + 1), ind;  // M by columns
    Array<double> val;
    int unsatisfied = 0;
    const int last_step = maxinc < 1 ? std::min(maxstep, 2) : maxstep;  // more would find the same
    ptr(1) = 1;
    for (int k = 1; k <= n; ++k) {
        if (level >= 1 && k % 10 == 0) write_line(screen, " ", k);
        if (maxstep >= 1) {
            column.spaiset(k);
            for (int step = 1; !(column.residual_norm() <= eps); ++step) {
                if (step == last_step) {
                    ++unsatisfied;
                    if (level >= 1) write_line(screen, " ", k, column.residual_norm());
                    break;
                }
                if (!column.grow(maxinc)) break;
            }
            const std::int64_t before = val.size();
            ind.resize(before + column.size());
            val.resize(before + column.size());
            column.solve(val.from(before + 1));
            for (int t = 1; t <= column.size(); ++t) ind(before + t) = column.place(t);
        }
        ptr(k + 1) = entry_count("spai", val.size()) + 1;
    }
    mp = Array<int>(n + 1);
    mi = Array<int>(val.size());
    mv = Array<double>(val.size());
    trnrec(n, n, ptr, ind, val, mp, mi, mv);
    return unsatisfied;
} catch (const std::bad_alloc&) { fail_to_allocate("spai"); }

void psortas(int count, reals values, ints companion, int m, std::string_view code) {
    if (m < 1 || count < m || (code != "AS" && code != "DS")) return;
    const bool ascending = code == "AS";
    for (int i = 1; i <= m; ++i) {
        int best = i;
        for (int k = i + 1; k <= count; ++k)
            if (ascending ? values(k) < values(best) : values(k) > values(best)) best = k;
        std::swap(values(i), values(best));
        std::swap(companion(i), companion(best));
    }
}

void pspaiin(int level, int unit, int format, int data_size, double eps, int maxinc, int maxstep) {
    print_block(level, unit, " ** SPAI preconditioner a la Grote-Huckle **",
                {
                    {" Input matrix format:", format},
                    {" Initial size of preconditioner data structures:", data_size},
                    {" Maximum increment size: ", maxinc},
                    {" Maximum number of inner steps: ", maxstep},
                    {" Tolerance to be satisfied by columns: ", eps},
                });
}

void pspaiout(int level, int unit, int format, int pcclass, int size, int data_size, int unsatisfied) {
    print_block(level, unit, " ** SPAI preconditioner a la Grote-Huckle output **",
                {
                    {" Preconditioner format:", format},
                    {" Preconditioner class:", pcclass},
                    {" Output size of preconditioner data structures:", data_size},
                    {" Number of columns with unsatisfied condition: ", unsatisfied},
                    {" Preconditioner size:", size},
                });
}

}  // namespace torvenix

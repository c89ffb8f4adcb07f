#include "kx4/incomplete/ict.h"

#include "kx4/common/errors.h"
#include "kx4/common/messages.h"
#include "kx4/common/prints.h"
#include "kx4/common/session.h"
#include "kx4/incomplete/ic_rows.h"
#include "kx4/preconditioner/forms.h"

namespace torvenix {

namespace {

constexpr std::int64_t longest = std::numeric_limits<int>::max();

/// What a pivot must reach; with the Gill-Murray modification that depends on the largest entries.
double pivot_floor(int n, cints ia, creals a, double tolerance, int gill_murray) {
    if (gill_murray != 1) return tolerance;
    double diagonal = 0, beside = 0;
    for (int i = 1; i <= n; ++i) {
        diagonal = std::max(diagonal, std::abs(a(ia(i))));
        for (int k = ia(i) + 1; k < ia(i + 1); ++k) beside = std::max(beside, std::abs(a(k)));
    }
    return tolerance * std::max({diagonal, beside / n, tolerance});
}

/// `most(i)` limits the entries of row i right of the diagonal; `has_room(last)` is asked before a row is stored.
template <class Most, class HasRoom>
int factor_rows(int n, cints ia, cints ja, creals a, Array<int>& pcptr, Array<int>& pcind, Array<double>& pcval,
                double smallest, int& modifications, double drop_tolerance, bool relative, Most most,
                HasRoom has_room) {
    IcRows rows(n, pcptr, pcind, pcval);
    for (int i = 1; i <= n; ++i) {
        double pivot = a(ia(i)) - rows.gather(i);
        double sum = 0;
        for (int k = ia(i) + 1; k < ia(i + 1); ++k) {
            sum += std::abs(a(k));
            rows.add(ja(k), a(k));
        }
        has_room(std::int64_t{pcptr(i)} + rows.size());
        if (std::abs(pivot) < smallest) {
            pivot = smallest;
            ++modifications;
        }
        const double count = ia(i + 1) - ia(i);
        const double threshold = relative ? drop_tolerance * (sum + a(ia(i))) / (count * count) : drop_tolerance;
        rows.drop(threshold, most(i));
        rows.store(i, 1 / std::abs(pivot));
    }
    return pcptr(n + 1) - 1;
}

}  // namespace

void ICT(int n, cints ia, cints ja, creals a, Array<int>& pcptr, Array<int>& pcind, Array<double>& pcval,
         int& data_size, double tolerance, int gill_murray, int& modifications, double drop_tolerance, int lsize,
         int diagonal_status, int dropping, int& size, int& info) try {
    if (diagonal_status != 0) fail_traced("ICT", 2001);
    info = 0;
    lsize = std::max(lsize, 0);
    data_size = static_cast<int>(std::min(longest, n + std::int64_t{n} * lsize + ia(n + 1) - 1));
    size = factor_rows(
        n, ia, ja, a, pcptr, pcind, pcval, pivot_floor(n, ia, a, tolerance, gill_murray), modifications,
        drop_tolerance, session().mode("ICT").follow(dropping),
        [&](int i) { return std::int64_t{lsize} + ia(i + 1) - ia(i) - 1; }, [](std::int64_t) {});
} catch (const std::bad_alloc&) { fail("ICT", " Allocation error", 8, "TORVENIX"); }

void ICT2(int n, cints ia, cints ja, creals a, Array<int>& pcptr, Array<int>& pcind, Array<double>& pcval,
          int& data_size, cints row_limits, double tolerance, int gill_murray, int& modifications,
          double drop_tolerance, int diagonal_status, int dropping, int& size, int& info) try {
    if (diagonal_status != 0) fail_traced("ICT2", 2001);
    info = 0;
    data_size = static_cast<int>(std::min(longest, std::int64_t{data_size} + n));
    size = factor_rows(
        n, ia, ja, a, pcptr, pcind, pcval, pivot_floor(n, ia, a, tolerance, gill_murray), modifications,
        drop_tolerance, session().mode("ICT2").follow(dropping),
        [&](int i) { return std::max(row_limits(i), 1) - 1; },
        [&](std::int64_t last) {
            if (last + n > data_size) fail("ICT2", " Allocated space is not sufficient", 1101, "TORVENIX");
        });
} catch (const std::bad_alloc&) { fail("ICT2", " Allocation error", 8, "TORVENIX"); }

void pinict(int level, int unit, double drop_tolerance, int lsize, int& diagonal_status, double& tolerance,
            int& dropping, double default_tolerance, int& gill_murray) {
    diagonal_status = dropping = gill_murray = 0;
    tolerance = default_tolerance;
    print_block(level, unit, " ** ICT input parameters **",
                {
                    {" Drop tolerance:", drop_tolerance},
                    {" Additional row/column size LSIZE  ", lsize},
                    {" Preconditioner diagonal status:", diagonal_status},
                    {" Tolerance for diagonal modifications:", tolerance},
                    {" Gill-Murray relative modification:", gill_murray},
                    {" Dropping type:  ABSOLUTE"},
                });
}

void poutict(int level, int unit, int& format, int& pcclass, int data_size, int modifications, int size, int info,
             precsum& summary) {
    format = summary.soutfmt = apply_ict;
    pcclass = summary.sclass = by_solves;
    summary.slim2 = data_size;
    summary.sdmod = modifications;
    summary.ssztot = size;
    print_block(level, unit, " ** ICT output parameters **",
                {
                    {" Preconditioner format on output:", format},
                    {" Preconditioner class on output:", pcclass},
                    {" Number of diagonal modifications:", modifications},
                    {" Final size of preconditioner data structures:", data_size},
                    {" Size of the preconditioner:", size},
                    {" Info status of the preconditioner computation:", info},
                });
}

}  // namespace torvenix

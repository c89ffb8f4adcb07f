/*
 * Matches the rows and columns of a sparse matrix by one of five criteria and reports how that
 * went. WT64AD checks its arguments, clears info, calls the kernel of the job and turns num and
 * the size of the factors into warnings. The two jobs that maximise a total become minimum cost
 * problems first: the entries of a column are measured against its largest one, and wt64spa solves
 * the result. Messages and the optional print go to the channels in icntl, which wt64dflt presets.
 */
#include "kx4/matching/weighted_transversal.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <string_view>

#include "kx4/matching/scaling_factors.h"
#include "kx4/matching/transversal_kernels.h"
#include "kx4/platform/channels.h"
#include "kx4/platform/process.h"

namespace torvenix {

double FP05AD(int inum) {
    switch (inum) {
        case 1: return std::numeric_limits<double>::epsilon();
        case 2: return std::numeric_limits<double>::epsilon() / 2;
        case 3: return 4.9406564584126e-308;
        case 4: return std::numeric_limits<double>::min();
        case 5: return std::numeric_limits<double>::max();
    }
    write_text(standard_output, " INUM =", fixed(inum, 3), " OUT OF RANGE IN FP05AD_mo.", " EXECUTION TERMINATED.");
    end_process();
}

void wt64dflt(ints icntl) {
    // Ten words must exist. icntl(4) stays 0, so WT64AD checks the row indices unless the caller
    // changes it.
    std::fill_n(icntl.begin(), 10, 0);
    icntl(1) = icntl(2) = standard_output;
    icntl(3) = silence;
}

namespace {

/// Error messages: INFO(1), what is wrong, and where.
struct Complaint {
    const int unit;
    const ints info;

    void begin(int status, int detail) const {
        info(1) = status;
        info(2) = detail;
    }
    std::string headline() const {
        return " ****** Error in WT64A/AD. INFO(1) = " + std::string(fixed(info(1), 2));
    }
    void bad_argument(int status, std::string_view name, int value) const {
        // Comes first because headline() reads the status back from info(1).
        begin(status, value);
        write_text(unit, headline(), " because ", name, " = ", fixed(value, 10));
    }
    void bad_row(int status, int column, std::string_view what, int row) const {
        begin(status, column);
        write_text(unit, headline());
        write_text(unit, "        Column ", fixed(column, 8), what, fixed(row, 8));
    }
};

bool indices_are_sound(int n, cints ip, cints irn, const Complaint& complaint) {
    // Holds for each row the last column that contained it, so a repeat shows without clearing
    // between columns. With rows 2, 5, 2 in column 3, the second 2 finds last_column(2) = 3.
    Array<int> last_column(n, 0);
    for (int j = 1; j <= n; ++j)
        for (int k = ip(j); k < ip(j + 1); ++k) {
            const int i = irn(k);
            // Must precede the duplicate test, which uses i as an index.
            if (i < 1 || i > n) {
                complaint.bad_row(-6, j, " contains an entry with invalid row index ", i);
                return false;
            }
            if (last_column(i) == j) {
                complaint.bad_row(-7, j, " contains two or more entries with row index ", i);
                return false;
            }
            last_column(i) = j;
        }
    return true;
}

void warn(int unit, int status, std::string_view text) {
    write_text(unit, " ****** Warning from WT64A/AD. INFO(1) = ", fixed(status, 2));
    write_text(unit, text);
}

/// A label of 14 characters and values, a fixed number on a line.
template <class T, class Format>
void print_values(int unit, std::string_view label, View<const T> values, int per_line, Format format) {
    std::string line(label);
    for (std::int64_t i = 1; i <= values.size(); ++i) {
        line.append(" ").append(format(values(i)));
        // Goes on collecting until the line is full or the values end: 10 integers at 8 a line
        // give lines of 8 and 2. An empty view prints nothing, not even its label.
        if (i % per_line != 0 && i != values.size()) continue;
        write_text(unit, line);
        line.assign(14, ' ');
    }
}
void print_integers(int unit, std::string_view label, cints values) {
    print_values(unit, label, values, 8, [](int value) { return fixed(value, 7); });
}
void print_reals(int unit, std::string_view label, creals values) {
    print_values(unit, label, values, 4, [](double value) { return scientific(value, 13, 4); });
}

double largest_magnitude(creals column) {
    double largest = 0;
    for (const double value : column) largest = std::max(largest, std::abs(value));
    return largest;
}

/// The cost of an entry is what it lacks to the largest one of its column.
void largest_sum(int n, int ne, cints ip, cints irn, creals a, ints cperm, int& num) {
    Array<double> cost(ne), u(n), v(n);
    for (int j = 1; j <= n; ++j) {
        const double largest = largest_magnitude(a.part(ip(j), ip(j + 1) - ip(j)));
        // Not negative, as wt64spa demands. Magnitudes 2 and 5 get costs 3 and 0. In a complete
        // matching the costs add up to the sum of the column maxima less the matched magnitudes,
        // so the smallest cost means the largest sum.
        for (int k = ip(j); k < ip(j + 1); ++k) cost(k) = largest - std::abs(a(k));
    }
    wt64spa(n, ip, irn, cost, cperm, num, u, v);
}

/// The same with logarithms. Their row and column values are scaling factors; returns whether one is too large.
bool largest_product(int n, int ne, cints ip, cints irn, creals a, ints cperm, int& num, reals dw) {
    const double of_zero = no_path / n;  // a stored zero can be matched, at a very high cost
    Array<double> cost(ne), largest(n);
    for (int j = 1; j <= n; ++j) {
        largest(j) = largest_magnitude(a.part(ip(j), ip(j + 1) - ip(j)));
        // In a column of zeros this value goes unused, since its entries take of_zero below.
        // Otherwise a cost is log(largest / |a|): magnitudes 8 and 2 give 0 and log 4.
        const double logarithm = largest(j) != 0 ? std::log(largest(j)) : of_zero;
        for (int k = ip(j); k < ip(j + 1); ++k)
            cost(k) = a(k) != 0 ? logarithm - std::log(std::abs(a(k))) : of_zero;
    }
    const reals of_rows = dw.part(1, n), of_columns = dw.part(n + 1, n);
    wt64spa(n, ip, irn, cost, cperm, num, of_rows, of_columns);
    // From u + v <= log(largest) - log|a| follows u + (v - log(largest)) + log|a| <= 0, a scaled
    // magnitude of at most 1, with equality for matched entries. The bound needs a complete
    // matching; otherwise the column values stay as wt64spa left them.
    if (num == n)
        for (int j = 1; j <= n; ++j) of_columns(j) = largest(j) != 0 ? of_columns(j) - std::log(largest(j)) : 0;
    // About 354.9. Its exponential is the square root of the largest double, so a row factor and a
    // column factor below it have a product that does not overflow.
    const double limit = 0.5 * std::log(no_path);
    return std::any_of(dw.begin(), dw.begin() + 2 * std::int64_t{n}, [=](double value) { return value >= limit; });
}

}  // namespace

void WT64AD(int job, int n, int ne, cints ip, cints irn, creals a, int& num, ints cperm, reals dw, cints icntl,
            ints info) {
    const Complaint complaint{icntl(1), info};
    // These early returns leave num and cperm untouched and write only info(1) and info(2).
    if (job < job_most_entries || job > job_largest_product) return complaint.bad_argument(-1, "JOB", job);
    if (n < 1) return complaint.bad_argument(-2, "N", n);
    if (ne < 1) return complaint.bad_argument(-3, "NE", ne);
    if (icntl(4) == 0 && !indices_are_sound(n, ip, irn, complaint)) return;

    const int print = icntl(3);
    if (print >= 0) {
        write_text(print, " ****** Input parameters for WT64A/AD:");
        write_text(print, " JOB = ", fixed(job, 8));
        write_text(print, " N   = ", fixed(n, 8));
        write_text(print, " NE  = ", fixed(ne, 8));
        print_integers(print, " IP(1:N+1)  = ", ip.part(1, n + 1));
        print_integers(print, " IRN(1:NE)  = ", irn.part(1, ne));
        if (job > job_most_entries) print_reals(print, " A(1:NE)    = ", a.part(1, ne));
    }
    std::fill_n(info.begin(), 10, 0);

    switch (job) {
        case job_most_entries: mxtrans(n, ip, irn, cperm, num); break;
        case job_bottleneck: wt64btl(n, ip, irn, a, cperm, num); break;
        case job_bottleneck_thresholds: match_by_thresholds(n, ip, irn, a, cperm, num); break;
        case job_largest_sum: largest_sum(n, ne, ip, irn, a, cperm, num); break;
        case job_largest_product:
            if (largest_product(n, ne, ip, irn, a, cperm, num, dw)) info(1) = large_factors;
            break;
    }
    // Large factors take precedence: info(1) is then 2, and only num < n tells that the matching
    // is incomplete.
    if (info(1) == 0 && num < n) info(1) = incomplete_matching;
    if (info(1) == incomplete_matching)
        warn(icntl(2), incomplete_matching, "        The matrix is structurally singular.");
    if (info(1) == large_factors) warn(icntl(2), large_factors, "        Some scaling factors may be too large.");

    if (print >= 0) {
        write_text(print, " ****** Output parameters for WT64A/AD:");
        print_integers(print, " INFO(1:2)  = ", info.part(1, 2));
        write_text(print, " NUM        = ", fixed(num, 8));
        print_integers(print, " CPERM(1:N) = ", cperm.part(1, n));
        if (job == job_largest_product) {
            print_reals(print, " DW(1:N)    = ", dw.part(1, n));
            print_reals(print, " DW(N+1:2N) = ", dw.part(n + 1, n));
        }
    }
}

}  // namespace torvenix

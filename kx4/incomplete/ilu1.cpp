/*
 * Computes an incomplete LU factorization that admits fill only from pairs of original entries.
 * Each row is loaded, eliminated with the rows above it and appended to the factor, whose arrays
 * are enlarged on demand. Original entries precede fill in a stored row of U, and `fill_begin`
 * remembers the border so that later rows can tell them apart.
 */
#include "kx4/incomplete/ilu1.h"

#include "kx4/common/errors.h"
#include "kx4/common/growth.h"
#include "kx4/incomplete/ilu_row.h"
#include "kx4/platform/channels.h"
#include "kx4/sparse/diagonal.h"

namespace torvenix {

void ilu1(int screen_level, int level, int unit, int n, cints ia, cints ja, creals a, Array<int>& pcptr,
          Array<int>& pcdpos, Array<int>& pcind, Array<double>& pcval, int& data_size, double tolerance,
          int& modifications, int& size, int& size_l) try {
    modifications = size_l = 0;
    data_size = std::max(data_size, 0);
    pcind.resize(data_size);
    pcval.resize(data_size);
    IluFactor factor(n, pcptr, pcdpos, pcind, pcval);
    getdgps(n, ia, ja, pcdpos);  // for its check of the rows

    // Grows by what the rest may need at most, but never more than twofold.
    const auto make_room = [&](int i, std::int64_t last) {
        if (last < data_size) return;
        // In 64 bits, since n * n exceeds an int from n = 46341 on.
        const std::int64_t square = std::int64_t{n} * n, done = std::int64_t{i} * (i - 1) / 2;
        const std::int64_t increment = std::min<std::int64_t>(data_size, (square - done) / 2);
        // The second term guarantees room for `last` + 1 entries even when doubling gives nothing:
        // from `data_size` 0 with `last` 1, the length asked for is 2.
        const std::int64_t length = realloci(pcind, data_size, std::max(increment, last + 1 - data_size));
        reallocr(pcval, data_size, length - data_size);
        data_size = static_cast<int>(length);
        if (screen_level > 0) write_line(screen, " reallocating p to", data_size);
        if (level > 0) write_line(unit, " reallocating p to", data_size);
    };

    IluRow row(n);
    Array<int> fill_begin(n);  // where the entries of level 1 begin in a finished row of U
    for (int i = 1; i <= n; ++i) {
        const int entries = ia(i + 1) - ia(i);
        const creals values = a.part(ia(i), entries);
        row.load(i, ja.part(ia(i), entries), values, 0);
        // Counted before the elimination adds fill, so these are the numbers of original entries
        // on either side.
        const int lower = row.lower(), upper = row.upper();
        while (const int k = row.next()) {
            // Must be asked before `take`, which clears the place. Places left of the diagonal run
            // downwards from n: with n = 10 and `lower` 2, the original entries sit at 10 and 9,
            // and fill starts at 8.
            const bool is_fill = !row.is_among_first(lower, k);
            const double multiplier = row.take(k) * factor.reciprocal_pivot(k);
            const int first = pcdpos(k) + 1;
            const int fill = is_fill ? first : fill_begin(k);  // fill comes from two entries of level 0 only
            // Only this range may create entries, and with threshold 0 even a zero term does. For
            // a multiplier that is itself fill the range is empty, and the next call updates
            // existing entries only.
            row.subtract(multiplier, factor, first, fill, 0);
            row.subtract(multiplier, factor, fill, pcptr(k + 1));
            row.keep(k, multiplier);
        }
        row.finish();

        double pivot = row.pivot();
        if (pivot == 0) {
            // The mean is taken over the matrix row, not the eliminated one. A row 2, 0, -4 gives
            // 6 / 3 = 2 times `tolerance`; a row of zeros gives `tolerance` itself.
            double sum = 0;
            for (const double value : values) sum += std::abs(value);
            pivot = (sum > 0 ? sum / entries : 1) * tolerance;
            ++modifications;
        }
        make_room(i, std::int64_t{pcptr(i)} + row.lower());
        // Asks for the position just behind the row. With pcptr(i) = 21, 3 entries in L and 4
        // right of the diagonal, the diagonal is at 24, the row ends at 28 and `last` is 29.
        make_room(i, std::int64_t{pcptr(i)} + row.lower() + row.upper() + 1);
        row.store(factor, 1 / pivot);
        // Needs the diagonal position that `store` has just set, and relies on `store` keeping the
        // order of entries. With the diagonal at 24 and `upper` 2, fill starts at 27.
        fill_begin(i) = pcdpos(i) + 1 + upper;
        size_l += pcdpos(i) - pcptr(i);
    }
    size = pcptr(n + 1) - 1;
} catch (const std::bad_alloc&) { fail_to_allocate("ilu1"); }

}  // namespace torvenix

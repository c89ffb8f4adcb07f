// The two triangles of a matrix in an order in which substitution does not wait for itself.
//
// In the given order most rows need the result of the row before them, and the processor idles until it is there.
// The level of a row is one more than the highest level of the rows it needs: rows of one level need nothing of
// each other, and visited one after another they overlap. Levels are counted within strips of consecutive rows, so
// that the vectors stay in the cache. Every sum keeps its terms and their order, hence its bits.
#pragma once

#include <cstdint>
#include <type_traits>

#include "kx4/platform/array.h"

namespace torvenix {

struct LevelLimits {
    int strip = 8192;       ///< rows
    int fewest_rows = 64;   ///< a smaller matrix is not worth the trouble
    int longest_rows = 64;  ///< nor one with more entries in the mean: long sums keep the processor busy
};

/// Row i stands at ptr(i) .. ptr(i+1)-1: the entries left of the diagonal, that at diagonal(i), those right of it.
/// Tells from the strip in the middle whether most rows wait for the one before, and need not in level order.
bool level_order_pays(int n, cints ptr, cints diagonal, cints ind, const LevelLimits& limits = {});

class LevelOrder {
public:
    /// Takes the arrays of such a matrix and rearranges them where they are, strip by strip: first the lower
    /// triangle by its levels, then diagonal and upper triangle by theirs.
    LevelOrder(int n, cints ptr, Array<int> diagonal, Array<int> ind, Array<double> val,
               const LevelLimits& limits = {});

    /// y(i) := formula(i, x(i), sum) for all rows, with the sum of a_ij y(j) over j < i. y may be x.
    template <class Formula>
    void forward(creals x, reals y, Formula formula) const {
        const cints ind = ind_, row = lower_rows_;
        const creals val = val_;
        const std::int64_t ahead = strip_;
        std::int64_t visited = 0;
        for (const Run run : lower_)
            with_length(run.length, [&](auto length) {
                for (std::int64_t k = run.first, left = run.rows; left > 0; --left, k += length) {
                    fetch(x, visited + ahead);
                    fetch(y, visited + ahead);
                    const int i = row(++visited);
                    y(i) = formula(i, x(i), sum(k, length, ind, val, y));
                }
            });
    }

    /// y(i) := formula(i, a_ii, sum) for all rows, with the sum of a_ij y(j) over j > i.
    template <class Formula>
    void backward(reals y, Formula formula) const {
        const cints ind = ind_;
        const creals val = val_;
        std::int64_t ahead = lower_rows_.size() - strip_;
        for (const Run run : upper_)
            with_length(run.length, [&](auto length) {
                for (std::int64_t k = run.first, left = run.rows; left > 0; --left, k += length + 1) {
                    fetch(y, --ahead);
                    const int i = ind(k);
                    y(i) = formula(i, val(k), sum(k + 1, length, ind, val, y));
                }
            });
    }

private:
    /// Rows that follow each other from position `first` on, each with `length` entries beside the diagonal.
    struct Run {
        int first, rows, length;
    };

    /// The lengths of the common stencils are constants, for which the compiler writes the sums out.
    template <class Loop>
    static void with_length(int length, Loop loop) {
        if (length == 2) loop(std::integral_constant<int, 2>());
        else if (length == 3) loop(std::integral_constant<int, 3>());
        else loop(length);
    }
    /// The machine does not foresee the way of the levels through a vector: a strip asks for the next one.
    static void fetch(creals v, std::int64_t position) { __builtin_prefetch(v.data() + position, 0, 2); }
    static double sum(std::int64_t first, int length, cints ind, creals val, creals y) {
        double total = 0;
        for (int k = 0; k < length; ++k) total += val(first + k) * y(ind(first + k));
        return total;
    }

    int strip_;
    Array<int> ind_;
    Array<double> val_;
    Array<int> lower_rows_;     // in the order of their visits; an upper row is named by its diagonal entry
    Array<Run> lower_, upper_;  // in the order of their visits
};

}  // namespace torvenix

#include "kx4/ainv/blocks/conjugation.h"

#include <cctype>
#include <cmath>

#include "kx4/ainv/reports.h"
#include "kx4/common/session.h"
#include "kx4/common/vectors.h"
#include "kx4/platform/channels.h"

namespace torvenix {

BlockConjugation::BlockConjugation(const BlockedMatrix& a, const Method& method, const Options& options,
                                   const BlockArrays& arrays)
    : a(a),
      options(options),
      z(method.routine, a, arrays),
      column(a),
      method_(method),
      relative_(session().mode(method.routine).follow(options.dropping)),
      partners_(a.nb, a.pattern(), a.pattern()) {}

BlockCounts BlockConjugation::run() {
    for (int i = 1; i <= a.nb; ++i) {
        column.begin(i);
        column.norm(i) = method_.norm(static_cast<int>(a.area(i, i)), column.block(i));
        partners_.begin(i);
        while (const int j = partners_.next(column)) {
            const reals g = product(j);
            solve(j, g);
            update(j, g);
        }
        const bool cut = !finish(i);
        store(i, cut ? 1 : column.size());
        tell_progress(i, cut);
    }
    return {z.blocks(), z.values(), z.growths(), modifications};
}

reals BlockConjugation::product(int j) {
    product_.resize(a.area(j, column.own_index()));
    product_.fill(0);
    multiply(j, product_);
    return product_;
}

/// z_i -= z_j g. Only the blocks that change are examined, and the diagonal block is never among them.
void BlockConjugation::update(int j, creals g) {
    const double threshold = options.drop_tolerance * (relative_ ? column.mean_norm() : 1);
    const cints rows = z.indices(j);
    for (int m = 1; m <= rows.size(); ++m) {
        const int k = rows(m);
        const bool fill = !column.holds(k);
        if (fill) column.append(k);
        subtract(k, j, z.block(j, m), g, fill);
        const creals changed = column.block(k);
        column.norm(k) = method_.norm(static_cast<int>(changed.size()), changed);
        if (drops(column.norm(k), threshold, fill)) column.remove(k);
        else if (fill) partners_.admit(k);
    }
}

/// Fill that is not a number is refused by the plain form; the stabilized one meets it again in the pivot.
bool BlockConjugation::drops(double norm, double threshold, bool fill) const {
    return fill && method_.products == Products::by_row ? !(norm >= threshold) : norm < threshold;
}

/// Forms and keeps P_i, with the answer of `keep_pivot`. A column that is not finite counts as one modification,
/// unless its pivot block does already.
bool BlockConjugation::finish(int i) {
    const auto finite = [](creals block) { return std::isfinite(dmaxa(static_cast<int>(block.size()), block)); };
    const reals pivot = product(i);
    const bool sound =
        finite(pivot) && std::ranges::all_of(column.indices(), [&](int k) { return finite(column.block(k)); });
    const int before = modifications;
    const bool whole = keep_pivot(i, pivot);
    if (!sound || !finite(pivot)) modifications = before + 1;  // by now the pivot is its factor or its inverse
    return whole;
}

void BlockConjugation::store(int i, int blocks) {
    const std::int64_t listed = column.size(), spare = (listed + 1) * a.largest * a.largest;
    if (z.room_for_blocks(i, blocks, 2 * listed + a.nb)) tell_growth("integers", z.index_room());
    if (z.room_for_values(i, spare + 1, spare + a.nb)) tell_growth("reals", z.value_room());
    for (const int k : column.indices().part(1, blocks)) z.append(k, column.block(k));
    z.close(i);
}

void BlockConjugation::tell_progress(int i, bool cut) const {
    if (!progress_due(options.level, i)) return;
    const bool short_label = options.level >= 3 && method_.products == Products::by_row;
    write_line(options.unit, " nit =", i, " fill (blocks) = ", z.blocks(),
               short_label ? " fill (tot) = " : " fill (total) = ", z.values());
    if (cut)
        write_line(options.unit, std::isupper(method_.routine.front()) ? " Modification No." : " modification no.",
                   modifications);
}

void solve_columns(creals factor, int order, reals g, int job) {
    for (std::int64_t first = 1; first <= g.size(); first += order)
        dposlj(factor, order, order, g.part(first, order), job);
}

}  // namespace torvenix

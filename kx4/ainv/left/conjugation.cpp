/*
 * Runs the column loop for symmetric matrices: build a column by conjugating it against its
 * partners, safeguard the pivot, scale and store. Later columns read the stored ones and their
 * multipliers d, so a step must finish its columns before the next begins.
 */
#include "kx4/ainv/left/conjugation.h"

#include "kx4/common/session.h"
#include "kx4/platform/channels.h"
#include "kx4/preconditioner/forms.h"
#include "kx4/preconditioner/pivots.h"

namespace torvenix {

Conjugation::Conjugation(const Compressed& a, const Method& method, const Options& options, Factor& z,
                         const Compressed& rows, const Compressed& columns)
    : n(z.order()),
      a(a),
      growth(method.growth),
      progress(options.progress),
      pivot_tolerance(options.pivot_tolerance),
      drop_tolerance(options.drop_tolerance),
      relative(session().mode(method.routine).follow(options.dropping)),
      scaled(options.status == pivots_in_columns),
      stabilized_updates(method.products == Products::stabilized),
      stabilized_pivots(stabilized_updates),
      z(z),
      column(n, method.own),
      partners(n, rows, columns),
      form(n),
      d(n) {}

void Conjugation::run(Array<double>& dinv, int& modified, int& entries) {
    for (int i = 1; i <= n;) {
        const int stored = step(i);
        progress.column(i, z.entries());
        // An overriding step must return at least 1, or the loop would not advance.
        i += stored;
    }
    // This empties d, which is why an object can run only once.
    dinv = std::move(d);
    modified = modifications;
    entries = z.entries();
}

int Conjugation::step(int i) {
    finish(i, safeguarded(build(i)));
    return 1;
}

double Conjugation::build(int i) {
    begin(column, i, i);
    sweep(column);
    return pivot(i);
}

void Conjugation::conjugate(WorkColumn& x, int j) {
    // Both ways agree in the scaled form. With pivot 4, d(j) is 0.5 and z_j is half the unscaled
    // column. A row product of 6 gives the multiple 0.5 * 6 = 3; the stabilized coefficient
    // contains the half already and is 3 as it stands.
    subtract(x, stabilized_updates ? multiple(coefficient(x, j), j) : d(j) * row_product(x, j), j);
}

void Conjugation::finish(int i, double pivot) {
    divide(i, pivot);
    store(column, i, growth, i);
}

void Conjugation::begin(WorkColumn& x, int index, int bound) {
    x.begin(index);
    partners.begin(index, bound);
}

void Conjugation::sweep(WorkColumn& x) {
    while (const int j = partners.next(x)) conjugate(x, j);
}

void Conjugation::subtract(WorkColumn& x, double multiple, int j) {
    const int kept = x.subtract(multiple, z.indices(j), z.values(j), x.threshold(drop_tolerance, relative));
    // The indices behind the kept ones are new to x, and the search must learn of them.
    for (const int k : x.indices().from(kept + 1)) partners.admit(k);
}

double Conjugation::pivot(int i) {
    if (!stabilized_pivots) return row_product(column, i);
    return form(a, column.indices(), column.values(), column.indices(), column.values());
}

double Conjugation::safeguarded(double pivot) {
    // With tolerance 0.1, a pivot of -2 becomes 2 and one of 0.03 becomes 0.1; both are counted.
    if (!(pivot < pivot_tolerance || breaks_down(pivot))) return pivot;
    ++modifications;
    if (pivot < pivot_tolerance) pivot = std::max(std::abs(pivot), pivot_tolerance);
    // Matters when the tolerance is not positive: a pivot of 0 is then not below it, yet cannot be
    // divided by.
    return usable(pivot);
}

double Conjugation::usable(double pivot) const {
    return breaks_down(pivot) ? usable_pivot(pivot, pivot_tolerance) : pivot;
}

void Conjugation::divide(int i, double pivot) {
    // The root needs a positive pivot, so `safeguarded` or `usable` has to come first.
    d(i) = 1 / (scaled ? std::sqrt(pivot) : pivot);
    if (scaled) column.scale(d(i));
}

void Conjugation::store(WorkColumn& x, int j, Growth rule, int i) {
    x.finish();
    // The size is read after `finish`, and the room must exist before the column is copied in.
    z.make_room(rule, i, x.size());
    z.store(j, x.indices(), x.values());
}

void announce_conjugation(int level) {
    if (level >= 1) write_line(screen, "   symmetric left looking inverse biconjugation");
}

double usable_pivot(double pivot, double tolerance) {
    // The last bound holds even when pivot and tolerance are both 0.
    return std::max({std::abs(pivot), tolerance, smallest_pivot});
}

}  // namespace torvenix

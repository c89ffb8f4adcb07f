/*
 * Builds one factor column by column: each starts afresh, loses multiples of the finished columns
 * that the partner search names, and then gets its pivot and is stored. The reciprocal pivots in d
 * outlast a run, so the pass for Z must come first when W is to use them.
 */
#include "kx4/ainv/left/biconjugation.h"

#include "kx4/preconditioner/pivots.h"

namespace torvenix {

Biconjugation::Biconjugation(int order, const Method& method)
    : n(std::max(order, 0)), method(method), column(n), form(method.stabilized ? n : 0), d(n) {}

int Biconjugation::run(Pass pass, const Compressed& rows, const Compressed& columns, Factor& factor,
                       double tolerance, const Store& store) {
    PartnerSearch partners(n, rows, columns);
    int modifications = 0;
    for (int i = 1; i <= n; ++i) {
        column.begin(i);
        partners.begin(i);
        while (const int j = partners.next(column))
            subtract(multiple(pass, rows, factor, j), factor.indices(j), factor.values(j), tolerance, partners);

        // Taken before the scaling below, which would change it.
        double pivot = method.stabilized
                           ? form(rows, column.indices(), column.values(), column.indices(), column.values())
                           : column.dot(rows.indices(i), rows.values(i));
        // The replacement is positive, whatever the sign of the pivot was.
        if (std::abs(pivot) < smallest_pivot) {
            pivot = smallest_pivot;
            ++modifications;
        }
        if (pass == of_z || method.pivots_of_w) d(i) = 1 / pivot;
        if (pass == of_z && method.folded) column.scale(d(i));
        column.finish();
        store(i, column);
    }
    factor.move_diagonal_last();
    return modifications;
}

/// Of the finished column j, to be subtracted from the working column.
double Biconjugation::multiple(Pass pass, const Compressed& rows, const Factor& factor, int j) {
    // A folded column j already contains d(j), and so does this product; the division leaves the
    // factor to act once, through the column that is subtracted.
    if (pass == of_z && method.stabilized)
        return form(rows, factor.indices(j), factor.values(j), column.indices(), column.values()) / d(j);
    const double product = column.dot(rows.indices(j), rows.values(j));
    // Here too a folded column brings its own d(j).
    return pass == of_z && method.folded ? product : d(j) * product;
}

void Biconjugation::subtract(double multiple, cints indices, creals values, double tolerance,
                             PartnerSearch& partners) {
    // Fixed before the update, from the column as it stands.
    const double threshold = column.threshold(tolerance, method.relative);
    if (method.update == drop_after_update) {
        const int kept = column.subtract(multiple, indices, values, threshold);
        // Places beyond `kept` hold new indices, which may call for further partners.
        for (const int k : column.indices().from(kept + 1)) partners.admit(k);
    } else if (method.update == drop_during_update) {
        column.subtract_at_once(multiple, indices, values, threshold, [&](int k) { partners.admit(k); });
    }
}

}  // namespace torvenix

// The column loop of the left-looking approximate inverses of a symmetric matrix. Column i begins as a unit vector
// and is made conjugate to the finished columns that it meets, the earliest first; small entries are dropped after
// every update. A member of the family is a Method, and overrides the steps that it takes differently.
#pragma once

#include "kx4/ainv/left/factor.h"
#include "kx4/ainv/left/work_column.h"

namespace torvenix {

/// Where coefficients and pivots come from: a_j^T z_i with the row a_j of A, or z_j^T A z_i.
enum class Products { by_row, stabilized };

class Conjugation {
public:
    /// What a member of the family is.
    struct Method {
        std::string_view routine;
        Products products;
        OwnIndex own;
        Growth growth;
    };
    /// What its caller chooses.
    struct Options {
        Progress progress;
        double pivot_tolerance, drop_tolerance;
        int status, dropping;
    };

    /// The partners come from the pattern of A, or from another one that is given by rows and by columns.
    Conjugation(const Compressed& a, const Method& method, const Options& options, Factor& z)
        : Conjugation(a, method, options, z, a, a) {}
    Conjugation(const Compressed& a, const Method& method, const Options& options, Factor& z,
                const Compressed& rows, const Compressed& columns);
    virtual ~Conjugation() = default;

    /// Builds Z, once; `dinv` gets the multipliers d.
    void run(Array<double>& dinv, int& modified, int& entries);

protected:
    /// Stores the column of step i, or several from i on, and returns how many.
    virtual int step(int i);
    /// Leaves the column of step i as the working column and returns its pivot.
    virtual double build(int i);
    /// Makes x conjugate to the finished column j.
    virtual void conjugate(WorkColumn& x, int j);
    /// Scales the working column by its pivot and stores it as column i.
    virtual void finish(int i, double pivot);

    /// x becomes the unit vector `index`, with the columns below `bound` as its possible partners.
    void begin(WorkColumn& x, int index, int bound);
    /// Conjugates x against all its partners.
    void sweep(WorkColumn& x);
    void subtract(WorkColumn& x, double multiple, int j);
    double row_product(const WorkColumn& x, int row) const { return x.dot(a.indices(row), a.values(row)); }
    /// x^T A z_j
    double coefficient(const WorkColumn& x, int j) {
        return form(a, x.indices(), x.values(), z.indices(j), z.values(j));
    }
    /// The multiple of z_j that a coefficient asks for.
    double multiple(double coefficient, int j) const { return scaled ? coefficient : coefficient * d(j); }
    /// Of the working column, whose own index is i.
    double pivot(int i);

    /// A pivot below the tolerance gives way to its magnitude, at least to the tolerance, and is counted.
    double safeguarded(double pivot);
    /// Whether the pivot would lead to a division by 0 or to the root of a negative number.
    bool breaks_down(double pivot) const { return pivot == 0 || (scaled && pivot < 0); }
    /// The pivot, or what takes its place when it breaks down.
    double usable(double pivot) const;
    /// Sets d(i), and scales the working column in the scaled form.
    void divide(int i, double pivot);
    /// Ends the work on x and stores it as column j; room is made as in step i.
    void store(WorkColumn& x, int j, Growth rule, int i);

    int n;
    Compressed a;
    Growth growth;
    Progress progress;
    double pivot_tolerance, drop_tolerance;
    bool relative;  // dropping
    bool scaled;    // then d = 1 / sqrt(p), otherwise 1 / p
    bool stabilized_updates, stabilized_pivots;
    Factor& z;
    WorkColumn column;
    PartnerSearch partners;
    BilinearForm form;
    Array<double> d;
    int modifications = 0;
};

/// The opening line of most members, on the screen from level 1 on.
void announce_conjugation(int level);
/// What takes the place of a pivot that cannot be used.
double usable_pivot(double pivot, double tolerance);

}  // namespace torvenix

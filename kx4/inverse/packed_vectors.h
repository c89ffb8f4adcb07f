// Packed sparse vectors: distinct indices and their values, in the order in which they came. Work on them costs
// what they hold, never n.
//
// The marker finds an index: one element for each, all zero before and after every call.
#pragma once

#include "kx4/platform/array.h"

namespace torvenix {

struct packedvec {
    int count = 0;
    Array<int> index;
    Array<double> value;

    explicit packedvec(int n) : index(n), value(n) {}
    void set(int i, double v) {
        count = 1;
        index(1) = i;
        value(1) = v;
    }
    /// Copies entries that are stored elsewhere.
    void load(cints indices, creals values, int entries);
    void append(int i, double v) {
        ++count;
        index(count) = i;
        value(count) = v;
    }
    void scale(double factor) {
        for (double& v : value.part(1, count)) v *= factor;
    }
    /// Keeps the entries for which keep(k) holds, in their order.
    template <class Keep>
    void filter(Keep keep) {
        int kept = 0;
        for (int k = 1; k <= count; ++k)
            if (keep(k)) {
                ++kept;
                index(kept) = index(k);
                value(kept) = value(k);
            }
        count = kept;
    }
};

/// y := A x for A by columns; the rows of a matrix by rows are combined in the same way.
void spcomb(cints ptr, cints ind, creals val, const packedvec& x, packedvec& y, ints marker);
/// The same for columns in blocks: column j has cnt(j) entries from position (j - 1) lfil + 1 on.
void spcombb(int lfil, cints cnt, cints ind, creals val, const packedvec& x, packedvec& y, ints marker);
/// y := A x for A by rows, in row order, without zeros. It visits every row.
void sprowmv(int n, cints ia, cints ja, creals a, const packedvec& x, packedvec& y, ints marker);

double spsdot(const packedvec& x, const packedvec& y, ints marker);
/// x := x + alpha y
void spsaxpy(packedvec& x, const packedvec& y, double alpha, ints marker);
double spnorm(const packedvec& x);

/// Removes what is below tol ||x||, then all but the lfil largest entries.
void sptrunc(packedvec& x, double tol, int lfil);
/// Keeps the entries of z on the pattern of p and, while p has fewer than lfil entries, the largest other one.
void sprestr(packedvec& z, const packedvec& p, int lfil, ints marker);

}  // namespace torvenix

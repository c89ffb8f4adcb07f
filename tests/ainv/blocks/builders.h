// The block approximate inverses behind one face, and their results as dense matrices.
#pragma once

#include <numeric>

#include "kx4/ainv/blocks/fixed_size.h"
#include "kx4/ainv/blocks/stabilized.h"
#include "kx4/ainv/blocks/variable_size.h"
#include "kx4/inverse/robust/blocks.h"
#include "tests/support/support.h"

namespace torvenix::testing {

/// Dense blocks in compressed rows or columns.
struct BlockLists {
    Array<int> ptr, ind, pos;
    Array<double> val;
    int integers = 0, reals = 0, blocks = -1, values = -1;

    Array<int> list(int j) const { return Array<int>(ind.part(ptr(j), ptr(j + 1) - ptr(j))); }
};

/// A matrix cut into blocks; those that are all zero are left out, except on the diagonal.
struct Cut : BlockLists {
    Cut(const Matrix& m, const Array<int>& orders);

    /// The block (r, c) of a full matrix.
    Dense block(const Dense& full, int r, int c) const;
    /// Writes a block that is stored by columns into a full matrix.
    void put(creals block, int r, int c, Dense& full) const;
    /// The full matrix of a factor that is stored by block columns.
    Dense expanded(const BlockLists& factor) const;

    int n, nb;
    Array<int> bsize, before{0};
};

struct Choice {
    double drop = 0, drop_u = 0;
    int dropping = 0, format = 0;
    int integers = 0, reals = 0;
    int level = 0, unit = 0, screen_level = 0;
};

struct Built {
    Built(const Cut& a, const Choice& c);

    BlockLists z, u;
    Array<double> d;
    int modifications = 100, growths = -1;
    double flops = 1000;
};

enum class Kept { factors_apart, inverses_apart, factors_within };

struct Builder {
    const char* name;
    Built (*build)(const Cut&, const Choice&);
    Kept pivots;
    bool fixed_size = false, stabilized = false;

    bool within() const { return pivots == Kept::factors_within; }
    /// With its identity blocks.
    Dense z(const Cut& a, const Built& f) const;
    /// The block diagonal matrix of the pivot blocks.
    Dense p(const Cut& a, const Built& f, int format = 0) const;
    /// Z P^-1 Z^T
    Dense m(const Cut& a, const Built& f, int format = 0) const;
};

extern const Builder bs1, bs2, vce, vcl, vcm, sv3s, rif;
inline const Builder* const builders[] = {&bs1, &bs2, &vce, &vcl, &vcm, &sv3s, &rif};

/// Of a matrix whose leading minors are not singular.
Dense inverse(Dense m);
Dense upper_part(Dense m);

}  // namespace torvenix::testing

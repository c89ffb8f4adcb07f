// The column loop of the block approximate inverses. Block column i begins as a block unit column and is made
// conjugate to the finished columns that it meets, the earliest first; whole blocks are dropped after every update.
// The members of the family say how products are formed and where the pivot blocks P_i are kept.
#pragma once

#include "kx4/ainv/blocks/storage.h"
#include "kx4/ainv/left/conjugation.h"
#include "kx4/sparse/dense_blocks.h"

namespace torvenix {

/// What a builder tells of its factor Z.
struct BlockCounts {
    int blocks, values, growths, modifications;

    void hand_over(int& nzblk, int& nzent, int& nrealloc, int& ndmod) const {
        nzblk = blocks, nzent = values, nrealloc = growths, ndmod = modifications;
    }
};

class BlockConjugation {
public:
    /// What a member of the family is.
    struct Method {
        std::string_view routine;
        double (*norm)(int count, creals values);  ///< of a block, for dropping
        Products products;
    };
    /// What its caller chooses.
    struct Options {
        int level, unit;
        double drop_tolerance;
        int dropping;
    };

    BlockConjugation(const BlockedMatrix& a, const Method& method, const Options& options,
                     const BlockArrays& arrays);
    virtual ~BlockConjugation() = default;

    /// Builds Z, once.
    BlockCounts run();

protected:
    /// g := A(j,:) z_i or z_j^T A z_i for the working column z_i; with j = i that is P_i. g arrives as zero.
    virtual void multiply(int j, reals g) = 0;
    /// g := P_j^-1 g
    virtual void solve(int j, reals g) = 0;
    /// W_k -= Z(k,j) g in the working column; W_k is `fill` when it has just come in.
    virtual void subtract(int k, int j, creals z_kj, creals g, bool fill) = 0;
    /// Keeps P_i for the columns to come. False cuts the working column back to its diagonal block.
    virtual bool keep_pivot(int i, reals pivot) = 0;
    /// The "integers" or the "reals" of Z have a new length.
    virtual void tell_growth(std::string_view /*what*/, int /*room*/) {}

    const BlockedMatrix& a;
    Options options;
    BlockStore z;
    BlockColumn column;
    int modifications = 0;

private:
    reals product(int j);
    void update(int j, creals g);
    bool drops(double norm, double threshold, bool fill) const;
    bool finish(int i);
    void store(int i, int blocks);
    void tell_progress(int i, bool cut) const;

    Method method_;
    bool relative_;  // dropping
    PartnerSearch partners_;
    Array<double> product_;
};

/// Solves with an upper Cholesky factor for every column of g.
void solve_columns(creals factor, int order, reals g, int job = both_halves);

}  // namespace torvenix

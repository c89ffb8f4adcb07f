// What the block builders work on: the matrix, the block column under construction and the factor that grows.
// Every block is dense and stored by columns.
#pragma once

#include <algorithm>
#include <cstdint>

#include "kx4/ainv/left/factor.h"
#include "kx4/ainv/left/work_column.h"

namespace torvenix {

/// Block p of block row r lies in block column ja(p) and begins at a(bpos(p)).
struct BlockedMatrix {
    BlockedMatrix(int nb, cints ia, cints ja, creals a, cints bsize, cints bpos);

    Compressed pattern() const { return {ia, ja}; }
    /// The number of values in a block (r, c).
    std::int64_t area(int r, int c) const { return std::int64_t{bsize(r)} * bsize(c); }
    creals block(int r, int p) const { return a.part(bpos(p), area(r, ja(p))); }

    int nb;
    cints ia, ja;
    creals a;
    cints bsize, bpos;
    std::int64_t largest;  ///< block order
};

/// The blocks of one block column, its diagonal block first, each with its norm. Slots are taken as the list grows.
class BlockColumn {
public:
    explicit BlockColumn(const BlockedMatrix& a) : a_(a), place_(a.nb, absent), index_(a.nb), norm_(a.nb) {}

    /// Forgets the column before, and begins column i with the identity.
    void begin(int i);
    int own_index() const { return own_; }
    int width() const { return a_.bsize(own_); }
    int size() const { return size_; }
    cints indices() const { return index_.part(1, size_); }

    bool holds(int k) const { return place_(k) != absent; }
    bool meets(cints indices) const {
        return std::any_of(indices.begin(), indices.end(), [&](int k) { return holds(k); });
    }
    reals block(int k) { return values_.part((place_(k) - 1) * slot_ + 1, a_.area(k, own_)); }
    double& norm(int k) { return norm_(k); }
    double mean_norm() const;

    /// Block k joins the list, all zero. Views of the other blocks end here.
    void append(int k);
    /// The last block takes the place of block k.
    void remove(int k);

private:
    static constexpr int absent = 0;

    const BlockedMatrix& a_;
    int own_ = 0, size_ = 0;
    std::int64_t slot_ = 0;  // holds the tallest block of this column
    Array<int> place_, index_;
    Array<double> norm_, values_;
};

/// The caller's side of a factor: ind and pos have the length `index_room`, val the length `value_room`.
struct BlockArrays {
    Array<int>&ptr, &ind, &pos;
    Array<double>& val;
    int &index_room, &value_room;
};

/// A factor that is stored block column by block column, in new arrays that grow.
class BlockStore {
public:
    BlockStore(std::string_view routine, const BlockedMatrix& a, const BlockArrays& arrays);

    int blocks() const { return blocks_; }
    int values() const { return values_; }
    int growths() const { return growths_; }
    int index_room() const { return arrays_.index_room; }
    int value_room() const { return arrays_.value_room; }

    cints indices(int j) const { return arrays_.ind.part(arrays_.ptr(j), arrays_.ptr(j + 1) - arrays_.ptr(j)); }
    /// Block m of the finished column j.
    creals block(int j, int m) const {
        const int q = arrays_.ptr(j) + m - 1;
        return arrays_.val.part(arrays_.pos(q), a_.area(arrays_.ind(q), j));
    }

    /// Room for `more` in step i; true when the arrays had to grow. They are doubled, but by no more than half of
    /// what the columns to come could need, and by `least` at least. A need beyond the integers is error 1603.
    bool room_for_blocks(int i, std::int64_t more, std::int64_t least);
    bool room_for_values(int i, std::int64_t more, std::int64_t least);
    /// A block of the column that is open; `close` ends that column.
    void append(int index, creals block);
    void close(int j) { arrays_.ptr(j + 1) = blocks_ + 1; }

private:
    double blocks_to_come(std::int64_t i) const;
    std::int64_t increment(int room, std::int64_t need, std::int64_t least, double most) const;

    std::string_view routine_;
    const BlockedMatrix& a_;
    BlockArrays arrays_;
    int blocks_ = 0, values_ = 0, growths_ = 0;
};

}  // namespace torvenix

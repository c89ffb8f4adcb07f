/*
 * Holds the working column of a block inverse and the growing arrays of its finished columns.
 * BlockColumn keeps blocks in slots of equal size with an index from block row to slot, so a
 * lookup needs no search. BlockStore appends finished blocks to the caller's arrays. Room must be
 * made before an append, which does not check for it.
 */
#include "kx4/ainv/blocks/storage.h"

#include "kx4/common/errors.h"
#include "kx4/common/growth.h"
#include "kx4/common/vectors.h"
#include "kx4/sparse/dense_blocks.h"

namespace torvenix {

BlockedMatrix::BlockedMatrix(int nb, cints ia, cints ja, creals a, cints bsize, cints bpos)
    : nb(std::max(nb, 0)), ia(ia), ja(ja), a(a), bsize(bsize), bpos(bpos), largest(imaxv(nb, bsize)) {}

// The marks of the previous column are erased through its index list, so the cost depends on its
// blocks and not on nb. This must precede the reset of size_. A slot fits the tallest block at the
// new width.
void BlockColumn::begin(int i) {
    for (const int k : indices()) place_(k) = absent;
    size_ = 0;
    own_ = i;
    slot_ = a_.largest * width();
    append(i);
    dgdset(width(), width(), 1, block(i));
}

// begin puts in the own block, so a column that has begun does not divide by zero.
double BlockColumn::mean_norm() const {
    double sum = 0;
    for (const int k : indices()) sum += norm_(k);
    return sum / size_;
}

// The resize may move the values, so views of blocks taken earlier must not be used afterwards.
void BlockColumn::append(int k) {
    place_(k) = ++size_;
    index_(size_) = k;
    values_.resize(size_ * slot_);
    std::ranges::fill(block(k), 0.0);
}

// The last block fills the gap, so the order changes: taking 3 from 7, 3, 5, 9 leaves 7, 9, 5. The
// view of the last block is taken before its place is overwritten.
void BlockColumn::remove(int k) {
    const int last = index_(size_--);
    if (last != k) {
        const creals moved = block(last);
        place_(last) = place_(k);
        index_(place_(k)) = last;
        std::ranges::copy(moved, block(last).begin());
    }
    place_(k) = absent;
}

// The caller's arrays are replaced, so their old contents are lost, and negative lengths count as
// zero.
BlockStore::BlockStore(std::string_view routine, const BlockedMatrix& a, const BlockArrays& arrays)
    : routine_(routine), a_(a), arrays_(arrays) {
    arrays.index_room = std::max(arrays.index_room, 0);
    arrays.value_room = std::max(arrays.value_room, 0);
    arrays.ptr = Array<int>(std::int64_t{a.nb} + 1);
    arrays.ind = Array<int>(arrays.index_room);
    arrays.pos = Array<int>(arrays.index_room);
    arrays.val = Array<double>(arrays.value_room);
    arrays.ptr(1) = 1;
}

bool BlockStore::room_for_blocks(int i, std::int64_t more, std::int64_t least) {
    int& room = arrays_.index_room;
    if (blocks_ + more <= room) return false;
    const std::int64_t by = increment(room, blocks_ + more, least, 0.5 * blocks_to_come(i));
    // Both arrays grow by the same step from the old length, so room may change only with the
    // second call. Together they count as one growth.
    realloci(arrays_.pos, room, by);
    room = static_cast<int>(realloci(arrays_.ind, room, by));
    ++growths_;
    return true;
}

bool BlockStore::room_for_values(int i, std::int64_t more, std::int64_t least) {
    int& room = arrays_.value_room;
    if (values_ + more <= room) return false;
    const double most = 0.5 * a_.largest * a_.largest * blocks_to_come(i);
    room = static_cast<int>(reallocr(arrays_.val, room, increment(room, values_ + more, least, most)));
    ++growths_;
    return true;
}

/// All blocks of the matrix but the triangle that is finished before step i.
double BlockStore::blocks_to_come(std::int64_t i) const {
    // With nb = 4 and i = 3, 16 - 3 = 13 blocks remain.
    return static_cast<double>(std::int64_t{a_.nb} * a_.nb - i * (i - 1) / 2);
}

// Doubles the length, but by no more than `most` and no less than `least`, and reaches at least
// `need`. Room 100, need 101, least 10 and most 30 give 30. The test for space also keeps the
// lower bound of the clamp below the upper one.
std::int64_t BlockStore::increment(int room, std::int64_t need, std::int64_t least, double most) const {
    constexpr std::int64_t longest = std::numeric_limits<int>::max();
    if (need >= longest) fail_for_space(routine_);  // a pointer lies behind the last entry
    const auto doubling = static_cast<std::int64_t>(std::min<double>(room, most));
    return std::clamp(room + std::max(least, doubling), need, longest) - room;
}

// The position is noted before values_ moves on, so it points to the first value of this block.
void BlockStore::append(int index, creals block) {
    arrays_.ind(++blocks_) = index;
    arrays_.pos(blocks_) = values_ + 1;
    std::ranges::copy(block, arrays_.val.part(values_ + 1, block.size()).begin());
    values_ += static_cast<int>(block.size());
}

}  // namespace torvenix

#include "kx4/ordering/block_orderings.h"

#include <cmath>

#include "kx4/common/errors.h"
#include "kx4/matching/block_partitioner.h"
#include "kx4/matching/graph_helpers.h"

namespace torvenix {

void tpablc(int n, int& nblocks, double alpha, double beta, double gamma, int minb, int maxb, cints ia, cints ja,
            creals a, ints bsize, ints perm) {
    csr_blockpart(alpha, beta, gamma, minb, maxb, n, nblocks, ia, ja, a, bsize, perm);
}

namespace {

struct Rule {
    double alpha, beta, gamma;
    int minb, maxb;
};

/// Blocks grow breadth-first: the neighbours of their vertices queue up to be tested.
class BlockOrdering {
public:
    BlockOrdering(int n, cints ia, cints ja, creals a, const Rule& rule, ints bsize, ints perm)
        : n_(n), ia_(ia), ja_(ja), a_(a), rule_(rule), bsize_(bsize), perm_(perm) {
        offdcnt(n, ia, degree_);
    }
    int run();

private:
    enum State : char { unplaced, queued, placed };

    void place(int v);
    void meet_neighbours(int v);
    void test(int v);
    void close_block();

    const int n_;
    const cints ia_, ja_;
    const creals a_;
    const Rule& rule_;
    const ints bsize_, perm_;

    Array<int> degree_ = Array<int>(n_);
    Array<char> state_ = Array<char>(n_, unplaced);
    Array<int> queue_ = Array<int>(n_);  // circular
    int head_ = 1, waiting_ = 0;
    /// How often a vertex was met as a neighbour while it waited. It keeps what it had when it is rejected.
    Array<int> met_ = Array<int>(n_, 0);

    int blocks_ = 0, count_ = 0, last_ = 0;    // vertices placed, and at the end of the block before
    Array<int> block_of_ = Array<int>(n_, 0);  // counted from 1
    Array<int> seen_by_ = Array<int>(n_, 0);   // the last block with an entry that leads to a vertex,
    Array<int> entries_to_ = Array<int>(n_);   // and how many it has
    double entries_ = 0, density_ = 0;         // entries that connect vertices of the block
};

void BlockOrdering::place(int v) {
    const int block = blocks_ + 1;
    perm_(++count_) = v;
    state_(v) = placed;
    block_of_(v) = block;
    for (int k = ia_(v); k < ia_(v + 1); ++k) {
        const int j = ja_(k);
        if (seen_by_(j) != block) {
            seen_by_(j) = block;
            entries_to_(j) = 0;
        }
        ++entries_to_(j);
    }
}

void BlockOrdering::meet_neighbours(int v) {
    for (int k = ia_(v); k < ia_(v + 1); ++k) {
        const int j = ja_(k);
        if (state_(j) == placed) continue;
        if (state_(j) == unplaced) {
            state_(j) = queued;
            queue_((head_ - 1 + waiting_++) % n_ + 1) = j;
        }
        ++met_(j);
    }
}

/// Takes a waiting vertex into the block or sends it back.
void BlockOrdering::test(int v) {
    const int block = blocks_ + 1;
    const double size = count_ - last_ + 1;  // with v
    bool strong = size == 1;
    double entries = entries_;
    if (seen_by_(v) == block) entries += entries_to_(v);
    for (int k = ia_(v); k < ia_(v + 1); ++k) {
        if (ja_(k) == v || block_of_(ja_(k)) != block) continue;
        ++entries;
        strong |= static_cast<float>(std::abs(a_(k))) > rule_.gamma;
    }
    const double density = size == 1 ? 0 : entries / (size * size - size);
    const bool dense = rule_.alpha * density_ <= density;
    const bool accepted =
        size < rule_.minb || strong && (dense || static_cast<double>(met_(v)) / degree_(v) >= rule_.beta);
    if (!accepted) {
        state_(v) = unplaced;
        return;
    }
    place(v);
    meet_neighbours(v);
    entries_ = entries;
    density_ = size == 1 ? 0.001 : density;
}

void BlockOrdering::close_block() {
    bsize_(++blocks_) = count_ - last_;
    last_ = count_;
    entries_ = density_ = 0;
}

int BlockOrdering::run() {
    for (int seed = 1; seed <= n_; ++seed) {
        if (state_(seed) != unplaced) continue;
        place(seed);
        meet_neighbours(seed);
        while (waiting_ > 0) {
            do {
                const int v = queue_(head_);
                test(v);
                head_ = head_ % n_ + 1;
                --waiting_;
            } while (waiting_ > 0 && count_ - last_ < rule_.maxb);
            if (waiting_ == 0) break;
            close_block();  // what still waits begins the next one
            for (int w = 0; w < waiting_; ++w) met_(queue_((head_ - 1 + w) % n_ + 1)) = 0;
        }
        close_block();
    }
    return blocks_;
}

}  // namespace

void tpablf(int n, int& nblocks, double alpha, double beta, double gamma, int minb, int maxb, cints ia, cints ja,
            creals a, ints bsize, ints perm) try {
    const Rule rule{alpha, beta, gamma, minb, maxb};
    nblocks = BlockOrdering(n, ia, ja, a, rule, bsize, perm).run();
} catch (const std::bad_alloc&) { fail("tpablf", " allocation error", 8); }

}  // namespace torvenix

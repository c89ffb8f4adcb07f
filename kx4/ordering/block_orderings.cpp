#include "kx4/ordering/block_orderings.h"

#include <cmath>

#include "kx4/common/errors.h"
#include "kx4/matching/block_partitioner.h"
#include "kx4/matching/graph_helpers.h"
#include "kx4/sparse/transpose.h"

namespace torvenix {

void tpablc(int n, int& nblocks, double alpha, double beta, double gamma, int minb, int maxb, cints ia, cints ja,
            creals a, ints bsize, ints perm) {
    csr_blockpart(alpha, beta, gamma, minb, maxb, n, nblocks, ia, ja, a, bsize, perm);
}

namespace {

/// How a vertex is connected with the block that it has met last.
struct Connection {
    int block = 0;
    int entries = 0;      ///< in both directions
    bool strong = false;  ///< an entry of its own row exceeds gamma
};

/// Blocks grow breadth-first: the neighbours of their vertices queue up to be tested.
struct BlockOrdering {
    const int n;
    const double alpha, beta, gamma;
    const int minb, maxb;
    const cints ia, ja;         // the matrix by rows
    const cints columns, rows;  // and by columns
    const creals values;
    const cints degree;
    const ints bsize, perm;

    enum State : char { unplaced, queued, placed };
    Array<char> state = Array<char>(n, unplaced);
    Array<int> queue = Array<int>(n);  // circular
    int head = 1, waiting = 0;
    /// How often a vertex was met as a neighbour while it waited, and the block that met it last. A new block
    /// counts anew for those that wait, but not for those that were rejected.
    Array<int> met = Array<int>(n, 0), met_by = Array<int>(n, 0);

    int block = 1, count = 0, last = 0;  // the open block; vertices placed, and at the end of the block before
    double entries = 0, density = 0;     // entries that connect vertices of the open block
    Array<Connection> connections = Array<Connection>(n, Connection());

    int run();

private:
    Connection& connection(int v) {
        if (connections(v).block != block) connections(v) = {block};
        return connections(v);
    }
    int& times_met(int waiting_vertex) {
        if (met_by(waiting_vertex) != block) {
            met_by(waiting_vertex) = block;
            met(waiting_vertex) = 0;
        }
        return met(waiting_vertex);
    }
    void place(int v);
    void meet_neighbours(int v);
    void test(int v);
    void close_block();
};

void BlockOrdering::place(int v) {
    perm(++count) = v;
    state(v) = placed;
    for (int k = ia(v); k < ia(v + 1); ++k) ++connection(ja(k)).entries;
    for (int k = columns(v); k < columns(v + 1); ++k) {
        Connection& other = connection(rows(k));
        ++other.entries;
        other.strong |= static_cast<float>(std::abs(values(k))) > gamma;
    }
}

void BlockOrdering::meet_neighbours(int v) {
    for (int k = ia(v); k < ia(v + 1); ++k) {
        const int j = ja(k);
        if (state(j) == placed) continue;
        if (state(j) == unplaced) {
            state(j) = queued;
            queue((head - 1 + waiting++) % n + 1) = j;
            met_by(j) = block;
        }
        ++times_met(j);
    }
}

/// Takes a waiting vertex into the block or sends it back.
void BlockOrdering::test(int v) {
    const double size = count - last + 1;  // with v
    const Connection& with_block = connection(v);
    const double joined = entries + with_block.entries, new_density = size == 1 ? 0 : joined / (size * size - size);
    const double share = static_cast<double>(times_met(v)) / degree(v);
    const bool close = alpha * density <= new_density || share >= beta;
    if (size > 1 && size >= minb && !(with_block.strong && close)) {
        state(v) = unplaced;
        return;
    }
    place(v);
    meet_neighbours(v);
    entries = joined;
    density = size == 1 ? 0.001 : new_density;
}

void BlockOrdering::close_block() {
    bsize(block++) = count - last;
    last = count;
    entries = density = 0;
}

int BlockOrdering::run() {
    for (int seed = 1; seed <= n; ++seed) {
        if (state(seed) != unplaced) continue;
        place(seed);
        meet_neighbours(seed);
        while (waiting > 0) {
            do {
                const int v = queue(head);
                test(v);
                head = head % n + 1;
                --waiting;
            } while (waiting > 0 && count - last < maxb);
            if (waiting == 0) break;
            close_block();  // what still waits begins the next one
        }
        close_block();
    }
    return block - 1;
}

}  // namespace

void tpablf(int n, int& nblocks, double alpha, double beta, double gamma, int minb, int maxb, cints ia, cints ja,
            creals a, ints bsize, ints perm) try {
    const int entries = ia(n + 1) - 1;
    Array<int> columns(n + 1), rows(entries), degree(n);
    Array<double> values(entries);
    csrtrn(n, n, ia, ja, a, columns, rows, values);
    offdcnt(n, ia, degree);
    BlockOrdering ordering{n, alpha, beta, gamma, minb, maxb, ia, ja, columns, rows, values, degree, bsize, perm};
    nblocks = ordering.run();
} catch (const std::bad_alloc&) { fail_to_allocate("tpablf"); }

}  // namespace torvenix

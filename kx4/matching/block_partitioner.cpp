/*
 * Orders the rows of a sparse matrix so that well connected ones stand together, and cuts the
 * order into blocks. `csr_blockpart` turns the matrix into a graph, finds its strongly connected
 * components and lets `Partitioner` fill `perm` and `bsize` component by component; each stage
 * only reads the results of those before it. Vertices and positions count from 1, which leaves 0
 * free for none. Apart from this, `bp_comps` finds the components of an adjacency structure, and
 * two functions print numbered error messages.
 */
#include "kx4/matching/block_partitioner.h"

#include <algorithm>
#include <cmath>
#include <string>

#include "kx4/common/vectors.h"
#include "kx4/platform/channels.h"
#include "kx4/platform/console.h"
#include "kx4/platform/process.h"
#include "kx4/sparse/transpose.h"

namespace torvenix {

// `block` counts from 0 and is printed one higher. A code outside 1 to 19 prints nothing but
// reaches `end_process` too. Codes 1 and 2 both hand it 1, code 18 hands it 17.
void bp_fatal(int code, int block) {
    static constexpr std::string_view messages[] = {
        "Out of work space for minimum degree ordering in block %d\n",
        "Out of memory in SNF for storage of factors of block %d\n",
        "Null pivot found in SNF for block %d\n",
        "Out of memory in NNF for storage of upper triangular factor of block %d\n",
        "Out of memory in NNF for storage of lower triangular factor of block %d\n",
        "Null pivot found in NNF for block %d\n",
        "Duplicate entry found in SSF in block %d\n",
        "Out of memory in SSF for storage of factors of block %d\n",
        "Null row found in NSF in block %d\n",
        "Duplicate entry found in NSF in block %d\n",
        "Out of memory in NSF for storage of pointers to lower triangular factor of block %d\n",
        "Out of memory in NSF for storage of pointers to upper triangular factor of block %d\n",
        "Null pivot found in NSF in block %d\n",
        "Factorization in DGECO shows block %d is singular\n",
        "Null row error in Markowitz on block %d\n",
        "Null column error in Markowitz on block %d\n",
        "No transversal exists for block %d\n",
        "Memory limits exceeded -- expand memory space\n",
        "Error found in stack POP utility\n",
    };
    if (code >= 1 && code <= 19) {
        std::string message(messages[code - 1]);
        if (const size_t at = message.find("%d"); at != message.npos)
            message.replace(at, 2, std::to_string(block + 1));
        write_to_error_stream(message);
    }
    end_process(std::max(1, code - 1));
}

void bp_inerr(int code, int row) {
    static constexpr std::string_view messages[] = {
        ": empty block\n",
        ": invalid row number\n",
        ": row belongs to another block\n",
        " not specified to be in a block\n",
        ": unexpected end of file\n",
        ": illegal row or column specified\n",
        ": illegal row or column specified\n",
        ": duplicate entry specified\n",
        ": illegal block method specified\n",
        ": illegal diagonal block solution method specified\n",
        ": illegal matrix type specified\n",
    };
    if (code < 1 || code > 11) return;
    const std::string number(code == 4 ? "    : row " + std::to_string(row) : std::string(fixed(row, 4)));
    write_to_error_stream(number + std::string(messages[code - 1]));
    if (code == 11) write_to_error_stream(number + std::string(messages[9 - 1]));
    // After the other codes the function returns and its caller goes on, as `copy_entries` does
    // after a duplicate.
    if (code == 5 || code >= 9) end_process(code - 1);
}

// A breadth-first search in which `members` is also the queue: m reads it while `end` appends. The
// adjacency must list each edge at both ends, or a component may be split. With three vertices and
// the edge 1-3, `members` becomes 1, 3, 2 and `first` becomes 1, 3, 4; `first` needs room for n +
// 1 entries.
int bp_comps(int n, cints xadj, cints adjncy, ints first, ints members) {
    Array<bool> found(n, false);
    int count = 0, end = 1;
    first(1) = 1;
    for (int start = 1; start <= n; ++start) {
        if (found(start)) continue;
        write_text(screen, "New component with vertex ", std::to_string(start));
        found(start) = true;
        members(end) = start;
        for (int m = end++; m < end; ++m)
            for (int k = xadj(members(m)); k < xadj(members(m) + 1); ++k) {
                if (found(adjncy(k))) continue;
                found(adjncy(k)) = true;
                members(end++) = adjncy(k);
            }
        first(++count + 1) = end;
    }
    return count;
}

namespace {

/// The graph of a matrix: vertices v and w are neighbours when a_vw or a_wv is not zero. Neighbours ascend.
struct MatrixGraph {
    int n;
    Array<int> first = Array<int>(n + 1);
    Array<int> neighbour;
    Array<double> into, out_of;  ///< a_wv and a_vw for v and its neighbour w

    MatrixGraph(int n, cints ia, cints ja, creals a);
    int entries(int k) const { return (into(k) != 0) + (out_of(k) != 0); }
};

/// Copies the nonzero entries off the diagonal and reports what is wrong with a row.
void copy_entries(int n, cints ia, cints ja, creals a, Array<int>& ib, Array<int>& jb, Array<double>& b) {
    // The last row in which a column was seen. Comparing with the row number makes it unnecessary
    // to clear the array for each row.
    Array<int> last_row(n, 0);
    int next = 1;
    for (int i = 1; i <= n; ++i) {
        ib(i) = next;
        for (int k = ia(i); k < ia(i + 1); ++k) {
            const int j = ja(k);
            // Such a column would index `last_row` out of its range.
            if (j < 1 || j > n) {
                write_text(screen, "ILLEGAL_ROW ", std::to_string(j), " ", std::to_string(i));
                continue;
            }
            if (j == i || a(k) == 0) continue;
            if (last_row(j) == i) {
                bp_inerr(8, i);
                continue;
            }
            last_row(j) = i;
            jb(next) = j;
            b(next++) = a(k);
        }
    }
    ib(n + 1) = next;
}

MatrixGraph::MatrixGraph(int n, cints ia, cints ja, creals a) : n(n) {
    const std::int64_t room = ia(n + 1) - 1;
    Array<int> rows(n + 1), rows_of(room), columns(n + 1), columns_of(room);
    Array<double> values(room), transposed(room);
    copy_entries(n, ia, ja, a, rows, rows_of, values);
    // The merge below needs rows and columns in ascending order, and the rows may come unsorted.
    // Transposing twice sorts them and yields the columns on the way.
    trnrec(n, n, rows, rows_of, values, columns, columns_of, transposed);
    trnrec(n, n, columns, columns_of, transposed, rows, rows_of, values);  // sorted now

    // An entry gives at most two neighbour records, one from its row and one from its column.
    neighbour.resize(2 * room);
    into.resize(2 * room);
    out_of.resize(2 * room);
    int next = 1;
    for (int v = 1; v <= n; ++v) {
        first(v) = next;
        for (int r = rows(v), c = columns(v); r < rows(v + 1) || c < columns(v + 1); ++next) {
            // n + 1 stands for an exhausted list and loses against any vertex. A row with 2 and 5
            // and a column with 5 and 7 give the neighbours 2, 5 and 7, where 5 gets both values
            // and the others one value and a zero.
            const int in_row = r < rows(v + 1) ? rows_of(r) : n + 1;
            const int in_column = c < columns(v + 1) ? columns_of(c) : n + 1;
            neighbour(next) = std::min(in_row, in_column);
            out_of(next) = in_row <= in_column ? values(r++) : 0;
            into(next) = in_column <= in_row ? transposed(c++) : 0;
        }
    }
    first(n + 1) = next;
}

/// Strongly connected components in the order in which a depth-first search closes them.
struct Components {
    // A vertex without neighbours is in no component and keeps 0 in `component_of`.
    Array<int> members, first, component_of;

    explicit Components(const MatrixGraph& g);
    int count() const { return static_cast<int>(first.size()) - 1; }
    int size(int c) const { return first(c + 1) - first(c); }
};

// Tarjan's algorithm without recursion: `parent` holds the path back and `next` the place where
// the scan of a vertex resumes, so a long path does not exhaust the call stack.
Components::Components(const MatrixGraph& g) : component_of(g.n, 0) {
    const int n = g.n;
    Array<int> index(n, 0), low(n), next(n), parent(n), stack;
    Array<bool> on_stack(n, false);
    int visited = 0;
    first.append(1);
    for (int start = 1; start <= n; ++start) {
        if (index(start) != 0 || g.first(start) == g.first(start + 1)) continue;
        parent(start) = 0;
        for (int v = start; v != 0;) {
            if (index(v) == 0) {
                index(v) = low(v) = ++visited;
                next(v) = g.first(v);
                stack.append(v);
                on_stack(v) = true;
            }
            int k = next(v);
            for (; k < g.first(v + 1); ++k) {
                // Follows the entries in one direction only; the components are the same for
                // either, though their order need not be.
                if (g.into(k) == 0) continue;
                const int w = g.neighbour(k);
                if (index(w) == 0) break;
                // Vertices of closed components have left the stack and must not lower `low`.
                if (on_stack(w)) low(v) = std::min(low(v), index(w));
            }
            next(v) = k + 1;
            if (k < g.first(v + 1)) {
                parent(g.neighbour(k)) = v;
                v = g.neighbour(k);
                continue;
            }
            if (low(v) == index(v)) {
                for (int w = 0; w != v;) {
                    w = stack(stack.size());
                    stack.resize(stack.size() - 1);
                    on_stack(w) = false;
                    // `first` has one entry more than there are closed components, so its size is
                    // the number of the one being closed. It may grow only after this loop.
                    component_of(w) = static_cast<int>(first.size());
                    members.append(w);
                }
                first.append(static_cast<int>(members.size()) + 1);
            }
            if (parent(v) != 0) low(parent(v)) = std::min(low(parent(v)), low(v));
            v = parent(v);
        }
    }
}

/// Vertices in a row, linked through arrays that all rows share: a vertex stands in one of them at most.
struct Links {
    Array<int> before, behind;
};
// Removal takes the same time anywhere in the row, but the vertex must stand in this row, or the
// ends of the wrong one may change.
class Row {
public:
    explicit Row(Links& links) : links_(links) {}
    int front() const { return front_; }  ///< 0 when the row is empty
    void append(int v) {
        links_.before(v) = back_;
        links_.behind(v) = 0;
        (back_ ? links_.behind(back_) : front_) = v;
        back_ = v;
    }
    void remove(int v) {
        const int before = links_.before(v), behind = links_.behind(v);
        (before ? links_.behind(before) : front_) = behind;
        (behind ? links_.before(behind) : back_) = before;
    }

private:
    Links& links_;
    int front_ = 0, back_ = 0;
};

/// Grows blocks piece by piece: a piece begins with a seed and takes vertices of the same component that are
/// connected with it well enough.
struct Partitioner {
    // alpha limits the loss of density when a vertex joins, beta is the share of its entries that
    // must lead into the piece, and gamma is the size that one of them must exceed.
    const double alpha, beta, gamma;
    const int minb, maxb;
    const MatrixGraph& g;
    const Components& components;
    const ints bsize, perm;

    int blocks = 0, placed = 0;
    int block_start = 0, piece_start = 0;  // vertices placed before the open block, and before the growing piece
    // `place` holds the position in `perm` once a vertex has one, so a positive value means
    // placed.
    enum : int { unplaced = 0, is_candidate = -1 };
    Array<int> place = Array<int>(g.n, unplaced);
    Array<int> degree =
        Array<int>(g.n, 0);  // entries that connect a vertex with the unplaced rest of its component
    Array<int> connection = Array<int>(g.n, 0);    // those that lead into the growing piece
    Array<bool> strong = Array<bool>(g.n, false);  // one of them exceeds gamma
    Links links = {Array<int>(g.n), Array<int>(g.n)};
    Row rest = Row(links), candidates = Row(links);  // of the component at work

    int run();

private:
    template <class Visit>
    void for_each_neighbour(int v, Visit visit) const {
        for (int k = g.first(v); k < g.first(v + 1); ++k)
            if (components.component_of(g.neighbour(k)) == components.component_of(v)) visit(g.neighbour(k), k);
    }
    void append(int v) {
        perm(++placed) = v;
        place(v) = placed;
    }
    int open_size() const { return placed - block_start; }
    void close_block() {
        if (open_size() == 0) return;
        bsize(++blocks) = open_size();
        block_start = placed;
    }
    void add(int v);
    bool fits(int v, double& entries) const;
    int next_fitting(double& entries);
    void release_piece();
};

/// Takes a vertex into the piece; its neighbours become candidates.
void Partitioner::add(int v) {
    append(v);
    for_each_neighbour(v, [&](int w, int k) {
        // A vertex turned down earlier is unplaced again, with its connection kept, and gets
        // another chance when a further neighbour joins.
        if (place(w) == unplaced) {
            rest.remove(w);
            candidates.append(w);
            place(w) = is_candidate;
        }
        connection(w) += g.entries(k);
        strong(w) |= std::abs(g.into(k)) > gamma || std::abs(g.out_of(k)) > gamma;
    });
}

/// Whether a candidate may join the piece, which `entries` connect; they grow by its own then.
bool Partitioner::fits(int v, double& entries) const {
    // No entry leads to the piece or to the unplaced rest of its component, so it may go anywhere.
    // This also keeps a zero divisor from the share below.
    if (degree(v) == 0) return true;
    const double size = placed - piece_start;
    // The piece is empty when only candidates were left over from a full block. They go back to
    // the rest, and the next round takes its seed there.
    if (size == 0) return false;
    const double joined = entries + connection(v);
    // Entries present over entries possible off the diagonal. With size 3 and 4 entries the
    // density is 4/6; a vertex with 2 connections makes it 6/12, which passes for alpha up to
    // 0.75.
    const double density = size == 1 ? 0 : entries / (size * (size - 1));
    const bool dense = alpha * density <= joined / (size * (size + 1));
    if (!dense && !(static_cast<double>(connection(v)) / degree(v) >= beta)) return false;
    if (strong(v)) entries = joined;
    return strong(v);
}

/// Takes the first candidate that fits off their row; those before it go back to the rest. 0 when none fits.
int Partitioner::next_fitting(double& entries) {
    while (const int v = candidates.front()) {
        candidates.remove(v);
        if (fits(v, entries)) return v;
        place(v) = unplaced;
        rest.append(v);
    }
    return 0;
}

// Runs once per piece, before `piece_start` moves. Entries into the piece no longer count towards
// the unplaced rest, and the counters of its unplaced neighbours start afresh.
void Partitioner::release_piece() {
    for (int p = piece_start + 1; p <= placed; ++p)
        for_each_neighbour(perm(p), [&](int w, int k) {
            if (place(w) > 0) return;
            degree(w) -= g.entries(k);
            connection(w) = 0;
            strong(w) = false;
        });
}

int Partitioner::run() {
    // Vertices without a connection, then those without one in both directions.
    for (int v = 1; v <= g.n; ++v)
        if (g.first(v) == g.first(v + 1)) append(v);
    // If they are too few, they stay in the open block, which the next vertices then join.
    if (open_size() >= minb) close_block();
    for (int c = 1; c <= components.count(); ++c)
        if (components.size(c) == 1) append(components.members(components.first(c)));
    if (open_size() >= minb) close_block();

    for (int v = 1; v <= g.n; ++v) for_each_neighbour(v, [&](int, int k) { degree(v) += g.entries(k); });

    // The seed counts as the first: with maxb = 4 three more vertices join before growth stops.
    int accepted = 1;  // by the open block
    for (int c = 1; c <= components.count(); ++c) {
        if (components.size(c) == 1) continue;
        for (int m = components.first(c); m < components.first(c + 1); ++m) rest.append(components.members(m));
        while (rest.front() || candidates.front()) {
            piece_start = placed;
            if (const int seed = rest.front()) {
                rest.remove(seed);
                add(seed);
            }
            double entries = 0;
            while (const int v = next_fitting(entries)) {
                add(v);
                if (++accepted >= maxb) break;
            }
            release_piece();
            // A block below `minb` stays open and gets the next piece, if need be from another
            // component. The last block may be smaller.
            if (open_size() < minb && placed < g.n) continue;
            close_block();
            accepted = 1;
        }
    }
    close_block();
    return blocks;
}

}  // namespace

void csr_blockpart(double alpha, double beta, double gamma, int minb, int maxb, int n, int& nblocks, cints ia,
                   cints ja, creals a, ints bsize, ints perm) try {
    // The matrix is not read in these cases: minb = 1 gives n blocks of one row, minb = n a single
    // block.
    if (n > 0 && (minb == 1 || minb == n)) {
        nblocks = n / minb;
        std::fill_n(bsize.begin(), nblocks, minb);
        iident(n, perm);
        return;
    }
    const MatrixGraph graph(n, ia, ja, a);
    const Components components(graph);
    nblocks = Partitioner{alpha, beta, gamma, minb, maxb, graph, components, bsize, perm}.run();
} catch (const std::bad_alloc&) { bp_fatal(18, 0); }

}  // namespace torvenix

// Steps for factorizations in dynamic storage of a fixed size: a pool is compacted when it is full, but never
// grows. Updates drop what they change to at most the threshold, and store only fill above it. After a lack of
// room an update is unfinished, but the pools are sound and the work vectors clear.
#pragma once

#include "kx4/ainv/right/kernels.h"

namespace torvenix {

/// Lists that wait in the bucket of their smallest unfinished index. The entries of list u are finished up to place
/// head(u), whose index is that of its bucket. link(k) is the first list in bucket k, link(u) the one after u; 0
/// ends a bucket.
struct aibuckets {
    dspool lists;
    Array<int> head, link;
    int entries = 0;
    int spare = -1;  ///< as in dsfactor
};

/// Divides the head of every list in the bucket of `key` by step.pivot, and opens the empty list `key` with the
/// entry (key, 1). From each of them it then subtracts, behind its head, that head value times the pivot vector,
/// whose indices go through `map`, and moves it to its next bucket; only indices up to nh have one.
///
/// The threshold of a list is the larger of `absolute` and `relative` times its first value. There are nc lists, of
/// which nh have heads. step.jlist names those that were updated; step.mult is left 0.
poolstatus aibkup1(int nh, int nc, aibuckets& buckets, aistep& step, double relative, double absolute, int key,
                   cints map);
/// The same with heads divided by -step.pivot, and with the entry (key, -1 / step.pivot).
poolstatus aibkup2(int nh, int nc, aibuckets& buckets, aistep& step, double relative, double absolute, int key,
                   cints map);

/// Where `aiupdrc` gathers the entries of a block. Its list begins with (block, -1 / pivot) at place first(block),
/// and is given up when the step is done.
struct aicollector {
    dspool lists;
    Array<int> first;
    int entries = 0;  ///< all that were ever gathered
};

/// Column `key` leaves the row lists, and the columns step.jlist lose step.mult times that column, which has 1 in
/// row `key` when it has no entry there. What changes in a row i with mark(i) = block leaves its column, unless it
/// is the diagonal entry: those columns and values are step.jlist and step.mult of the next step. The copy of the
/// pivot column in `step` is left 0.
poolstatus aiupdrc(int n, dsfactor& factor, aistep& step, double tolerance, int key, int block,
                   aicollector& collector, cints mark);

/// step.pivot := the norm of column j with the sign of its entry j, or `replacement` when that is below `small`.
/// Unless unit = n, the column becomes the vector v of a reflection I - beta v v^T, with v(j) = 1, and with
/// v(unit) = 1 where it has no such entry. step.jlist := the other columns c whose product v^T c exceeds `drop`
/// times the pivot, and `small`; step.mult := beta times those products.
void aihhpiv(int n, dsfactor& factor, aistep& step, int j, int unit, double small, double replacement, double drop);

/// B := the rows of A beyond m with values 1; of the others the diagonal, with value 1, and the columns beyond m.
void aiunipt(int n, int m, cints ia, cints ja, creals a, ints ib, ints jb, reals b);

/// Compacts the lists from place `first` on, as dspool::compact does, when m of the n lists have stopped growing.
void dspcmpa(int n, dspool& pool, int first, int m, int& room);
/// The same for a pattern, all of whose lists may grow.
void dspcmpb(int n, dspool& pool, int first, int& room);
/// The Euclidean norm of list j, safe from overflow; pos := the place of its entry j, 0 when it has none.
double dslnorm(const dspool& pool, int j, int& pos);

}  // namespace torvenix

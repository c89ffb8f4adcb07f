#include "kx4/matching/couples.h"

#include <cmath>

#include "kx4/common/errors.h"
#include "kx4/common/session.h"
#include "kx4/platform/channels.h"

namespace torvenix {
namespace {

/// Lists pairs and single vertices, and calls block(size) for each. A mate that does not return the match counts as
/// none, so that perm is a permutation whatever the matching.
template <class Block>
void list_couples(int n, cints mate, ints perm, Block block) {
    int next = 1;
    const auto is_pair = [&](int v) { return mate(v) >= 1 && mate(v) <= n && mate(v) != v && mate(mate(v)) == v; };
    for (int v = 1; v <= n; ++v) {
        if (mate(v) > n) {
            perm(next++) = v;
            block(1);
        } else if (is_pair(v) && mate(v) > v) {
            perm(next++) = mate(v);
            perm(next++) = v;
            block(2);
        }
    }
    for (int v = 1; v <= n; ++v) {
        if (mate(v) > n || is_pair(v)) continue;
        perm(next++) = v;
        block(1);
    }
}

}  // namespace

void cpl2prm(int n, cints mate, ints perm) {
    list_couples(n, mate, perm, [](int) {});
}

void cpl2blk(int n, int& nb, cints mate, ints perm, ints bsize) {
    nb = 0;
    list_couples(n, mate, perm, [&](int size) { bsize(++nb) = size; });
}

void matx2prm(int ns, cints mate, ints perm) {
    const int m = ns / 2;
    if (ns % 2 != 0) write_line(screen, "error in use of matx2prm");
    for (int twin = m + 1; twin <= ns; ++twin) {
        if (mate(twin) <= m || mate(twin) == twin - m) continue;
        // Once: in most graphs many twins are matched with each other.
        if (session().levels.scrlev >= 1) write_line(screen, " strange");
        break;
    }
    cpl2prm2(m, mate, perm);
}

namespace {

/// Gives every vertex the group that join(i) finds among its earlier neighbours, or one of its own.
template <class Join>
void group_vertices(int n, cints ia, int& ngroups, ints group, Join join) {
    ngroups = 0;
    for (int i = 1; i <= n; ++i) {
        group(i) = ia(i + 1) - ia(i) == 1 ? 0 : join(i);
        if (group(i) == 0) group(i) = ++ngroups;
    }
}

/// Columns of row j that row i holds too. mark(column) = i for those of row i, which are marked when need be.
int common_columns(int i, int j, cints ia, cints ja, ints mark) {
    if (mark(ja(ia(i))) != i)
        for (int k = ia(i); k < ia(i + 1); ++k) mark(ja(k)) = i;
    int common = 0;
    for (int k = ia(j); k < ia(j + 1); ++k) common += mark(ja(k)) == i;
    return common;
}

}  // namespace

void eqadj(int n, cints ia, cints ja, int& ngroups, ints group) {
    auto hash = allocated<std::int64_t>("eqadj", n);
    auto mark = allocated<int>("eqadj", n, 0);
    const auto length = [&](int i) { return ia(i + 1) - ia(i); };
    group_vertices(n, ia, ngroups, group, [&](int i) {
        hash(i) = 0;
        for (int k = ia(i); k < ia(i + 1); ++k) hash(i) += ja(k);
        int found = 0;
        for (int k = ia(i); k < ia(i + 1); ++k) {
            const int j = ja(k);
            if (j < i && length(j) == length(i) && hash(j) == hash(i) &&
                common_columns(i, j, ia, ja, mark) == length(j))
                found = group(j);
        }
        return found;
    });
}

void eqadj2(int n, cints ia, cints ja, int& ngroups, ints group, double tau, int maxsize) {
    auto mark = allocated<int>("eqadj2", n, 0);
    auto joined = allocated<int>("eqadj2", n, 0);  // vertices that came to a group after its first one
    const auto length = [&](int i) { return ia(i + 1) - ia(i); };
    group_vertices(n, ia, ngroups, group, [&](int i) {
        int found = 0;
        for (int k = ia(i); k < ia(i + 1); ++k) {
            const int j = ja(k);
            if (j >= i || length(j) != length(i)) continue;
            const int common = common_columns(i, j, ia, ja, mark);
            if (common >= (1 - tau) * (length(i) + length(j) - common) && joined(group(j)) < maxsize)
                found = group(j);
        }
        if (found != 0) ++joined(found);
        return found;
    });
}

void mtchval(int n, cints ia, cints ja, creals a, cints s, reals am, reals ad) {
    for (int i = 1; i <= n; ++i) {
        int k = ia(i);
        while (k < ia(i + 1) && ja(k) != s(i) && ja(k) != i) ++k;
        if (k == ia(i + 1)) am(i) = 0;
        else (ja(k) == s(i) ? am : ad)(i) = std::abs(a(k));
    }
}

}  // namespace torvenix

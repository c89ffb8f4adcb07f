#include "kx4/common/sorts.h"

#include <algorithm>
#include <cmath>
#include <random>
#include <tuple>

namespace torvenix {

namespace {

constexpr int fixed_start = 17;  ///< the widest gap is 2^17 - 1
int log2_start(int n) { return n > 1 ? ilog2up(n) + 1 : 0; }

/// Shell sort with the gaps 2^k - 1 from k = `start` down. `after(x, y)` tells that key x belongs behind key y.
template <class Key, class After, class... Companions>
void shell(int n, int start, After after, View<Key> key, View<Companions>... companion) {
    int sorted = 1;  // a list that arrives in order is common, and no pass would move anything
    while (sorted < n && !after(key(sorted), key(sorted + 1))) ++sorted;
    if (sorted >= n) return;
    for (int k = start; k >= 1; --k) {
        const std::int64_t gap = (std::int64_t{1} << k) - 1;
        if (gap > n / 2) continue;
        for (std::int64_t i = gap + 1; i <= n; ++i) {
            const Key taken = key(i);
            if (!after(key(i - gap), taken)) continue;
            const std::tuple<Companions...> carried(companion(i)...);
            std::int64_t j = i;
            do {
                key(j) = key(j - gap);
                ((companion(j) = companion(j - gap)), ...);
                j -= gap;
            } while (j > gap && after(key(j - gap), taken));
            key(j) = taken;
            std::apply([&](auto... value) { ((companion(j) = value), ...); }, carried);
        }
    }
}

constexpr auto greater = [](int x, int y) { return x > y; };
constexpr auto smaller = [](int x, int y) { return x < y; };
constexpr auto larger_magnitude = [](double x, double y) { return std::abs(x) > std::abs(y); };
constexpr auto smaller_magnitude = [](double x, double y) { return std::abs(x) < std::abs(y); };

/// Brings the ncut largest keys to the front by the passes of a quicksort that follow only the cut. Which of two
/// equal entries stays in front is decided by these passes, and results depend on it.
template <class Key>
void split_largest(int n, reals x, ints ix, int ncut, Key key) {
    if (ncut < 1 || ncut > n) return;
    const auto exchange = [&](int i, int j) {
        std::swap(x(i), x(j));
        std::swap(ix(i), ix(j));
    };
    int first = 1, last = n;
    std::int64_t comparisons = 0;
    while (comparisons <= 50 * std::int64_t{n}) {
        const double pivot = key(x(first));
        int mid = first;
        for (int j = first + 1; j <= last; ++j)
            if (key(x(j)) > pivot) exchange(++mid, j);
        exchange(mid, first);
        if (mid == ncut) return;
        comparisons += last - first;
        if (mid < ncut) first = mid + 1;
        else last = mid - 1;
    }
    // A long run that is sorted or constant: cut in three, it does not cost n^2. Where even that is slow, as with
    // values that rise to a peak and fall, the pivots come from scattered places.
    std::minstd_rand scattered;
    while (true) {
        const double low = std::min(key(x(first)), key(x(last))), high = std::max(key(x(first)), key(x(last)));
        double pivot = std::clamp(key(x(first + (last - first) / 2)), low, high);
        comparisons += last - first;
        if (comparisons > 100 * std::int64_t{n}) pivot = key(x(first + scattered() % (last - first + 1)));
        int above = first, below = last;  // greater before `above`, smaller behind `below`
        for (int j = first; j <= below;) {
            if (key(x(j)) > pivot) exchange(above++, j++);
            else if (key(x(j)) < pivot) exchange(below--, j);
            else ++j;
        }
        if (ncut < above) last = above - 1;
        else if (ncut > below) first = below + 1;
        else return;
    }
}

}  // namespace

void ishsrt(int n, ints a) {  // equal keys that carry nothing look alike, so any method will do
    if (n > 1) std::sort(a.begin(), a.begin() + n);
}
void isrtlg2(int n, ints key, ints comp) { shell(n, log2_start(n), greater, key, comp); }
void isrtic(ints key, ints comp, int n) { shell(n, 10, greater, key, comp); }
void isrtlg3(int n, ints key, ints icomp, reals rcomp) { shell(n, fixed_start, greater, key, icomp, rcomp); }
void isrtrc(int n, ints key, reals x) { shell(n, fixed_start, greater, key, x); }
void isrtdsc(int n, ints key, ints comp) { shell(n, fixed_start, smaller, key, comp); }
void dsrtabs(int n, reals x, ints ix) { shell(n, fixed_start, larger_magnitude, x, ix); }
void isrtabl(int n, reals x, ints i1, ints i2) { shell(n, log2_start(n), larger_magnitude, x, i1, i2); }
void dsrtlga(int n, reals x, ints ix) { shell(n, log2_start(n), smaller_magnitude, x, ix); }
void dsrtlgd(int n, reals x, ints i1, ints i2) { shell(n, log2_start(n), smaller_magnitude, x, i1, i2); }
void dsrtlgr(int n, reals x, reals y, ints iy) { shell(n, log2_start(n), smaller_magnitude, x, y, iy); }

int ilog2up(int n) {
    int steps = 0;
    for (; n > 1; n = n / 2 + n % 2) ++steps;
    return steps;
}

void dqsplt(int n, reals x, ints ix, int ncut) {
    split_largest(n, x, ix, ncut, [](double value) { return value; });
}
void absplit(reals a, ints ind, int n, int ncut) {
    split_largest(n, a, ind, ncut, [](double value) { return std::abs(value); });
}

void imergu(int na, cints la, int nb, cints lb, int& nout, ints out) {
    nout = 0;
    if (na <= 0 || nb <= 0) {
        const cints list = na <= 0 ? lb : la;
        const int length = na <= 0 ? nb : na;
        for (; nout < length; ++nout) out(nout + 1) = list(nout + 1);
        return;
    }
    int last = 0;
    const auto take = [&](int value) {
        if (value > last) out(++nout) = last = value;
    };
    int i = 1, j = 1;
    while (i <= na && j <= nb) take(la(i) <= lb(j) ? la(i++) : lb(j++));
    while (i <= na) take(la(i++));
    while (j <= nb) take(lb(j++));
}

}  // namespace torvenix

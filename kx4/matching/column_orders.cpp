#include "kx4/matching/column_orders.h"

#include "kx4/common/errors.h"
#include "kx4/common/sorts.h"
#include "kx4/common/vectors.h"

namespace torvenix {

namespace {

/// The columns of a pattern, which are taken away one by one.
class RemainingColumns {
public:
    RemainingColumns(int n, cints ia, cints ja, cints iat, cints jat)
        : ia_(ia), ja_(ja), iat_(iat), jat_(jat), met_(n, 0) {}

    /// Takes column j away and visits each of its remaining neighbours once.
    template <class Visit>
    void take(int j, Visit visit) {
        met_(j) = taken;
        ++step_;
        for (int t = iat_(j); t < iat_(j + 1); ++t) {
            const int row = std::abs(jat_(t));
            for (int k = ia_(row); k < ia_(row + 1); ++k)
                if (const int i = std::abs(ja_(k)); met_(i) < step_) {
                    met_(i) = step_;
                    visit(i);
                }
        }
    }

private:
    static constexpr int taken = std::numeric_limits<int>::max();
    cints ia_, ja_, iat_, jat_;
    Array<int> met_;  ///< the last step that visited a column
    int step_ = 0;
};

/// A doubly linked list of columns for each key from 0 to n - 1; a column enters at the head, 0 ends a list.
class KeyLists {
public:
    explicit KeyLists(int n) : head_(n, 0), key_(n), previous_(n), next_(n) {}

    int head(int key) const { return head_(key + 1); }
    int next(int j) const { return next_(j); }

    void push(int j, int key) {
        key_(j) = key;
        previous_(j) = 0;
        next_(j) = std::exchange(head_(key + 1), j);
        if (next_(j)) previous_(next_(j)) = j;
    }
    void remove(int j) {
        (previous_(j) ? next_(previous_(j)) : head_(key_(j) + 1)) = next_(j);
        if (next_(j)) previous_(next_(j)) = previous_(j);
    }
    /// Changes the key of j and returns the new one.
    int move(int j, int change) {
        remove(j);
        push(j, key_(j) + change);
        return key_(j);
    }

private:
    Array<int> head_, key_, previous_, next_;
};

/// So many columns are compared for each place that all searches together cost one pass over the neighbours.
std::int64_t search_length(int m, int n, cints ia) {
    std::int64_t squares = 0;
    for (int i = 1; i <= m; ++i) squares += std::int64_t{ia(i + 1) - ia(i)} * (ia(i + 1) - ia(i));
    return squares / n;
}

/// Among `length` columns of a list, and at least among one, the first of largest degree.
int largest_degree(const KeyLists& lists, int key, std::int64_t length, cints deg) {
    int best = lists.head(key);
    for (int j = lists.next(best); j && --length > 0; j = lists.next(j))
        if (deg(j) > deg(best)) best = j;
    return best;
}

}  // namespace

void slorda(int n, cints jat, cints iat, cints ja, cints ia, cints deg, ints list, int& clique) {
    RemainingColumns columns(n, ia, ja, iat, jat);
    KeyLists by_degree(n);
    int least = n;
    for (int j = 1; j <= n; ++j) {
        by_degree.push(j, deg(j));
        least = std::min(least, deg(j));
    }
    clique = 0;
    for (int place = n; place >= 1; --place) {
        if (clique == 0 && place == least + 1) clique = place;  // all that remain are neighbours
        while (!by_degree.head(least)) ++least;
        const int j = list(place) = by_degree.head(least);
        by_degree.remove(j);
        columns.take(j, [&](int i) { least = std::min(least, by_degree.move(i, -1)); });
    }
}

void idorda(int m, int n, cints jat, cints iat, cints ja, cints ia, cints deg, ints list, int& clique) {
    clique = 0;
    if (n < 1) return;
    RemainingColumns columns(n, ia, ja, iat, jat);
    KeyLists by_incidence(n);
    largest_first(n, deg, list);
    for (int k = n; k >= 1; --k) by_incidence.push(list(k), 0);

    const std::int64_t length = search_length(m, n, ia);
    int most = 0, run = 0;  // run: columns placed since no remaining one had a placed neighbour
    for (int place = 1; place <= n; ++place) {
        run = most == 0 ? 1 : run + 1;
        if (run == most + 1) clique = std::max(clique, run);
        while (!by_incidence.head(most)) --most;
        const int j = list(place) = largest_degree(by_incidence, most, length, deg);
        by_incidence.remove(j);
        columns.take(j, [&](int i) { most = std::max(most, by_incidence.move(i, +1)); });
    }
}

void slordv(int n, cints ia, cints ja, cints iat, cints jat, ints deg, ints list) try {
    RemainingColumns columns(n, ia, ja, iat, jat);
    Array<int> order(n), position(n);
    iident(n, order);
    isrtlg2(n, deg, order);  // from here on deg goes by position
    invprm(n, order, position);

    for (int k = 1; k <= n; ++k) {
        list(n + 1 - k) = order(k);
        columns.take(order(k), [&](int i) {
            int p = position(i);
            const int degree = deg(p) - 1;
            for (; p > k + 2 && deg(p - 1) > degree; --p) {
                deg(p) = deg(p - 1);
                order(p) = order(p - 1);
                position(order(p)) = p;
            }
            deg(p) = degree;
            order(p) = i;
            position(i) = p;
        });
    }
} catch (const std::bad_alloc&) { fail_to_allocate("slordv"); }

void bktsrt(int n, int nmax, cints key, int mode, ints index, ints last, ints next) {
    ifill1(nmax + 1, 0, last);
    for (int k = 1; k <= n; ++k) next(k) = std::exchange(last(key(k) + 1), k);
    if (mode == chains_only) return;
    int place = 0;
    for (int v = 0; v <= nmax; ++v)
        for (int k = last((mode > 0 ? v : nmax - v) + 1); k; k = next(k)) index(++place) = k;
}

void largest_first(int n, cints deg, ints list) {
    Array<int> last(n), next(n);
    bktsrt(n, n - 1, deg, decreasing_keys, list, last, next);
}

}  // namespace torvenix

#include "kx4/matching/cardinality.h"

#include <algorithm>

#include "kx4/common/sorts.h"
#include "kx4/platform/matchings.h"

namespace torvenix {
namespace {

/// Alternating trees grow from all unmatched vertices at once. Outer vertices have an alternating path of even
/// length to their root, inner ones of odd length. An edge between outer vertices of one tree closes an odd cycle,
/// a blossom: all of its vertices become outer, and it acts as one vertex, its base.
class CardinalityMatching {
public:
    CardinalityMatching(int n, cints ja, cints ia, ints mate)
        : n_(n), ja_(ja), ia_(ia), mate_(mate), exposed_(n), queue_(n), touched_(n) {}

    int match_greedily();
    /// Adds one pair along an augmenting path; false when the search finds none.
    bool augment();
    std::int64_t visits() const { return visits_; }  ///< outer vertices that the searches have met

private:
    enum State : char { unlabelled, inner, outer };

    void label(int v, State state) {
        if (state_(v) == unlabelled) touched_(++touched_count_) = v;
        state_(v) = state;
    }
    void enter_queue(int v) { queue_(++queued_) = v; }

    int base(int v) {
        while (base_(v) != v) v = base_(v) = base_(base_(v));
        return v;
    }
    /// The next base on the way to the root, 0 behind it.
    int next_base(int b) { return mate_(b) == 0 ? 0 : base(parent_(mate_(b))); }

    int common_base(int b, int c);
    bool scan(int i);
    void shrink(int i, int j, int common);
    void absorb(int from, int common, int near, int far);
    void rematch(int v, int w);
    void forget_labels();

    const int n_;
    const cints ja_, ia_;
    const ints mate_;
    Array<int> exposed_;  ///< unmatched vertices, ascending
    int exposed_count_ = 0;

    Array<char> state_ = Array<char>(n_, unlabelled);
    Array<int> base_ = Array<int>(n_);
    Array<int> parent_ = Array<int>(n_);  ///< of an inner vertex
    /// The edge by which a vertex that was inner became outer; near lies on its side of the blossom. 0: no such
    /// edge.
    Array<int> near_ = Array<int>(n_, 0), far_ = Array<int>(n_);
    Array<int> marked_by_ = Array<int>(n_, 0);  ///< last search for a common base that came by
    int searches_ = 0;
    Array<int> queue_, touched_;
    int queued_ = 0, touched_count_ = 0;
    std::int64_t visits_ = 0;
};

int CardinalityMatching::match_greedily() {
    Array<int> degree(n_), order(n_);
    for (int i = 1; i <= n_; ++i) {
        degree(i) = ia_(i + 1) - ia_(i);
        order(i) = i;
        mate_(i) = 0;
        base_(i) = i;
    }
    isrtic(degree, order, n_);
    int pairs = 0;
    for (const int i : order) {
        if (mate_(i) != 0) continue;
        for (int k = ia_(i); k < ia_(i + 1); ++k) {
            const int j = ja_(k);
            if (j == i || mate_(j) != 0) continue;
            mate_(i) = j;
            mate_(j) = i;
            ++pairs;
            break;
        }
    }
    for (int i = 1; i <= n_; ++i)
        if (mate_(i) == 0) exposed_(++exposed_count_) = i;
    return pairs;
}

bool CardinalityMatching::augment() {
    for (int e = 1; e <= exposed_count_; ++e) {
        label(exposed_(e), outer);
        enter_queue(exposed_(e));
    }
    bool found = false;
    for (int q = 1; q <= queued_ && !found; ++q) found = scan(queue_(q));
    forget_labels();
    exposed_count_ = static_cast<int>(
        std::remove_if(exposed_.begin(), exposed_.begin() + exposed_count_, [&](int v) { return mate_(v) != 0; }) -
        exposed_.begin());
    return found;
}

/// Looks for the first edge of i that leads on, and follows that one only. True when it completes a path.
bool CardinalityMatching::scan(int i) {
    const int b = base(i);
    for (int k = ia_(i); k < ia_(i + 1); ++k) {
        const int j = ja_(k), c = base(j);
        if (c == b || state_(c) == inner) continue;
        if (state_(c) == unlabelled) {
            label(j, inner);
            parent_(j) = i;
            label(mate_(j), outer);
            enter_queue(mate_(j));
            return false;
        }
        const int common = common_base(b, c);
        if (common == 0) {
            rematch(i, j);
            rematch(j, i);
            return true;
        }
        shrink(i, j, common);
        return false;
    }
    return false;
}

/// The nearest base that lies on the ways of both to their roots; 0 when these are two.
int CardinalityMatching::common_base(int b, int c) {
    ++searches_;
    for (; b != 0; b = next_base(b)) marked_by_(b) = searches_;
    while (c != 0 && marked_by_(c) != searches_) c = next_base(c);
    return c;
}

/// Makes the cycle that the edge (i, j) closes a blossom with the base `common`.
void CardinalityMatching::shrink(int i, int j, int common) {
    const int b = base(i), c = base(j);
    absorb(c, common, j, i);
    absorb(b, common, i, j);
}

/// Takes in one side of the cycle, from the blossom `from` up to the common base. Its inner vertices become outer
/// by the edge from near, on this side, to far on the other.
void CardinalityMatching::absorb(int from, int common, int near, int far) {
    const int first = queued_ + 1;
    for (int b = from; b != common;) {
        const int t = mate_(b), next = base(parent_(t));
        state_(t) = outer;
        near_(t) = near;
        far_(t) = far;
        enter_queue(t);
        base_(b) = base_(t) = common;
        b = next;
    }
    std::reverse(queue_.begin() + first - 1, queue_.begin() + queued_);  // from the common base downwards
}

/// Matches v to w and every vertex on the way from v to its root anew.
void CardinalityMatching::rematch(int v, int w) {
    struct Step {
        int v, w;
    };
    Array<Step> later;
    later.append({v, w});
    while (!later.empty()) {
        Step s = later(later.size());
        later.resize(later.size() - 1);
        for (;;) {
            const int before = mate_(s.v);
            mate_(s.v) = s.w;
            if (before == 0 || mate_(before) != s.v) break;  // the root, or a part of the way that is done
            if (near_(s.v) != 0) {
                later.append({far_(s.v), near_(s.v)});
                s = {near_(s.v), far_(s.v)};
            } else {
                const int next = parent_(before);
                mate_(before) = next;
                s = {next, before};
            }
        }
    }
}

void CardinalityMatching::forget_labels() {
    for (int t = 1; t <= touched_count_; ++t) {
        const int v = touched_(t);
        state_(v) = unlabelled;
        base_(v) = v;
        near_(v) = 0;
    }
    visits_ += queued_;
    touched_count_ = queued_ = 0;
}

/// Completes the matching at once, in another order of search; returns the number of pairs.
int complete(int n, cints ja, cints ia, ints mate) {
    Array<int> ends;
    for (int i = 1; i <= n; ++i)
        for (int k = ia(i); k < ia(i + 1); ++k) {
            if (ja(k) == i) continue;
            ends.append(i - 1);
            ends.append(ja(k) - 1);
        }
    for (int& partner : mate.part(1, n)) --partner;
    complete_matching(n, ends.size() / 2, ends.data(), mate.data());
    int matched = 0;
    for (int& partner : mate.part(1, n)) matched += ++partner != 0;
    return matched / 2;
}

}  // namespace

void mcmatch(int n, cints ja, cints ia, ints mate, int& nmatch, std::int64_t patience) {
    CardinalityMatching matching(n, ja, ia, mate);
    nmatch = matching.match_greedily();
    while (n - 2 * nmatch >= 2 && matching.augment()) {
        ++nmatch;
        if (matching.visits() > patience) {
            nmatch = complete(n, ja, ia, mate);
            break;
        }
    }
}

}  // namespace torvenix

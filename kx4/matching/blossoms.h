// The primal-dual blossom method for a perfect matching of least cost, whatever the costs come from.
#pragma once

#include <limits>
#include <vector>

#include "kx4/platform/array.h"

namespace torvenix {

/// Alternating trees grow from all unmatched vertices at once, over edges whose reduced cost is 0; dual values move
/// until there is a new one. An odd cycle of such edges becomes a blossom and acts as one vertex, its base, which
/// is the only one matched outside. Vertices are trivial blossoms with the same numbers.
///
/// A phase is begin_phase(), then choose_step(), move_duals() and act_on() until a pair is added. The derived class
/// knows the edges and keeps the slacks.
class BlossomMatching {
protected:
    static constexpr double infinity = std::numeric_limits<double>::infinity();

    /// An edge with a direction: `from` lies on the side that was there first.
    struct Edge {
        int from = 0, to = 0;
        Edge turned() const { return {to, from}; }
    };
    enum Label : char { none, outer, inner };
    struct Blossom {
        int parent = 0;  ///< the blossom around it
        int base = 0;
        Label label = none;
        Edge entry;        ///< inner: from the tree to this blossom
        double dual = 0;   ///< of a blossom that is not a vertex
        double slack = 0;  ///< least reduced cost from an outer vertex elsewhere, and its edge
        Edge tight;
        std::vector<int> parts;   ///< the cycle, beginning with the part that holds the base
        std::vector<Edge> links;  ///< from each part to the next one
    };

    BlossomMatching(int n, ints mate);
    ~BlossomMatching() = default;

    /// Blossom b has become outer: lowers the slacks of the others that are not inner by its edges.
    virtual void lower_from(int b) = 0;
    /// Lowers the slack of b by its edges from outer blossoms.
    virtual void lower_to(int b) = 0;
    /// The edge, which comes from an outer vertex, may be the cheapest one to the blossom at its end.
    void lower(Edge edge, double reduced_cost) {
        Blossom& b = blossoms_[top(edge.to)];
        if (!(reduced_cost < b.slack)) return;
        b.slack = reduced_cost;
        b.tight = edge;
    }

    void begin_phase();
    int choose_step(double& step) const;
    void move_duals(double step);
    bool act_on(int b);
    bool close(Edge edge);
    double common_duals(int u, int v) const;

    bool is_vertex(int b) const { return b <= n_; }
    int top(int v) const { return top_(v); }
    Label label(int v) const { return blossoms_[top(v)].label; }
    template <class Visit>
    void for_each_vertex(int b, Visit visit) const {
        if (is_vertex(b)) return visit(b);
        for (const int part : blossoms_[b].parts) for_each_vertex(part, visit);
    }

    const int n_;
    const ints mate_;
    Array<double> dual_;
    std::vector<Blossom> blossoms_;

private:
    void grow(int b);
    Blossom blosplt(int b);
    void blosjn(int part, int b);
    void expand(int b);
    int next_outer(int b) const;
    void shrink(Edge edge, int common);
    void append_path(int from, int common, Blossom& blossom) const;
    void match_to_root(Edge edge);
    void move_base(int b, int v);

    Array<int> top_;  ///< outermost blossom of a vertex
    std::vector<int> unused_;
};

}  // namespace torvenix

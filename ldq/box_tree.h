// Finds the boxes that meet a given one, among many.
#pragma once

#include <vector>

#include "ldq/geometry.h"

namespace ldq {

/// Boxes halved again and again along their widest direction, down to a few; every node keeps the box around its
/// part.
class TBoxTree {
public:
    void Add(const TBox& box, int number) { items_.push_back({box, number}); }
    void Build();

    /// Calls `found` with the number of every box for which `meets` holds, in no particular order. What `meets` a
    /// box meets every larger one around it.
    template <class Meets, class Found>
    void Query(const Meets& meets, const Found& found) const {
        if (!nodes_.empty()) Query(0, meets, found);
    }

private:
    struct Item {
        TBox box;
        int number;
    };
    struct Node {
        TBox box;
        int first, last;   // its items; the last one is not among them
        int second_child;  // the first stands right behind its parent; 0 for a leaf
    };
    void Split(int first, int last);

    template <class Meets, class Found>
    void Query(int at, const Meets& meets, const Found& found) const {
        const Node& node = nodes_[at];
        if (!meets(node.box)) return;
        if (node.second_child) {
            Query(at + 1, meets, found);
            Query(node.second_child, meets, found);
            return;
        }
        for (int i = node.first; i < node.last; ++i)
            if (meets(items_[i].box)) found(items_[i].number);
    }

    std::vector<Item> items_;
    std::vector<Node> nodes_;
};

}  // namespace ldq

/*
 * Puts the boxes in order in place and lays a binary tree over them, depth first, so that a range
 * and one index describe a node. Build comes after the last Add.
 */
#include "ldq/box_tree.h"

#include <algorithm>

namespace ldq {

void TBoxTree::Build() {
    if (!items_.empty()) Split(0, static_cast<int>(items_.size()));
}

void TBoxTree::Split(int first, int last) {
    constexpr int few = 8;
    TBox box;
    for (int i = first; i < last; ++i) {
        box.Include(items_[i].box.min);
        box.Include(items_[i].box.max);
    }
    const int at = static_cast<int>(nodes_.size());
    nodes_.push_back({box, first, last, 0});
    if (last - first <= few) return;

    const TVector size = box.max - box.min;
    const auto axis = size.x >= size.y && size.x >= size.z ? &TPoint::x
                      : size.y >= size.z                   ? &TPoint::y
                                                           : &TPoint::z;
    const int middle = first + (last - first) / 2;
    // Only the halves matter, not the order within them. Min plus max is twice the centre and
    // compares alike.
    std::nth_element(items_.begin() + first, items_.begin() + middle, items_.begin() + last,
                     [axis](const Item& a, const Item& b) {
                         return a.box.min.*axis + a.box.max.*axis < b.box.min.*axis + b.box.max.*axis;
                     });
    Split(first, middle);
    // Written by index, since the recursion may have moved the nodes; the second half's node comes
    // next.
    nodes_[at].second_child = static_cast<int>(nodes_.size());
    Split(middle, last);
}

}  // namespace ldq

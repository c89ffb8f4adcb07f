// Sides of elements, and which of them lie in the same place.
#include <algorithm>

#include "ldq/mesh.h"

namespace ldq {

namespace {

/// Nodes of the sides, for elements of two, three and four nodes; face i of a tetrahedron lies opposite node i.
constexpr int side_nodes[3][4][3] = {
    {{0}, {1}},
    {{0, 1}, {1, 2}, {2, 0}},
    {{1, 2, 3}, {0, 2, 3}, {0, 1, 3}, {0, 1, 2}},
};

}  // namespace

// A side has one node fewer than its element: 1, 2 or 3.
int TSide::NodeCount() const { return element->NodeCount() - 1; }

// The side's node count less one picks the row of side_nodes. Side 2 of a triangle has two nodes,
// hence row 1, and yields the element's nodes 2 and 0.
const TNode* TSide::Node(int k) const { return element->nodes[side_nodes[NodeCount() - 1][local][k]]; }

// The other element must have as many nodes as the side, so a triangle's side can match a line but
// not another triangle that holds both its nodes. The order of the nodes does not count.
bool TSide::IsInElement(const TElement& other) const {
    if (other.NodeCount() != NodeCount()) return false;
    for (int k = 0; k < NodeCount(); ++k)
        if (std::find(other.nodes.begin(), other.nodes.end(), Node(k)) == other.nodes.end()) return false;
    return true;
}

// A side with an element lying on it matches nothing, so AssignSidesToNodes has to set lying
// first. Nodes are compared as pointers, in any order.
bool TSide::HasSameNodes(const TSide& other) const {
    if (lying || other.NodeCount() != NodeCount()) return false;
    for (int k = 0; k < NodeCount(); ++k) {
        int j = 0;
        while (j < NodeCount() && other.Node(j) != Node(k)) ++j;
        if (j == NodeCount()) return false;
    }
    return true;
}

int TElement::SharedNodes(const TElement& other) const {
    int count = 0;
    for (int i = 0; i < NodeCount(); ++i)
        for (int j = 0; j < other.NodeCount(); ++j) count += nodes[i] == other.nodes[j];
    return count;
}

bool TElement::HasCommonSide(const TElement& other) const {
    // Two triangles with fewer than two common nodes cannot share a side. Enough common nodes do
    // not settle it, since HasSameNodes refuses a side with an element lying on it.
    if (type != other.type || SharedNodes(other) < NodeCount() - 1) return false;
    for (int i = 0; i < NodeCount(); ++i)
        for (int j = 0; j < NodeCount(); ++j)
            if (sides[i].HasSameNodes(other.sides[j])) return true;
    return false;
}

bool TElement::ContainsSideOf(const TElement& other) const {
    // Relies on types being ordered by their count of nodes. For equal types, or a line and a
    // tetrahedron, the sides of large differ from small in node count, and the answer is false.
    const auto& [small, large] = type <= other.type ? std::tie(*this, other) : std::tie(other, *this);
    if (SharedNodes(other) < small.NodeCount()) return false;
    for (int i = 0; i < large.NodeCount(); ++i)
        if (large.sides[i].IsInElement(small)) return true;
    return false;
}

// The map points into nodes_, which must not be reallocated from here on. Of nodes with the same
// id the last one wins.
void TMesh::CreateNodeHash() {
    Print("Creating node hash... ");
    node_hash_.reserve(nodes_.size());
    for (const TNode& node : nodes_) node_hash_[node.id] = &node;
    Print("OK.\n");
}

void TMesh::CreateSides() {
    Print("Creating sides... ");
    size_t count = 0;
    for (const TElement& element : elements_) count += element.NodeCount();
    sides_.reserve(count);  // they are linked and must not move
    for (TElement& element : elements_) {
        // Taken before the element's sides are added, so that sides[i] is its side i.
        element.sides = sides_.data() + sides_.size();
        for (int local = 0; local < element.NodeCount(); ++local) sides_.push_back({&element, local});
    }
    Print(std::to_string(sides_.size()) + " sides created. OK.\n");
}

void TMesh::AssignNodesToElements() {
    Print("Assigning nodes to the elements and back... ");
    for (TElement& element : elements_)
        for (int k = 0; k < element.NodeCount(); ++k) {
            const auto node = node_hash_.find(element.node_ids[k]);
            // ThrowError must not return, because node is dereferenced right after.
            if (node == node_hash_.end())
                ThrowError("Element id = " + std::to_string(element.id) +
                               " has the unknown node id = " + std::to_string(element.node_ids[k]) + ".",
                           90, "TMesh::AssignNodesToElements");
            element.nodes[k] = node->second;
        }
    // The elements now hold pointers; a second call would need CreateNodeHash again.
    node_hash_ = {};
    Print("OK.\n");
}

/// Sorts sides, and the elements that can lie on them, by their nodes: what is in the same place comes together,
/// the elements first, all in the order of the file.
void TMesh::AssignSidesToNodes() {
    Print("Assigning sides to the nodes... ");
    struct Entry {
        // Indices in nodes_, ascending; unused places stay -1 and come first. A side of nodes 4
        // and 7 is {-1, 4, 7} and cannot equal the entry of a triangle.
        std::array<int, 3> nodes{-1, -1, -1};
        int number;  // of a side; of an element, less the count of elements

        auto operator<=>(const Entry&) const = default;
    };
    const int element_count = static_cast<int>(elements_.size());
    std::vector<Entry> entries;
    entries.reserve(sides_.size() + elements_.size());
    const auto file = [&](int number, int node_count, const auto& node) {
        Entry entry{.number = number};
        for (int k = 0; k < node_count; ++k) entry.nodes[k] = static_cast<int>(node(k) - nodes_.data());
        std::sort(entry.nodes.begin(), entry.nodes.end());
        entries.push_back(entry);
    };
    // Of five elements the first gets -5 and the last -1. Being negative, they sort ahead of sides
    // with the same nodes, and adding the count gives the index back.
    for (int i = 0; i < element_count; ++i)
        if (const TElement& element = elements_[i]; element.type != TElement::tetrahedron)
            file(i - element_count, element.NodeCount(), [&](int k) { return element.nodes[k]; });
    for (size_t i = 0; i < sides_.size(); ++i)
        file(static_cast<int>(i), sides_[i].NodeCount(), [&](int k) { return sides_[i].Node(k); });
    std::sort(entries.begin(), entries.end());

    for (size_t i = 0, end; i < entries.size(); i = end) {
        // Elements come first in a run of equal nodes, so its first entry tells whether there is
        // one; of several, the first in the file is taken.
        TElement* lying = entries[i].number < 0 ? &elements_[entries[i].number + element_count] : nullptr;
        TSide* last = nullptr;
        for (end = i; end < entries.size() && entries[end].nodes == entries[i].nodes; ++end) {
            if (entries[end].number < 0) continue;
            TSide& side = sides_[entries[end].number];
            side.lying = lying;
            // Sides under a lying element are not linked. The others form a chain in which only
            // the first keeps is_first.
            if (lying) continue;
            if (last) {
                last->next = &side;
                side.is_first = false;
            }
            last = &side;
        }
    }
    Print("OK.\n");
}

void TMesh::CreateEdges() {
    Print("Creating edges... ");
    for (TSide& side : sides_) {
        // One edge stands for a whole chain: three triangles that meet in one side give three
        // linked sides and a single edge with the count 3.
        if (!side.is_first) continue;
        int count = 0;
        for (const TSide* joined = &side; joined; joined = joined->next) ++count;
        edges_.push_back({&side, count});
    }
    Print(std::to_string(edges_.size()) + " edges created. OK.\n");
}

// Needs the nodes assigned, and has to run before TestElements, which reads measure.
void TMesh::CreateGeometry() {
    Print("Creating geometry of the elements... ");
    for (TElement& element : elements_)
        element.measure = element.type == TElement::line       ? element.Segment().GetLength()
                          : element.type == TElement::triangle ? element.Triangle().GetArea()
                                                               : element.Tetrahedron().GetVolume();
    Print("OK.\n");
}

void TElement::Test() const {
    constexpr double widest = 1e75;  // measures and tests multiply four lengths
    // 1e75 to the fourth power is 1e300, still within a double. The negated comparison also
    // refuses a distance that is not a number.
    if (const TBox box = GetBox(); !(PointDistance(box.min, box.max) <= widest))
        ThrowError("Element id = " + std::to_string(id) + " is too large.", 187, "TElement::Test");
    if (IsZero(measure))
        ThrowError("Element id = " + std::to_string(id) + " is degenerated.", 189, "TElement::Test");
}

void TMesh::TestElements() {
    Print("Testing elements... ");
    for (const TElement& element : elements_) element.Test();
    Print("OK.\n");
}

}  // namespace ldq

// The mesh: nodes and elements as the file gives them, their sides, and the relations found between elements.
#pragma once

#include <array>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "ldq/geometry.h"

namespace ldq {

struct TProblem;
struct TElement;

struct TNode : TPoint {
    int id = -1;
};

/// A facet of an element: an end of a line, an edge of a triangle, a face of a tetrahedron.
struct TSide {
    TElement* element;  ///< its owner
    int local;          ///< its number there
    TElement* lying =
        nullptr;            ///< the first element of lower dimension that lies on it: it separates its neighbours
    TSide* next = nullptr;  ///< the next of the sides that it is joined with
    bool is_first = true;   ///< no joined side stands before it

    int NodeCount() const;
    const TNode* Node(int k) const;                 ///< k counts from 0
    bool IsInElement(const TElement& other) const;  ///< an element of lower dimension lies on this side
    bool HasSameNodes(const TSide& other) const;    ///< in the same place, and nothing lies between them
};

/// The sides that join elements of one dimension: `count` of them, linked by `next`, in the order of the file.
struct TEdge {
    TSide* first;
    int count;
};

struct TElement {
    enum Type : unsigned char { line = 1, triangle = 2, tetrahedron = 4 };

    int id = -1;
    Type type{};
    std::array<int, 2> tags{-1, -1};
    std::array<int, 4> node_ids{};
    std::array<const TNode*, 4> nodes{};
    TSide* sides = nullptr;  ///< as many as nodes
    double measure = 0;      ///< length, area or volume

    int NodeCount() const { return type == tetrahedron ? 4 : type + 1; }
    /// The shapes, in coordinates that count from `origin`.
    TPoint Point(int k, const TPoint& origin) const { return TPoint{} + (*nodes[k] - origin); }
    TAbscissa Segment(const TPoint& origin = {}) const { return {Point(0, origin), Point(1, origin)}; }
    TTriangle Triangle(const TPoint& origin = {}) const {
        return {Point(0, origin), Point(1, origin), Point(2, origin)};
    }
    TTetrahedron Tetrahedron(const TPoint& origin = {}) const {
        return {Point(0, origin), Point(1, origin), Point(2, origin), Point(3, origin)};
    }
    TBox GetBox() const;

    void Test() const;  ///< an element that is degenerated, or too large to compute with, ends the run
    int SharedNodes(const TElement& other) const;
    bool HasCommonSide(const TElement& other) const;   ///< and nothing lies between the two
    bool ContainsSideOf(const TElement& other) const;  ///< one of them lies on a side of the other
    /// Whether the two elements intersect in a way that the run asks for, and with what weight.
    bool GetCoefficient(const TProblem& problem, const TElement& other, double& coefficient) const;
};

/// One relation between elements.
struct TNeighbour {
    enum Kind { bb = 11, vb = 20, vv = 30 };

    Kind kind;
    const TSide* side = nullptr;      ///< bb: the first of the joined sides; vb: the side that is lain on
    int count = 0;                    ///< bb: how many sides are joined
    const TElement* first = nullptr;  ///< vb: the element that lies on the side; vv: the pair
    const TElement* second = nullptr;
    double coefficient = 0;
};

/// The lines of a mesh file, taken one after the other, and the tokens of the current line. What is not as it
/// should be ends the run with a message that names the line.
class TMeshFile {
public:
    explicit TMeshFile(std::string text) : text_(std::move(text)) {}

    bool NextLine();               ///< false at the end of the file
    std::string_view NextToken();  ///< empty at the end of the line
    int NextInt();
    double NextReal();
    [[noreturn]] void Wrong(const std::string& what) const;

    /// To the line behind the one that begins with `name`; the search goes on behind the current line and then from
    /// the start of the file.
    bool Seek(std::string_view name);
    /// Lines that can still follow, each of `length` characters at least.
    size_t LinesLeft(size_t length) const { return (text_.size() - next_) / length; }

private:
    std::string text_;
    size_t next_ = 0;        ///< start of the next line, or the end of the text
    std::string_view rest_;  ///< what is left of the current line
    int line_ = 0;
};

class TMesh {
public:
    /// Reads the mesh file of the problem and prepares everything that the searches need.
    explicit TMesh(const TProblem& problem);

    void CreateBBNeighbours();                         ///< elements that share a side
    void CreateVBNeighbours();                         ///< an element on a side of another
    void CreateVVNeighbours(const TProblem& problem);  ///< elements that intersect

    const std::vector<TElement>& elements() const { return elements_; }
    const std::vector<TSide>& sides() const { return sides_; }
    const std::vector<TEdge>& edges() const { return edges_; }
    const std::vector<TNeighbour>& neighbours() const { return neighbours_; }

private:
    void ReadNodes(TMeshFile& file);
    void ReadElements(TMeshFile& file);
    void CreateNodeHash();
    void CreateSides();
    void AssignNodesToElements();
    void AssignSidesToNodes();
    void CreateEdges();
    void CreateGeometry();
    void TestElements();

    std::vector<TNode> nodes_;
    std::vector<TElement> elements_;
    std::vector<TSide> sides_;
    std::vector<TEdge> edges_;
    std::vector<TNeighbour> neighbours_;
    std::unordered_map<int, const TNode*> node_hash_;
};

/// Progress, on the screen at once.
void Print(const std::string& text);

}  // namespace ldq

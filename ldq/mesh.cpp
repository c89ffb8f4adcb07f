// Reading the "$Nodes" and "$Elements" sections of a mesh file.
#include "ldq/mesh.h"

#include <strings.h>
#include <charconv>
#include <cstdio>
#include <cstdlib>
#include <fstream>

#include "ldq/ini.h"
#include "ldq/problem.h"

namespace ldq {

void Print(const std::string& text) {
    std::fputs(text.c_str(), stdout);
    // Without the flush, a text that ends without a line break could stay in the buffer while the
    // work goes on.
    std::fflush(stdout);
}

// A last line without a line break still counts, and a break at the very end opens no further
// line. For a, break, b the calls give a, then b with next_ = 3, then false.
bool TMeshFile::NextLine() {
    if (next_ >= text_.size()) return false;
    const size_t end = std::min(text_.find('\n', next_), text_.size());
    rest_ = std::string_view(text_).substr(next_, end - next_);
    next_ = std::min(end + 1, text_.size());
    ++line_;
    return true;
}

std::string_view TMeshFile::NextToken() {
    // The carriage return counts as a blank, so Windows line ends leave no stray character in the
    // last token.
    constexpr std::string_view blanks = " \t\r";
    const size_t begin = std::min(rest_.find_first_not_of(blanks), rest_.size());
    const size_t end = std::min(rest_.find_first_of(blanks, begin), rest_.size());
    const std::string_view token = rest_.substr(begin, end - begin);
    rest_.remove_prefix(end);
    return token;
}

void TMeshFile::Wrong(const std::string& what) const {
    ThrowError("Line " + std::to_string(line_) + " of the mesh file: " + what, 38, "TMeshFile::Wrong");
}

int TMeshFile::NextInt() {
    const std::string_view token = NextToken(), digits = WithoutPlus(token);
    if (token.empty()) Wrong("a number is missing.");
    int value;
    const auto [end, error] = std::from_chars(digits.begin(), digits.end(), value);
    // The whole token has to be used up: 1.5 or 12a stops the conversion early and is refused, as
    // is a value too large for int.
    if (error != std::errc() || end != digits.end()) Wrong("\"" + std::string(token) + "\" is not an integer.");
    return value;
}

double TMeshFile::NextReal() {
    const std::string_view token = NextToken(), digits = WithoutPlus(token);
    if (token.empty()) Wrong("a number is missing.");
    double value;
    auto [end, error] = std::from_chars(digits.begin(), digits.end(), value);
    // from_chars leaves value unset here, so strtod decides: 1e-400 becomes 0 and 1e400 infinity.
    // `end` already stands behind the number, so trailing characters are still found.
    if (error == std::errc::result_out_of_range) {  // too small is 0, too large is refused below
        value = std::strtod(std::string(digits).c_str(), nullptr);
        error = {};
    }
    if (error != std::errc() || end != digits.end() || !std::isfinite(value))
        Wrong("\"" + std::string(token) + "\" is not a number.");
    return value;
}

bool TMeshFile::Seek(std::string_view name) {
    const size_t begin = next_;
    // Compares the first token of each line that starts before `end`, ignoring case. The second
    // call stops at `begin`, so no line is searched twice, and the sections may stand in either
    // order.
    const auto found_before = [&](size_t end) {
        while (next_ < end && NextLine()) {
            const std::string_view word = NextToken();
            if (word.size() == name.size() && strncasecmp(word.data(), name.data(), name.size()) == 0) return true;
        }
        return false;
    };
    if (found_before(text_.size())) return true;
    next_ = 0;
    line_ = 0;
    return found_before(begin);
}

TMesh::TMesh(const TProblem& problem) {
    std::ifstream input(problem.mesh_name, std::ios::binary);
    std::string text;
    input.peek();  // a folder can be opened, but not read
    if (input) {
        input.seekg(0, std::ios::end);
        const std::streamoff size = input.tellg();
        text.resize(size > 0 ? size : 0);
        input.seekg(0);
        input.read(text.data(), text.size());
    }
    if (!input) ThrowError("Couldn't open input mesh file.", 31, "TMesh::TMesh");
    {
        // The block frees the text before the tables are built; the records hold numbers, not
        // views into it.
        TMeshFile file(std::move(text));
        ReadNodes(file);
        ReadElements(file);
    }
    // From here on nodes_ and elements_ must not grow: elements point to their nodes and sides to
    // their elements, and a reallocation would leave those pointers dangling.
    CreateNodeHash();
    CreateSides();
    AssignNodesToElements();
    AssignSidesToNodes();
    CreateEdges();
    CreateGeometry();
    TestElements();
}

namespace {

/// Reads `count` lines, each of `shortest_line` characters at least, through `parse`.
template <class Record, class Parse>
void ReadSection(TMeshFile& file, std::vector<Record>& records, int count, size_t shortest_line, Parse parse) {
    // The count comes from the file and may be far too large, so room is made only for lines that
    // can still follow: with 80 characters left and lines of at least 8, for 11 records at most.
    // The added one allows for a last line without a break.
    records.reserve(std::min<size_t>(count, file.LinesLeft(shortest_line) + 1));
    for (int i = 0; i < count; ++i) {
        if (!file.NextLine())
            file.Wrong("the file ends after " + std::to_string(i) + " of " + std::to_string(count) + " records.");
        parse(records.emplace_back());
    }
}

}  // namespace

void TMesh::ReadNodes(TMeshFile& file) {
    Print("Reading nodes... ");
    if (!file.Seek("$Nodes")) ThrowError("Cannot find begin of the section of the nodes.", 91, "TMesh::SeekNodes");
    file.NextLine();
    const int count = file.NextInt();
    if (count < 1) ThrowError("The number of the nodes has to be greater than 0.", 53, "TMesh::ReadNodes");
    ReadSection(file, nodes_, count, 8, [&](TNode& node) {
        node.id = file.NextInt();
        if (node.id < 0) ThrowError("The id number of the node has to be >= 0.", 11, "TNode::SetId");
        node.x = file.NextReal();
        node.y = file.NextReal();
        node.z = file.NextReal();
    });
    Print(std::to_string(nodes_.size()) + " Nodes read. OK. \n");
}

void TMesh::ReadElements(TMeshFile& file) {
    Print("Reading elements... ");
    if (!file.Seek("$Elements"))
        ThrowError("Cannot find begin of the section of the elements.", 138, "TMesh::SeekElements");
    file.NextLine();
    const int count = file.NextInt();
    if (count < 1) ThrowError("The number of the elements has to be greater than 0.", 103, "TMesh::ReadElements");
    // The shortest record is a line element with two tags: seven digits, six blanks and a line
    // break make 14 characters.
    ReadSection(file, elements_, count, 14, [&](TElement& element) {
        element.id = file.NextInt();
        if (element.id < 0) ThrowError("The id number of the element has to be >= 0.", 83, "TElement::SetId");
        const auto id = [&] { return std::to_string(element.id); };
        const int type = file.NextInt();
        if (type != TElement::line && type != TElement::triangle && type != TElement::tetrahedron)
            ThrowError("Unknown type of the element id = " + id() + ".", 92, "TElement::SetType");
        element.type = static_cast<TElement::Type>(type);
        const int tags = file.NextInt();
        if (tags < 2)
            ThrowError("Element id = " + id() + ", has to have at least two tags.", 62, "TElement::ParseLine");
        // Two tags are kept; the others are read past so that the node ids start at the right
        // token. In 7 2 3 1 5 0 10 11 12, a triangle with three tags, 1 and 5 are kept, 0 is
        // dropped, and 10, 11 and 12 are the nodes.
        for (int& tag : element.tags) tag = file.NextInt();
        for (int k = 2; k < tags; ++k) file.NextInt();
        for (int k = 0; k < element.NodeCount(); ++k) element.node_ids[k] = file.NextInt();
    });
    Print(std::to_string(elements_.size()) + " Elements read. OK. \n");
}

}  // namespace ldq

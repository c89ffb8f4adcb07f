// The program as its users run it.
#include <sys/wait.h>

#include <cstdlib>

#include "tests/ldq/fixture.h"

namespace ldq {
namespace {

// The exit status and the text of standard output from one run.
struct Outcome {
    int status;
    std::string screen;
};

// Runs the program through the shell in the current directory, where WriteFile puts its files too.
// Input comes from /dev/null, so a wait for a key meets the end of input instead of hanging the
// test. Standard error is not caught, so messages have to appear on standard output to be found.
Outcome RunLdq(const std::string& arguments) {
    const std::string program = std::string(std::getenv("KX4_BINARY")) + "/ldq ";
    const int status = std::system((program + arguments + " > screen.txt < /dev/null").c_str());
    // system returns a wait status, from which the exit code has to be taken out.
    return {WEXITSTATUS(status), ReadFile("screen.txt")};
}

// A valid mesh, the unit square cut along 1-3. The output errors below need one, since the run
// must get as far as writing.
const std::string triangles =
    MeshText({"1 0 0 0", "2 1 0 0", "3 1 1 0", "4 0 1 0"}, {"1 2 2 0 0 1 2 3", "2 2 2 0 0 1 3 4"});

TEST(Program, FromTheIniFileToTheNeighbourFile) {
    // As it may come from another system: carriage returns, any case, the sections of the mesh in the other order.
    WriteFile(
        "my.ini",
        "[RUN]\r\nPause_After_Run=0\r\n; remark\r\n[files]\r\n mesh = my.msh \r\noutput=\"my out.txt\" ; quoted\r\n"
        "[Computation]\r\nBB=Yes\r\nvv=true ; and more\r\nct_22=RATIO1\t;\r\n[Constants]\r\nepsilon=abc\r\n");
    // The first element has three tags instead of two, so its nodes start one column later. The
    // first node has two surplus columns, and numbers come with a plus sign, an exponent and a
    // tab.
    WriteFile(
        "my.msh",
        "$MeshFormat\r\n2.2 0 8\r\n$elements\r\n2\r\n1 2 3 10 20 30 1 2 3\r\n2 2 2 0 0 1 3 4\r\n$EndElements\r\n"
        "$NODES\r\n4\r\n1 0 0 0 9 9\r\n2 1 0 0\r\n3 +1 1e0 0\r\n4\t0 1 0\r\n$EndNodes\r\n");
    // The run must succeed although epsilon is not a number in the ini file.
    const Outcome run = RunLdq("my.ini");
    EXPECT_EQ(run.status, 0);
    // A build date follows, which differs between builds, so only the beginning is fixed here and
    // the rest is searched for separately. Two triangles have 6 sides, and as one is shared, 5
    // edges. They meet only along that side, hence no VV neighbours.
    EXPECT_EQ(run.screen.find("This is LDQ generator, version 0.1.1\nBuilt on "), 0u);
    EXPECT_NE(run.screen.find("Opening input file... OK.\n"
                              "Reading input file... OK\n"
                              "Reading nodes... 4 Nodes read. OK. \n"
                              "Reading elements... 2 Elements read. OK. \n"
                              "Creating node hash... OK.\n"
                              "Creating sides... 6 sides created. OK.\n"
                              "Assigning nodes to the elements and back... OK.\n"
                              "Assigning sides to the nodes... OK.\n"
                              "Creating edges... 5 edges created. OK.\n"
                              "Creating geometry of the elements... OK.\n"
                              "Testing elements... OK.\n"
                              "Searching for neighbours...\n"
                              "  Creating BB neighbours... 1 neighbours created. OK.\n"
                              "  Creating VV neighbours... 0 neighbours created. OK.\n"
                              "OK.\n"
                              "\nCalculation finished succesfuly.\nI'm going home.\n"),
              std::string::npos)
        << run.screen;
    // The quotes of the ini file are gone from the name but its blank is kept. The first five
    // lines and the last one are the frame that Records cuts off.
    EXPECT_EQ(
        ReadFile("my out.txt"),
        "$NeighbourFormat\n1.0 0 8\n$EndNeighbourFormat\n$Neighbours\n1\n0   11 2 1 2 2 0 \n$EndNeighbours\n");
}

// Asking for help this way is no error, so the status stays 0.
TEST(Program, WithoutAnArgumentItTellsHowToUseIt) {
    const Outcome run = RunLdq("");
    EXPECT_EQ(run.status, 0);
    EXPECT_NE(run.screen.find("Usage: ldq.exe ini_file\n"), std::string::npos);
}

TEST(Program, ErrorsEndTheRunWithStatusOne) {
    // Six rows of valid nodes. With the two rows that the helper below adds, a bad element stands
    // in row 9, the number its report has to name.
    const std::string nodes = "$Nodes\n3\n1 0 0 0\n2 1 0 0\n3 0 1 0\n$EndNodes\n";
    const auto element = [&](const std::string& line) { return nodes + "$Elements\n1\n" + line + "\n"; };
    const struct {
        // Only the last two cases set an output. A folder that does not exist fails on opening;
        // /dev/full opens but refuses the data, which shows only if the stream is checked after
        // writing.
        std::string mesh, report, output = "out.txt";
    } cases[] = {
        {"$Elements\n", "Line: 91, Function: TMesh::SeekNodes\nCannot find begin of the section of the nodes."},
        {"$Nodes\n0\n", "Line: 53, Function: TMesh::ReadNodes\nThe number of the nodes has to be greater than 0."},
        {"$Nodes\n1\n-1 0 0 0\n", "Line: 11, Function: TNode::SetId\nThe id number of the node has to be >= 0."},
        {nodes, "Line: 138, Function: TMesh::SeekElements\nCannot find begin of the section of the elements."},
        {nodes + "$Elements\n0\n",
         "Line: 103, Function: TMesh::ReadElements\nThe number of the elements has to be greater than 0."},
        {element("-7 2 2 0 0 1 2 3"),
         "Line: 83, Function: TElement::SetId\nThe id number of the element has to be >= 0."},
        {element("7 15 2 0 0 1"), "Line: 92, Function: TElement::SetType\nUnknown type of the element id = 7."},
        {element("7 2 1 0 1 2 3"),
         "Line: 62, Function: TElement::ParseLine\nElement id = 7, has to have at least two tags."},
        {element("7 2 2 0 0 1 2 2"), "Line: 189, Function: TElement::Test\nElement id = 7 is degenerated."},
        {element("7 2 2 0 0 1 2 9"), "Element id = 7 has the unknown node id = 9."},
        {element("7 2 2 0 0 1 2"), "Line 9 of the mesh file: a number is missing."},
        {element("7 2 2000000000 0 0 1 2 3"), "Line 9 of the mesh file: a number is missing."},
        {"$Nodes\n2000000000\n1 0 0 0\n", "Line 3 of the mesh file: the file ends after 1 of 2000000000 records."},
        {"$Nodes\n1\n1 0 0 x1\n", "Line 3 of the mesh file: \"x1\" is not a number."},
        {"$Nodes\n1\n1 0 0 inf\n", "Line 3 of the mesh file: \"inf\" is not a number."},
        {"$Nodes\n1\n99999999999 0 0 0\n", "Line 3 of the mesh file: \"99999999999\" is not an integer."},
        {triangles, "Line: 10, Function: Output\nCouldn't open output file.", "no/such/folder"},
        {triangles, "Couldn't write output file.", "/dev/full"},
    };
    // The huge counts among the cases have to end in a report about the file, not in an attempt to
    // make room for 2000000000 records.
    for (const auto& c : cases) {
        SCOPED_TRACE(c.report);
        WriteFile("m.msh", c.mesh);
        WriteFile("e.ini", "[Files]\nmesh=m.msh\noutput=" + c.output + "\n");
        const Outcome run = RunLdq("e.ini");
        EXPECT_EQ(run.status, 1);
        EXPECT_NE(run.screen.find("!!!ERROR!!!\n"), std::string::npos);
        // The blank line after the report is part of the search, so nothing may follow the
        // expected text.
        EXPECT_NE(run.screen.find(c.report + "\n\n"), std::string::npos) << run.screen;
        EXPECT_EQ(run.screen.find("Calculation finished"), std::string::npos);
    }
    EXPECT_NE(
        RunLdq("missing.ini").screen.find("Line: 27, Function: TProblem::TProblem\nCouldn't open input ini file."),
        std::string::npos);
    // No mesh name at all and the name of a folder must end in the same report. On Linux a folder
    // can be opened for reading, and only reading from it fails.
    for (const char* no_file : {"", "[Files]\nmesh=.\n"}) {
        WriteFile("e.ini", no_file);
        EXPECT_NE(RunLdq("e.ini").screen.find("Line: 31, Function: TMesh::TMesh\nCouldn't open input mesh file."),
                  std::string::npos);
    }
}

}  // namespace
}  // namespace ldq

// The neighbour file: one line for each relation.
#include <cstdio>

#include "ldq/problem.h"

namespace ldq {

namespace {

// The count goes first and tells how many pairs of element id and local side number follow, so it
// has to agree with the length of the `next` chain. Three joined sides may give 3 4 0 5 2 6 1.
void WriteBB(std::FILE* file, const TNeighbour& neighbour) {
    std::fprintf(file, "%d ", neighbour.count);
    for (const TSide* side = neighbour.side; side; side = side->next)
        std::fprintf(file, "%d %d ", side->element->id, side->local);
    std::fprintf(file, "\n");
}

void WriteVB(std::FILE* file, const TNeighbour& neighbour) {
    std::fprintf(file, "%d %d %d %lg\n", neighbour.first->id, neighbour.side->element->id, neighbour.side->local,
                 neighbour.coefficient);
}

void WriteVV(std::FILE* file, const TNeighbour& neighbour) {
    std::fprintf(file, "%d %d %lg\n", neighbour.first->id, neighbour.second->id, neighbour.coefficient);
}

}  // namespace

void Output(const TProblem& problem) {
    std::FILE* file = std::fopen(problem.output_name.c_str(), "w");
    if (!file) ThrowError("Couldn't open output file.", 10, "Output");

    const auto& neighbours = problem.mesh->neighbours();
    std::fprintf(file, "$NeighbourFormat\n1.0 0 %d\n$EndNeighbourFormat\n$Neighbours\n%zu\n", 8, neighbours.size());
    int id = 0;
    for (const TNeighbour& neighbour : neighbours) {
        // The enum value itself is written, 11, 20 or 30, so changing TNeighbour::Kind changes the
        // file format. Ids count from 0 in the order in which the searches stored the records.
        std::fprintf(file, "%d   %d ", id++, neighbour.kind);
        switch (neighbour.kind) {
            case TNeighbour::bb: WriteBB(file, neighbour); break;
            case TNeighbour::vb: WriteVB(file, neighbour); break;
            case TNeighbour::vv: WriteVV(file, neighbour); break;
        }
    }
    std::fprintf(file, "$EndNeighbours\n");

    // The error flag has to be read before fclose, which ends the life of the stream. Closing
    // writes out what is still buffered and can fail itself, so both results count.
    const bool failed = std::ferror(file);
    if (std::fclose(file) != 0 || failed) ThrowError("Couldn't write output file.", 46, "Output");
}

}  // namespace ldq

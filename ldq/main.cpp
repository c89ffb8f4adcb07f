// ldq: reads a mesh and writes which of its elements touch, share sides or intersect.
#include <cstdio>
#include <new>

#include "ldq/problem.h"

int main(int argc, char** argv) {
    using namespace ldq;
    Print("This is LDQ generator, version 0.1.1\nBuilt on " __DATE__ " at " __TIME__ ".\n\n");
    if (argc < 2) {
        Print("Usage: ldq.exe ini_file\n");
        return 0;
    }
    try {
        // The inner try is needed because a handler does not catch what its sibling throws: the
        // error raised for lack of memory has to reach the outer one.
        try {
            TProblem problem(argv[1]);
            problem.SearchNeighbours();
            Output(problem);
            Print("\nCalculation finished succesfuly.\nI'm going home.\n");
            // Reached only after success; a failed run returns 1 without waiting.
            if (problem.pause_after_run) std::getchar();
            return 0;
        } catch (const std::bad_alloc&) { ThrowError("Not enough memory.", 22, "main"); }
    } catch (const LdqError& error) {
        Print(std::string(error.what()) + "\n");
        return 1;
    }
}

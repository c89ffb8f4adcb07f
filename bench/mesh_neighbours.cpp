// ldq on a rock of equal density: tetrahedra, and a tenth as many triangles and lines inside. Ten times the
// elements should take about ten times as long.
#include <benchmark/benchmark.h>

#include <cmath>
#include <cstdio>
#include <iostream>
#include <random>

#include "ldq/problem.h"

namespace {

/// k x k x k cubes of six tetrahedra each; the nodes are moved a little, so that nothing lies in one plane.
std::string WriteRock(int k) {
    const std::string name = "/tmp/rock-" + std::to_string(k) + ".msh";
    std::FILE* file = std::fopen(name.c_str(), "w");
    std::mt19937 random(1);
    // From 0 to 0.1998, so nodes one unit apart keep their order along each axis.
    const auto shift = [&] { return (random() % 1000) / 5000.0; };
    // Each cut gives one triangle and one line, together a tenth of the tetrahedra: k = 10 has
    // 6000 tetrahedra and 300 cuts, so 600 smaller elements.
    const int grid = (k + 1) * (k + 1) * (k + 1), cuts = 6 * k * k * k / 20;
    std::fprintf(file, "$Nodes\n%d\n", grid + 5 * cuts);
    int id = 0;
    for (int z = 0; z <= k; ++z)
        for (int y = 0; y <= k; ++y)
            for (int x = 0; x <= k; ++x)
                std::fprintf(file, "%d %.6f %.6f %.6f\n", ++id, x + shift(), y + shift(), z + shift());
    for (int i = 0; i < cuts; ++i) {
        const double size = i == 0 ? k : 1;  // the first triangle and line go through the whole rock
        const double x = i ? random() % k : 0, y = i ? random() % k : 0, z = i ? random() % k : 0;
        // Five nodes of its own for each cut, three for the triangle and two for the line. 5 *
        // shift() stays below 1, so they lie within size of (x, y, z).
        for (int corner = 0; corner < 5; ++corner)
            std::fprintf(file, "%d %.6f %.6f %.6f\n", ++id, x + 5 * size * shift(), y + 5 * size * shift(),
                         z + 5 * size * shift());
    }
    std::fprintf(file, "$EndNodes\n$Elements\n%d\n", 6 * k * k * k + 2 * cuts);
    // How far the node number moves for one step along each axis. This must agree with the loops
    // above, where x runs fastest.
    const int to_x = 1, to_y = k + 1, to_z = (k + 1) * (k + 1);
    // The six orders of stepping along the three axes, the third step being the one left over.
    // Each path from corner to opposite is one tetrahedron, and the six share that diagonal and
    // fill the cube.
    const int paths[6][2] = {{to_x, to_y}, {to_x, to_z}, {to_y, to_x}, {to_y, to_z}, {to_z, to_x}, {to_z, to_y}};
    id = 0;
    for (int z = 0; z < k; ++z)
        for (int y = 0; y < k; ++y)
            for (int x = 0; x < k; ++x) {
                const int corner = 1 + x * to_x + y * to_y + z * to_z, opposite = corner + to_x + to_y + to_z;
                for (const auto& [first, second] : paths)
                    std::fprintf(file, "%d 4 2 0 0 %d %d %d %d\n", ++id, corner, corner + first,
                                 corner + first + second, opposite);
            }
    // The nodes of the cuts were numbered after those of the grid, five at a time.
    for (int i = 0, node = grid + 1; i < cuts; ++i, node += 5) {
        std::fprintf(file, "%d 2 2 0 0 %d %d %d\n", ++id, node, node + 1, node + 2);
        std::fprintf(file, "%d 1 2 0 0 %d %d\n", ++id, node + 3, node + 4);
    }
    std::fprintf(file, "$EndElements\n");
    std::fclose(file);
    return name;
}

void Rock(benchmark::State& state) {
    // There are about 6.6 k^3 elements, so the argument is only approached: 10000 gives k = 11,
    // with 7986 tetrahedra and 798 triangles and lines.
    const int k = static_cast<int>(std::cbrt(state.range(0) / 6.6));
    ldq::TProblem problem;
    problem.mesh_name = WriteRock(k);
    problem.output_name = "/dev/null";
    problem.bb = problem.vb = problem.vv = true;
    problem.ct_11 = problem.ct_12 = problem.ct_13 = problem.ct_22 = problem.ct_23 = true;
    std::freopen("/dev/null", "w", stdout);  // progress
    for (auto _ : state) {
        // A new mesh in each round, so its construction is timed along with the search and the
        // output. The last one stays for the counters below.
        problem.mesh = std::make_unique<ldq::TMesh>(problem);
        problem.SearchNeighbours();
        Output(problem);
    }
    const double elements = problem.mesh->elements().size();
    state.counters["elements"] = elements;
    state.counters["pairs"] = problem.mesh->neighbours().size();
    // Inverting a rate that is multiplied by the iterations gives the seconds spent per element in
    // one round.
    state.counters["time/element"] =
        benchmark::Counter(elements, benchmark::Counter::kIsIterationInvariantRate | benchmark::Counter::kInvert);
    std::remove(problem.mesh_name.c_str());
}
BENCHMARK(Rock)->Arg(10'000)->Arg(100'000)->Arg(1'000'000)->Unit(benchmark::kMillisecond);

}  // namespace

int main(int argc, char** argv) {
    benchmark::Initialize(&argc, argv);
    benchmark::ConsoleReporter report(benchmark::ConsoleReporter::OO_Tabular);
    // Rock sends stdout to /dev/null, so the table has to go to stderr to be seen.
    report.SetOutputStream(&std::cerr);
    benchmark::RunSpecifiedBenchmarks(&report);
}

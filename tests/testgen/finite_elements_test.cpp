/*
 * Exercises the routines that turn a triangle mesh into a linear system, either straight into
 * sparse rows or as one 3 by 3 matrix per element that a second step sums. The two routes are
 * compared with each other, with hand-worked entries and with a known solution. Assembled and
 * Unassembled supply the output arrays, sized from the mesh, and Unassembled::assembled leads from
 * the second form to the first.
 */
#include "kx4/testgen/finite_elements.h"

#include <cmath>
#include <numeric>

#include "tests/testgen/mesh.h"

namespace torvenix::testing {
namespace {

void unit_tensor(MaterialTensor& k, double, double) { k = {{1, 0, 0, 1}}; }

struct Assembled : Matrix {
    Array<double> f;

    // A triangle couples its corners in 6 ordered pairs, so n + 6 * ne places always suffice: 16
    // for the square of 4 nodes and 2 triangles, which needs 14 because the pairs along the shared
    // edge coincide.
    explicit Assembled(const Mesh& m)
        : Matrix{m.n, Array<int>(m.n + 1), Array<int>(m.n + 6 * m.ne, 0), Array<double>(m.n + 6 * m.ne, 0.0)},
          f(m.n) {}
};

struct Unassembled {
    int na;
    Array<double> ae, fe;

    // The leading dimension is one more than the number of elements, so a routine that confuses na
    // with ne lands on wrong entries. The loads start at 9 to expose any that are not overwritten.
    explicit Unassembled(const Mesh& m) : na(m.ne + 1), ae(9 * na, 0.0), fe(3 * m.ne, 9.0) {}
    Assembled assembled(const Mesh& m) const {
        Assembled s(m);
        femasel(ae, na, s.a, s.ja, s.ia, fe, s.f, m.n, m.ne, m.elem, m.code, 3);
        return s;
    }
};

double sum(creals v) { return std::accumulate(v.begin(), v.end(), 0.0); }

TEST(FiniteElements, ColumnsStandAsTheElementsBringThem) {
    const Mesh m(1);
    Assembled s(m);
    int ierr = -1;
    femprbb(m.n, m.ne, 3, 0, m.x, m.y, m.elem, m.code, {}, s.a, s.ja, s.ia, s.f, ierr, unit_tensor);
    EXPECT_EQ(ierr, 0);
    EXPECT_EQ(s.ia, (Array<int>{1, 5, 8, 11, 15}));
    EXPECT_EQ(Array<int>(s.ja.part(1, 4)), (Array<int>{1, 2, 4, 3}));
    EXPECT_LT(largest_difference({dense(s)[0]}, {{1.25, -0.125, -1, -0.125}}), 2e-6);

    // The matrix has 14 entries, as s.ia ends at 15, so 13 places are one too few.
    s.a.resize(13);
    const std::string report = fatal_report(
        [&] { femprbb(m.n, m.ne, 3, 0, m.x, m.y, m.elem, m.code, {}, s.a, s.ja, s.ia, s.f, ierr, unit_tensor); });
    EXPECT_NE(report.find("1101"), std::string::npos);
}

TEST(FiniteElements, AssemblersAgreeWhateverTheCodesSay) {
    for (Mesh m : {Mesh(5), Mesh(9, 1)}) {
        // Code 0 marks an interior node, so this leaves the mesh without any boundary node.
        m.code.fill(0);
        int ierr = -1;
        Assembled direct(m);
        femasmx(m.n, m.ne, 3, m.elem, m.code, m.x, m.y, direct.a, direct.ja, direct.ia, direct.f, ierr, femmatk,
                femcnvx, femcnvy, femsrcg);
        Unassembled u(m);
        femprbq(m.n, m.ne, 3, 0, m.x, m.y, m.elem, m.code, {}, u.ae, u.na, u.fe, ierr, femmatk);
        const Assembled stored = u.assembled(m);
        // The comparison is exact, so both routes must add the element contributions in the same
        // order; a tolerance would hide a change there.
        EXPECT_TRUE(direct.ia == stored.ia && direct.ja == stored.ja && direct.a == stored.a &&
                    direct.f == stored.f);
    }
}

TEST(FiniteElements, ErrorFallsFourfoldWithEachRefinement) {
    const ScriptedConsole console;
    double before = 0;
    for (int refinements = 2; refinements <= 4; ++refinements) {
        Mesh m(1, refinements);
        Assembled s(m);
        int ierr = -1;
        // s.n goes in as the number of nodes and comes back as the number of unknowns. Two
        // refinements give 5 by 5 nodes, of which 3 by 3 are interior, hence the 9 rows in the
        // transcript.
        femprba(m.n, m.ne, 3, 0, m.x, m.y, m.elem, m.code, {}, s.n, s.a, s.ja, s.ia, s.f, ierr, femmatk);
        const Dense a = dense(s);
        Array<double> u(s.n, 0.0);
        for (int sweep = 1; sweep <= 500; ++sweep)  // Gauss-Seidel
            for (int i = 1; i <= s.n; ++i) {
                double r = s.f(i);
                // The sum includes the diagonal term, so r is the full residual and adding r /
                // a(i, i) solves equation i for u(i). Enough sweeps are needed to push the
                // solver's error well below that of the mesh, or the ratio tested below would
                // drift from 4.
                for (int k = s.ia(i); k < s.ia(i + 1); ++k) r -= s.a(k) * u(s.ja(k));
                u(i) += r / a[i - 1][i - 1];
            }
        double error = 0;
        // This relies on unknown i lying at (m.x(i), m.y(i)) once the system has been built.
        for (int i = 1; i <= s.n; ++i) error = std::max(error, std::abs(u(i) - femexct(m.x(i), m.y(i))));
        if (refinements > 2) { EXPECT_NEAR(before / error, 4, 0.5); }
        before = error;
    }
    EXPECT_TRUE(console.transcript().starts_with(" nr= 9 nc= 9\n"));
}

TEST(FiniteElements, CentroidIntegratesALinearTensor) {
    // The tensor is stored by columns, so y is k12 and the 0 before it is k21. It is linear in x
    // and y, which a single centroid value integrates exactly.
    const Material skew = [](MaterialTensor& k, double x, double y) { k = {{1 + x, 0, y, 2}}; };
    const Mesh m(1);
    Unassembled centroid(m), quadrature(m);
    int ierr = -1;
    femprbv(m.n, m.ne, 3, 0, m.x, m.y, m.elem, m.code, {}, centroid.ae, centroid.na, centroid.fe, ierr, skew);
    femunaq(quadrature.ae, quadrature.na, quadrature.fe, m.n, m.ne, m.elem, m.code, 3, m.x, m.y, ierr, skew,
            constant<0>, constant<0>, constant<0>);
    EXPECT_LT(largest_difference(dense(centroid.assembled(m)), dense(quadrature.assembled(m))), 1e-5);
    EXPECT_EQ(centroid.fe, Array<double>(6, 0.0));
    // Element 1 has corners (0, 0), (1, 0), (1, 1) and area 1/2. The gradients of functions 1 and
    // 3 are (-1, 0) and (0, 1), so the entry is -k12 / 2 with k12 = 1/3 at the centroid.
    EXPECT_DOUBLE_EQ(centroid.ae(1 + 6 * centroid.na), -1.0 / 6);  // entry (1, 3): k12 alone
    EXPECT_EQ(centroid.ae(1 + 2 * centroid.na), 0);
}

TEST(FiniteElements, SourcesAreAddedToAnAssembledLoadAndReplaceAStoredOne) {
    Mesh m(1, 1);
    const Array<double> fs(m.ne, 3.0);
    Assembled plain(m), with(m);
    int ierr = -1, nint = 0;
    femprbb(m.n, m.ne, 3, without_sources, m.x, m.y, m.elem, m.code, fs, plain.a, plain.ja, plain.ia, plain.f, ierr,
            femmatk);
    femprbb(m.n, m.ne, 3, with_sources, m.x, m.y, m.elem, m.code, fs, with.a, with.ja, with.ia, with.f, ierr,
            femmatk);
    // The mesh has area 1, so a source of 3 adds 3 to the total load.
    EXPECT_NEAR(sum(with.f) - sum(plain.f), 3, 1e-13);

    Unassembled u(m), q(m);
    Array<int> perm(m.n);
    // This call must precede femprbu, which renumbers the nodes of m, interior ones first, as perm
    // and the codes show below.
    femprbq(m.n, m.ne, 3, with_sources, m.x, m.y, m.elem, m.code, fs, q.ae, q.na, q.fe, ierr, femmatk);
    femprbu(m.n, m.ne, 3, with_sources, m.x, m.y, m.elem, m.code, fs, nint, u.ae, u.na, u.fe, perm, ierr, femmatk);
    // Each of the 8 triangles has area 1/8, and a third of 3 / 8 goes to each corner. The 9s are
    // gone, so the stored load is replaced.
    EXPECT_EQ(u.fe, Array<double>(24, 0.125));
    EXPECT_EQ(q.fe, u.fe);
    EXPECT_EQ(nint, 1);
    EXPECT_EQ(perm, (Array<int>{7, 9, 8, 6, 5, 4, 3, 2, 1}));
    EXPECT_EQ(m.code, (Array<int>{0, 1, 1, 1, 1, 1, 2, 2, 1}));
}

TEST(FiniteElements, InnerPatternLeavesTheValues) {
    Matrix m = matrix({{1, 0, 2}, {3, 4, 5}, {6, 7, 8}});
    femintq(3, 2, m.a, m.ja, m.ia);
    m.n = 2;
    // Only the pattern is cut down; the values stay in their places, so row 2 reads 2 and 3 where
    // the matrix had 3 and 4.
    EXPECT_EQ(dense(m), (Dense{{1, 0}, {2, 3}}));
}

TEST(FiniteElements, StopsAtAClockwiseElement) {
    Mesh m(1);
    // Places 4 to 6 hold the second triangle, so this swap turns it clockwise and leaves the first
    // alone. Its matrix is therefore finished, with 0.5 in ae(1), while ae(2) keeps its initial 0.
    std::swap(m.elem(5), m.elem(6));
    Unassembled u(m);
    const ScriptedConsole console;
    int ierr = 0;
    femunas(u.ae, u.na, u.fe, m.n, m.ne, m.elem, m.code, 3, m.x, m.y, ierr, unit_tensor);
    EXPECT_EQ(std::tuple(ierr, u.ae(1), u.ae(2)), std::tuple(3, 0.5, 0));
    EXPECT_TRUE(console.transcript().starts_with(" nel 2  det =  -1"));
    EXPECT_TRUE(console.transcript().ends_with(
        " ERROR:negative area encountered at elmt:  2\n ERROR: estif3 gave an error 3\n"))
        << console.transcript();
}

}  // namespace
}  // namespace torvenix::testing

/*
 * Checks the routines that work on the matrix of the mixed-hybrid method, whose unknowns stand in
 * the order fluxes, elements, faces. Squares builds such a matrix for a small grid and has mhfinc
 * fill first and second, the flux rows that touch a face; the tests on faces and neighbours hand
 * these on to the routines that count, look up and walk. Other tests use matrices small enough to
 * follow by hand. Indices count from 1 in the solver's arrays and from 0 in the Dense copies.
 */
#include <fstream>

#include "kx4/driver/mixed_hybrid/faces.h"
#include "kx4/driver/mixed_hybrid/integer_file.h"
#include "kx4/driver/mixed_hybrid/neighbours.h"
#include "kx4/driver/mixed_hybrid/prescribed_unknowns.h"
#include "kx4/driver/mixed_hybrid/renumbering.h"
#include "kx4/driver/mixed_hybrid/reports.h"
#include "tests/support/support.h"

namespace torvenix {
namespace {

using namespace testing;

/// The mixed-hybrid matrix of side x side squares. Local faces are left, right, below, above; the vertical faces
/// come first. Each flux row holds its diagonal, its element and its face.
struct Squares {
    static constexpr int nf = 4;
    // Members are initialised in the order of their declaration, so each size may use those before
    // it. For side 3 there are 9 elements, nv = 36 fluxes, 24 faces and n = 69 unknowns.
    int side, elements = side * side, nv = nf * elements, faces = 2 * side * (side + 1), n = nv + elements + faces;
    Array<int> ia{1}, ja, first = Array<int>(n), second = Array<int>(n);
    Array<double> a;
    int without_face = 0, corner_faces = 0, hollow_element = 0;

    // A hollow_row of 0 leaves the matrix whole, as rows count from 1. A flux row given here loses
    // its face entry, so its element no longer touches that face.
    explicit Squares(int side, int hollow_row = 0) : side(side) {
        const auto entry = [&](int column, double value) {
            ja.append(column);
            a.append(value);
        };
        for (int i = 1; i <= n; ++i) {
            // Row 6 of side 3 has elem 1, x 1, y 0 and the local face (6 - 1) % 4 = 1, the right
            // one. That is face 2 counted from 0, in column 36 + 9 + 1 + 2 = 48. Beyond nv these
            // values are not used.
            const int elem = (i - 1) / nf, x = elem % side, y = elem / side, vertical = side * (side + 1);
            const int face[] = {y * (side + 1) + x, y * (side + 1) + x + 1, vertical + y * side + x,
                                vertical + (y + 1) * side + x};
            entry(i, i <= nv ? 2 : 1);
            if (i <= nv) entry(nv + elem + 1, -1);
            if (i <= nv && i != hollow_row) entry(nv + elements + 1 + face[(i - 1) % nf], 1);
            ia.append(static_cast<int>(ja.size()) + 1);
        }
        mhfinc(n, nv, nf, ia, ja, without_face, corner_faces, hollow_element, first, second);
    }
};

TEST(Faces, AreCountedByTheirElements) {
    const Squares s(3);
    int elements, inner, boundary, without, ierr;
    MHGTDIM(s.n, s.nv, s.nf, s.ia, s.ja, s.a, elements, inner, boundary, without, ierr);
    EXPECT_EQ((Array<int>{elements, inner, boundary, without}), (Array<int>{9, 12, 12, 0}));
    // The face after this one lies between elements 1 and 2. Element 1 owns the rows 1 to 4 and
    // element 2 the rows 5 to 8, which makes them row 2 and row 5.
    const int left_face = s.nv + s.elements + 1;
    EXPECT_EQ(s.first(left_face + 1), 2) << "right of element 1";
    EXPECT_EQ(s.second(left_face + 1), 5) << "left of element 2";
    EXPECT_EQ(s.second(left_face), 0);

    const Squares hollow(3, 2);  // element 1 lost its right face, which is a boundary face of element 2 now
    EXPECT_EQ(hollow.without_face, 1);
    EXPECT_EQ(hollow.hollow_element, 1);
    EXPECT_EQ(hollow.corner_faces, 2);
    Array<double> x(s.nv, 0.0);
    // The 7 goes to flux row 2, which lacks its face, while row 1 keeps its 0.
    mhsetv(s.nv, s.nf, 7, x, hollow.ia, hollow.ja);
    EXPECT_EQ(x(2), 7);
    EXPECT_EQ(x(1), 0);

    int count;
    Array<int> local(4);
    mhbfac(s.nv, s.nf, s.ia, s.ja, 7, s.first, s.second, count, local);  // the upper left corner
    EXPECT_EQ(Array<int>(cints(local).part(1, count)), (Array<int>{4, 1}));

    EXPECT_EQ(mhcorn(s.n, s.nv, s.nf, s.first, s.second), 0);
    const Squares split(2, 2);  // element 2 now has a boundary face on its left, too
    EXPECT_EQ(mhcorn(split.n, split.nv, split.nf, split.first, split.second), 2);
}

TEST(Faces, InnerOnesComeFirst) {
    // Two flux rows, then the faces 3 to 5. Faces 3 and 5 occur in both rows and are inner ones; 4
    // occurs in row 2 alone and is a boundary face. It stands ahead of 5, hence the disorder.
    const Matrix m = matrix({{1, 0, 3, 0, 1}, {0, 1, 2, 1, 4}, {0, 0, 1, 0, 0}, {0, 0, 0, 1, 0}, {0, 0, 0, 0, 1}});
    int boundary, unused, disorder;
    Array<int> counts(5), order(5);
    mhfcnt(5, 2, m.ia, m.ja, m.a, boundary, unused, counts, disorder);
    EXPECT_EQ((Array<int>{boundary, unused, disorder}), (Array<int>{1, 0, 1}));
    MHGETPER(5, 2, boundary, counts, order);
    EXPECT_EQ(order, (Array<int>{1, 2, 3, 5, 4}));

    // The counts still tell of one boundary face, so a number of 2 contradicts them and ends the
    // run.
    const std::string report = fatal_report([&] { MHGETPER(5, 2, 2, counts, order); });
    EXPECT_NE(report.find(" ERROR IN MHGETPER"), std::string::npos);
}

TEST(Unknowns, AreRenumberedBeyondTheRowsOnly) {
    Array<int> ja{1, 4, 2, 3};
    // Columns 1 and 2 do not exceed the 2 rows and stay. Column 3 becomes 4 and 4 becomes 3; a 9
    // in ja would show that one of the first two had been looked up.
    mhrenum(2, Array<int>{1, 3, 5}, ja, Array<int>{9, 9, 4, 3});
    EXPECT_EQ(ja, (Array<int>{1, 3, 2, 4}));
}

TEST(Unknowns, TakeTheirPrescribedValues) {
    Array<double> x{1, 2, 3};
    mhscat(2, Array<int>{3, 1}, Array<double>{30, 10}, x);
    EXPECT_EQ(x, (Array<double>{10, 2, 30}));
}

TEST(Faces, AreAddedAndTakenAway) {
    Squares s(1);
    const Squares before = s;
    // The matrix has 9 unknowns, so the new face is number 10. It gets an empty row and a 1 in
    // flux row 2, which keeps its old face as well.
    const int face = mhaddf(s.n, s.nf, s.ia, s.ja, s.a, 1, 2);
    EXPECT_EQ(face, before.n + 1);
    Dense wanted = dense(before.n, before.n, before.ia, before.ja, before.a);
    for (auto& row : wanted) row.push_back(0);
    wanted.emplace_back(before.n + 1);
    wanted[1].back() = 1;
    EXPECT_EQ(dense(s.n, s.n, s.ia, s.ja, s.a), wanted);

    mhdelf(s.n, s.nf, s.ia, s.ja, s.a, 1, 2);
    EXPECT_EQ(Array<int>(cints(s.ja).part(1, before.ja.size())), before.ja);
}

TEST(Neighbours, AreFoundByTheirBoundaryFaces) {
    const Squares s(3);  // 1 2 3 / 4 5 6 / 7 8 9
    // Element 5 has 4, 6, 2 and 8 at its left, right, below and above, each with one boundary
    // face. A face of 0 leaves the side open, and a want of 2 finds nothing.
    const auto any = [&](int elem, int want, int face) {
        return mhnbra(s.n, s.nv, s.nf, s.ia, s.ja, elem, want, face, s.first, s.second);
    };
    EXPECT_EQ(any(5, 1, 0), 4);
    EXPECT_EQ(any(5, 1, 3), 2) << "on the boundary below";
    EXPECT_EQ(any(5, 2, 0), 0);
    // The arguments after want name elements to pass over: without 4 the answer is 6, without 4
    // and 6 it is 2.
    EXPECT_EQ(mhnbrb(s.n, s.nv, s.nf, s.ia, s.ja, 5, 1, 4, s.first, s.second), 6);
    EXPECT_EQ(mhnbrd(s.n, s.nv, s.nf, s.ia, s.ja, 5, 1, 4, 6, s.first, s.second), 2);
    // Elements 4 and 8 have 5 and 7 in common, of which 5 is returned; 1 and 9 share no neighbour.
    EXPECT_EQ(mhnbrc(s.n, s.nv, s.nf, 4, 8, s.first, s.second), 5);
    EXPECT_EQ(mhnbrc(s.n, s.nv, s.nf, 1, 9, s.first, s.second), 0);
}

TEST(Neighbours, LeadThroughTheGridRowByRow) {
    for (const int side : {1, 2, 5}) {
        const Squares s(side);
        Array<int> order(s.elements), row_start(side), wanted;
        for (int i = s.elements; i >= 1; --i) wanted.append(i);  // from the last corner back to the first
        PRUSER(s.n, s.nv, s.nf, s.ia, s.ja, s.elements, side, order, row_start, s.first, s.second);
        EXPECT_EQ(order, wanted);
        EXPECT_EQ(row_start(side), side);
    }
    const Squares s(3);
    const ScriptedConsole console;
    Array<int> order(16), row_start(4);
    PRUSER(s.n, s.nv, s.nf, s.ia, s.ja, 1, 4, order, row_start, s.first, s.second);
    EXPECT_NE(console.transcript().find(" PRUSER"), std::string::npos);
}

/// Unknowns 4 and 6 are prescribed, 5 has a zero row.
const Matrix with_prescribed = matrix({{4, 1, 0, 2, 0, 3},  //
                                       {1, 5, 0, 0, 1, 0},
                                       {0, 1, 6, 7, 0, 0},
                                       {0, 0, 0, -1, 0, 0},
                                       {0, 0, 0, 0, 0, 0},
                                       {0, 0, 0, 0, 0, -1}});

TEST(PrescribedUnknowns, LeaveAndComeBack) {
    Matrix m = with_prescribed;
    int count, ierr, reduced;
    Array<int> list(6);
    mhprsc(6, 3, m.ia, m.ja, m.a, count, list, ierr);
    ASSERT_EQ(count, 2);
    EXPECT_EQ(list(1), 4);
    EXPECT_EQ(list(2), 6);

    const Array<double> before{1, 2, 3, 4, 5, 6};
    Array<double> v = before, values(2);
    // Unknown 5 moves up to place 4, so its 1 in row 2 goes from column 5 to column 4. The values
    // come out with their signs turned, as the diagonals are -1, and must be turned back before
    // mhexpnd.
    mhelim(6, reduced, 3, m.ia, m.ja, m.a, v, count, list, values);
    EXPECT_EQ(reduced, 4);
    EXPECT_EQ(dense(4, 4, m.ia, m.ja, m.a), (Dense{{4, 1, 0, 0}, {1, 5, 0, 1}, {0, 1, 6, 0}, {0, 0, 0, 0}}));
    EXPECT_EQ(values, (Array<double>{-4, -6}));
    for (double& value : values) value = -value;
    mhexpnd(6, reduced, count, list, values, v);
    EXPECT_EQ(v, before);

    // Row 2 holds 1 + 1 = 2 and counts, row 3 holds 1 - 1 = 0 and does not.
    mhprsc(3, 1, Array<int>{1, 2, 4, 6}, Array<int>{1, 2, 2, 3, 3}, Array<double>{1, 1, 1, 1, -1}, count, list,
           ierr);
    EXPECT_EQ(count, 1) << "what is stored twice counts once, as its sum";

    const std::string report = fatal_report([&] { mhprsc(6, 0, m.ia, m.ja, m.a, count, list, ierr); });
    EXPECT_NE(report.find(" inccorrect matrix, error no. 1"), std::string::npos);
}

TEST(PrescribedUnknowns, MoveToTheRightSide) {
    Matrix m = with_prescribed;
    const Array<int> list{4, 6};
    Array<double> rhs{1, 2, 3, 4, 5, 6}, values(2);
    int order;
    // Unlike mhelim this keeps all 6 unknowns. The first entry becomes 1 - 2 * (-4) - 3 * (-6) =
    // 27, the third 3 - 7 * (-4) = 31.
    mhelimr(6, order, 3, m.ia, m.ja, m.a, rhs, 2, list, values);
    EXPECT_EQ(order, 6);
    EXPECT_EQ(values, (Array<double>{-4, -6}));                       // -x = 4
    EXPECT_EQ(rhs, (Array<double>{1 + 8 + 18, 2, 3 + 28, 0, 5, 0}));  // less their columns times their values
    // Columns 3 and 5 counted from 0 are the unknowns 4 and 6. They must be empty in every row,
    // their own diagonals included.
    const Dense left = dense(m);
    for (int i = 0; i < 6; ++i) EXPECT_EQ(left[i][3] + left[i][5], 0) << i;
}

TEST(Orders, MoveTheLastUnknownsForward) {
    Matrix m = random_matrix(7, 3, 4, true);
    const Dense before = dense(m);
    Array<int> order(7), inverse(7);
    mhreord(7, 2, 3, m.ia, m.ja, m.a, order, inverse);
    EXPECT_EQ(order, (Array<int>{1, 2, 5, 6, 7, 3, 4}));
    Dense wanted(7, std::vector<double>(7));
    // Only places on and above the diagonal are filled, so the result must be zero below it. Place
    // (3, 6) counted from 1 takes the old entry (5, 3).
    for (int i = 0; i < 7; ++i)
        for (int j = i; j < 7; ++j) wanted[i][j] = before[order(i + 1) - 1][order(j + 1) - 1];
    EXPECT_EQ(dense(m), wanted);

    // The pointers give rows of length 1, 3, 1 and 1, so the closing run of single entries begins
    // at row 3.
    EXPECT_EQ(mhtrail(4, Array<int>{1, 2, 5, 6, 7}), 3);
}

TEST(IntegerFiles, AreReadInParts) {
    const TemporaryFolder folder;
    const ScriptedConsole console;
    // The stream is a temporary, closed at the end of the statement, so the file is complete
    // before it is read. Its name comes from the padded one without its blanks and from 19 in
    // place of the star.
    std::ofstream("faces.p19") << "3\n1 2\n";
    Array<int> v(3);
    mhrdvec(3, 19, "faces   ", ".p*", v);
    EXPECT_EQ(v, (Array<int>{3, 1, 2}));
    EXPECT_NE(fatal_report([&] { mhrdvec(3, 0, "missing", "", v); }).find("2103"), std::string::npos);
}

TEST(Reports, TellTheSizes) {
    const ScriptedConsole console;
    // The name ends at its first blank. The 1 after it is printed as not symmetrized, the 0 given
    // to mhscinf as symmetrized.
    mhinfo(0, "squares   of 3", 1, 69, 153, 9, 12, 4, 8);
    mhgrid(0, 69, 9, 4, 8);
    mhscinf(0, 0, 24, 100, 2);
    // With -1 as its first argument the routine prints nothing, so its block appears once in the
    // text below.
    mhscinf(-1, 0, 24, 100, 2);
    EXPECT_EQ(console.transcript(),
              "\n"
              "  ******  Mixed-hybrid matrix info ******\n"
              "  Matrix name: squares\n"
              "  Matrix dimension: 69\n"
              "  Is the matrix symmetrized?   no\n"
              "  Number of matrix nonzero entries: 153\n"
              "  Number of elements: 9\n"
              "  Number of inner interelement faces: 12\n"
              "  Number of Neumann boundary conditions: 4\n"
              "  Number of Dirichlet boundary conditions: 8\n"
              "\n"
              "  *********  grid info for mhf matrices  *********\n"
              "  system dimension = 69\n"
              "  number of finite elements = 9\n"
              "  number of neumann conditions = 4\n"
              "  number of dirichlet conditions = 8\n"
              "  ******  Schur complement matrix info ******\n"
              "  Schur complement level: 2\n"
              "  Schur complement matrix dimension: 24\n"
              "  Is the SC matrix symmetrized?  yes\n"
              "  Number of SC matrix nonzero entries: 100\n");
}

}  // namespace
}  // namespace torvenix

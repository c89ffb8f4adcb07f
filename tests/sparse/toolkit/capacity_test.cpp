// A result that fits exactly is a success. With one place less, the routine names the row that has no room, leaves
// the rows before it complete and writes nothing behind the arrays.
#include <functional>

#include "kx4/sparse/toolkit/algebra.h"
#include "kx4/sparse/toolkit/diagonals.h"
#include "kx4/sparse/toolkit/extraction.h"
#include "kx4/sparse/toolkit/row_formats.h"
#include "kx4/sparse/toolkit/triangular_formats.h"
#include "tests/sparse/toolkit/matrices.h"

namespace torvenix {
namespace {

using namespace testing;

const Matrix a = random_matrix(12, 3, 3), b = random_matrix(12, 2, 4);
constexpr int n = 12;

// run() writes at most room entries into result and returns the error of the routine. Inside the
// lambdas the parameter room hides the function of that name.
struct Routine {
    const char* name;
    std::function<int(int room, Matrix& result)> run;
};

// The routines under test are expected to overwrite the 7 with 0 or with the number of the row
// that did not fit. Those that read another format first build it with plenty of space, so that
// only the last call can run out.
const Routine routines[] = {
    {"csrmmul",
     [](int room, Matrix& c) {
         int error = 7;
         csrmmul(n, n, 1, a.a, a.ja, a.ia, b.a, b.ja, b.ia, c.a, c.ja, c.ia, room, error);
         return error;
     }},
    {"csrsum",
     [](int room, Matrix& c) {
         int error = 7;
         csrsum(n, n, 1, a.a, a.ja, a.ia, b.a, b.ja, b.ia, c.a, c.ja, c.ia, room, error);
         return error;
     }},
    {"csrsumt",
     [](int room, Matrix& c) {
         int error = 7;
         csrsumt(n, n, 1, a.a, a.ja, a.ia, b.a, b.ja, b.ia, c.a, c.ja, c.ia, room, error);
         return error;
     }},
    {"csrsumo",
     [](int room, Matrix& c) {
         int error = 7;
         csrsumo(n, n, 1, a.a, a.ja, a.ia, b.a, b.ja, b.ia, c.a, c.ja, c.ia, room, error);
         return error;
     }},
    {"den2cnr",
     [](int room, Matrix& c) {
         Array<double> full(n * n);
         int error = 7;
         cnr2den(n, n, a.a, a.ja, a.ia, full, n, error);
         // Takes over the error variable, so what the caller sees comes from this call and not
         // from the preparation.
         den2cnr(n, n, room, full, n, c.a, c.ja, c.ia, error);
         return error;
     }},
    {"bnd2cnr",
     [](int room, Matrix& c) {
         // A matrix of order n has at most 2n - 1 diagonals, here 23, so 2n lines hold any band.
         Array<double> band(2 * n * n);
         int lowest = 0, below, above, error = 7;
         cnr2bnd(n, a.a, a.ja, a.ia, 1, band, 2 * n, lowest, below, above, error);
         bnd2cnr(n, band, 2 * n, lowest, below, above, c.a, c.ja, c.ia, room, error);
         return error;
     }},
    {"cnr2slr",
     [](int room, Matrix& c) {
         int error = 7;
         cnr2slr(n, a.a, a.ja, a.ia, room, c.a, c.ja, c.ia, error);
         return error;
     }},
    {"sky2slr",
     [](int room, Matrix& c) {
         // A full triangle needs n(n + 1)/2 = 78 places, fewer than the 144 given.
         Array<double> sky(n * n);
         Array<int> pointers(n + 1);
         int error = 7;
         cnr2sky(n, 1, a.a, a.ja, a.ia, sky, pointers, n * n, error);
         sky2slr(n, 1, sky, pointers, c.a, c.ja, c.ia, room, error);
         return error;
     }},
    {"mskext",
     [](int room, Matrix& c) {
         int error = 7;
         mskext(n, n, a.a, a.ja, a.ia, b.ja, b.ia, c.a, c.ja, c.ia, room, error);
         return error;
     }},
    {"fltcnr",
     [](int room, Matrix& c) {
         int error = 0;  // written on failure only
         fltcnr(n, 2, 0.1, a.a, a.ja, a.ia, c.a, c.ja, c.ia, room, error);
         return error;
     }},
};

TEST(Capacity, IsKeptTo) {
    for (const Routine& routine : routines) {
        SCOPED_TRACE(routine.name);
        // part is copied before the first run, so it holds nothing of the complete result.
        Matrix full = room(n, n * n), part = full;
        ASSERT_EQ(routine.run(n * n, full), 0);
        const int entries = full.ia(n + 1) - 1;
        // The first run has told how many entries there are; exactly that many must be enough.
        EXPECT_EQ(routine.run(entries, full), 0);

        // This place lies just behind the room granted below. If the -5 survives, the routine
        // stopped in time.
        part.ja(entries) = -5;
        part.a(entries) = -5;
        EXPECT_EQ(routine.run(entries - 1, part), n);  // every row has its diagonal entry, the last one too
        EXPECT_EQ(part.ja(entries), -5);
        EXPECT_EQ(part.a(entries), -5);
        // Counts the entries in front of the last row. The start of that row is still valid,
        // therefore n pointers are compared and not n + 1.
        const int complete = full.ia(n) - 1;
        EXPECT_EQ(Array<int>(part.ia.part(1, n)), Array<int>(full.ia.part(1, n)));
        EXPECT_EQ(Array<int>(part.ja.part(1, complete)), Array<int>(full.ja.part(1, complete)));
        EXPECT_EQ(Array<double>(part.a.part(1, complete)), Array<double>(full.a.part(1, complete)));
    }
}

TEST(Capacity, IsCheckedBeforeAnythingIsWritten) {
    const int entries = static_cast<int>(a.ja.size());
    Array<int> row(entries, -5), column(entries, -5);
    Array<double> value(entries, -5.0);
    int found, error;
    // One place too few gives error 1, yet found still tells how many are needed.
    cnr2coo(n, 3, entries - 1, a.a, a.ja, a.ia, found, value, row, column, error);
    EXPECT_EQ(error, 1);
    EXPECT_EQ(found, entries);
    EXPECT_EQ(row(1), -5);
    // Here row receives the n + 1 pointers. They are computed in spite of the failure, and the
    // error repeats the last of them.
    cnr2sky(n, 0, a.a, a.ja, a.ia, value, row, 3, error);
    EXPECT_EQ(error, row(n + 1));
    EXPECT_EQ(value(1), -5);
    Matrix c = room(n, 1);
    // The entries of a alone exceed the room, which is reported as -1 and not as the number of a
    // row.
    csrsumt(n, n, 1, a.a, a.ja, a.ia, b.a, b.ja, b.ia, c.a, c.ja, c.ia, entries - 1, error);
    EXPECT_EQ(error, -1);
}

}  // namespace
}  // namespace torvenix

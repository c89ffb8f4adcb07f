/*
 * Runs the whole program on small systems with scripted answers and judges it from outside, by its
 * exit status, its screen and the files it writes. The fixture writes the input files; a Script
 * holds one group of answers per topic and strings them together in the order in which the program
 * asks. Runs that should finish have their solution read back and checked against a matrix built
 * in the test. Runs that must be refused go through the fatal report, and the last tests start the
 * real program as a process of its own.
 */
#include "kx4/experiments/experiment.h"

#include <sys/wait.h>

#include <cmath>
#include <filesystem>
#include <fstream>
#include <sstream>

#include "kx4/common/session.h"
#include "kx4/files/harwell_boeing.h"
#include "kx4/sparse/formats.h"
#include "tests/experiments/script.h"

namespace torvenix::testing {
namespace {

namespace fs = std::filesystem;

/// The answers to each group of questions.
struct Script {
    // Designated initializers must follow the order of declaration, which is also the order of the
    // questions. With the defaults words() gives "7 rows 0 2 b 0 0 0 0 0 35 0 0".
    std::string matrix = "7 rows", change = "0", rhs = "2 b", guess = "0", scaling = "0", rows = "0", order = "0",
                preconditioner = "0", method = "35", krylov = "0", files = "0";

    std::string words() const {
        std::string all = matrix;
        for (const auto& group : {change, rhs, guess, scaling, rows, order, preconditioner, method, krylov, files})
            all += " " + group;
        return all;
    }
};

template <class T>
std::string line_of(const Array<T>& values) {
    std::ostringstream line;
    // 17 significant digits bring every double back unchanged when the program reads the file.
    line.precision(17);
    for (const T value : values) line << value << ' ';
    return line.str() + '\n';
}
std::string as_rows(const Matrix& m) {
    return std::to_string(m.n) + '\n' + line_of(m.ia) + line_of(m.ja) + line_of(m.a);
}
void write_file(const std::string& name, const std::string& text) { std::ofstream(name) << text; }

/// Rows and columns of very different sizes, so that a lost scaling shows.
Matrix uneven(Matrix m) {
    // The factors for the numbers 1, 2, 3, 4 are 4, 7, 10, 1, and then they repeat; entry (3, 2)
    // is multiplied by 10 * 7 = 70. Rows and columns use the same factors, so a symmetric matrix
    // stays symmetric.
    for (int i = 1; i <= m.n; ++i)
        for (int k = m.ia(i); k < m.ia(i + 1); ++k) m.a(k) *= (1 + i % 4 * 3) * (1 + m.ja(k) % 4 * 3);
    return m;
}

// Changes stored entries only: if the row holds no entry in that column, the matrix comes back as
// it was.
Matrix changed(Matrix m, int row, int column, double by) {
    for (int k = m.ia(row); k < m.ia(row + 1); ++k)
        if (m.ja(k) == column) m.a(k) += by;
    return m;
}

// Takes the last place where the label stands. Without the label the result is NaN, which fails
// each comparison it is used in, so a missing line cannot pass.
double number_behind(const std::string& text, const std::string& label) {
    return has(text, label) ? std::stod(text.substr(text.rfind(label) + label.size())) : NAN;
}

class Program : public ::testing::Test {
protected:
    static constexpr int n = 25;
    const TemporaryFolder folder;
    const Matrix general = uneven(convection_2d(5)), symmetric = uneven(poisson_2d(5));
    Array<double> b, x;
    std::string screen;

    Program() {
        for (int i = 1; i <= n; ++i) b.append(std::cos(i));
        write_file("b", line_of(b));
        write_file("rows", as_rows(general));
        write_file("triangle", as_rows(upper_triangle(symmetric)));
        omcsrhb(n, general.ia, general.ja, general.a, "columns", by_rows, "long");
    }

    int run(const Script& script) {
        const ScriptedConsole console(keys(script.words()));
        const int status = drvmain();
        screen = console.transcript();
        std::string rest;
        // A word left over means that the program asked fewer questions than the script answers,
        // so later answers may have gone to the wrong questions.
        EXPECT_FALSE(read_text(0, rest)) << "not asked for: " << rest;
        // The loop below appends, so the solution of an earlier run has to go first. If no file
        // was written, x stays empty.
        x.release();
        std::ifstream file("solution");
        for (std::string line; std::getline(file, line);) x.append(std::stod(line));
        return status;
    }

    /// The screen of a run that must be refused. It leaves what a process that ends would leave.
    static std::string refusal(const std::string& words) {
        const std::string report = fatal_report([] { drvmain(); }, keys(words));
        for (const int channel : {2, 3, 7, 9, 81}) close_channel(channel);
        session() = {};
        return report;
    }
};

TEST_F(Program, SolvesTheSystemThatWasDescribed) {
    const std::string long_name = "folder/" + std::string(93, 'b');
    fs::create_directory("folder");
    fs::copy("b", long_name);
    // Here b stands behind the matrix in one file, which is then named for both. In "blocks" the
    // reading of numbers has to stop at the closing words.
    write_file("both", as_rows(general) + line_of(b));
    write_file("blocks", line_of(b) + line_of(b) + "is b twice\n");
    Array<double> full;
    for (const auto& row : dense(general))
        for (const double value : row) full.append(value);
    write_file("dense", "25\n" + line_of(full));

    // Each script is paired with the matrix that x must satisfy, whatever scaling, ordering or
    // preconditioner lies between. A matrix from "columns" is held by columns, so the change "2 3
    // 7.5" reaches its entry (3, 2).
    const struct {
        Script script;
        Matrix a;
    } cases[] = {
        {{}, general},
        {{.matrix = "0 1 5", .preconditioner = "30"}, poisson_2d(5)},
        {{.matrix = "1 columns", .scaling = "3", .order = "4", .preconditioner = "40 0.01 5", .method = "3 10"},
         general},
        {{.matrix = "3 triangle", .scaling = "2", .order = "10 2", .preconditioner = "20 0.1 0.1", .method = "2"},
         symmetric},
        {{.matrix = "11 dense", .preconditioner = "62 2", .method = "26"}, general},
        {{.matrix = "7 both", .rhs = "2 both", .preconditioner = "60"}, general},
        {{.rhs = "2 blocks"}, general},
        {{.rhs = "2 " + long_name,
          .guess = "2",
          .scaling = "3",
          .rows = "35 3",
          .order = "1",
          .preconditioner = "50"},
         general},
        {{.change = "8 2 3 7.5", .guess = "1", .preconditioner = "75 5 0 0.3 3 2"}, changed(general, 2, 3, 7.5)},
        {{.matrix = "1 columns", .change = "8 2 3 7.5", .preconditioner = "380 1", .method = "0"},
         changed(general, 3, 2, 7.5)},
        {{.scaling = "8", .preconditioner = "30", .method = "20 5", .krylov = "1 1 5 2 1 4 1e-9 0"}, general},
        {{.preconditioner = "30", .method = "100", .krylov = "1 3 12 0"}, general},
    };
    for (const auto& [script, a] : cases) {
        SCOPED_TRACE(script.words());
        EXPECT_EQ(run(script), experiment_done);
        ASSERT_EQ(x.size(), n);
        EXPECT_LT(residual(a, x, b), 1e-5);
        EXPECT_EQ(has(screen, "not available"), script.scaling == "8");
        EXPECT_FALSE(has(screen, "norm of error") || has(screen, "nothing was solved"));
        EXPECT_FALSE(has(file_text("kx4.out"), "-33333") || has(file_text("kx4.out"), "attained"));
    }
}

TEST_F(Program, AMissingDiagonalEntryIsShiftedToo) {
    // Row 1 holds only a 1 in column 2, row 2 holds 1 and 3. The shift by 2 must create entry (1,
    // 1) as 2 and turn the 3 into 5; the solution is then 1, 2.
    write_file("gap", "2\n1 2 4\n2 1 2\n1 1 3\n");
    write_file("b", "4 11\n");
    EXPECT_EQ(run({.matrix = "7 gap", .change = "2 2"}), experiment_done);
    EXPECT_LT(residual(matrix({{2, 1}, {1, 5}}), x, Array<double>{4, 11}), 1e-6);
}

// The printout shows the matrix as the preconditioner gets it.
TEST_F(Program, ScalingsAndOrderingsReachTheSolve) {
    write_file("rows", as_rows(matrix({{4, 8}, {32, 16}})));
    write_file("b", "1 2");
    const auto solved = [&](Script script) {
        script.files = "1 1 0";
        EXPECT_EQ(run(script), experiment_done);
        Dense a(2, {0, 0});
        std::ifstream file("rows.matlab");
        for (int i, j; file >> i >> j;) file >> a[i - 1][j - 1];
        return a;
    };
    // Scaling 1 divides by the largest entry, 32. Scaling 2 divides entry (i, j) by the roots of
    // both diagonal entries, here 2 and 4, so 32 becomes 32 / (4 * 2) = 4. The row step swaps the
    // rows to bring 32 and 8 onto the diagonal, and order 4 reverses rows and columns together.
    EXPECT_EQ(solved({.scaling = "1"}), (Dense{{0.125, 0.25}, {1, 0.5}}));
    EXPECT_EQ(solved({.scaling = "2"}), (Dense{{1, 1}, {4, 1}}));
    EXPECT_EQ(solved({.rows = "35 0"}), (Dense{{32, 16}, {4, 8}}));
    EXPECT_EQ(solved({.rows = "35 3"})[0][0], 1);
    EXPECT_EQ(solved({.order = "4"}), (Dense{{16, 32}, {8, 4}}));
}

// Guess 1 fills x with 0.2, and b is made to fit it. With at most one iteration allowed, the run
// succeeds only if the guess goes through the same scalings and row changes as the system.
TEST_F(Program, AnExactGuessNeedsNoIteration) {
    write_file("b", line_of(times(general, Array<double>(n, 0.2))));
    for (const std::string scaling : {"0", "3"})
        for (const std::string rows : {"0", "35 3"}) {
            EXPECT_EQ(run({.guess = "1", .scaling = scaling, .rows = rows, .krylov = "1 3 1 0"}), experiment_done);
            EXPECT_FALSE(has(screen, "only the scaled system"));
        }
}

TEST_F(Program, TheCycleOfMethodsRestartsGmresAfter15Steps) {
    run({.method = "21 15"});
    // Has to be read now, because the next run replaces the file.
    const std::string of_gmres = file_text("solution");
    run({.method = "100"});
    EXPECT_TRUE(has(file_text("kx4.out"), of_gmres));
}

// The scalings bring b, or a part of it, below the absolute tolerance.
TEST_F(Program, AScaledRunIsJudgedByTheGivenSystem) {
    const Matrix large = matrix({{4e12, 1e12}, {2e12, 3e12}}), huge = matrix({{4e24, 1e24}, {1e24, 3e24}});
    const Matrix mixed = matrix({{1, 0}, {1, 1e40}});
    const struct {
        Script script;
        Matrix a;
        int status;
        bool told = true;
    } cases[] = {
        {{.scaling = "1"}, large, system_not_solved},
        {{.scaling = "3"}, large, system_not_solved},
        {{.matrix = "3 triangle", .scaling = "2"}, huge, system_not_solved},
        {{.matrix = "1 columns", .scaling = "1", .preconditioner = "380 1", .method = "0"},
         large,
         experiment_done,
         false},
        {{.rows = "35 3"}, huge, system_not_solved},
        {{.scaling = "2", .method = "21 2"}, mixed, experiment_done},  // better than the guess
        {{.scaling = "2"}, matrix({{4, 1}, {2, 3}}), experiment_done, false},
    };
    // The 2-norm of b is 1e-3. Scaling 1 divides the large system by 4e12, which leaves about
    // 2.5e-16 of it, so the scaled system looks solved from the start.
    b = {6e-4, 8e-4};
    write_file("b", line_of(b));
    for (const auto& [script, a, status, told] : cases) {
        SCOPED_TRACE(script.words());
        write_file("rows", as_rows(a));
        write_file("triangle", as_rows(upper_triangle(a)));
        omcsrhb(2, a.ia, a.ja, a.a, "columns", by_rows, "long");
        EXPECT_EQ(run(script), status);
        EXPECT_EQ(has(screen, "only the scaled system"), told);
        if (told) { EXPECT_NEAR(number_behind(screen, "has the residual norm"), residual(a, x, b), 1e-15); }
    }
}

// Two iterations are too few, and the check for more than 0.01 makes sure of that. Only then does
// the agreement within 1e-9 show that the reported norm belongs to the unscaled system.
TEST_F(Program, AMissedCriterionIsToldWithTheResidualOfTheGivenSystem) {
    for (const std::string matrix : {"7 rows", "1 columns", "3 triangle"}) {
        SCOPED_TRACE(matrix);
        EXPECT_EQ(run({.matrix = matrix,
                       .scaling = "3",
                       .rows = "35 3",
                       .order = "4",
                       .method = "21 5",
                       .krylov = "1 3 2 0"}),
                  system_not_solved);
        EXPECT_TRUE(has(screen, "the system is not solved, status")) << screen;
        const double left = residual(matrix == "3 triangle" ? symmetric : general, x, b);
        EXPECT_GT(left, 0.01);
        EXPECT_NEAR(number_behind(file_text("kx4.out"), "2-norm of the residual"), left, 1e-9);
    }
}

TEST_F(Program, WithoutAMethodTheGuessStaysAndItsErrorIsReported) {
    EXPECT_EQ(run({.rhs = "3", .guess = "1", .scaling = "2", .preconditioner = "30", .method = "0"}),
              experiment_done);
    EXPECT_TRUE(has(screen, "nothing was solved"));
    EXPECT_EQ(x, Array<double>(n, 0.2));
    for (const std::string& text : {screen, file_text("kx4.out")}) {
        // The true solution is 1, 2, ..., 25 and the guess is 0.2 throughout. The largest error is
        // 25 - 0.2 = 24.8, relative to 25. The squared errors add up to 5525 - 0.4 * 325 + 25 *
        // 0.04, relative to the sum of squares 5525.
        EXPECT_NEAR(number_behind(text, " inf-norm of error: "), 24.8 / 25, 1e-12);
        EXPECT_NEAR(number_behind(text, " 2-norm of error: "), std::sqrt((5525 - 0.4 * 325 + 1) / 5525), 1e-12);
    }
}

TEST_F(Program, AFailedDirectSolveIsNoSuccess) {
    write_file("singular", as_rows(matrix({{1, 1}, {1, 1}})));
    write_file("b", "1 2");
    EXPECT_EQ(run({.matrix = "7 singular", .preconditioner = "380 1", .method = "0"}), system_not_solved);
}

TEST_F(Program, AScriptThatIsCutOrSpoiltEndsBeforeTheSolve) {
    const Script script{.matrix = "0 3 5 10",
                        .change = "2 0.5",
                        .rhs = "0",
                        .rows = "35 1",
                        .order = "10 2",
                        .preconditioner = "40 0.1 5",
                        .method = "21 9",
                        .krylov = "1 4 1e-9 0",
                        .files = "1 3 0"};
    const std::string words = script.words();
    // Visits each word once, first cutting the script before it and then putting "word" in its
    // place. For the last word find returns npos, and min turns that into the end of the text.
    for (size_t first = 0; first < words.size();) {
        const size_t behind = std::min(words.find(' ', first), words.size());
        for (const std::string& faulty :
             {words.substr(0, first), words.substr(0, first) + "word" + words.substr(behind)}) {
            SCOPED_TRACE(faulty);
            const std::string report = refusal(faulty);
            EXPECT_TRUE(has(report, "error reading") || has(report, "error no.")) << report;
            EXPECT_FALSE(fs::exists("solution"));
        }
        first = behind + 1;
    }
    // The unspoilt script must work, or the refusals above would prove nothing. It comes last
    // because it writes the solution file that must not exist before.
    EXPECT_EQ(run(script), experiment_done);
}

TEST_F(Program, RefusesWhatWouldGiveAWrongAnswer) {
    write_file("empty", "0\n1\n\n\n");
    // Both files hold b and a little more: 2 + 25 = 27 numbers here and 1 + 25 = 26 in "torn", so
    // neither divides into blocks of 25.
    write_file("counted", "25 1\n" + line_of(b));
    write_file("torn", "0.5, " + line_of(b) + "the end");
    const std::string too_long(101, 'n');
    std::vector<std::pair<Script, std::string>> cases = {
        {{.matrix = "7 empty"}, "order 0"},
        {{.matrix = "4 rows"}, "1052"},
        {{.matrix = "7 " + too_long}, "2104"},
        {{.rhs = "2 " + too_long}, "2108"},
        {{.rows = "35 5"}, "2001"},
        {{.rows = "35 -1"}, "2001"},
        {{.rhs = "2 counted"}, "counted holds 27 numbers, not blocks of 25"},
        {{.rhs = "2 torn"}, "torn holds 26 numbers, not blocks of 25"},
        {{.preconditioner = "61"}, " 29\n"},
        {{.preconditioner = "821 " + too_long}, "2106"},
        {{.method = "55"}, "2001"},
    };
    for (const std::string criterion : {"3", "4", "5", "13", "14", "21"})
        cases.push_back({{.krylov = "1 1 " + criterion + " 0"}, "criterion " + criterion + " is not"});
    for (const auto& [script, expected] : cases) {
        const std::string report = refusal(script.words());
        EXPECT_TRUE(has(report, expected)) << script.words() << '\n' << report;
        EXPECT_FALSE(fs::exists("solution"));
    }
}

// The check has to see through another spelling and a symbolic link, and it covers files named for
// a preconditioner as well. A right-hand side may be replaced, as the last run shows.
TEST_F(Program, TheSolutionReplacesNoMatrix) {
    fs::copy("rows", "solution");
    fs::create_symlink("solution", "link");
    for (const Script& script :
         {Script{.matrix = "7 solution"}, Script{.matrix = "7 ./link"}, Script{.preconditioner = "821 solution"},
          Script{.preconditioner = "840 solution pr 0"}}) {
        EXPECT_TRUE(has(refusal(script.words()), "would be replaced by the solution")) << script.words();
        EXPECT_EQ(file_text("solution"), file_text("rows"));
    }
    write_file("solution", line_of(b));
    EXPECT_EQ(run({.rhs = "2 solution"}), experiment_done);
}

TEST_F(Program, AFileThatCannotBeWrittenIsAnError) {
    for (const std::string file : {"input", "solution"})
        for (const bool opens : {false, true}) {
            fs::remove(file);
            // /dev/full can be opened, but writing to it fails for lack of space. A directory of
            // that name fails already at opening.
            if (opens) fs::create_symlink("/dev/full", file);
            else fs::create_directory(file);
            const std::string report = refusal(Script().words());
            EXPECT_TRUE(has(report, "2102") && has(report, "in " + file)) << report;
            fs::remove(file);
        }
}

TEST_F(Program, WritesTheFilesThatWereAskedFor) {
    run({.preconditioner = "20 0.1 0.1", .files = "1 2 0"});
    EXPECT_TRUE(fs::exists("rows.prec_mt") && !fs::exists("rows.hb"));
    run({.files = "1 1 0"});
    EXPECT_TRUE(fs::exists("rows.matlab") && fs::exists("rows.hb"));
}

/// The exit status of the real program.
int start(const std::string& keyboard) {
    // The keyboard name goes to the shell as it is, so a caller with blanks in the path has to add
    // quotes. Both environment variables used below must be set, since a string cannot be made
    // from a null pointer.
    const std::string command = '"' + std::string(std::getenv("KX4_BINARY")) + "/torvenix\" >screen <" + keyboard;
    const int outcome = std::system(command.c_str());
    return WIFEXITED(outcome) ? WEXITSTATUS(outcome) : -1;
}

TEST_F(Program, ItsAnswersCanBeItsKeyboard) {
    write_file("typed", keys(Script{.preconditioner = "23 0.1 0.2 3", .method = "5 1", .files = "1 1 0"}.words()));
    ASSERT_EQ(start("typed"), 0);
    const std::string input = file_text("input"), solution = file_text("solution");
    EXPECT_TRUE(has(input, " 5  iterative method\n 2  restart parameter\n")) << input;
    fs::remove("solution");
    // The keyboard is now the file that the program itself writes its notes to. It must come out
    // unchanged, with the 5 as typed and the restart length 1 already noted as 2.
    EXPECT_EQ(start("./input"), 0);
    EXPECT_EQ(file_text("input"), input);
    EXPECT_EQ(file_text("solution"), solution);

    write_file("typed", keys(Script{.krylov = "1 3 1 0"}.words()));
    EXPECT_EQ(start("typed"), 2);
    EXPECT_EQ(start("/dev/null"), 1);
}

TEST_F(Program, TheExampleIsWhatTheProgramNotes) {
    const std::string example = std::string(std::getenv("KX4_SOURCE")) + "/examples/convection.answers";
    EXPECT_EQ(start('"' + example + '"'), 0);
    EXPECT_EQ(file_text("input"), file_text(example));
    EXPECT_LT(number_behind(file_text("screen"), " 2-norm of error: "), 1e-6);
}

}  // namespace
}  // namespace torvenix::testing

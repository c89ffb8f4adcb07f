/*
 * Runs a single experiment as a fixed chain of steps on one object, which holds the matrix, the
 * vectors and every choice made on the way. The steps up to choose_files fill these records from
 * the dialogs; solve hands them to kx4_s and then measures x against an untouched copy of the
 * system; end writes x and turns status and check into the exit status. The order matters: later
 * steps use the order n_, which choose_matrix sets, and the output channels, which begin sets.
 */
#include "kx4/experiments/experiment.h"

#include <new>
#include <string>
#include <string_view>

#include "kx4/catalogue/printouts.h"
#include "kx4/catalogue/types.h"
#include "kx4/common/errors.h"
#include "kx4/common/messages.h"
#include "kx4/common/run_report.h"
#include "kx4/common/session.h"
#include "kx4/common/solution_io.h"
#include "kx4/driver/refinement.h"
#include "kx4/driver/solve.h"
#include "kx4/experiments/krylov_menus.h"
#include "kx4/experiments/parameter_dialog.h"
#include "kx4/experiments/scaling_dialogs.h"
#include "kx4/experiments/type_menus.h"
#include "kx4/experiments/type_table.h"
#include "kx4/files/file_checks.h"
#include "kx4/files/formats.h"
#include "kx4/files/matrix_prints.h"
#include "kx4/files/matrix_reader.h"
#include "kx4/files/right_hand_sides.h"
#include "kx4/files/transformations.h"
#include "kx4/krylov/parameters.h"
#include "kx4/krylov/residual_norms.h"
#include "kx4/krylov/state.h"
#include "kx4/ordering/menus.h"
#include "kx4/platform/channels.h"
#include "kx4/platform/console.h"
#include "kx4/sparse/diagonal.h"
#include "kx4/sparse/row_kernels.h"
#include "kx4/sparse/transpose.h"
#include "kx4/testgen/catalogue.h"
#include "kx4/testgen/generate.h"

namespace torvenix {

namespace {

constexpr std::string_view run_name = "kx4 ", routine = "drvmain";
constexpr std::string_view answer_file = "input", solution_file = "solution";
constexpr int invalid_answer = 2001, output_failed = 2102;

// Decides whether choose_method asks for a restart length. A method outside this list keeps the
// length krylov_ already has, except method_cycle, which gets its own.
bool is_gmres(int method) {
    return is_one_of(method, {method_gmres_householder, method_gmres_mgs, method_gmres_cgs, method_gmres_cgsr});
}

/// A norm that no method computes stays 0, and would pass its test at once.
bool can_be_tested(const krypar& krylov) {
    // The true residual counts as computed only when truers is 1, so the answer to setting 2 of
    // ikrypar decides whether this criterion is allowed.
    if (krylov.icrit == absolute_true_residual) return krylov.truers == 1;
    return !is_one_of(krylov.icrit,
                      {absolute_norm23, absolute_norm21, relative_norm23, relative_norm21, relative_change});
}

void open_output(int channel, std::string_view file) {
    if (!open_to_write(channel, file)) refuse_file(routine, output_failed, file);
}

// Buffered output can fail as late as the close, so that result is tested like the opening.
void close_output(int channel, std::string_view file) {
    if (!close_channel(channel)) refuse_file(routine, output_failed, file);
}

// end opens the solution file for writing, which would wipe out an input of the same name. The
// check is therefore made while the names are being chosen, long before anything is written.
void keep_from_solution(std::string_view matrix_name) {
    const std::string file(first_word(matrix_name));
    if (is_same_file(file, solution_file))
        fail(routine, " the matrix file " + file + " would be replaced by the solution", invalid_answer);
}

/// A dense matrix becomes the compressed rows of its nonzero entries.
void compress(matrec& m) {
    // Appends to mcoli without clearing it, so mcoli has to be empty on entry. The values are
    // moved out first because mvals is refilled while the dense ones are still being read.
    const int n = m.mncol;
    const Array<double> dense = std::move(m.mvals);
    m.mrowp = {1};
    for (std::int64_t i = 1; i <= n; ++i) {
        // Row i starts at (i - 1) * n + 1; with n = 3, row 2 starts at 4. The 64-bit i keeps the
        // product from overflowing an int, as it would for n = 50000.
        const creals row = dense.part((i - 1) * n + 1, n);
        for (int j = 1; j <= n; ++j)
            if (row(j) != 0) m.mcoli.append(j), m.mvals.append(row(j));
        // Each pointer is the one-based place after the row just stored. The rows (5, 0) and (3,
        // 7) give the pointers 1, 2, 4 and the columns 1, 1, 2; a row of zeros repeats the pointer
        // before it.
        m.mrowp.append(static_cast<int>(m.mcoli.size()) + 1);
    }
    // The format has to change together with the arrays, since irhs2 and rescs are given both.
    m.mstfmt = by_rows;
    lucnt(n, m.mrowp, m.mcoli, m.mnnzl, m.mnnzu);
}

/// The records of an experiment, and its steps in their order.
class Experiment {
public:
    void begin();
    void choose_matrix();
    void transform_matrix();
    void choose_vectors();
    void choose_scalings_and_orderings();
    void choose_preconditioner();
    void choose_method();
    void choose_files();
    void solve();
    exit_status end();

private:
    void generate_matrix();
    void read_matrix();
    void report_errors() const;
    void judge_unscaled(matrec& given, creals b, creals guess);
    exit_status verdict() const;
    int level() const { return levels_.scrlev; }
    int answers() const { return levels_.ansunit; }
    int report() const { return levels_.outunit; }

    // A reference, so a level or channel set here holds for the whole session.
    iolev& levels_ = session().levels;
    int n_ = 0;
    matrec matrix_;
    Array<double> b_, x_, exact_;
    int exact_known_ = 0;
    int global_scaling_ = 0, symmetric_scaling_ = no_symmetric_scaling;
    int row_ordering_ = 0, row_scaling_ = 0;
    ordpar order_;
    precpar preconditioner_;
    int method_ = 0;
    // These values stand unless ikrypar is asked for and changes them.
    krypar krylov_{.maxit = 10000, .icrit = relative_residual, .atol = 1e-15, .rtol = 1e-8};
    outctl output_;
    bool in_vain_ = false;  ///< the scaled system is solved, but x is no better than the guess
};

void Experiment::begin() {
    rninit(run_name);
    // Replaces the whole record: members not named here, ansunit among them, fall back to their
    // own defaults. This has to come before logopen, which gets its channel from report(). A
    // scrlev of 1 is what makes the menus ask.
    levels_ = {.mprunit = run_report, .mprlev = 1, .solflag = 1, .outunit = run_report, .scrlev = 1};
    drvundf(matrix_);
    logopen(report(), run_name, ".out");
    // When the answers are being read from "input" itself, opening it for writing would destroy
    // them before they are read.
    if (keyboard_is_file(answer_file)) levels_.ansunit = silence;
    else open_output(answers(), answer_file);
    for (const int channel : {screen, report()}) prbanner(levels_.mprlev, channel);
}

void Experiment::choose_matrix() {
    imformt(level(), matrix_.mfilfmt, answers());
    write_line(screen, "   reading matrix ");
    if (matrix_.mfilfmt == generated_matrix) generate_matrix();
    else read_matrix();
    // Both ways of getting a matrix leave its order in mncol; all later sizes come from this one
    // copy.
    n_ = matrix_.mncol;
    int missing;
    adgsrt(n_, matrix_.mrowp, matrix_.mcoli, matrix_.mvals, missing);
    prmisd(levels_.filelev, report(), missing);
    prinmat(report(), n_, n_, matrix_);
}

// The generator type is chosen first because the parameters that igenpar asks for depend on it.
// The n_ passed there is set again from mncol afterwards.
void Experiment::generate_matrix() {
    igentypn(level(), order_.gentype, matrix_.mname, answers());
    order_.problem_name = matrix_.mname;
    igenpar(level(), n_, order_.gentype, order_, matrix_, answers());
    imgen3(order_, matrix_);
}

void Experiment::read_matrix() {
    imnam2(level(), matrix_.mname, answers());
    keep_from_solution(matrix_.mname);
    immat3(levels_.matunit, matrix_);
    // An order of 0 stops here, before compress and the vectors are sized by it.
    if (matrix_.mncol == 0) fail(routine, " the matrix has order 0", invalid_answer);
    if (matrix_.mstfmt == dense_by_rows) compress(matrix_);
}

void Experiment::transform_matrix() {
    itrtyp(level(), order_.trtype, answers());
    itrpar(level(), order_, answers());
    mltsf(order_.trtype, n_, matrix_, order_, matrix_);
    prtrans(report(), levels_.filelev, order_);
    // The transformation may change the number of entries, so it is counted anew. With one-based
    // pointers the last one is the count plus 1: 1, 2, 4 means 3 entries.
    matrix_.mnnzs = matrix_.mrowp(n_ + 1) - 1;
}

void Experiment::choose_vectors() {
    const matrec& m = matrix_;
    int rhstype = rhs_of_ones, guess = 0;
    Text name;
    irhstyp2(rhstype, name, level(), answers());
    IROPEN2(name, levels_.rhsunit, levels_.matunit, m.mname, rhstype, text_form);
    // A right-hand side that shares its channel with the matrix is not checked, as that file does
    // not consist of vectors of length n_ alone.
    if (rhstype == rhs_in_file && levels_.rhsunit != levels_.matunit)
        check_whole_blocks(routine, levels_.rhsunit, n_);
    b_ = exact_ = x_ = Array<double>(n_, 0.0);
    // Sets exact_known_ too; solve reports errors only when that is 1, because exact_ otherwise
    // holds nothing to compare with.
    irhs2(n_, n_, m.mrowp(n_ + 1) - 1, 1, rhstype, text_form, levels_.rhsunit, m.mrowp, m.mcoli, m.mvals, b_,
          exact_known_, exact_, m.mstfmt);
    iappmenu(level(), guess, krylov_.iapp, answers());
    iappbld(n_, n_, guess, x_);
}

void Experiment::choose_scalings_and_orderings() {
    iscltyp(level(), global_scaling_, symmetric_scaling_, answers());
    // Relies on the codes of the unavailable scalings being larger than jacobi_scaling. Such a
    // choice is dropped with a message and the run goes on, whereas a wrong row scaling below is
    // fatal.
    if (symmetric_scaling_ > jacobi_scaling) {
        write_line(screen, " this scaling is not available, the system stays unscaled");
        symmetric_scaling_ = no_symmetric_scaling;
    }
    iordn(level(), row_ordering_, row_scaling_, answers());
    if (!is_one_of(row_scaling_, {0, 1, 2, 3})) fail(routine, " the scaling must be 0, 1, 2 or 3", invalid_answer);
    iords(level(), order_.osym, answers());
    iordprm(order_);
}

// The type comes first, since iprnpar picks its questions by ptype. Only after it are the two file
// names known and can be compared with the solution file.
void Experiment::choose_preconditioner() {
    iprntyp6(level(), preconditioner_.ptype, answers());
    iprnpar(level(), preconditioner_, answers());
    keep_from_solution(preconditioner_.pfnmat);
    keep_from_solution(preconditioner_.pfnprc);
}

void Experiment::choose_method() {
    iitmeth(level(), method_, answers());
    if (is_gmres(method_)) irestrt(level(), krylov_.nrest, answers());
    // The cycle is not asked for a restart length, and ikrypar does not offer one, so 15 stays.
    if (method_ == method_cycle) krylov_.nrest = 15;
    ikrychg(level(), krylov_.kchg, answers());
    if (krylov_.kchg != 0) ikrypar(level(), krylov_, answers());
    // Has to follow ikrypar, which can change both the criterion and truers.
    if (!can_be_tested(krylov_))
        fail(routine, " the norm of stopping criterion " + std::to_string(krylov_.icrit) + " is not computed",
             invalid_answer);
}

void Experiment::choose_files() {
    iprtmat(level(), output_.omatpr, answers());
    if (output_.omatpr != 0) iochg(level(), output_, answers());
    // The last question has been answered, so the record of answers is complete before the solve
    // starts.
    close_output(answers(), answer_file);
}

/// The solve permutes and scales what it is given, so x is checked against a copy.
void Experiment::solve() {
    matrec given = matrix_;
    // x_ enters the solve as the guess and leaves it as the solution; judge_unscaled needs both.
    const Array<double> given_b = b_, guess = x_;
    levels_.scrlev = levels_.filelev = 2;
    kx4_s(n_, 1, b_, x_, row_ordering_, row_scaling_, global_scaling_, symmetric_scaling_, method_, order_, matrix_,
          output_, preconditioner_, krylov_);

    Array<double> norms(3, 0.0);
    rescs(report(), n_, given.mstfmt, given.mrowp, given.mcoli, given.mvals, given_b, x_, norm_euclidean, norms);
    if (exact_known_ == 1) report_errors();
    // A row ordering alone does not count as scaling: a permutation only moves the entries of the
    // residual and leaves its norm as it is. A nonzero kstatus needs no second judgement, as
    // verdict already reports it.
    const bool scaled = global_scaling_ != 0 || symmetric_scaling_ != no_symmetric_scaling || row_scaling_ != 0;
    if (scaled && krylov_.kstatus == 0) judge_unscaled(given, given_b, guess);
}

/// The status of the solve speaks of the scaled system only.
void Experiment::judge_unscaled(matrec& given, creals b, creals guess) {
    // Expands the stored triangle in place, which is why the copy is not passed as const.
    if (given.mstfmt == one_triangle) trancs2(n_, given.mrowp, given.mcoli, given.mvals, given.mstfmt);
    Array<double> x(n_);
    Solution solution(n_, given, krylov_, b, guess, x);
    // The norm has to be read before take replaces the guess by x_; afterwards norm() speaks of
    // the solution.
    const double of_guess = solution.norm();
    solution.take(x_);
    if (solution.met()) return;
    write_line(screen, " only the scaled system meets the criterion; the given one has the residual norm",
               solution.norm());
    // Written as a negation so that a NaN norm counts as in vain. A norm of 3 after a guess of 5
    // is progress; 5 after 5 is not.
    in_vain_ = !(solution.norm() < of_guess);
}

void Experiment::report_errors() const {
    const double largest = errnrmi(n_, exact_, x_), euclidean = errnrm2(n_, exact_, x_);
    for (const int channel : {screen, report()}) {
        write_line(channel, " inf-norm of error: ", largest);
        write_line(channel, " 2-norm of error: ", euclidean);
    }
}

// x is written whatever the status, and the verdict follows once the files are closed.
exit_status Experiment::end() {
    open_output(levels_.solunit, solution_file);
    write_column(levels_.solunit, x_);
    close_output(levels_.solunit, solution_file);
    for (const int channel : {levels_.matunit, levels_.rhsunit, report()}) close_channel(channel);
    rnfree();
    return verdict();
}

exit_status Experiment::verdict() const {
    // Tested before the other cases so that a run without a method ends as experiment_done. The
    // sparse LU type is left out because method 0 is then the solve step of a direct method, whose
    // status does matter.
    if (method_ <= 0 && preconditioner_.ptype != precond_sparse_lu && krylov_.kstatus == stop_iterations) {
        write_line(screen,
                   " no iterative method: nothing was solved, the solution file holds the initial approximation");
    } else if (krylov_.kstatus != 0) {
        write_line(screen, " the system is not solved, status", krylov_.kstatus);
        return system_not_solved;
    } else if (in_vain_) {
        write_line(screen, " the system is not solved, x is no better than the initial approximation");
        return system_not_solved;
    }
    return experiment_done;
}

}  // namespace

// The handler belongs to the whole function, so it also covers the construction of the experiment.
// It returns no value, which is valid only because fail_traced does not come back.
int drvmain() try {
    Experiment experiment;
    experiment.begin();
    experiment.choose_matrix();
    experiment.transform_matrix();
    experiment.choose_vectors();
    experiment.choose_scalings_and_orderings();
    experiment.choose_preconditioner();
    experiment.choose_method();
    experiment.choose_files();
    experiment.solve();
    return experiment.end();
} catch (const std::bad_alloc&) { fail_traced(run_name, 8); }

}  // namespace torvenix

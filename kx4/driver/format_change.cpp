/*
 * Rewrites a matrix or a preconditioner held in compressed form into jagged diagonal forms and
 * reports the change. Both entry points wrap the fields of their record in an Operand of
 * references, so one set of conversions serves the matrix and each factor of a pair. A conversion
 * fills new arrays and swaps them into the record. If the present form or the target does not fit,
 * arrays and form stay as they are. The value returned is the form that was found; the one reached
 * stands in the record.
 */
#include "kx4/driver/format_change.h"

#include <algorithm>
#include <new>

#include "kx4/common/errors.h"
#include "kx4/common/messages.h"
#include "kx4/common/session.h"
#include "kx4/platform/channels.h"
#include "kx4/sparse/diagonal.h"
#include "kx4/sparse/formats.h"
#include "kx4/sparse/jagged.h"
#include "kx4/sparse/jagged_forms.h"
#include "kx4/sparse/transpose.h"

namespace torvenix {

namespace {

/// The partitioned form is cut for this many processes, into as many row blocks of fewest_rows to most_rows.
constexpr int processes = 2;
// For n = 100 a block has 25 to 100 rows. For n = 1 both divisions give 0, and the max in
// most_rows still leaves an upper bound of 2.
int fewest_rows(int n) { return n / (2 * processes); }
int most_rows(int n) { return 2 * std::max(n / processes, 1); }

/// The arrays of a matrix on its way to another form.
struct Storage {
    Storage(int pointers, int entries) : ptr(pointers), ind(entries), val(entries) {}
    Array<int> ptr, ind;
    Array<double> val;
};

/// A matrix in compressed rows, and where its jagged form belongs.
struct Operand {
    Array<int>&ptr, &ind;
    Array<double>& val;
    int& diagonals;
    Array<int>& order;
    int& blocks;
    Array<int>&block_pointers, &block_rows;

    // Reads ptr and ind in their compressed form, so it has to be asked before to_jagged or
    // to_block_jagged replaces them.
    bool has_diagonal(int n) const { return cntmisd(n, ptr, ind) == 0; }

    void transpose(int n) {
        // With pointers counted from 1, ptr(n + 1) - 1 is the number of entries. Transposing a
        // square matrix changes neither that nor the number of pointers.
        Storage to(n + 1, ptr(n + 1) - 1);
        trnrec(n, n, ptr, ind, val, to.ptr, to.ind, to.val);
        take(to);
    }

    /// To the form 15, 16 or 17.
    void to_jagged(int n, int form) {
        const int entries = ptr(n + 1) - 1;
        {
            // The inner scope ends the life of these arrays, which hold the old compressed form
            // after the swap, before the partitioned form allocates its own.
            Storage to(n + 1, entries);
            order = Array<int>(n);
            (form == jagged_rows ? jadbld : mjabld)(n, ptr, ind, val, diagonals, to.ptr, to.ind, to.val, order);
            // The number of diagonals is known only after the build, so the pointers were given n
            // + 1 places and are cut here: 7 diagonals leave 8.
            to.ptr = Array<int>(cints(to.ptr).part(1, diagonals + 1));
            take(to);
        }
        // The partitioned form takes a second stage: mja2pmj reads the arrays that mjabld has just
        // built and take has put in place.
        if (form != partitioned_jagged) return;

        // Room for the pointers of all blocks together: 7 diagonals give 2 * 2 * 7 + 1 = 29
        // places. mja2pmj is told this size as well.
        const int capacity = 2 * processes * diagonals + 1;
        Storage to(capacity, entries);
        blocks = processes;
        // n + 1 places are enough even if each block were a single row.
        block_pointers = Array<int>(n + 1);
        block_rows = Array<int>(n + 1);
        mja2pmj(n, diagonals, ptr, ind, val, blocks, block_pointers, block_rows, to.ptr, to.ind, to.val, capacity,
                fewest_rows(n), most_rows(n));
        take(to);
    }

    // The blocks are given by first_rows here and not cut by row bounds as in to_jagged.
    void to_block_jagged(int n, int block_count, cints first_rows) {
        Storage to(n + 1, ptr(n + 1) - 1);
        order = Array<int>(n);
        block_pointers = Array<int>(block_count + 1);
        jdgaps(n, ptr, ind, val, order, diagonals, to.ptr, to.ind, to.val, block_count, block_pointers, first_rows);
        take(to);
    }

private:
    // Swaps instead of copying: the old arrays move into `from` and are freed with it. It must
    // come after the builder has finished reading them.
    void take(Storage& from) {
        ptr.swap(from.ptr);
        ind.swap(from.ind);
        val.swap(from.val);
    }
};

bool is_jagged(int form) { return form == jagged_rows || form == modified_jagged || form == partitioned_jagged; }

/// The form of each factor of a jagged pair Z, W.
int factor_form(int pair) {
    switch (pair) {
        case apply_wz_jagged: return jagged_rows;
        case apply_wz_modified_jagged: return modified_jagged;
        case apply_wz_partitioned_jagged: return partitioned_jagged;
        // Not a jagged form, so pfchng's is_jagged test turns down a target that names no jagged
        // pair.
        default: return by_columns;
    }
}

}  // namespace

int mfchng(int n, int target, matrec& m) try {
    const int found = m.mstfmt;
    // Compressed rows are the one form to start from; anything else returns without a report.
    if (found != by_rows || !is_jagged(target)) return found;
    // The fields bind by position, and several neighbours share a type, so a wrong order here
    // would still compile.
    Operand matrix{m.mrowp, m.mcoli, m.mvals, m.mnjd, m.mjperm, m.mnrb, m.mjrbp, m.mjrbr};
    // the modified forms have no place for a row without its diagonal entry
    m.mstfmt = target != jagged_rows && matrix.has_diagonal(n) ? target : jagged_rows;
    // Gets the form just stored, not the target, since a missing diagonal entry may have lowered
    // it to jagged_rows.
    matrix.to_jagged(n, m.mstfmt);
    mfrep(session().levels.outunit, 'm', found, m.mstfmt, m.mnjd, processes, m.mnrb, fewest_rows(n), most_rows(n));
    return found;
} catch (const std::bad_alloc&) { fail_traced("mfchng", 8); }

int pfchng(int n, int target, prcobj& p) try {
    const int found = p.precapp, channel = session().levels.outunit;
    Operand z{p.pcptr, p.pcind, p.pcval, p.pcnjdz, p.pcpermz, p.pcnrbz, p.pcrbpz, p.pcrbrz};
    Operand w{p.pcptrw, p.pcindw, p.pcvalw, p.pcnjdw, p.pcpermw, p.pcnrbw, p.pcrbpw, p.pcrbrw};
    // This and pcrbub are set even when no conversion follows.
    p.pcnproc = processes;
    p.pcrbub = most_rows(n);

    if (found == apply_rows && is_jagged(target)) {
        p.precapp = target != jagged_rows && z.has_diagonal(n) ? target : jagged_rows;
        z.to_jagged(n, p.precapp);
        mfrep(channel, 'p', found, p.precapp, p.pcnjdz, processes, p.pcnrbz, fewest_rows(n), most_rows(n));
        return found;
    }

    // the columns of W are the rows of W^T as they stand; Z is needed by rows
    if (found == apply_wz && is_jagged(factor_form(target))) {
        // Both factors get the same kind of form: one missing diagonal entry in either turns the
        // whole pair to plain jagged. Z can be tested before it is transposed, because diagonal
        // entries stay on the diagonal.
        p.precapp = target != apply_wz_jagged && z.has_diagonal(n) && w.has_diagonal(n) ? target : apply_wz_jagged;
        z.transpose(n);
        for (Operand* factor : {&w, &z}) factor->to_jagged(n, factor_form(p.precapp));
    } else if (found == apply_block_wz && target == apply_block_wz_jagged && z.has_diagonal(n) &&
               w.has_diagonal(n)) {
        // There is no simpler form to fall back on here. A missing diagonal entry in either factor
        // leads to the else branch, and the pair keeps its form.
        p.precapp = target;
        z.transpose(n);
        for (Operand* factor : {&w, &z}) factor->to_block_jagged(n, p.pcndblk, p.pcdblkb);
    } else return found;
    // The counts of W go before those of Z, in the order of pfrep's parameters; all are plain
    // integers, so the compiler would not notice an exchange.
    pfrep(channel, found, p.precapp, p.pcnjdw, p.pcnjdz, processes, p.pcnrbw, p.pcnrbz, fewest_rows(n),
          most_rows(n));
    return found;
} catch (const std::bad_alloc&) { fail_to_allocate("kx4_s"); }

namespace {

/// The lines that both reports begin with.
void report_formats(int channel, std::string_view title, std::string_view input_label, int input, int output) {
    Text input_name, output_name;
    fmtnam1(input, input_name);
    fmtnam1(output, output_name);
    write_line(channel);
    write_line(channel, title);
    write_line(channel, " matrix input format    ", input_name.trimmed());
    write_line(channel, input_label, input);
    write_line(channel, " matrix output format   ", output_name.trimmed());
    write_line(channel, " matrix output format identifier   ", output);
}

}  // namespace

void mfrep(int channel, char kind, int input, int output, int njd, int nproc, int nblocks, int fewest, int most) {
    const bool preconditioner = kind == 'p' || kind == 'P';
    report_formats(channel,
                   preconditioner ? " *** preconditioner format transformation ***"
                                  : " ******* matrix format transformation *******",
                   " matrix input format identifier   ", input, output);
    // The caller passes block count and bounds for every form, but to_jagged sets the count for
    // the partitioned one alone, so they are printed only there.
    if (output == jagged_rows || output == modified_jagged) {
        write_line(channel, " number of jagged diagonals:   ", njd);
    } else if (output == partitioned_jagged) {
        write_line(channel, " max. no. of jagged diagonals: ", njd);
        write_line(channel, " number of row blocks:         ", nblocks);
        write_line(channel, " l-bound on row blocks'count: ", fewest);
        write_line(channel, " u-bound on row blocks'count: ", most);
        write_line(channel, " anticipated no. of processes  ", nproc);
        write_line(channel);
    }
}

void pfrep(int channel, int input, int output, int njdw, int njdz, int nproc, int nblocksw, int nblocksz,
           int fewest, int most) {
    report_formats(channel, " *** preconditioner format transformation ***", " matrix input format identifier    ",
                   input, output);
    write_line(channel, " no. of jagged diagonals in w:     ", njdw);
    write_line(channel, " no. of jagged diagonals in z:     ", njdz);
    // A block jagged pair skips these lines too: its blocks come from the preconditioner, not from
    // the row bounds.
    if (output == apply_wz_partitioned_jagged) {
        write_line(channel, " number of row blocks in w:      ", nblocksw);
        write_line(channel, " number of row blocks in z:      ", nblocksz);
        write_line(channel, " l-bound on row blocks'count:   ", fewest);
        write_line(channel, " u-bound on row blocks'count:   ", most);
        write_line(channel, " anticipated no. of processes:   ", nproc);
        write_line(channel);
    }
}

}  // namespace torvenix

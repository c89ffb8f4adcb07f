/*
 * Eliminates the leading columns of a symmetric matrix and collects what is left of the others as
 * a Schur complement. An elimination frame carries the remaining matrix through the steps; after
 * them its columns behind `nlead` are gathered into compressed form, mirrored if the matrix came
 * as one triangle, and sorted. The block form cuts A12 out of the matrix as given and leaves the
 * rest to the first routine; the workspace lengths, the fill report and the tolerance do not reach
 * its caller.
 */
#include "kx4/incomplete/ic_schur.h"

#include "kx4/common/errors.h"
#include "kx4/common/messages.h"
#include "kx4/common/session.h"
#include "kx4/incomplete/ic_right_looking.h"
#include "kx4/sparse/dynamic_lists.h"
#include "kx4/sparse/formats.h"
#include "kx4/sparse/rows.h"
#include "kx4/sparse/transpose.h"

namespace torvenix {

namespace {

/// The columns behind `nlead` of the first rows of a matrix, from column first(i) on in row i, counted anew.
template <class First>
void right_part(int rows, int nlead, cints ia, cints ja, creals a, First first, Array<int>& ptr, EntryList& part) {
    // `part` must come in empty, since the pointers are taken from its size. With `nlead` = 3, an
    // entry in column 5 is listed under 2.
    ptr.resize(rows + 1);
    ptr(1) = 1;
    for (int i = 1; i <= rows; ++i) {
        for (int k = ia(i); k < ia(i + 1); ++k)
            if (ja(k) >= first(i)) part.append(ja(k) - nlead, a(k));
        ptr(i + 1) = part.size() + 1;
    }
}

/// The lower triangle becomes the mirror of the upper one.
void mirror_upper(int n, Array<int>& ia, Array<int>& ja, Array<double>& a) {
    Array<int> ptr;
    EntryList upper;
    right_part(
        n, 0, ia, ja, a, [](int i) { return i; }, ptr, upper);
    // Room for both triangles; a diagonal entry needs only one place, so the caller has to trim
    // the arrays by the pointers afterwards. The old entries are no longer needed, as `upper`
    // holds a copy.
    ja.resize(2 * std::int64_t{upper.size()});
    a.resize(ja.size());
    trnsym(n, ptr, upper.index, upper.value, ia, ja, a, with_mirrors);
}

void schur_complement(const SymmetricInput& matrix, int nlead, const dspool& columns, Array<int>& ptr,
                      Array<int>& ind, Array<double>& val) {
    const int order = matrix.n - nlead;
    std::int64_t listed = 0;
    // The list lengths only set the room for dsschur. How many entries there are is known from
    // ptr(order + 1) once the rows are built.
    for (int j = nlead + 1; j <= matrix.n; ++j) listed += columns.len(j);
    ptr.resize(order + 1);
    ind.resize(listed);
    val.resize(listed);
    dsschur(matrix.n, nlead, columns.start, columns.len, columns.ind, columns.val, ptr, ind, val);
    // Of one triangle, the other half holds the updates alone.
    if (matrix.format == one_triangle) mirror_upper(order, ptr, ind, val);
    ind.resize(ptr(order + 1) - 1);
    val.resize(ind.size());
    srtcsr(order, ptr, ind, val);
}

}  // namespace

void icvr_sc(int n, int nlead, cints ia, cints ja, creals a, int format, Array<int>& pcptr, Array<int>& pcind,
             Array<double>& pcval, Array<int>& sptr, Array<int>& sind, Array<double>& sval, icspace& space,
             double& tolerance, double drop_tolerance, int dropping, icfill& fill, int& info) try {
    if (nlead < 0 || nlead > n) fail_traced("icvr_sc", 2001);
    info = 0;
    tolerance = default_pivot_tolerance;
    const SymmetricInput matrix("icvr_sc", n, ia, ja, a, format, SymmetricInput::as_stored);
    EliminationFrame frame(matrix, dropping, pcptr, pcind, pcval, space, fill);
    icvr_steps(frame, n, nlead, drop_tolerance);
    frame.finish();
    // Has to follow the steps, as only then do the remaining columns hold the updates of the
    // `nlead` eliminations.
    schur_complement(matrix, nlead, frame.remaining().columns, sptr, sind, sval);
} catch (const std::bad_alloc&) { fail_to_allocate("icvr_sc"); }

void icschur(int& nlead, int n, cints ia, cints ja, creals a, int format, Array<int>& pcptr, Array<int>& pcind,
             Array<double>& pcval, Array<int>& ptr12, Array<int>& ind12, Array<double>& val12, Array<int>& sptr,
             Array<int>& sind, Array<double>& sval, double drop_tolerance) try {
    // The caller sees the change. The range test comes after it and so applies to the changed
    // value.
    if (nlead == 0) nlead = 1;
    if (nlead < 0 || nlead > n) fail_traced("icschur", 2001);
    EntryList block;
    right_part(
        nlead, nlead, ia, ja, a, [&](int) { return nlead + 1; }, ptr12, block);
    ind12.swap(block.index);
    val12.swap(block.value);

    const int entries = ia(n + 1) - 1;
    icspace space{entries, entries, entries};
    icfill fill;
    double tolerance;
    int info;
    // A failed allocation in there is caught there first and goes out under the name icvr_sc; the
    // handler below serves the block A12.
    icvr_sc(n, nlead, ia, ja, a, format, pcptr, pcind, pcval, sptr, sind, sval, space, tolerance, drop_tolerance,
            drop_absolute, fill, info);
} catch (const std::bad_alloc&) { fail_to_allocate("icschur"); }

}  // namespace torvenix

/*
 * Works on the compressed-row matrices of mixed-hybrid finite elements: eliminates prescribed
 * unknowns, counts and edits faces, finds neighbouring elements, reorders, factors small blocks
 * and prints summaries. Indices count from 1. The elimination routines share one list of
 * prescribed unknowns, which mhprsc builds in the increasing order that mhexpnd relies on. The
 * neighbour searches read the incidence arrays first and second, so mhfinc has to fill them
 * beforehand; MHGETPER likewise takes the counts and nbnd of mhfcnt. Layout translates between
 * elements, flux rows and face columns, and Grid adds the incidence to it.
 */
#include "kx4/driver/mixed_hybrid.h"

#include <algorithm>
#include <string>

#include "kx4/common/errors.h"
#include "kx4/common/messages.h"
#include "kx4/common/text.h"
#include "kx4/common/vectors.h"
#include "kx4/platform/channels.h"
#include "kx4/platform/process.h"
#include "kx4/sparse/rows.h"

namespace torvenix {

// ---- prescribed unknowns -----------------------------------------------------------------------------------

void mhprsc(int n, int m, cints ia, cints ja, creals a, int& npres, ints list, int& ierr) {
    // ierr stays 0, since a bad row ends the run instead of returning. Rows are visited upwards,
    // which gives the list its increasing order.
    npres = ierr = 0;
    for (int i = m + 1; i <= n; ++i)
        for (int k = ia(i); k < ia(i + 1); ++k) {
            // The position is tested before the value, so even a stored zero off the diagonal is
            // an error.
            if (ja(k) != i) {
                write_line(0, " inccorrect matrix, error no. 1");
                end_process();
            }
            if (a(k) != 0) list(++npres) = i;
        }
}

namespace {

/// New numbers of the unknowns when the listed ones leave; these get 0.
Array<int> numbers_without(int n, int npres, cints list) {
    // Listed unknowns are marked -1 first; the second pass turns the marks into 0 and counts the
    // others. With n = 5 and the list 2, 4 the result is 1, 0, 2, 0, 3.
    Array<int> number(n, 0);
    for (int k = 1; k <= npres; ++k) number(list(k)) = -1;
    int kept = 0;
    for (int& i : number) i = i < 0 ? 0 : ++kept;
    return number;
}

}  // namespace

// Compacts the matrix and v in place, which works because a new number never exceeds the old one.
// Listed numbers have to exceed m, as rows 1..m are kept whatever the list says.
void mhelim(int n, int& nred, int m, ints ia, ints ja, reals a, reals v, int npres, cints list, reals vals) {
    nred = n - npres;
    if (npres < 1) return;
    const Array<int> number = numbers_without(n, npres, list);
    // Saved before the loop, which moves later entries of v over the listed places.
    for (int k = 1; k <= npres; ++k) vals(k) = -v(list(k));

    int row = 0, to = 1, next = ia(1);
    for (int i = 1; i <= n; ++i) {
        // Both old bounds of the row are taken before ia(++row) is written, because that may be
        // the same element as ia(i).
        const int first = next;
        next = ia(i + 1);
        if (number(i) > 0) v(number(i)) = v(i);
        if (i > m && number(i) == 0) continue;
        ia(++row) = to;
        for (int k = first; k < next; ++k)
            if (const int column = number(ja(k)); column > 0) {
                ja(to) = column;
                a(to++) = a(k);
            }
    }
    ia(row + 1) = to;
}

// vals holds negated values, so subtracting the product adds the known part: with 3 at the listed
// place, a(k) = 2 and rhs(i) = 10, the row gets 10 - 2 * (-3) = 16. Eliminated entries become
// stored zeros, so ia and ja stay valid.
void mhelimr(int n, int& nout, int m, cints ia, cints ja, reals a, reals rhs, int npres, cints list, reals vals) {
    nout = n;
    Array<int> place(n, 0);  // of an unknown in the list
    for (int k = 1; k <= npres; ++k) {
        place(list(k)) = k;
        vals(k) = -rhs(list(k));
    }
    for (int i = 1; i <= n; ++i)
        for (int k = ia(i); k < ia(i + 1); ++k) {
            const int listed = place(ja(k));
            if (listed == 0) continue;
            // Below row m the matrix is diagonal, so ja(k) is the row itself. Its right-hand side
            // can be cleared because vals already has the value.
            if (i <= m) rhs(i) -= a(k) * vals(listed);
            else rhs(ja(k)) = 0;
            a(k) = 0;
        }
}

// The list must increase, since k walks it backwards together with i. With n = 5 and the list 2,
// 4, v(5) takes v(3), v(4) takes vals(2), v(3) takes v(2), v(2) takes vals(1) and v(1) stays.
void mhexpnd(int n, int& nred, int npres, cints list, creals vals, reals v) {
    nred = n - npres;
    for (int i = n, kept = nred, k = npres; i >= 1; --i)  // from the end, so that nothing is overwritten too early
        v(i) = k > 0 && list(k) == i ? vals(k--) : v(kept--);
}

void mhscat(int npres, cints list, creals vals, reals x) { dscat(npres, list, vals, x); }

// The list needs n + 1 entries. For 2, 5, 6, 7 and n = 3, first goes from 4 down to 2 and the
// result is 5 - 2 = 3.
int mhtrail(int n, cints list) {
    int first = n + 1;
    while (first > 1 && list(first - 1) == list(first) - 1) --first;
    return n + 2 - first;
}

// ---- faces -------------------------------------------------------------------------------------------------

namespace {

/// Elements, their flux rows and the columns of their faces.
struct Layout {
    int n, nv, nf;
    cints ia, ja;

    int elements() const { return nv / nf; }
    // With nv = 8 and nf = 4 there are two elements with columns 9 and 10, and the faces begin at
    // 11.
    int first_face() const { return nv + elements() + 1; }
    // With nf = 4 the rows 5 to 8 give element 2; row() is the inverse, so row(2, 3) is 7.
    int element(int flux_row) const { return (flux_row - 1) / nf + 1; }
    int row(int element, int face) const { return (element - 1) * nf + face; }

    // Tests each entry of the row, so the columns need not be sorted. visit gets the face column
    // and the index k, through which a caller reaches a(k).
    template <class Visit>
    void faces_of_row(int i, Visit visit) const {
        for (int k = ia(i); k < ia(i + 1); ++k)
            if (ja(k) >= first_face()) visit(ja(k), k);
    }
    bool has_face(int i) const {
        bool found = false;
        faces_of_row(i, [&](int, int) { found = true; });
        return found;
    }
};

}  // namespace

void mhfcnt(int n, int m, cints ia, cints ja, creals a, int& nbnd, int& nfree, ints cnt, int& disorder) {
    for (int j = m + 1; j <= n; ++j) cnt(j) = 0;
    for (int k = 1; k < ia(m + 1); ++k)
        if (ja(k) > m && a(k) != 0) ++cnt(ja(k));

    // Columns with at most one entry at the very end are in order and counted at once. For the
    // counts 2, 1, 2, 1, 1 the tail gives 2, and the loop below adds the stray second column, so
    // nbnd is 3 and disorder 1.
    int last_inner = n;
    while (last_inner > m && cnt(last_inner) <= 1) --last_inner;
    nfree = disorder = 0;
    nbnd = n - last_inner;
    for (int j = m + 1; j <= n; ++j) {
        // An empty column counts in nfree and in nbnd as well.
        if (cnt(j) == 0) ++nfree;
        if (j > last_inner || cnt(j) > 1) continue;
        ++nbnd;
        disorder = 1;
    }
}

void mhfinc(int n, int nv, int nf, cints ia, cints ja, int& nnomul, int& nbelem, int& elem, ints first,
            ints second) {
    const Layout grid{n, nv, nf, ia, ja};
    nnomul = nbelem = elem = 0;
    ifill1(n, 0, first);
    ifill1(n, 0, second);
    for (int i = 1; i <= nv; ++i) {
        // Rows come in ascending order, so first receives the lower flux row. A face met by a
        // single row keeps second at 0, which is how the other routines recognise the boundary.
        grid.faces_of_row(i, [&](int face, int) { (first(face) == 0 ? first : second)(face) = i; });
        if (grid.has_face(i)) continue;
        if (++nnomul == 1) elem = grid.element(i);
    }
    // Needs the finished incidence, because an inner face looks like a boundary face until its
    // second row is seen. If no flux row lacks a face, elem is 0 and matches nothing.
    for (int j = grid.first_face(); j <= n; ++j)
        if (first(j) > 0 && second(j) == 0 && grid.element(first(j)) == elem) ++nbelem;
}

int mhcorn(int n, int nv, int nf, cints first, cints second) {
    // The row structure stays empty, as only the numbering of the layout is used here.
    const Layout grid{n, nv, nf, {}, {}};
    Array<int> boundary(grid.elements(), 0);
    for (int j = grid.first_face(); j <= n; ++j)
        if (first(j) > 0 && second(j) == 0) ++boundary(grid.element(first(j)));
    int corner = grid.elements();
    while (corner > 0 && boundary(corner) != 3) --corner;
    return corner;
}

void mhbfac(int nv, int nf, cints ia, cints ja, int elem, cints, cints second, int& nb, ints lfaces) {
    const Layout grid{0, nv, nf, ia, ja};
    nb = 0;
    for (int face = 1; face <= nf; ++face) {
        bool boundary = false;
        grid.faces_of_row(grid.row(elem, face), [&](int j, int) { boundary |= second(j) == 0; });
        if (boundary) lfaces(++nb) = face;
    }
    // One pass brings the largest number to the front: 1, 3, 4 becomes 3, 1, 4 and then 4, 1, 3.
    for (int k = 2; k <= nb; ++k)
        if (lfaces(k) > lfaces(1)) std::swap(lfaces(k), lfaces(1));
}

void MHGTDIM(int n, int nv, int nf, cints ia, cints ja, creals a, int& nelem, int& ninner, int& nbnd, int& nnomul,
             int& ierr) try {
    const Layout grid{n, nv, nf, ia, ja};
    nelem = grid.elements();
    ninner = nbnd = nnomul = ierr = 0;
    Array<int> rows(n + 1, 0);
    for (int i = 1; i <= nv; ++i) {
        // Only nonzero entries count here, while has_face below also accepts a stored zero.
        grid.faces_of_row(i, [&](int face, int k) { rows(face) += a(k) != 0; });
        nnomul += !grid.has_face(i);
    }
    for (int j = grid.first_face(); j <= n; ++j) {
        ninner += rows(j) == 2;
        nbnd += rows(j) == 1;
    }
} catch (const std::bad_alloc&) { fail("MHGTDIM", " Allocation error", 8, "TORVENIX"); }

// perm(new) = old. With m = 10, n = 14, nbnd = 2 and the counts 1, 2, 1, 2 for columns 11 to 14,
// perm(11..14) becomes 12, 14, 11, 13. Each group keeps its own order.
void MHGETPER(int n, int m, int nbnd, cints cnt, ints perm) {
    // Leading columns with more than two entries keep their places.
    int start = m + 1;
    while (start < n && cnt(start) > 2) ++start;
    iident(std::min(start - 1, n), perm);
    int inner = start, boundary = n - nbnd + 1;
    for (int j = start; j <= n; ++j) {
        // Both groups have a fixed section, so a count other than 1 or 2, or a section already
        // full, ends the run.
        if (cnt(j) == 2 && inner <= n - nbnd) perm(inner++) = j;
        else if (cnt(j) == 1 && boundary <= n) perm(boundary++) = j;
        else {
            write_line(0, " ERROR IN MHGETPER");
            end_process();
        }
    }
}

void mhsetv(int nv, int nf, double value, reals x, cints ia, cints ja) {
    const Layout grid{0, nv, nf, ia, ja};
    for (int i = 1; i <= nv; ++i)
        if (!grid.has_face(i)) x(i) = value;
}

int mhaddf(int& n, int nf, Array<int>& ia, Array<int>& ja, Array<double>& a, int elem, int lface) {
    // The new number follows the largest column in the element's flux rows; columns beyond it move
    // up by one. If the largest is 12, the face becomes 13 and the old 13 becomes 14.
    const int first = (elem - 1) * nf + 1, row = first + lface - 1;
    int largest = 0;
    for (const int column : ja.part(ia(first), ia(first + nf) - ia(first))) largest = std::max(largest, column);
    const int added = largest + 1;

    Array<int> new_ia{1}, new_ja;
    Array<double> new_a;
    const auto append = [&](int column, double value) {
        new_ja.append(column);
        new_a.append(value);
    };
    for (int i = 1; i <= n + 1; ++i) {
        // The new row holds just a stored zero on its diagonal; the rows after it come from old
        // row i - 1.
        if (i == added) append(added, 0);
        else {
            const int old = i < added ? i : i - 1;
            for (int k = ia(old); k < ia(old + 1); ++k) append(ja(k) + (ja(k) > largest), a(k));
            if (old == row) append(added, 1);
        }
        new_ia.append(static_cast<int>(new_ja.size()) + 1);
    }
    ++n;
    ia.swap(new_ia);
    ja.swap(new_ja);
    a.swap(new_a);
    return added;
}

void mhdelf(int n, int nf, ints ia, ints ja, reals a, int elem, int lface) {
    // Takes the last stored entry, which is where mhaddf puts its new one. An empty row is left
    // alone.
    const int row = (elem - 1) * nf + lface, removed = ia(row + 1) - 1;
    if (removed < ia(row)) return;
    const int column = ja(removed);
    // The shift runs to the old end of the matrix, so the row pointers may go down only
    // afterwards.
    for (int k = removed; k < ia(n + 1) - 1; ++k) {
        ja(k) = ja(k + 1);
        a(k) = a(k + 1);
    }
    for (int i = row + 1; i <= n + 1; ++i) --ia(i);
    for (int k = 1; k < ia(n + 1); ++k) ja(k) -= ja(k) > column;
}

// ---- neighbours --------------------------------------------------------------------------------------------

namespace {

/// Elements side by side: the layout with the flux rows of each face.
struct Grid : Layout {
    cints first, second;

    int boundary_faces(int elem) const {
        int count = 0;
        for (int face = 1; face <= nf; ++face) count += on_boundary(elem, face);
        return count;
    }
    int on_boundary(int elem, int face) const {
        int count = 0;
        faces_of_row(row(elem, face), [&](int j, int) { count += second(j) == 0; });
        return count;
    }

    /// The first neighbour in the order of the faces that `accept` takes, 0 without one.
    template <class Accept>
    int neighbour(int elem, Accept accept) const {
        // Inner faces of all flux rows are sorted, so the search follows the column numbers and
        // not the local face numbers.
        Array<int> inner;
        for (int i = row(elem, 1); i <= row(elem, nf); ++i)
            faces_of_row(i, [&](int j, int) {
                if (second(j) > 0) inner.append(j);
            });
        std::sort(inner.begin(), inner.end());
        for (const int j : inner) {
            // Takes the side that is not elem; a face with both rows in elem is passed over.
            const int other = element(first(j)) == elem ? element(second(j)) : element(first(j));
            if (other != elem && accept(other)) return other;
        }
        return 0;
    }
    bool are_neighbours(int one, int other) const {
        return neighbour(one, [&](int elem) { return elem == other; }) != 0;
    }
};

}  // namespace

int mhnbra(int n, int nv, int nf, cints ia, cints ja, int elem, int want, int lface, cints first, cints second) {
    const Grid grid{{n, nv, nf, ia, ja}, first, second};
    return grid.neighbour(elem, [&](int other) {
        return grid.boundary_faces(other) == want && (lface < 1 || grid.on_boundary(other, lface) > 0);
    });
}

int mhnbrb(int n, int nv, int nf, cints ia, cints ja, int elem, int want, int excl, cints first, cints second) {
    return mhnbrd(n, nv, nf, ia, ja, elem, want, excl, excl, first, second);
}

int mhnbrd(int n, int nv, int nf, cints ia, cints ja, int elem, int want, int excl1, int excl2, cints first,
           cints second) {
    const Grid grid{{n, nv, nf, ia, ja}, first, second};
    return grid.neighbour(
        elem, [&](int other) { return other != excl1 && other != excl2 && grid.boundary_faces(other) == want; });
}

int mhnbrc(int n, int nv, int nf, int elem1, int elem2, cints first, cints second) {
    const Layout layout{n, nv, nf, {}, {}};
    // Runs over the face columns upwards and needs no row structure. The inequality accepts a face
    // with elem on exactly one side, and visit returns true to stop.
    const auto visit_neighbours = [&](int elem, auto visit) {
        for (int j = layout.first_face(); j <= n; ++j) {
            if (first(j) == 0 || second(j) == 0) continue;
            const int one = layout.element(first(j)), other = layout.element(second(j));
            if ((one == elem) != (other == elem) && visit(one == elem ? other : one)) return;
        }
    };
    Array<int> of_second;
    visit_neighbours(elem2, [&](int elem) {
        of_second.append(elem);
        return false;
    });
    int common = 0;
    visit_neighbours(elem1, [&](int elem) {
        if (std::find(of_second.begin(), of_second.end(), elem) != of_second.end()) common = elem;
        return common != 0;
    });
    return common;
}

// The first row follows one side from the start, the first elements of later rows follow the
// other, and the rest are fixed by their left and upper neighbours. The walk stops at the first
// element it cannot find, leaving the order incomplete.
void PRUSER(int n, int nv, int nf, cints ia, cints ja, int start, int side, ints order, ints rowstart, cints first,
            cints second) {
    const Grid grid{{n, nv, nf, ia, ja}, first, second};
    Array<int> ordered(grid.elements(), 0);
    int count = 0;
    const auto put = [&](int elem) {
        if (elem == 0) return false;
        order(++count) = elem;
        ordered(elem) = 1;
        return true;
    };

    // a corner has one boundary face more than the elements along a side
    const int at_corner = grid.boundary_faces(start);
    const auto along_the_side = [&](int elem, int position) {
        // The last place along a side is a corner again and has the full number of boundary faces.
        const int want = position == side ? at_corner : at_corner - 1;
        return grid.neighbour(elem, [&](int next) { return !ordered(next) && grid.boundary_faces(next) == want; });
    };
    const auto walk = [&] {
        for (int row = 1; row <= side; ++row) {
            if (!put(row == 1 ? start : along_the_side(rowstart(row - 1), row))) return;
            rowstart(row) = order(count);
            for (int column = 2; column <= side; ++column) {
                const int last = order(count);
                // The element above the next one stands side places earlier: with side = 3 and
                // count = 4, place 5 lies below place 5 - 3 = 2. Skipping ordered elements
                // matters, as the upper left one also touches both.
                if (row == 1 ? !put(along_the_side(last, column)) : !put(grid.neighbour(last, [&](int next) {
                        return !ordered(next) && grid.are_neighbours(next, order(count + 1 - side));
                    })))
                    return;
            }
        }
    };
    walk();
    if (count != side * side) write_line(0, " PRUSER");
}

// ---- orders and dense blocks -------------------------------------------------------------------------------

void mhreord(int n, int m, int c, ints ia, ints ja, reals a, ints perm, ints iperm) {
    // perm(new) = old. With n = 10, m = 4 and c = 2, places 5 and 6 take 9 and 10, and places 7 to
    // 10 take 5 to 8.
    for (int i = 1; i <= n; ++i) perm(i) = i <= m ? i : i <= m + c ? n - c + i - m : i - c;
    invprm(n, perm, iperm);

    const Array<int> old_ia(ia.part(1, n + 1)), old_ja(ja.part(1, ia(n + 1) - 1));
    const Array<double> old_a(a.part(1, ia(n + 1) - 1));
    int to = 1;
    for (int i = 1; i <= n; ++i) {
        ia(i) = to;
        for (int k = old_ia(perm(i)); k < old_ia(perm(i) + 1); ++k) {
            // The triangle is judged in the new order, so the input needs both halves: an entry
            // stored once could land below the diagonal and be lost.
            if (iperm(old_ja(k)) < i) continue;
            ja(to) = iperm(old_ja(k));
            a(to++) = old_a(k);
        }
    }
    ia(n + 1) = to;
    srtcsr(n, ia, ja, a);
}

// map is indexed by the old column number itself, not by its distance from n.
void mhrenum(int n, cints ia, ints ja, cints map) {
    for (int k = 1; k < ia(n + 1); ++k)
        if (ja(k) > n) ja(k) = map(ja(k));
}

// Reads and changes only the lower triangle, stored by columns. For 4, 2, 5 the factor is 2 / 4 =
// 0.5 and the second pivot 5 - 0.5 * 0.5 * 4 = 4. Pivots must be nonzero, as none is tested.
void mhldlt(int n, reals a) {
    // The 64-bit product keeps the offset from overflowing an int, which n = 50000 would do.
    const auto at = [&](int i, int j) -> double& { return a(i + (j - 1) * std::int64_t{n}); };
    for (int c = 1; c <= n; ++c) {
        const double pivot = at(c, c);
        for (int i = c + 1; i <= n; ++i) at(i, c) /= pivot;
        for (int j = c + 1; j <= n; ++j)
            for (int i = j; i <= n; ++i) at(i, j) -= at(i, c) * at(j, c) * pivot;
    }
}

// ---- files and prints --------------------------------------------------------------------------------------

void mhrdvec(int n, int k, std::string_view fname, std::string_view mode, ints ivec) {
    constexpr int channel = 37;
    std::string file(first_word(fname));
    // With k = 3 the name vec becomes vec.p3, which is also shown on the screen.
    if (mode.substr(0, 3) == ".p*") {
        file += ".p" + std::to_string(k);
        write_line(0, file);
    }
    if (!open_to_read(channel, file)) fail_traced("mhrdvec", 2103);
    read_line(channel, ivec.part(1, n));
    close_channel(channel);
}

namespace {

// Flag 0 means yes; a value other than 0 and 1 leaves the answer blank.
std::string_view symmetrized(int symflag) { return symflag == 0 ? " yes" : symflag == 1 ? "  no" : ""; }

}  // namespace

void mhinfo(int unit, std::string_view name, int symflag, int dim, int nnz, int nelem, int ninner, int nneum,
            int ndir) {
    write_line(unit);
    write_line(unit, " ******  Mixed-hybrid matrix info ******");
    write_line(unit, " Matrix name: ", first_word(name));
    write_line(unit, " Matrix dimension:", dim);
    write_line(unit, " Is the matrix symmetrized? ", symmetrized(symflag));
    write_line(unit, " Number of matrix nonzero entries:", nnz);
    write_line(unit, " Number of elements:", nelem);
    write_line(unit, " Number of inner interelement faces:", ninner);
    write_line(unit, " Number of Neumann boundary conditions:", nneum);
    write_line(unit, " Number of Dirichlet boundary conditions:", ndir);
    write_line(unit);
}

void mhgrid(int unit, int dim, int nelem, int nneum, int ndir) {
    write_line(unit, unit == 0 ? " *********  grid info for mhf matrices  *********"
                               : " *********  grid info for mhf matrices  *******");
    write_line(unit, " system dimension =", dim);
    write_line(unit, " number of finite elements =", nelem);
    write_line(unit, " number of neumann conditions =", nneum);
    write_line(unit, " number of dirichlet conditions =", ndir);
}

void mhscinf(int unit, int symflag, int dim, int nnz, int level) {
    write_line(unit, " ******  Schur complement matrix info ******");
    write_line(unit, " Schur complement level:", level);
    write_line(unit, " Schur complement matrix dimension:", dim);
    write_line(unit, " Is the SC matrix symmetrized? ", symmetrized(symflag));
    write_line(unit, " Number of SC matrix nonzero entries:", nnz);
}

}  // namespace torvenix

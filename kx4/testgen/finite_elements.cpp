/*
 * Turns a triangle mesh into a finite-element system, either assembled into compressed rows or
 * kept element by element. assemble is the common core: it writes the pattern from elem, then adds
 * up what an Elements object returns for e, be it computed on the spot by femelq or read back from
 * ae and fe. The femprb routines chain the steps: renumber with fembndp if wanted, build, bring in
 * fs with femsrcf, and in femprba cut to the inner nodes. That cut relies on the renumbering
 * having put them first.
 */
#include "kx4/testgen/finite_elements.h"

#include <algorithm>
#include <cstdint>

#include "kx4/common/messages.h"
#include "kx4/platform/channels.h"
#include "kx4/sparse/buckets.h"
#include "kx4/sparse/row_kernels.h"
#include "kx4/sparse/toolkit/extraction.h"
#include "kx4/testgen/meshes.h"

namespace torvenix {

namespace {

struct Element {
    ElementMatrix matrix;
    CornerValues load;
};

/// The tables of the unassembled form.
template <class Real>
struct StoredElements {
    Table<Real> ae, fe;

    StoredElements(View<Real> matrices, int na, View<Real> loads, int nv) : ae{matrices, na}, fe{loads, nv} {}

    // The two node indices are folded into one column number: with nv = 3, entry (2, 3) is in
    // column 2 * 3 + 2 = 8. fe.length is nv.
    Real& entry(int e, int i, int k) const { return ae(e, (k - 1) * fe.length + i); }
    void store(int e, const Element& element) const {
        for (int i = 1; i <= 3; ++i) {
            fe(i, e) = element.load(i);
            for (int k = 1; k <= 3; ++k) entry(e, i, k) = element.matrix(i, k);
        }
    }
    Element operator()(int e) const {
        Element element;
        for (int i = 1; i <= 3; ++i) {
            element.load(i) = fe(i, e);
            for (int k = 1; k <= 3; ++k) element.matrix(i, k) = entry(e, i, k);
        }
        return element;
    }
};

/// The elements that femelq makes.
struct IntegratedElements {
    cints elem;
    int nv;
    creals x, y;
    Material mat;
    PlaneFunction b, c, g;

    Element operator()(int e) const {
        Element element;
        femelq(element.matrix, element.load, at_corners(x, elem, nv, e), at_corners(y, elem, nv, e), mat, b, c, g);
        return element;
    }
};

/// Row i lists the nodes of the elements around node i, each where it appears first.
void write_pattern(std::string_view routine, int n, int ne, cints elem, int nv, ints ja, ints ia) {
    const int corners = entry_count(routine, std::int64_t{nv} * ne);
    // places gets the positions in elem grouped by node, those of node i from start(i) to start(i
    // + 1) - 1.
    Array<int> start(n + 1), places(corners), last_row(n, 0);
    list_by_key(corners, n, elem, start, places);
    int next = ia(1) = 1;
    for (int i = 1; i <= n; ++i) {
        // places(p) is moved back to the first node of its element: with nv = 3, place 8 gives 8 -
        // 7 % 3 = 7, where element 3 starts.
        for (int p = start(i); p < start(i + 1); ++p)
            for (const int j : elem.part(places(p) - (places(p) - 1) % nv, nv)) {
                // last_row(j) holds the last row that took j. Rows count up from 1 and the marks
                // start at 0, so nothing has to be cleared between rows.
                if (last_row(j) == i) continue;
                if (next > ja.size()) fail_traced(routine, 1101);
                last_row(j) = i;
                ja(next++) = j;
            }
        ia(i + 1) = next;
    }
}

template <class Elements>
void assemble(std::string_view routine, int n, int ne, cints elem, int nv, const Elements& elements, reals a,
              ints ja, ints ia, reals f) {
    // The shorter of ja and a is the limit, so that error 1101 comes before a runs out as well.
    write_pattern(routine, n, ne, elem, nv, ja.part(1, std::min(ja.size(), a.size())), ia);
    std::ranges::fill(a.part(1, ia(n + 1) - 1), 0);
    std::ranges::fill(f.part(1, n), 0);
    const Table<const int> node{elem, nv};
    for (int e = 1; e <= ne; ++e) {
        const Element element = elements(e);
        for (int i = 1; i <= 3; ++i) {
            f(node(i, e)) += element.load(i);
            // The entry exists, since write_pattern has joined the nodes of this same element.
            for (int k = 1; k <= 3; ++k) a(position(node(i, e), node(k, e), ia, ja)) += element.matrix(i, k);
        }
    }
}

template <class T>
void reorder(int n, cints perm, View<T> v) {
    // A copy, because v(perm(i)) may have been overwritten by the time it is read.
    const Array<T> old(v.part(1, n));
    for (int i = 1; i <= n; ++i) v(i) = old(perm(i));
}

double mean(const CornerValues& v) { return (v(1) + v(2) + v(3)) / 3; }

}  // namespace

void femprba(int n, int ne, int nv, int job, reals x, reals y, ints elem, ints code, creals fs, int& nint, reals a,
             ints ja, ints ia, reals f, int& ierr, Material mat) {
    Array<int> perm(n);
    // The mesh is renumbered before anything is built from it, so that the inner nodes are 1..nint
    // and femintp can keep a leading block. fs goes by element and needs no reordering.
    fembndp(n, ne, elem, code, nv, nint, perm, x, y);
    femprbb(n, ne, nv, job, x, y, elem, code, fs, a, ja, ia, f, ierr, mat);
    femintp(n, nint, a, ja, ia);
}

void femprbb(int n, int ne, int nv, int job, creals x, creals y, cints elem, cints code, creals fs, reals a,
             ints ja, ints ia, reals f, int& ierr, Material mat) {
    femasme(n, ne, nv, elem, code, x, y, a, ja, ia, f, ierr, mat, femcnvx, femcnvy, femsrcg);
    if (job == with_sources) femsrcf(assembled_load, n, ne, nv, x, y, elem, fs, f);
}

void femprbu(int n, int ne, int nv, int job, reals x, reals y, ints elem, ints code, creals fs, int& nint, reals ae,
             int na, reals fe, ints perm, int& ierr, Material mat) {
    fembndp(n, ne, elem, code, nv, nint, perm, x, y);
    femprbv(n, ne, nv, job, x, y, elem, code, fs, ae, na, fe, ierr, mat);
}

void femprbv(int n, int ne, int nv, int job, creals x, creals y, cints elem, cints code, creals fs, reals ae,
             int na, reals fe, int& ierr, Material mat) {
    femunas(ae, na, fe, n, ne, elem, code, nv, x, y, ierr, mat);
    if (job == with_sources) femsrcf(unassembled_load, n, ne, nv, x, y, elem, fs, fe);
}

void femprbq(int n, int ne, int nv, int job, creals x, creals y, cints elem, cints code, creals fs, reals ae,
             int na, reals fe, int& ierr, Material mat) {
    femunaq(ae, na, fe, n, ne, elem, code, nv, x, y, ierr, mat, femcnvx, femcnvy, femsrcg);
    // This replaces the loads that femunaq has made from femsrcg, while femprbb adds to them.
    if (job == with_sources) femsrcf(unassembled_load, n, ne, nv, x, y, elem, fs, fe);
}

void fembndp(int n, int ne, ints elem, ints code, int nv, int& nint, ints perm, reals x, reals y) {
    fembndi(n, ne, elem, code, nv, nint, perm);
    reorder(n, perm, x);
    reorder(n, perm, y);
}

void fembndi(int n, int ne, ints elem, ints code, int nv, int& nint, ints perm) {
    Array<int> number(n);
    nint = 0;
    for (int j = 1, last = n; j <= n; ++j) {
        // Inner nodes count up from 1 and the others down from n. If nodes 2 and 4 of four are
        // inner, number is (4, 1, 3, 2) and perm is (2, 4, 3, 1).
        number(j) = code(j) == inner_node ? ++nint : last--;
        perm(number(j)) = j;
    }
    // This has to follow the loop, which reads code by old numbers. elem holds node numbers, so it
    // is mapped through number, the inverse of perm.
    reorder(n, perm, code);
    for (int& j : elem.part(1, std::int64_t{nv} * ne)) j = number(j);
}

void femunas(reals ae, int na, reals fe, int, int ne, cints elem, cints, int nv, creals x, creals y, int& ierr,
             Material mat) {
    const StoredElements stored(ae, na, fe, nv);
    std::ranges::fill(fe.part(1, std::int64_t{nv} * ne), 0);
    ierr = 0;
    for (int e = 1; e <= ne; ++e) {
        const CornerValues xe = at_corners(x, elem, nv, e), ye = at_corners(y, elem, nv, e);
        const double det = doubled_area(xe, ye);
        // This just prints; it is estif3 that refuses the element and so ends the loop. Elements
        // before it stay stored.
        if (det <= 0) {
            write_line(screen, "nel", e, " det = ", det);
            write_line(screen, xe.values);
            write_line(screen, ye.values);
        }
        MaterialTensor k;
        mat(k, mean(xe), mean(ye));
        Element element;
        estif3(e, element.matrix, element.load, det, xe, ye, k, ierr);
        if (ierr != 0) return write_line(screen, "ERROR: estif3 gave an error", ierr);
        stored.store(e, element);
    }
}

void femunaq(reals ae, int na, reals fe, int, int ne, cints elem, cints, int nv, creals x, creals y, int& ierr,
             Material mat, PlaneFunction bfun, PlaneFunction cfun, PlaneFunction gfun) {
    const StoredElements stored(ae, na, fe, nv);
    const IntegratedElements integrated{elem, nv, x, y, mat, bfun, cfun, gfun};
    for (int e = 1; e <= ne; ++e) stored.store(e, integrated(e));
    ierr = 0;
}

void femasme(int n, int ne, int nv, cints elem, cints, creals x, creals y, reals a, ints ja, ints ia, reals f,
             int& ierr, Material mat, PlaneFunction bfun, PlaneFunction cfun, PlaneFunction gfun) {
    assemble("femasme", n, ne, elem, nv, IntegratedElements{elem, nv, x, y, mat, bfun, cfun, gfun}, a, ja, ia, f);
    ierr = 0;
}

void femasel(creals ae, int na, reals a, ints ja, ints ia, creals fe, reals f, int n, int ne, cints elem, cints,
             int nv) {
    assemble("femasel", n, ne, elem, nv, StoredElements(ae, na, fe, nv), a, ja, ia, f);
}

void femsrcf(int mode, int, int ne, int nv, creals x, creals y, cints elem, creals fs, reals f) {
    const Table<const int> node{elem, nv};
    const Table<double> load{f, nv};
    for (int e = 1; e <= ne; ++e) {
        // A third of the area is a sixth of doubled_area: legs of 1 and fs(e) = 6 give 1 per
        // corner. f is taken as an nv by ne table in one mode and by node in the other.
        const double share = doubled_area(x, y, elem, nv, e) / 6 * fs(e);
        for (int i = 1; i <= nv; ++i)
            if (mode == unassembled_load) load(i, e) = share;
            else f(node(i, e)) += share;
    }
}

void femintp(int n, int nint, reals a, ints ja, ints ia) {
    int nr = 0, nc = 0;
    submtx(n, 1, 1, nint, 1, nint, a, ja, ia, nr, nc, a, ja, ia);
    write_line(screen, "nr=", nr, "nc=", nc);
}

void femintq(int n, int nint, reals a, ints ja, ints ia) {
    int nr = 0, nc = 0;
    submtx(n, 0, 1, nint, 1, nint, a, ja, ia, nr, nc, a, ja, ia);
}

}  // namespace torvenix

/*
 * Turns compressed rows into coordinate or dense form, renumbers columns and prints matrices to a
 * channel. The dumps of dynamic storage show the indices and values of a list together with the
 * pool places they occupy, which reveals gaps and the order of the lists. Both build on the same
 * helpers for titles and columns.
 */
#include "kx4/sparse/dumps.h"

#include "kx4/common/vectors.h"
#include "kx4/platform/channels.h"
#include "kx4/sparse/row_kernels.h"

namespace torvenix {

void csrcoo(int n, cints ia, cints ja, creals a, ints ir, ints jc, reals c) {
    const int nnz = ia(n + 1) - 1;
    entry_rows(n, ia, ir);
    icopy1(nnz, ja, jc);
    dcopy1(nnz, a, c);
}

void csrden(int n, cints ia, cints ja, creals a, int ld, reals d) {
    for (int i = 1; i <= n; ++i) {
        // The offset is formed in 64 bits, as (i - 1) ld may exceed an int. With ld = 4, row 3
        // begins at place 9.
        const reals row = d.from(std::int64_t{i - 1} * ld + 1);
        for (int j = 1; j <= ld; ++j) row(j) = 0;
        // Column numbers must not exceed ld, or the value lands in another row. Of two entries in
        // the same column the later one wins.
        for (int p = ia(i); p < ia(i + 1); ++p) row(ja(p)) = a(p);
    }
}

// ja is overwritten, so a second call would map numbers already mapped. Entries keep their places;
// sorted rows can lose their order unless map is increasing.
void colmap(int n, cints ia, ints ja, cints map) {
    for (int p = ia(1); p < ia(n + 1); ++p) ja(p) = map(ja(p));
}

// Going by start and len leaves out the places between lists, whose content need not be a valid
// index into map.
void colmapl(int n, cints start, ints ja, cints len, cints map) {
    for (int i = 1; i <= n; ++i)
        for (int p = start(i); p < start(i) + len(i); ++p) ja(p) = map(ja(p));
}

void csrdmp(int channel, int n, cints ia, cints ja, creals a) {
    const int nnz = ia(n + 1) - 1;
    write_line(channel, n);
    write_line(channel, ia.part(1, n + 1));
    write_line(channel, ja.part(1, nnz));
    write_line(channel, a.part(1, nnz));
}

void coodmp(int channel, int n, cints ia, cints ja, creals a) {
    write_line(channel, n);
    for (int i = 1; i <= n; ++i)
        for (int p = ia(i); p < ia(i + 1); ++p) write_line(channel, i, ja(p), a(p));
}

namespace {

void title(int channel, const char* text) {
    write_line(channel);
    write_line(channel, text);
    write_line(channel);
}

void dump_places(int channel, const char* label, int list, int start, int len) {
    Array<int> places(len);
    iseqs(len, start - 1, places);
    write_line(channel, label, list);
    write_line(channel, places);
}

void dump_column(int channel, int j, int start, int len, cints ind, creals val) {
    write_line(channel, " column no. ", j);
    write_line(channel, ind.part(start, len));
    write_line(channel, val.part(start, len));
    dump_places(channel, " positions of the column no. ", j, start, len);
}

}  // namespace

void dscdmp(int channel, int n, cints start, cints ind, cints len, creals val) {
    title(channel, "start of the matrix in dsc format");
    write_line(channel, " dimension is", n);
    write_line(channel);
    for (int j = 1; j <= n; ++j) dump_column(channel, j, start(j), len(j), ind, val);
    title(channel, "end of the matrix in dsc format");
}

void dscrdmp(int channel, int n, cints cstart, cints cind, cints clen, creals cval, cints rstart, cints rind,
             cints rlen) {
    title(channel, "start of the matrix in dscr format");
    write_line(channel, " dimension is", n);
    write_line(channel);
    for (int j = 1; j <= n; ++j) {
        dump_column(channel, j, cstart(j), clen(j), cind, cval);
        write_line(channel, " row no. ", j);
        write_line(channel, rind.part(rstart(j), rlen(j)));
        dump_places(channel, " positions of the row no. ", j, rstart(j), rlen(j));
    }
    title(channel, "end of the matrix in dscr format");
}

}  // namespace torvenix

/*
 * Sorts the entries of a block lower triangular matrix by whether they lie inside the diagonal
 * block of their row or left of it. One walk over the blocks makes that decision, and the counting
 * and the filling routines differ only in the callbacks they hand to it. Both therefore select the
 * same entries in the same order, and a count is exactly the room that the matching fill needs for
 * columns and values.
 */
#include "kx4/driver/block_diagonal.h"

#include <string_view>

#include "kx4/platform/channels.h"

namespace torvenix {

namespace {

enum class Part { inside, left };

/// Calls keep(position) for every entry of the wanted part and end_row(row) behind each row.
template <class Keep, class EndRow>
void walk(Part wanted, std::string_view complaint, int nblk, cints blkptr, cints ia, cints ja, Keep keep,
          EndRow end_row) {
    for (int block = 1; block <= nblk; ++block) {
        const int first = blkptr(block), beyond = blkptr(block + 1);
        for (int i = first; i < beyond; ++i) {
            for (int k = ia(i); k < ia(i + 1); ++k) {
                // With first = 3 and beyond = 6, column 2 is left, 4 is inside and 7 draws the
                // complaint. That last one reaches no callback, so it enters neither the count nor
                // the new row pointers.
                if (ja(k) >= beyond) write_line(screen, complaint);
                else if ((ja(k) < first) == (wanted == Part::left)) keep(k);
            }
            // Called for rows without a kept entry too, so that extract sets their pointers and
            // they come out empty.
            end_row(i);
        }
    }
}

int count(Part wanted, std::string_view complaint, int nblk, cints blkptr, cints ia, cints ja) {
    int entries = 0;
    walk(
        wanted, complaint, nblk, blkptr, ia, ja, [&](int) { ++entries; }, [](int) {});
    return entries;
}

// Kept rows of 2, 0 and 1 entries give iao = 1, 3, 3, 4, so iao needs one place more than there
// are rows.
void extract(Part wanted, std::string_view complaint, int nblk, cints blkptr, cints ia, cints ja, creals a,
             ints iao, ints jao, reals ao) {
    int kept = 0;
    iao(1) = 1;
    walk(
        wanted, complaint, nblk, blkptr, ia, ja,
        [&](int k) {
            ++kept;
            jao(kept) = ja(k);
            ao(kept) = a(k);
        },
        [&](int row) { iao(row + 1) = kept + 1; });
}

}  // namespace

int bldiags(int nblk, cints blkptr, cints ia, cints ja) {
    return count(Part::inside, " internal error in bldiags", nblk, blkptr, ia, ja);
}

void bldiag(int nblk, cints blkptr, cints ia, cints ja, creals a, ints iad, ints jad, reals ad) {
    extract(Part::inside, " internal error in bldiag", nblk, blkptr, ia, ja, a, iad, jad, ad);
}

int BLODIAGS(int nblk, cints blkptr, cints ia, cints ja) {
    return count(Part::left, " internal error in BLODIAGS", nblk, blkptr, ia, ja);
}

void blodiag(int nblk, cints blkptr, cints ia, cints ja, creals a, ints ial, ints jal, reals al) {
    extract(Part::left, " internal error in blodiag", nblk, blkptr, ia, ja, a, ial, jal, al);
}

}  // namespace torvenix

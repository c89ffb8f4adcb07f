// Elements of a mixed-hybrid matrix (see layout.h) that share a face.
#pragma once

#include "kx4/platform/array.h"

namespace torvenix {

/// The first neighbour of an element, in the order of the faces, with `want` boundary faces; 0 when there is none.
/// With lface > 0 one of them must be its local face `lface`; excl, excl1 and excl2 do not count.
int mhnbra(int n, int nv, int nf, cints ia, cints ja, int elem, int want, int lface, cints first, cints second);
int mhnbrb(int n, int nv, int nf, cints ia, cints ja, int elem, int want, int excl, cints first, cints second);
int mhnbrd(int n, int nv, int nf, cints ia, cints ja, int elem, int want, int excl1, int excl2, cints first,
           cints second);
/// The first common neighbour of two elements.
int mhnbrc(int n, int nv, int nf, int elem1, int elem2, cints first, cints second);
/// Orders the elements of a side x side grid row by row, from the corner `start`; rowstart is the first of each
/// row.
void PRUSER(int n, int nv, int nf, cints ia, cints ja, int start, int side, ints order, ints rowstart, cints first,
            cints second);

}  // namespace torvenix

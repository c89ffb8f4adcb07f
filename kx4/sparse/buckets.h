// Vertices by the number of their part: a counting sort, and a check of the partition. Counts and starts are stored
// by key from key 0 on: those of key v are element v + 1.
#pragma once

#include "kx4/platform/array.h"

namespace torvenix {

/// cnt := how often each key from 0 to kmax occurs; range := the number of keys from kmin to the largest.
void bktcnt(int n, int& range, cints keys, int kmin, ints cnt, int kmax);
/// First place of each key in sorted order, kmin behind all others.
void bktptr(int kmin, int range, cints cnt, ints bstart);
/// out := the items by key: kmin + 1, kmin + 2, ..., and kmin last. Equal keys stay in order.
void bktplc(int n, int kmin, int range, cints cnt, cints keys, ints out);

/// Lists the items 1..n by key: those of key v, in their order, from start(v) to start(v + 1) - 1. Keys lie in
/// 1..range.
void list_by_key(int n, int range, cints keys, ints start, ints list);

/// Ends the run with error 1203 when an edge joins two parts, neither of them the separator.
void PARTTEST(int n, cints ia, cints ja, cints part, int sep);
/// pos(list(k)) := k, 0 elsewhere, and flags := 0 at the listed places.
void lstmrk(int n, int m, cints list, ints flags, ints pos);

}  // namespace torvenix

// Tables of what belongs to a type code, where many codes share a row.
#pragma once

#include <algorithm>
#include <initializer_list>
#include <vector>

namespace torvenix {

inline bool is_one_of(int code, std::initializer_list<int> codes) { return std::ranges::count(codes, code) > 0; }

template <class Item>
struct TypeRow {
    std::vector<int> types;
    std::vector<Item> items;
};

/// The items of the row that lists `type`; none when no row does.
template <class Item>
std::vector<Item> items_of(int type, std::initializer_list<TypeRow<Item>> table) {
    for (const TypeRow<Item>& row : table)
        if (std::ranges::count(row.types, type) > 0) return row.items;
    return {};
}

}  // namespace torvenix

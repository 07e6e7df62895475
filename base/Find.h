#pragma once

#include <algorithm>

namespace Base {

/// The first of a list that has this value in a member. Null when there is none.
template <class List, class Value, class Member>
auto* FindBy(List& list, const Value& value, Member member) {
    const auto found = std::ranges::find(list, value, member);
    return found == list.end() ? nullptr : &*found;
}

template <class List, class Item>
bool Contains(const List& list, const Item& item) {
    return std::ranges::find(list, item) != std::ranges::end(list);
}

} // namespace Base

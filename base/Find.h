#pragma once

#include <algorithm>

namespace Base {

/// Returns the first element whose `member` has this value, or null.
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

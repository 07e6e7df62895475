#pragma once

#include <algorithm>
#include <vector>

namespace Dodi {

/// What is sold depends on the player: the first segment that fits him, in the order of their priorities. Null when
/// there is none. Some kinds of segments can be switched off.
template <class Segment, class Fits>
const Segment* ChooseSegment(const std::vector<Segment>& segments, Fits fits) {
    std::vector<const Segment*> inOrder;
    for (const Segment& segment : segments) {
        if constexpr (requires { segment.Active; })
            if (!segment.Active) continue;
        inOrder.push_back(&segment);
    }
    std::ranges::stable_sort(inOrder, {}, &Segment::Priority);
    const auto found = std::ranges::find_if(inOrder, [&](const Segment* segment) { return fits(*segment); });
    return found == inOrder.end() ? nullptr : *found;
}

} // namespace Dodi

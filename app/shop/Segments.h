#pragma once

#include <algorithm>
#include <vector>

namespace Dodi {

/// What is sold, and how the game is played, depends on the player: the first segment of the list that fits him, or
/// null. Some kinds of segments can be switched off.
template <class Segment, class Fits>
const Segment* FirstSegment(const std::vector<const Segment*>& segments, Fits fits) {
    const auto found = std::ranges::find_if(segments, [&](const Segment* segment) {
        if constexpr (requires { segment->Active; })
            if (!segment->Active) return false;
        return fits(*segment);
    });
    return found == segments.end() ? nullptr : *found;
}

template <class Segment, class Fits>
const Segment* FirstSegment(const std::vector<Segment>& segments, Fits fits) {
    std::vector<const Segment*> all;
    for (const Segment& segment : segments) all.push_back(&segment);
    return FirstSegment(all, std::move(fits));
}

/// The same in the order of their priorities, the lowest number first.
template <class Segment, class Fits>
const Segment* FirstSegmentByPriority(const std::vector<Segment>& segments, Fits fits) {
    std::vector<const Segment*> all;
    for (const Segment& segment : segments) all.push_back(&segment);
    std::ranges::stable_sort(all, {}, &Segment::Priority);
    return FirstSegment(all, std::move(fits));
}

} // namespace Dodi

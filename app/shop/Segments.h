#pragma once

#include <algorithm>
#include <vector>

namespace Dodi {

/// Segments say what is sold to a group of players, or how the game is played by them. These functions return the first
/// one in the list that fits, or null. Segments with an `Active` that is false are skipped.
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
    std::vector<const Segment*> candidates;
    for (const Segment& segment : segments) candidates.push_back(&segment);
    return FirstSegment(candidates, std::move(fits));
}

/// Like FirstSegment(), but in the order of the priorities, the lowest number first.
template <class Segment, class Fits>
const Segment* FirstSegmentByPriority(const std::vector<Segment>& segments, Fits fits) {
    std::vector<const Segment*> candidates;
    for (const Segment& segment : segments) candidates.push_back(&segment);
    std::ranges::stable_sort(candidates, {}, &Segment::Priority);
    return FirstSegment(candidates, std::move(fits));
}

} // namespace Dodi

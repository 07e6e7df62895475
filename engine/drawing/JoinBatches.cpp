/*
 * Sorts the batches of a painter into groups that look alike, then writes their indices anew,
 * group after group. Each movable batch searches the groups from the newest backwards and stops at
 * one that it overlaps, since it must not be drawn before that. Only indices are rewritten: they
 * still refer to the painter's own vertices, so the result has to be drawn with these.
 */
#include "engine/drawing/JoinBatches.h"

#include <algorithm>
#include <cmath>

namespace Engine {

namespace {

using Batch = Painter::Batch;

/// Bounding box on the screen.
struct Box {
    // An empty box is inside out: it touches nothing, and the first Include() replaces all four
    // sides.
    float left = INFINITY, bottom = INFINITY, right = -INFINITY, top = -INFINITY;

    // Boxes that only share an edge do not touch.
    bool Touches(const Box& other) const {
        return left < other.right && other.left < right && bottom < other.top && other.bottom < top;
    }
    void Include(const Box& other) {
        left = std::min(left, other.left);
        bottom = std::min(bottom, other.bottom);
        right = std::max(right, other.right);
        top = std::max(top, other.top);
    }
};

/// Returns the boxes of the rectangles in a batch, or of several rectangles at a time if there are many.
std::vector<Box> BoxesOf(const Batch& batch, const Painter& painter) {
    constexpr std::uint32_t maxBoxes = 64, indicesOfRectangle = 6;
    // Whole rectangles share a box. 600 indices are 100 rectangles: 100 / 64 + 1 = 2 per box, so
    // the step is 12 and there are 50 boxes.
    const std::uint32_t step = (batch.indexCount / indicesOfRectangle / maxBoxes + 1) * indicesOfRectangle;
    std::vector<Box> boxes;
    for (std::uint32_t i = 0; i < batch.indexCount; ++i) {
        if (i % step == 0) boxes.emplace_back();
        const Base::Vector3 corner = painter.Vertices()[painter.Indices()[batch.firstIndex + i]].position;
        boxes.back().Include({corner.x, corner.y, corner.x, corner.y});
    }
    return boxes;
}

/// Batches that become one.
struct Group {
    std::vector<const Batch*> batches;
    std::vector<Box> boxes;
    Box bounds;

    void Add(const Batch& batch, const std::vector<Box>& newBoxes) {
        batches.push_back(&batch);
        boxes.insert(boxes.end(), newBoxes.begin(), newBoxes.end());
        for (const Box& box : newBoxes) bounds.Include(box);
    }
    bool Touches(const std::vector<Box>& others) const {
        return std::ranges::any_of(others, [this](const Box& other) {
            return bounds.Touches(other) &&
                   std::ranges::any_of(boxes, [&](const Box& box) { return box.Touches(other); });
        });
    }
};

} // namespace

JoinedBatches JoinBatches(const Painter& painter) {
    // The painter has already joined neighbours, so there is nothing to gain with fewer than three batches.
    const View& view = painter.view;
    // The boxes take x and y of the vertices as places on the screen, which holds only for an
    // unturned orthographic view.
    if (painter.Batches().size() < 3 || !view.orthographic || !(view.rotation == Base::Quaternion()))
        return {painter.Indices(), painter.Batches()};
    constexpr std::ptrdiff_t maxSearched = 24; // groups further back are not worth the search
    std::vector<Group> groups;
    std::ptrdiff_t barrier = 0; // batches must not join groups before this one
    for (const Batch& batch : painter.Batches()) {
        const std::vector<Box> boxes = BoxesOf(batch, painter);
        const bool canMove = !batch.mesh && batch.stencil.change == Painter::Stencil::Change::None;
        const auto findOrAddGroup = [&]() -> Group& {
            const auto firstGroup = std::max(barrier, std::ssize(groups) - maxSearched);
            for (auto i = std::ssize(groups); canMove && i-- > firstGroup;) {
                Group& group = groups[static_cast<std::size_t>(i)];
                // Likeness is tested before overlap: the batch goes to the end of the group, so it
                // is still drawn over what it covers there. With A, B, A2 in a row, A2 joins A
                // only if it does not touch B.
                if (batch.LooksLike(*group.batches.front())) return group;
                if (group.Touches(boxes)) break;
            }
            return groups.emplace_back();
        };
        findOrAddGroup().Add(batch, boxes);
        // What cannot move also stops the others: later batches join only groups that begin after
        // it.
        if (!canMove) barrier = std::ssize(groups);
    }

    JoinedBatches joined;
    joined.indices.reserve(painter.Indices().size());
    for (const Group& group : groups) {
        // The first batch supplies everything but the range of indices.
        Batch& batch = joined.batches.emplace_back(*group.batches.front());
        batch.firstIndex = static_cast<std::uint32_t>(joined.indices.size());
        for (const Batch* part : group.batches) {
            const auto from = painter.Indices().begin() + part->firstIndex;
            joined.indices.insert(joined.indices.end(), from, from + part->indexCount);
        }
        batch.indexCount = static_cast<std::uint32_t>(joined.indices.size()) - batch.firstIndex;
    }
    return joined;
}

} // namespace Engine

/*
 * Wraps UI children into rows, and spaces points evenly along an arc. The flow layout stores no
 * rows: measuring the height and both placing passes build them anew with Rows(). Where a row
 * breaks depends on the group's own width, so that has to be settled before the height is
 * measured. The arc is first sampled by time and then walked by distance.
 */
#include "ui/widgets/Layouts.h"

#include "engine/scene/SceneObject.h"

#include <algorithm>

namespace Dodi {

using Base::Vector3;
using Engine::Axis;
using Engine::RectTransform;
using Engine::WishOf;

// --- FlowLayoutGroupUI

float FlowLayoutGroupUI::AvailableWidth() const { return Rectangle().Width() - PaddingAlong(Axis::Horizontal); }

float FlowLayoutGroupUI::WidthOf(const RectTransform& child) const {
    // A child that wants more than the free width is narrowed to it, so it fills a row instead of
    // sticking out.
    return std::min(WishOf(child.Object(), Axis::Horizontal).preferred, AvailableWidth());
}

std::vector<FlowLayoutGroupUI::Row> FlowLayoutGroupUI::Rows() const {
    std::vector<RectTransform*> children = Children();
    const bool isBuiltUpwards = AlignAlong(Axis::Vertical) == 1; // the first row may be incomplete, not the last
    // Filling starts from the last child: of 5 children with 3 to a row, 5 4 3 and 2 1 are
    // collected. Turning back the rows and their children then gives 1 2 and 3 4 5.
    if (isBuiltUpwards) std::ranges::reverse(children);
    std::vector<Row> rows;
    for (RectTransform* child : children) {
        const float width = WidthOf(*child);
        // With 300 available and a spacing of 10, two children of 100 take 210; a third would need
        // 320 and begins a new row.
        if (rows.empty() || rows.back().width + spacing + width > AvailableWidth())
            rows.emplace_back();
        else
            rows.back().width += spacing;
        Row& row = rows.back();
        row.children.push_back(child);
        row.width += width;
        row.height = std::max(row.height, WishOf(child->Object(), Axis::Vertical).preferred);
    }
    if (isBuiltUpwards) {
        std::ranges::reverse(rows);
        for (Row& row : rows) std::ranges::reverse(row.children);
    }
    return rows;
}

float FlowLayoutGroupUI::HeightOf(const std::vector<Row>& rows) const {
    float height = PaddingAlong(Axis::Vertical);
    for (const Row& row : rows) height += row.height + (&row == rows.data() ? 0 : spacing);
    return height;
}

void FlowLayoutGroupUI::MeasureWidth() {
    float widest = 0;
    for (const RectTransform* child : Children())
        widest = std::max(widest, WishOf(child->Object(), Axis::Horizontal).minimum);
    // The widest child alone sets the minimum, since the others can move to other rows.
    SetWish(Axis::Horizontal, {.minimum = widest + PaddingAlong(Axis::Horizontal)});
}

void FlowLayoutGroupUI::MeasureHeight() {
    const float height = HeightOf(Rows());
    SetWish(Axis::Vertical, {.minimum = height, .preferred = height});
}

void FlowLayoutGroupUI::PlaceRows(Axis axis) {
    const std::vector<Row> rows = Rows();
    if (axis == Axis::Horizontal) {
        for (const Row& row : rows) PlaceWidths(row);
        return;
    }
    float y = StartOf(axis, HeightOf(rows) - PaddingAlong(axis));
    for (const Row& row : rows) {
        for (RectTransform* child : row.children) {
            const float preferred = WishOf(child->Object(), axis).preferred;
            const float height = childForceExpandHeight ? row.height : preferred;
            // In a row of 60, a child of 40 with an alignment of 0.5 is placed 10 further on.
            Place(*child, axis, y + (row.height - height) * AlignAlong(axis), height);
        }
        y += row.height + spacing;
    }
}

void FlowLayoutGroupUI::PlaceWidths(const Row& row) {
    const auto isFlexible = [](const RectTransform* child) {
        return WishOf(child->Object(), Axis::Horizontal).flexible > 0;
    };
    const float remainingWidth = AvailableWidth() - row.width;
    const auto flexible = childForceExpandWidth ? std::ranges::count_if(row.children, isFlexible) : 0;
    // Spare width is either shared out or used for alignment, never both: with
    // childForceExpandWidth the row starts at the padding even if no child is flexible.
    float x = GetPadding().left + (childForceExpandWidth ? 0 : remainingWidth * AlignAlong(Axis::Horizontal));
    for (RectTransform* child : row.children) {
        // The shares are equal, however large each flexible wish is: 60 to spare and 2 flexible
        // children give 30 each.
        const float extra = flexible > 0 && isFlexible(child) ? remainingWidth / static_cast<float>(flexible) : 0;
        const float width = std::min(WidthOf(*child) + extra, AvailableWidth());
        Place(*child, Axis::Horizontal, x, width);
        x += width + spacing;
    }
}

void FlowLayoutGroupUI::Describe(Base::Fields& f) {
    LayoutGroup::Describe(f);
    FIELDS(f, spacing, childForceExpandWidth, childForceExpandHeight);
}

// --- CurvePositionPlace

Vector3 CurvePositionPlace::GetPositionAtTime(float time) const {
    const Vector3 from = startPoint->LocalPosition(), to = endPoint->LocalPosition();
    return {Base::Mix(from.x, to.x, Base::Clamp01(time)),
            Base::Mix(from.y, to.y, Base::Clamp01(rewardPlacementCurve.At(time)))};
}

std::vector<Vector3> CurvePositionPlace::CurvePoints(int pointCount) const {
    constexpr int Samples = 64;
    std::vector<Vector3> samples;
    std::vector<float> distances{0}; // from the start to each sample, along the curve
    for (int i = 0; i <= Samples; ++i) {
        samples.push_back(GetPositionAtTime(static_cast<float>(i) / Samples));
        if (i > 0)
            distances.push_back(distances.back() +
                                (samples[samples.size() - 1] - samples[samples.size() - 2]).Length());
    }
    std::vector<Vector3> points{samples.front()};
    std::size_t sample = 1;
    // An arc 200 long with 5 points has stops at 50, 100 and 150 between its ends. Below 3 points
    // the loop does nothing, and both ends are returned even for a count of 1.
    for (int i = 1; i < pointCount - 1; ++i) {
        const float distance = distances.back() * static_cast<float>(i) / static_cast<float>(pointCount - 1);
        while (sample < Samples && distances[sample] < distance) ++sample;
        // A stop at 50 between samples at 48 and 52 lies halfway. Samples that coincide leave no
        // length to divide by.
        const float length = distances[sample] - distances[sample - 1];
        points.push_back(Base::Mix(samples[sample - 1], samples[sample],
                                   length > 0 ? (distance - distances[sample - 1]) / length : 0));
    }
    points.push_back(samples.back());
    return points;
}

void CurvePositionPlace::Describe(Base::Fields& f) { FIELDS(f, startPoint, endPoint, rewardPlacementCurve); }

} // namespace Dodi

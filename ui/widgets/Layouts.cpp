#include "ui/widgets/Layouts.h"

#include "engine/scene/SceneObject.h"

#include <algorithm>

namespace Dodi {

using Base::Vector3;
using Engine::Axis;
using Engine::RectTransform;
using Engine::WishOf;

// --- FlowLayoutGroupUI

float FlowLayoutGroupUI::Room() const { return Rectangle().Width() - PaddingAlong(Axis::Horizontal); }

float FlowLayoutGroupUI::WidthOf(const RectTransform& child) const {
    return std::min(WishOf(child.Object(), Axis::Horizontal).preferred, Room());
}

std::vector<FlowLayoutGroupUI::Row> FlowLayoutGroupUI::Rows() const {
    std::vector<RectTransform*> children = Children();
    const bool isBuiltUpwards = AlignAlong(Axis::Vertical) == 1; // the first row may be incomplete, not the last
    if (isBuiltUpwards) std::ranges::reverse(children);
    std::vector<Row> rows;
    for (RectTransform* child : children) {
        const float width = WidthOf(*child);
        if (rows.empty() || rows.back().width + spacing + width > Room())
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

float FlowLayoutGroupUI::LengthOf(const std::vector<Row>& rows) const {
    float length = PaddingAlong(Axis::Vertical);
    for (const Row& row : rows) length += row.height + (&row == rows.data() ? 0 : spacing);
    return length;
}

void FlowLayoutGroupUI::MeasureWidth() {
    float widest = 0;
    for (const RectTransform* child : Children())
        widest = std::max(widest, WishOf(child->Object(), Axis::Horizontal).minimum);
    Wishes(Axis::Horizontal, {.minimum = widest + PaddingAlong(Axis::Horizontal)});
}

void FlowLayoutGroupUI::MeasureHeight() {
    const float length = LengthOf(Rows());
    Wishes(Axis::Vertical, {.minimum = length, .preferred = length});
}

void FlowLayoutGroupUI::PlaceRows(Axis axis) {
    const std::vector<Row> rows = Rows();
    if (axis == Axis::Horizontal) {
        for (const Row& row : rows) PlaceWidths(row);
        return;
    }
    float y = StartOf(axis, LengthOf(rows) - PaddingAlong(axis));
    for (const Row& row : rows) {
        for (RectTransform* child : row.children) {
            const float wanted = WishOf(child->Object(), axis).preferred;
            const float height = childForceExpandHeight ? row.height : wanted;
            Place(*child, axis, y + (row.height - height) * AlignAlong(axis), height);
        }
        y += row.height + spacing;
    }
}

void FlowLayoutGroupUI::PlaceWidths(const Row& row) {
    const auto isFlexible = [](const RectTransform* child) {
        return WishOf(child->Object(), Axis::Horizontal).flexible > 0;
    };
    const float left = Room() - row.width;
    const auto flexible = childForceExpandWidth ? std::ranges::count_if(row.children, isFlexible) : 0;
    float x = GetPadding().left + (childForceExpandWidth ? 0 : left * AlignAlong(Axis::Horizontal));
    for (RectTransform* child : row.children) {
        const float extra = flexible > 0 && isFlexible(child) ? left / static_cast<float>(flexible) : 0;
        const float width = std::min(WidthOf(*child) + extra, Room());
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
    std::vector<Vector3> line;
    std::vector<float> ways{0}; // from the start to each point of the line
    for (int i = 0; i <= Samples; ++i) {
        line.push_back(GetPositionAtTime(static_cast<float>(i) / Samples));
        if (i > 0) ways.push_back(ways.back() + (line[line.size() - 1] - line[line.size() - 2]).Length());
    }
    std::vector<Vector3> points{line.front()};
    std::size_t next = 1;
    for (int i = 1; i < pointCount - 1; ++i) {
        const float way = ways.back() * static_cast<float>(i) / static_cast<float>(pointCount - 1);
        while (next < Samples && ways[next] < way) ++next;
        const float length = ways[next] - ways[next - 1];
        points.push_back(Base::Mix(line[next - 1], line[next], length > 0 ? (way - ways[next - 1]) / length : 0));
    }
    points.push_back(line.back());
    return points;
}

void CurvePositionPlace::Describe(Base::Fields& f) { FIELDS(f, startPoint, endPoint, rewardPlacementCurve); }

} // namespace Dodi

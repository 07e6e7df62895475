/*
 * Arranges child rectangles in rows, columns or grids. The measuring steps combine the children's
 * wishes, or the cell size, into one wish of the group; the placing steps turn the group's actual
 * size into an offset and a length for each child. Offsets count from the left or upper edge until
 * Place() converts them to anchors and positions. The width must be settled before the height is
 * measured, because the rows of a grid depend on the columns that fit.
 */
#include "engine/ui/LayoutGroup.h"

#include "engine/scene/SceneObject.h"

#include <algorithm>

namespace Engine {

using Base::Vector2;

// --- LayoutGroup

std::vector<RectTransform*> LayoutGroup::Children() const {
    std::vector<RectTransform*> children;
    for (auto& child : Object().Children()) {
        if (child->IsDestroyed() || !child->IsActive() || !child->Rectangle()) continue;
        // The exclusion holds only while the LayoutElement is enabled.
        const auto* element = child->Get<LayoutElement>();
        if (!element || !element->isIgnored || !element->IsEnabled()) children.push_back(child->Rectangle());
    }
    return children;
}

float LayoutGroup::PaddingAlong(Axis axis) const {
    return axis == Axis::Horizontal ? padding.left + padding.right : padding.top + padding.bottom;
}

float LayoutGroup::AlignAlong(Axis axis) const {
    // Relies on the order of Align, three per row: LowerCenter is 7, so 7 % 3 = 1 gives 0.5 across
    // and 7 / 3 = 2 gives 1 down.
    const int index = static_cast<int>(align);
    return static_cast<float>(axis == Axis::Horizontal ? index % 3 : index / 3) / 2;
}

float LayoutGroup::StartOf(Axis axis, float length) const {
    // Negative if the children need more than there is; centered ones then stick out on both
    // sides. Size 300, paddings 10 and 20 and length 200 give 10 + 70 * 0.5 = 45 when centered.
    const float remaining = Along(axis, Rectangle().Size()) - length - PaddingAlong(axis);
    return PaddingBefore(axis) + remaining * AlignAlong(axis);
}

void LayoutGroup::Place(RectTransform& child, Axis axis, float offset) {
    Place(child, axis, offset, Along(axis, child.Size()));
}

void LayoutGroup::Place(RectTransform& child, Axis axis, float offset, float size) {
    Vector2 low = child.AnchorMin(), high = child.AnchorMax(), position = child.AnchoredPosition();
    const float pivot = Along(axis, child.Pivot());
    const bool fromLeft = axis == Axis::Horizontal;
    // Both anchors go to the left or upper edge, on this axis only. As y grows upwards, offset 10
    // with size 40 and pivot 0.5 becomes 30 horizontally, but -30 vertically.
    Along(axis, low) = Along(axis, high) = fromLeft ? 0 : 1;
    Along(axis, position) = fromLeft ? offset + size * pivot : -offset - size * (1 - pivot);
    child.SetDriver(this);
    // The anchors come first because SetSize() subtracts the area between them.
    child.SetAnchors(low, high);
    child.SetSize(axis, size);
    child.SetAnchoredPosition(position);
}

void LayoutGroup::ReleaseChildren() {
    // Goes through all child objects instead of Children(), so that those which have become
    // inactive or ignored are released too.
    for (auto& child : Object().Children())
        if (child->Rectangle() && child->Rectangle()->Driver() == this) child->Rectangle()->SetDriver(nullptr);
}

void LayoutGroup::Disabled() {
    ReleaseChildren();
    LayoutPart::Disabled();
}

void LayoutGroup::Describe(Base::Fields& f) { FIELDS(f, padding, align); }

// --- LineLayout

void LineLayout::SetControl(bool width, bool height) {
    control[0] = width;
    control[1] = height;
    MarkForLayout();
}

void LineLayout::SetExpand(bool width, bool height) {
    expand[0] = width;
    expand[1] = height;
    MarkForLayout();
}

void LineLayout::Describe(Base::Fields& f) {
    LayoutGroup::Describe(f);
    f("spacing", spacing)("controlWidth", control[0])("controlHeight", control[1]);
    f("expandWidth", expand[0])("expandHeight", expand[1])("countsScale", countsScale);
}

float LineLayout::ScaleOf(const RectTransform& child, Axis axis) const {
    // Scale counts only along the line, and only for children that keep their own size.
    if (!countsScale || axis != line || control[static_cast<int>(axis)]) return 1;
    return Along(axis, child.Object().LocalScale().XY());
}

SizeWish LineLayout::WishOfChild(const RectTransform& child, Axis axis) const {
    const int index = static_cast<int>(axis);
    const float length = Along(axis, child.Size()) * ScaleOf(child, axis);
    // A child that keeps its size has equal minimum and preferred lengths, so it never shrinks.
    // Expanding raises a flexible share below 1, but leaves larger ones.
    SizeWish wish = control[index] ? WishOf(child.Object(), axis) : SizeWish{length, length, 0};
    if (expand[index]) wish.flexible = std::max(wish.flexible, 1.0f);
    return wish;
}

void LineLayout::Measure(Axis axis) {
    SizeWish total{0, 0, 0};
    const auto children = Children();
    for (const RectTransform* child : children) {
        const SizeWish wish = WishOfChild(*child, axis);
        if (axis == line) {
            total = {total.minimum + wish.minimum, total.preferred + wish.preferred, total.flexible + wish.flexible};
        } else {
            total = {std::max(total.minimum, wish.minimum), std::max(total.preferred, wish.preferred),
                     std::max(total.flexible, wish.flexible)};
        }
    }
    float extra = PaddingAlong(axis);
    // There is one gap less than children. Without the check for an empty list, the unsigned
    // size() - 1 would wrap around.
    if (axis == line && !children.empty()) extra += spacing * static_cast<float>(children.size() - 1);
    total.minimum = std::max(0.0f, total.minimum + extra);
    total.preferred = std::max(total.minimum, total.preferred + extra);
    SetWish(axis, total);
}

void LineLayout::PlaceAlong(Axis axis) {
    const float size = Along(axis, Rectangle().Size());
    if (axis == line)
        PlaceInLine(axis, size);
    else
        PlaceAcross(axis, size);
}

void LineLayout::PlaceInLine(Axis axis, float size) {
    Measure(axis); // needed if this step is called alone
    const SizeWish total = Wish(axis);
    const float remaining = size - total.preferred;
    const float spacePerFlexible = remaining > 0 && total.flexible > 0 ? remaining / total.flexible : 0;
    float offset = PaddingBefore(axis);
    // No child takes the rest, so the line is aligned as a whole. StartOf() subtracts the padding
    // itself, so it is taken out here.
    if (remaining > 0 && total.flexible == 0) offset = StartOf(axis, total.preferred - PaddingAlong(axis));
    // If there is too little space, all children shrink from their preferred size towards their minimum.
    const float range = total.preferred - total.minimum;
    // Size 200 between minimum 100 and preferred 300 gives 0.5. Below the minimum it stays 0, and
    // the children run past the end.
    const float fraction = range > 0 ? std::clamp((size - total.minimum) / range, 0.0f, 1.0f) : 0;
    for (RectTransform* child : Children()) {
        const SizeWish wish = WishOfChild(*child, axis);
        const float cell = Base::Mix(wish.minimum, wish.preferred, fraction) + wish.flexible * spacePerFlexible;
        const float length = Along(axis, child->Size()), scale = ScaleOf(*child, axis);
        const float pivot = Along(axis, child->Pivot());
        const float pivotFromStart = axis == Axis::Horizontal ? pivot : 1 - pivot; // from the left or upper edge
        // An uncontrolled child is aligned in its cell, and the last term makes up for the
        // scaling. Length 100, scale 0.5 and pivot 0.5 in a cell of 50 give -25 from the cell's
        // start: unscaled it spans -25 to 75, scaled 0 to 50.
        if (control[static_cast<int>(axis)])
            Place(*child, axis, offset, cell);
        else // the child is scaled around its pivot
            Place(*child, axis,
                  offset + (cell - length * scale) * AlignAlong(axis) + length * (scale - 1) * pivotFromStart);
        offset += cell + spacing;
    }
}

void LineLayout::PlaceAcross(Axis axis, float size) {
    const float available = size - PaddingAlong(axis);
    for (RectTransform* child : Children()) {
        const SizeWish wish = WishOfChild(*child, axis);
        if (control[static_cast<int>(axis)]) {
            // Flexible children fill the space, others take at most that much. The minimum wins
            // over both, even if the child then sticks out.
            const float wanted = wish.flexible > 0 ? available : std::min(available, wish.preferred);
            const float length = std::max(wish.minimum, wanted);
            Place(*child, axis, StartOf(axis, length), length);
        } else {
            Place(*child, axis, StartOf(axis, Along(axis, child->Size())));
        }
    }
}

// --- GridLayout

void GridLayout::SetCells(Vector2 size, Vector2 newSpacing) {
    cellSize = size;
    spacing = newSpacing;
    MarkForLayout();
}

void GridLayout::Describe(Base::Fields& f) {
    LayoutGroup::Describe(f);
    FIELDS(f, cellSize, spacing, columns, alignsEachRow);
}

int GridLayout::ColumnsIn(float width) const {
    if (columns > 0) return columns;
    const float step = cellSize.x + spacing.x;
    if (step <= 0) return 1;
    // The last cell has no gap after it, so one spacing is added: width 320, cells of 100 and
    // spacing 10 give 330 / 110 = 3. The 0.001 keeps rounding from losing a column that just fits.
    // Callers divide by the result, so it is at least 1.
    const float count = (width - PaddingAlong(Axis::Horizontal) + spacing.x + 0.001f) / step;
    return static_cast<int>(std::clamp(count, 1.0f, 10000.0f));
}

float GridLayout::LengthOf(Axis axis, int cells) const {
    const auto count = static_cast<float>(cells);
    return cells > 0 ? Along(axis, cellSize) * count + Along(axis, spacing) * (count - 1) : 0;
}

void GridLayout::MeasureWidth() {
    const int count = static_cast<int>(Children().size());
    const float padding = PaddingAlong(Axis::Horizontal);
    const float minimum = LengthOf(Axis::Horizontal, columns > 0 ? columns : 1);
    // Without a fixed number of columns, something like a square is the best guess.
    const int preferred = columns > 0 ? columns : static_cast<int>(std::ceil(std::sqrt(static_cast<float>(count))));
    SetWish(Axis::Horizontal, {minimum + padding, LengthOf(Axis::Horizontal, preferred) + padding, -1});
}

void GridLayout::MeasureHeight() {
    // Reads the current width, so the horizontal steps must have run. Rows are rounded up: 7
    // children in 3 columns need (7 + 2) / 3 = 3.
    const int count = static_cast<int>(Children().size()), columnCount = ColumnsIn(Rectangle().Width());
    const float length =
        LengthOf(Axis::Vertical, (count + columnCount - 1) / columnCount) + PaddingAlong(Axis::Vertical);
    SetWish(Axis::Vertical, {length, length, -1});
}

void GridLayout::PlaceCells(Axis axis) {
    const auto children = Children();
    const int count = static_cast<int>(children.size()), columnCount = ColumnsIn(Rectangle().Width());
    const int usedCells =
        axis == Axis::Horizontal ? std::min(count, columnCount) : (count + columnCount - 1) / columnCount;
    for (int i = 0; i < count; ++i) {
        const int cell = axis == Axis::Horizontal ? i % columnCount : i / columnCount;
        // True only in an incomplete last row: for 7 children in 3 columns it is row 7 / 3 = 2,
        // aligned as 7 % 3 = 1 cell. With 6 children, no child is in row 2.
        const bool isShort = alignsEachRow && axis == Axis::Horizontal && i / columnCount == count / columnCount;
        const float start = StartOf(axis, LengthOf(axis, isShort ? count % columnCount : usedCells));
        const float offset = start + static_cast<float>(cell) * (Along(axis, cellSize) + Along(axis, spacing));
        Place(*children[static_cast<std::size_t>(i)], axis, offset, Along(axis, cellSize));
    }
}

} // namespace Engine

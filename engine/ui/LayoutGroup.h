#pragma once

#include "base/EnumNames.h"
#include "engine/ui/LayoutPart.h"

#include <vector>

namespace Engine {

struct Padding {
    float left = 0, right = 0, top = 0, bottom = 0;
    void Describe(Base::Fields& f) { FIELDS(f, left, right, top, bottom); }
};

enum class Align : std::uint8_t {
    UpperLeft,
    UpperCenter,
    UpperRight,
    MiddleLeft,
    MiddleCenter,
    MiddleRight,
    LowerLeft,
    LowerCenter,
    LowerRight,
};
ENUM_NAMES(Align, UpperLeft, UpperCenter, UpperRight, MiddleLeft, MiddleCenter, MiddleRight, LowerLeft, LowerCenter,
           LowerRight);

/// Places the children of its object. Game classes derive from it and do each step in their own way.
class LayoutGroup : public LayoutPart {
public:
    const Padding& GetPadding() const { return padding; }
    void SetPadding(Padding value) { Set(padding, value); }
    void SetPadding(float value) { Set(padding, {value, value, value, value}); }
    void SetChildAlign(Align value) { Set(align, value); }

    SizeWish Wish(Axis axis) const override { return wishes[static_cast<int>(axis)]; }

    void Describe(Base::Fields& f) override;

protected:
    /// The children that take part: the active ones that are not ignored, in their order.
    std::vector<RectTransform*> Children() const;

    float PaddingAlong(Axis axis) const;
    float PaddingBefore(Axis axis) const { return axis == Axis::Horizontal ? padding.left : padding.top; }
    /// 0, 0.5 or 1 from the left or from the top.
    float AlignAlong(Axis axis) const;
    /// Where the first child begins when all of them take up `length`, with the padding.
    float StartOf(Axis axis, float length) const;

    void Wishes(Axis axis, SizeWish wish) { wishes[static_cast<int>(axis)] = wish; }
    /// Puts a child so far from the left or from the upper edge; without a size it keeps its own.
    void Place(RectTransform& child, Axis axis, float offset);
    void Place(RectTransform& child, Axis axis, float offset, float size);
    /// Lets the children go that this group has placed.
    void ReleaseChildren();

    void Disabled() override;

    template <class T>
    void Set(T& field, T value) {
        field = value;
        MarkForLayout();
    }

private:
    Padding padding;
    Align align = Align::UpperLeft;
    SizeWish wishes[2];
};

/// Children one after the other: what a row and a column have in common.
class LineLayout : public LayoutGroup {
public:
    float Spacing() const { return spacing; }
    void SetSpacing(float value) { Set(spacing, value); }
    /// Whether the group gives the children the size they wish for; else they keep their own.
    void SetControl(bool width, bool height);
    /// Whether children share the room that is left, also those that did not ask for it.
    void SetExpand(bool width, bool height);

    void MeasureWidth() override { Measure(Axis::Horizontal); }
    void PlaceHorizontally() override { PlaceAlong(Axis::Horizontal); }
    void MeasureHeight() override { Measure(Axis::Vertical); }
    void PlaceVertically() override { PlaceAlong(Axis::Vertical); }

    void Describe(Base::Fields& f) override;

protected:
    explicit LineLayout(Axis line) : line(line) {}

private:
    SizeWish WishOfChild(const RectTransform& child, Axis axis) const;
    float ScaleOf(const RectTransform& child, Axis axis) const;
    void Measure(Axis axis);
    void PlaceAlong(Axis axis);
    void PlaceInLine(Axis axis, float size);
    void PlaceAcross(Axis axis, float size);

    const Axis line;
    float spacing = 0;
    bool control[2] = {false, false}, expand[2] = {false, false};
    bool countsScale = false; // children that keep their own size take as much room as is seen of them
};

class RowLayout : public LineLayout {
public:
    RowLayout() : LineLayout(Axis::Horizontal) {}
};

class ColumnLayout : public LineLayout {
public:
    ColumnLayout() : LineLayout(Axis::Vertical) {}
};

/// Children in cells of one size, row by row.
class GridLayout : public LayoutGroup {
public:
    void SetCells(Base::Vector2 size, Base::Vector2 newSpacing);
    Base::Vector2 CellSize() const { return cellSize; }

    void MeasureWidth() override;
    void PlaceHorizontally() override { PlaceCells(Axis::Horizontal); }
    void MeasureHeight() override;
    void PlaceVertically() override { PlaceCells(Axis::Vertical); }

    void Describe(Base::Fields& f) override;

private:
    int ColumnsIn(float width) const;
    float LengthOf(Axis axis, int cells) const;
    void PlaceCells(Axis axis);

    Base::Vector2 cellSize{100, 100}, spacing;
    int columns = 0;            // 0: as many as fit
    bool alignsEachRow = false; // also the last one, which may be shorter than the others
};

} // namespace Engine

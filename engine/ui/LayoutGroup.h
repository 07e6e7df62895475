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

/// Base of groups that place the children of their object. Derived classes override the steps of LayoutPart.
class LayoutGroup : public LayoutPart {
public:
    const Padding& GetPadding() const { return padding; }
    void SetPadding(Padding value) { Set(padding, value); }
    void SetPadding(float value) { Set(padding, {value, value, value, value}); }
    void SetChildAlign(Align value) { Set(align, value); }

    SizeWish Wish(Axis axis) const override { return wishes[static_cast<int>(axis)]; }

    void Describe(Base::Fields& f) override;

protected:
    /// Returns the children that the group places: active ones with a rectangle, unless a LayoutElement excludes them.
    std::vector<RectTransform*> Children() const;

    float PaddingAlong(Axis axis) const;
    float PaddingBefore(Axis axis) const { return axis == Axis::Horizontal ? padding.left : padding.top; }
    /// Returns 0, 0.5 or 1, counted from the left or from the top.
    float AlignAlong(Axis axis) const;
    /// Returns the offset of the first child if all children together, without the padding, take up `length`.
    float StartOf(Axis axis, float length) const;

    /// Sets what Wish() returns.
    void SetWish(Axis axis, SizeWish wish) { wishes[static_cast<int>(axis)] = wish; }
    /// Places a child at an offset from the left or from the upper edge. Without `size`, the child keeps its own.
    void Place(RectTransform& child, Axis axis, float offset);
    void Place(RectTransform& child, Axis axis, float offset, float size);
    /// Must be called when the group no longer places its children: resets their Driver().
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

/// Places children one after the other; base of RowLayout and ColumnLayout.
class LineLayout : public LayoutGroup {
public:
    float Spacing() const { return spacing; }
    void SetSpacing(float value) { Set(spacing, value); }
    /// Whether the group sets the width and the height of the children according to their SizeWish. Otherwise they keep
    /// their own.
    void SetControl(bool width, bool height);
    /// Whether the children share the remaining space, even if their SizeWish does not ask for it.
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
    bool control[2] = {false, false}, expand[2] = {false, false}; // width, height; see SetControl() and SetExpand()
    bool countsScale = false; // children that keep their size take up the space of their scaled size
};

class RowLayout : public LineLayout {
public:
    RowLayout() : LineLayout(Axis::Horizontal) {}
};

class ColumnLayout : public LineLayout {
public:
    ColumnLayout() : LineLayout(Axis::Vertical) {}
};

/// Places children in cells of the same size, row by row.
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
    int columns = 0;            // 0 = as many as fit
    bool alignsEachRow = false; // the last row is aligned by itself if it is shorter than the others
};

} // namespace Engine

#pragma once

#include "base/EnumNames.h"
#include "engine/ui/RectTransform.h"

namespace Engine {

/// Length that an object would like to have along one axis. Below 0 = no wish.
struct SizeWish {
    float minimum = -1, preferred = -1;
    /// Share of the space that remains when all objects have their preferred size.
    float flexible = -1;
};

/// Base of components that take part in the layout: they have wishes about the size of their rectangle, or place
/// rectangles. The layout calls the four steps in this order, measuring from the leaves up and placing from the top
/// down; each step must also work if it is called alone.
class LayoutPart : public Component {
public:
    using Needs = Components<RectTransform>;

    virtual void MeasureWidth() {}
    virtual void PlaceHorizontally() {}
    virtual void MeasureHeight() {}
    virtual void PlaceVertically() {}

    virtual SizeWish Wish(Axis) const { return {}; }
    /// Among the components of an object, the wish with the highest priority counts, and the largest one among equals.
    virtual int WishPriority() const { return 0; }

    RectTransform& Rectangle() const;
    /// Must be called when the wishes have changed.
    void MarkForLayout();

    void FieldsChanged() override { MarkForLayout(); }

protected:
    void Attached() override { MarkForLayout(); }
    void Enabled() override { MarkForLayout(); }
    void Disabled() override { MarkForLayout(); }
};

/// Returns the combined wishes of an object's components. No value is below 0, and `preferred` is at least `minimum`.
SizeWish WishOf(const SceneObject& object, Axis axis);

/// Sets the wishes of its object, usually in place of other components. After a change of the fields, call
/// MarkForLayout().
class LayoutElement final : public LayoutPart {
public:
    SizeWish width, height;
    int priority = 1;
    /// If true, layout groups do not place the object.
    bool isIgnored = false;

    void SetIgnored(bool value);
    void SetPreferredSize(Base::Vector2 value);

    SizeWish Wish(Axis axis) const override { return axis == Axis::Horizontal ? width : height; }
    int WishPriority() const override { return priority; }

    void Describe(Base::Fields& f) override;
};

/// Gives its rectangle the minimum or the preferred size of its content.
class SizeFitter final : public LayoutPart {
public:
    enum class Fit : std::uint8_t { Free, Minimum, Preferred };
    friend ENUM_NAMES(Fit, Free, Minimum, Preferred);

    Fit Width() const { return width; }
    Fit Height() const { return height; }
    void SetFit(Fit newWidth, Fit newHeight);

    void PlaceHorizontally() override { Place(Axis::Horizontal, width); }
    void PlaceVertically() override { Place(Axis::Vertical, height); }

    void Describe(Base::Fields& f) override;

private:
    void Place(Axis axis, Fit fit);
    Fit width = Fit::Free, height = Fit::Free;
};

/// Keeps the proportions of its rectangle.
class AspectFitter final : public LayoutPart {
public:
    enum class Mode : std::uint8_t { WidthFromHeight, HeightFromWidth, FitInParent, CoverParent };
    friend ENUM_NAMES(Mode, WidthFromHeight, HeightFromWidth, FitInParent, CoverParent);

    void Set(Mode newMode, float newAspect);
    /// Width divided by height.
    float Aspect() const { return aspect; }

    void PlaceHorizontally() override { Place(); }
    void PlaceVertically() override { Place(); }

    void Describe(Base::Fields& f) override;

private:
    void Place();
    Mode mode = Mode::FitInParent;
    float aspect = 1;
};

} // namespace Engine

#pragma once

#include "base/EnumNames.h"
#include "engine/ui/RectTransform.h"

namespace Engine {

/// How long something wants to be along one axis. Below 0: it has no opinion.
struct SizeWish {
    float minimum = -1, preferred = -1;
    /// Its share of the room that is left when everybody has the preferred size.
    float flexible = -1;
};

/// A component with wishes about the size of its rectangle, or with a hand in the layout. The four steps run in this
/// order, sizes from the leaves up and placement from the top down, but each may also be called by itself.
class LayoutPart : public Component {
public:
    using Needs = Components<RectTransform>;

    virtual void MeasureWidth() {}
    virtual void PlaceHorizontally() {}
    virtual void MeasureHeight() {}
    virtual void PlaceVertically() {}

    virtual SizeWish Wish(Axis) const { return {}; }
    /// On one object the wish with the highest priority counts, and the largest among equals.
    virtual int WishPriority() const { return 0; }

    RectTransform& Rectangle() const;
    /// To be called when the wishes have changed.
    void MarkForLayout();

    void FieldsChanged() override { MarkForLayout(); }

protected:
    void Attached() override { MarkForLayout(); }
    void Enabled() override { MarkForLayout(); }
    void Disabled() override { MarkForLayout(); }
};

/// What the components of an object agree on; nothing is below 0, and nobody prefers less than the minimum.
SizeWish WishOf(const SceneObject& object, Axis axis);

/// States what the object wishes for, in place of its other components. Whoever changes a wish marks it for layout.
class LayoutElement final : public LayoutPart {
public:
    SizeWish width, height;
    int priority = 1;
    /// Groups leave the object alone.
    bool isIgnored = false;

    void SetIgnored(bool value);
    void SetPreferredSize(Base::Vector2 value);

    SizeWish Wish(Axis axis) const override { return axis == Axis::Horizontal ? width : height; }
    int WishPriority() const override { return priority; }

    void Describe(Base::Fields& f) override;
};

/// Gives its own rectangle the size that its content wishes for.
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

/// Keeps the proportions of its own rectangle.
class AspectFitter final : public LayoutPart {
public:
    enum class Mode : std::uint8_t { WidthFromHeight, HeightFromWidth, FitInParent, CoverParent };
    friend ENUM_NAMES(Mode, WidthFromHeight, HeightFromWidth, FitInParent, CoverParent);

    void Set(Mode newMode, float newAspect);
    /// Width through height.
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

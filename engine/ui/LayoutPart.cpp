/*
 * Gathers what the components of an object wish for its size, and lets fitters apply a size to
 * their own rectangle. WishOf() is the link between the two: it merges the wishes of the enabled
 * parts, and SizeFitter sets the result. AspectFitter ignores wishes and derives its size from its
 * other side or from the parent. Setters only store values and mark the rectangle; the sizes
 * change in the placing steps.
 */
#include "engine/ui/LayoutPart.h"

#include "engine/scene/SceneObject.h"

#include <algorithm>

namespace Engine {

using Base::Vector2;

RectTransform& LayoutPart::Rectangle() const { return *Object().Rectangle(); }

void LayoutPart::MarkForLayout() {
    if (RectTransform* rectangle = Object().Rectangle()) rectangle->MarkForLayout();
}

SizeWish WishOf(const SceneObject& object, Axis axis) {
    struct Best {
        float value = 0;
        int priority = INT_MIN;
        void Take(float wish, int priorityOfWish) {
            // Minimum, preferred and flexible are decided separately, and a value below 0 does not
            // compete. If a part of priority 0 wishes for minimum 30 and preferred 80, and one of
            // priority 1 only for preferred 120, the result is 30 and 120.
            if (wish < 0 || priorityOfWish < priority) return;
            value = priorityOfWish > priority ? wish : std::max(value, wish);
            priority = priorityOfWish;
        }
    } minimum, preferred, flexible;
    for (auto& component : object.AllComponents()) {
        if (component->IsDestroyed() || !component->IsEnabled()) continue;
        const auto* part = component->Class().Cast<LayoutPart>(component.get());
        if (!part) continue;
        const SizeWish wish = part->Wish(axis);
        const int priority = part->WishPriority();
        minimum.Take(wish.minimum, priority);
        preferred.Take(wish.preferred, priority);
        flexible.Take(wish.flexible, priority);
    }
    return {minimum.value, std::max(minimum.value, preferred.value), flexible.value};
}

// --- LayoutElement

void LayoutElement::SetIgnored(bool value) {
    isIgnored = value;
    MarkForLayout();
}

void LayoutElement::SetPreferredSize(Vector2 value) {
    width.preferred = value.x;
    height.preferred = value.y;
    MarkForLayout();
}

void LayoutElement::Describe(Base::Fields& f) {
    f("minWidth", width.minimum)("preferredWidth", width.preferred)("flexibleWidth", width.flexible);
    f("minHeight", height.minimum)("preferredHeight", height.preferred)("flexibleHeight", height.flexible);
    FIELDS(f, priority, isIgnored);
}

// --- SizeFitter

void SizeFitter::SetFit(Fit newWidth, Fit newHeight) {
    width = newWidth;
    height = newHeight;
    MarkForLayout();
}

void SizeFitter::Place(Axis axis, Fit fit) {
    // A free axis also keeps its driver, so something else can set that length.
    if (fit == Fit::Free) return;
    const SizeWish wish = WishOf(Object(), axis);
    Rectangle().SetDriver(this);
    Rectangle().SetSize(axis, fit == Fit::Minimum ? wish.minimum : wish.preferred);
}

void SizeFitter::Describe(Base::Fields& f) { FIELDS(f, width, height); }

// --- AspectFitter

void AspectFitter::Set(Mode newMode, float newAspect) {
    mode = newMode;
    aspect = newAspect;
    MarkForLayout();
}

void AspectFitter::Place() {
    if (aspect <= 0) return;
    RectTransform& rectangle = Rectangle();
    rectangle.SetDriver(this);
    if (mode == Mode::WidthFromHeight) return rectangle.SetWidth(rectangle.Height() * aspect);
    if (mode == Mode::HeightFromWidth) return rectangle.SetHeight(rectangle.Width() / aspect);
    const RectTransform* parent = rectangle.ParentRectangle();
    if (!parent) return;
    const Vector2 parentSize = parent->Size();
    const Vector2 withParentWidth(parentSize.x, parentSize.x / aspect);
    const Vector2 withParentHeight(parentSize.y * aspect, parentSize.y);
    // With aspect 2 in a parent of 300 x 200, the full height would need a width of 400, so the
    // parent is narrower. FitInParent then gives 300 x 150, CoverParent 400 x 200.
    const bool isParentNarrower = parentSize.x < withParentHeight.x;
    const bool takesWidth = mode == Mode::FitInParent ? isParentNarrower : !isParentNarrower;
    rectangle.Place({0.5f, 0.5f}, {}, takesWidth ? withParentWidth : withParentHeight);
}

void AspectFitter::Describe(Base::Fields& f) { FIELDS(f, mode, aspect); }

} // namespace Engine

/*
 * Builds tweens for single properties of UI components. Each function hands Animate a way to read
 * the property, a way to write it, the target and the duration, and returns the resulting tween.
 * Plain properties use the component's own getter and setter; those that depend on an axis use
 * small functions that carry the axis with them.
 */
#include "engine/ui/UiMoves.h"

#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"
#include "engine/ui/ScrollView.h"

namespace Engine {

using Base::Vector2;

Tween MoveAnchoredTo(RectTransform& rectangle, Vector2 position, float seconds) {
    return Animate(rectangle, &RectTransform::AnchoredPosition, &RectTransform::SetAnchoredPosition, position, seconds);
}

Tween MoveAnchoredTo(RectTransform& rectangle, Axis axis, float position, float seconds) {
    const auto read = [axis](const RectTransform& moved) { return Along(axis, moved.AnchoredPosition()); };
    const auto write = [axis](RectTransform& moved, float value) {
        // The position is read afresh at each write, so the other axis keeps what it has by then:
        // writing 30 horizontally at (10, 5) gives (30, 5).
        Vector2 anchored = moved.AnchoredPosition();
        Along(axis, anchored) = value;
        moved.SetAnchoredPosition(anchored);
    };
    return Animate(rectangle, read, write, position, seconds);
}

Tween SizeTo(RectTransform& rectangle, Vector2 size, float seconds) {
    const auto write = [](RectTransform& sized, Vector2 value) { sized.SetSize(value); };
    return Animate(rectangle, &RectTransform::Size, write, size, seconds);
}

Tween FadeTo(Graphic& graphic, float alpha, float seconds) {
    return Animate(graphic, &Graphic::Alpha, &Graphic::SetAlpha, alpha, seconds);
}

Tween FadeTo(CanvasGroup& group, float alpha, float seconds) {
    return Animate(group, &CanvasGroup::Alpha, &CanvasGroup::SetAlpha, alpha, seconds);
}

Tween FillTo(Image& image, float amount, float seconds) {
    return Animate(image, &Image::FillAmount, &Image::SetFillAmount, amount, seconds);
}

Tween ScrollTo(ScrollView& view, Axis axis, float position, float seconds) {
    const auto read = [axis](const ScrollView& scrolled) { return scrolled.Position(axis); };
    const auto write = [axis](ScrollView& scrolled, float value) { scrolled.SetPosition(axis, value); };
    const Tween tween = Animate(view, read, write, position, seconds);
    // The view gets the same tween as the caller, since the end depends on input to the view and
    // not on the tween's progress.
    view.EndWhenGrabbed(tween);
    return tween;
}

} // namespace Engine

/*
 * Keeps a number within a range and shows it by moving the anchors of a fill and a handle. Presses
 * and drags go through Follow(), which turns the pointer's place into a value, and then through
 * Set(), which rounds, limits, redraws and raises Changed only if the value differs.
 */
#include "engine/ui/Slider.h"

#include "base/Numbers.h"
#include "engine/app/Log.h"
#include "engine/scene/SceneObject.h"

#include <algorithm>

namespace Engine {

using Base::Vector2;

void Slider::SetRange(float newMinimum, float newMaximum, bool onlyWholeNumbers) {
    minimum = newMinimum;
    maximum = newMaximum;
    isWhole = onlyWholeNumbers;
    Set(value, true);
    // Set() returns early if the value still fits, yet its share of the range may differ: 5 is
    // half of 0 to 10 but a quarter of 0 to 20.
    Show();
}

void Slider::SetParts(RectTransform* newFill, RectTransform* newHandle) {
    fill = newFill;
    handle = newHandle;
    Show();
}

void Slider::Set(float newValue, bool raisesChanged) {
    if (isWhole) newValue = std::nearbyint(newValue);
    // In this order the limits win over the rounding, and if they are swapped the result is the
    // minimum, whereas std::clamp would be undefined.
    newValue = std::max(minimum, std::min(newValue, maximum));
    if (newValue == value) return;
    value = newValue;
    Show();
    if (raisesChanged) Changed.RaiseGuarded([this] { Log::Exception("a change of '" + Object().Name() + "'"); }, value);
}

void Slider::Show() {
    const float fraction = Base::Clamp01((value - minimum) / (maximum - minimum));
    const Axis axis = FillAxis();
    const bool fromHighEnd = BeginsHigh();
    // With a range of 0 to 10 that begins at the right, 3 puts the handle at 0.7 and stretches the
    // fill from 0.7 to 1.
    const float position = fromHighEnd ? 1 - fraction : fraction;
    const auto anchor = [&](RectTransform& part, float low, float high) {
        Vector2 lowerLeft = part.AnchorMin(), upperRight = part.AnchorMax();
        Along(axis, lowerLeft) = low;
        Along(axis, upperRight) = high;
        part.SetAnchors(lowerLeft, upperRight);
    };
    if (handle) anchor(*handle, position, position);
    if (!fill) return;
    auto* image = fill->Object().Get<Image>();
    if (image && (image->GetKind() == Image::Kind::Filled || image->GetKind() == Image::Kind::Round))
        image->SetFillAmount(fraction);
    else
        anchor(*fill, fromHighEnd ? position : 0, fromHighEnd ? 1 : position);
}

void Slider::Follow(const PointerEvent& event) {
    const RectTransform* part = handle ? handle.Get() : fill.Get();
    const RectTransform* area = part ? part->ParentRectangle() : nullptr;
    if (!area || event.button != 0 || !CanBeUsed()) return;
    const auto point = area->ScreenToLocal(event.position, event.pressHit.camera.Get());
    if (!point) return;
    const Axis axis = FillAxis();
    // In an area 200 wide whose left edge is at -100, a point at 50 gives 0.75. Clamping it lets
    // the pointer leave the area while dragging.
    const float position = (Along(axis, *point) - Along(axis, area->OwnRect().Min())) / Along(axis, area->Size());
    SetValue(Base::Mix(minimum, maximum, Base::Clamp01(BeginsHigh() ? 1 - position : position)));
}

void Slider::OnPointerDown(PointerEvent& event) {
    Control::OnPointerDown(event);
    Follow(event);
}

void Slider::OnDrag(PointerEvent& event) { Follow(event); }

void Slider::FieldsChanged() {
    Control::FieldsChanged();
    // Fields can be written through Describe() without passing Set(), so the parts are updated
    // here.
    Show();
}

void Slider::Describe(Base::Fields& f) {
    Control::Describe(f);
    FIELDS(f, value, minimum, maximum, isWhole, from, fill, handle);
}

} // namespace Engine

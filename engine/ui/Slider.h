#pragma once

#include "base/Signal.h"
#include "engine/ui/Control.h"
#include "engine/ui/Image.h"

namespace Engine {

/// A value between two others, shown by a fill that grows and a handle that moves. A progress bar has no handle and is
/// not interactable.
class Slider : public Control, public DragHandler {
public:
    Base::Signal<float> Changed;

    float Value() const { return value; }
    void SetValue(float newValue) { Set(newValue, true); }
    /// Without raising Changed.
    void SetValueSilently(float newValue) { Set(newValue, false); }

    float Minimum() const { return minimum; }
    float Maximum() const { return maximum; }
    void SetRange(float newMinimum, float newMaximum, bool onlyWholeNumbers = false);

    /// Both are children of areas that they move in. A fill that is a filled image is shown up to the value, any other
    /// is stretched.
    void SetParts(RectTransform* newFill, RectTransform* newHandle);

    void OnPointerDown(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override;

    void Describe(Base::Fields& f) override;
    void FieldsChanged() override;

protected:
    void Loaded() override { Show(); }

private:
    Axis Line() const { return from <= FillFrom::Right ? Axis::Horizontal : Axis::Vertical; }
    bool BeginsHigh() const { return from == FillFrom::Right || from == FillFrom::Top; }
    void Set(float newValue, bool tells);
    void Show();
    void Follow(const PointerEvent& event);

    float value = 0, minimum = 0, maximum = 1;
    bool isWhole = false;
    FillFrom from = FillFrom::Left;
    Ref<RectTransform> fill, handle;
};

} // namespace Engine

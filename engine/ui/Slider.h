#pragma once

#include "base/Signal.h"
#include "engine/ui/Control.h"
#include "engine/ui/Image.h"

namespace Engine {

/// Value within a range, shown by a fill that grows and a handle that moves. A progress bar is a slider without a
/// handle that is not interactable.
class Slider : public Control, public DragHandler {
public:
    Base::Signal<float> Changed;

    float Value() const { return value; }
    void SetValue(float newValue) { Set(newValue, true); }
    /// Sets the value without raising Changed.
    void SetValueSilently(float newValue) { Set(newValue, false); }

    float Minimum() const { return minimum; }
    float Maximum() const { return maximum; }
    void SetRange(float newMinimum, float newMaximum, bool onlyWholeNumbers = false);

    /// Sets the fill and the handle; either may be null. Each must be the child of an area in which it moves. A fill
    /// with a Filled or Round image shows the part up to the value, any other is stretched.
    void SetParts(RectTransform* newFill, RectTransform* newHandle);

    void OnPointerDown(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override;

    void Describe(Base::Fields& f) override;
    void FieldsChanged() override;

protected:
    void Loaded() override { Show(); }

private:
    Axis FillAxis() const {
        return from == FillFrom::Left || from == FillFrom::Right ? Axis::Horizontal : Axis::Vertical;
    }
    bool BeginsHigh() const { return from == FillFrom::Right || from == FillFrom::Top; }
    void Set(float newValue, bool raisesChanged);
    void Show();
    void Follow(const PointerEvent& event);

    float value = 0, minimum = 0, maximum = 1;
    bool isWhole = false;
    FillFrom from = FillFrom::Left;
    Ref<RectTransform> fill, handle;
};

} // namespace Engine

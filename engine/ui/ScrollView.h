#pragma once

#include "base/EnumNames.h"
#include "base/Signal.h"
#include "engine/input/PointerEvent.h"
#include "engine/ui/LayoutPart.h"

namespace Engine {

/// Lets the player move a content that is larger than the area it is seen in, which is the content's parent. Content
/// that fits stands at the left and at the top.
class ScrollView : public LayoutPart, public DragHandler {
public:
    enum class Ends : std::uint8_t { Elastic, Clamped };
    friend ENUM_NAMES(Ends, Elastic, Clamped);

    bool horizontal = false, vertical = true;
    bool dragEnabled = true; // else only code moves it
    /// Whether the content glides on after a drag, and the share of its speed that is left after a second.
    bool hasInertia = true;
    float speedKept = 0.135f;
    Ends ends = Ends::Elastic;

    /// The new position: for drags, gliding and setting by code alike.
    Base::Signal<Base::Vector2> Changed;

    const Ref<RectTransform>& Content() const { return content; }
    void SetContent(RectTransform* value);
    /// What the content is seen through.
    RectTransform& Viewport() const;

    /// 0 is the left or the bottom end, 1 the right or the top end.
    Base::Vector2 Position() const { return {Position(Axis::Horizontal), Position(Axis::Vertical)}; }
    float Position(Axis axis) const;
    void SetPosition(Base::Vector2 value);
    void SetPosition(Axis axis, float value);

    /// In units a second.
    Base::Vector2 Velocity() const { return velocity; }
    void SetVelocity(Base::Vector2 value);
    void Stop() { SetVelocity({}); }

    void OnBeginDrag(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override;
    void OnEndDrag(PointerEvent& event) override;

    void PlaceHorizontally() override { Settle(Axis::Horizontal); }
    void PlaceVertically() override { Settle(Axis::Vertical); }

    void Describe(Base::Fields& f) override;

protected:
    void LateUpdate() override;
    void Disabled() override;

private:
    struct Span {
        float low, length;
        float High() const { return low + length; }
    };
    bool Scrolls(Axis axis) const { return axis == Axis::Horizontal ? horizontal : vertical; }
    Span SeenSpan(Axis axis) const;
    Span ContentSpan(Axis axis) const;
    /// How far the content would have to move to leave no gap.
    static float Gap(Axis axis, Span seen, Span all);
    float Gap(Axis axis) const { return Gap(axis, SeenSpan(axis), ContentSpan(axis)); }
    /// As much of a way as leaves no gap.
    float WayInside(Axis axis, float way) const;
    /// Moves a resting content back into its range, as after a change of its size.
    void Settle(Axis axis);
    /// Raises Changed when it made a difference.
    void MoveBy(Base::Vector2 way);
    /// Somebody else may have shifted the content, as lists do that have no end: a drag goes on from there.
    void TakeShift();
    void Glide(Axis axis, float seconds, Base::Vector2& way);

    Ref<RectTransform> content;
    bool isDragged = false, isMoving = false;
    Base::Vector2 velocity, grabbedAt, contentAtGrab, contentBefore, lastPlace;
};

} // namespace Engine

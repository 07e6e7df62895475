#pragma once

#include "base/EnumNames.h"
#include "base/Signal.h"
#include "engine/input/PointerEvent.h"
#include "engine/motion/Tween.h"
#include "engine/ui/LayoutPart.h"

namespace Engine {

/// Lets the player scroll a content that is larger than its parent, the viewport. Smaller content is at the upper left.
class ScrollView : public LayoutPart, public DragHandler {
public:
    enum class Ends : std::uint8_t { Elastic, Clamped };
    friend ENUM_NAMES(Ends, Elastic, Clamped);

    bool horizontal = false, vertical = true;
    bool dragEnabled = true; // false: only code moves the content
    /// Whether the content glides on after a drag, and the part of its speed that remains after a second.
    bool hasInertia = true;
    float speedKept = 0.135f;
    Ends ends = Ends::Elastic;

    /// Raised with the new Position() whenever this component has moved the content: in a drag, while gliding, in
    /// SetPosition() or after a change of size. Not raised when other code moves the content's object.
    Base::Signal<Base::Vector2> Changed;

    const Ref<RectTransform>& Content() const { return content; }
    void SetContent(RectTransform* value);
    /// The rectangle through which the content is seen.
    RectTransform& Viewport() const;

    /// 0 = left or lower end, 1 = right or upper end.
    Base::Vector2 Position() const { return {Position(Axis::Horizontal), Position(Axis::Vertical)}; }
    float Position(Axis axis) const;
    void SetPosition(Base::Vector2 value);
    void SetPosition(Axis axis, float value);

    /// Units per second.
    Base::Vector2 Velocity() const { return velocity; }
    void SetVelocity(Base::Vector2 value);
    void Stop() { SetVelocity({}); }
    /// Lets the player end a tween that scrolls the content, by taking hold of it.
    void EndWhenGrabbed(const Tween& tween) { scrolling = tween; }

    /// Stops a moving content. Only if it was slow, the press also counts for what lies there.
    bool OnGrab(PointerEvent& event) override;
    /// Leaves a button in the list to a finger that slips while it rests there, or in a direction in which there is
    /// nothing to scroll.
    bool IsDrag(const PointerEvent& event) const override;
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
    /// True if the content can follow a movement in its main direction. Also true while code has stopped the list for a
    /// while, as tabs do until they know where the finger goes.
    bool CanFollow(Base::Vector2 movement) const;
    Span ViewportSpan(Axis axis) const;
    Span ContentSpan(Axis axis) const;
    /// Returns how far the content must move so that it fills the viewport again, or is at the upper left if it is
    /// smaller.
    static float Gap(Axis axis, Span seen, Span contentSpan);
    float Gap(Axis axis) const { return Gap(axis, ViewportSpan(axis), ContentSpan(axis)); }
    /// Shortens a movement so that the content does not leave its range.
    float OffsetInside(Axis axis, float offset) const;
    /// Moves a resting content back into its range, for example after a change of its size.
    void Settle(Axis axis);
    /// Moves the content, and raises Changed unless `offset` is 0.
    void MoveBy(Base::Vector2 offset);
    /// Lets a drag continue from the new place if other code has moved the content, as endless lists do.
    void FollowOutsideMove();
    void Glide(Axis axis, float seconds, Base::Vector2& offset);

    Ref<RectTransform> content;
    Tween scrolling; // see EndWhenGrabbed()
    bool isDragged = false;
    bool isMoving = false; // without a drag: the content glides, or returns from beyond its end
    Base::Vector2 velocity;
    Base::Vector2 grabbedAt; // point of the viewport where the drag began
    // Local positions of the content's object: when the drag began, in the last frame of the drag, and where this
    // component has last seen it.
    Base::Vector2 contentAtGrab, contentInLastFrame, lastContentPosition;
};

} // namespace Engine

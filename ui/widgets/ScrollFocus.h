#pragma once

#include "base/Signal.h"
#include "engine/input/PointerEvent.h"
#include "engine/motion/Tween.h"
#include "engine/scene/Component.h"

namespace Engine {
class RectTransform;
class ScrollView;
} // namespace Engine

namespace Dodi {

// Brings a thing in a list before the player's eyes: into the middle of what is seen, as far as the list reaches.

/// The position of a scroll view that does it for a point of its content, counted from the lower left corner.
Base::Vector2 CalculateFocusedScrollPosition(const Engine::ScrollView& view, Base::Vector2 focusPoint);

/// Closer to an end than the threshold, as a share of the way, it goes all the way there.
struct ScrollTarget {
    float bordersSnapThreshold = 0;
    float offset = 0; // units that the item then stands above the middle
};
void ScrollToCenter(Engine::ScrollView& view, const Engine::RectTransform& item, const ScrollTarget& target = {});
/// Glides there in real time. Where the item is counts when the glide begins, so the list may still be filled.
Engine::Tween DOScrollToTarget(Engine::ScrollView& view, const Engine::RectTransform& item, float seconds,
                               const ScrollTarget& target = {});

/// Where a rectangle lies in the space of another one.
Base::Rect TransformBoundsTo(const Engine::RectTransform& source, const Engine::RectTransform& target);

/// Lets the player drag a list also by something that lies on it and takes drags, and tells of it.
class DragInputEventsRouter final : public Engine::Component, public Engine::DragHandler {
public:
    Base::Signal<Engine::PointerEvent&> BeginDrag, Drag, EndDrag;

    void OnBeginDrag(Engine::PointerEvent& event) override;
    void OnDrag(Engine::PointerEvent& event) override;
    void OnEndDrag(Engine::PointerEvent& event) override;

    void Describe(Base::Fields& f) override;

private:
    void Pass(void (Engine::DragHandler::*what)(Engine::PointerEvent&), Engine::PointerEvent& event) const;

    Engine::Ref<Engine::SceneObject> target;
};

/// Lies over the lower edge of the list that it stands in. It is only seen where the list goes on below: the last thing
/// in it has an edge of its own.
class ListFade final : public Engine::Component {
protected:
    void LateUpdate() override;
};

} // namespace Dodi

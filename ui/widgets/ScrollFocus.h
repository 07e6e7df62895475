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

// Functions that scroll a list until an item is in the middle of its visible part, as far as the list reaches.

/// Returns the scroll position that brings a point of the content into the middle. The point is counted from the lower
/// left corner of the content.
Base::Vector2 CalculateFocusedScrollPosition(const Engine::ScrollView& view, Base::Vector2 focusPoint);

/// Where an item should be after scrolling. If that is near an end of the list, the list scrolls to the end:
/// `bordersSnapThreshold` says how near, as a fraction of the scroll range; 0 = never.
struct ScrollTarget {
    float bordersSnapThreshold = 0;
    float offset = 0; // units above the middle
};
void ScrollToCenter(Engine::ScrollView& view, const Engine::RectTransform& item, const ScrollTarget& target = {});
/// Scrolls smoothly, in real time. The target is found when the animation begins, so the list may still be filled until
/// then.
Engine::Tween DOScrollToTarget(Engine::ScrollView& view, const Engine::RectTransform& item, float seconds,
                               const ScrollTarget& target = {});

/// Returns the area of a rectangle in the space of another one.
Base::Rect TransformBoundsTo(const Engine::RectTransform& source, const Engine::RectTransform& target);

/// Passes drags on its object to another one, such as the list that it lies on, and raises signals for them.
class DragInputEventsRouter final : public Engine::Component, public Engine::DragHandler {
public:
    Base::Signal<Engine::PointerEvent&> BeginDrag, Drag, EndDrag;

    bool OnGrab(Engine::PointerEvent& event) override;
    void OnBeginDrag(Engine::PointerEvent& event) override;
    void OnDrag(Engine::PointerEvent& event) override;
    void OnEndDrag(Engine::PointerEvent& event) override;

    void Describe(Base::Fields& f) override;

private:
    void Pass(void (Engine::DragHandler::*method)(Engine::PointerEvent&), Engine::PointerEvent& event) const;

    Engine::Ref<Engine::SceneObject> target;
};

/// Fade at the lower edge of the list that it lies on. It is only seen while the list goes on below.
class ListFade final : public Engine::Component {
protected:
    void LateUpdate() override;
};

} // namespace Dodi

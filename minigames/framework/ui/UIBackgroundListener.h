#pragma once

#include "base/Signal.h"
#include "engine/input/PointerEvent.h"
#include "engine/ui/Graphic.h"
#include "minigames/framework/ui/MainPanelEvent.h"

namespace QuonMinigames {

/// Raises events for touches on the empty part of the screen. Touches on buttons don't get here.
class UIBackgroundListener final : public Engine::Component,
                                   public Engine::PointerDownHandler,
                                   public Engine::PointerUpHandler {
public:
    using Needs = Engine::Components<Engine::TouchArea>;

    Base::Signal<const MainPanelEvent&> OnTouch;

    void OnPointerDown(Engine::PointerEvent& event) override;
    void OnPointerUp(Engine::PointerEvent& event) override;
    /// Ends the current touch, as if the finger had been lifted.
    void Release();

    void Describe(Base::Fields& f) override { FIELDS(f, isPatient); }

protected:
    void Update() override;
    void Disabled() override {
        if (!IsDestroyed()) Release(); // at destruction the subscribers may be gone, too
    }

private:
    void RaiseEvent(MainPanelEvent::TypeOfEvent type, Base::Vector2 delta = {});

    /// If true, small movements are ignored, but after a larger one TouchMove is raised in each frame; and the second
    /// of two quick touches raises only TouchDoubleDown, without TouchDown.
    bool isPatient = false;

    bool isPressed = false, wasMoved = false;
    Base::Vector2 currentPoint, lastMovePoint;

    /// Point of a touch, and its time in unscaled seconds.
    struct Tap {
        Base::Vector2 point;
        double time = -1;
        /// Whether `next` is the second touch of a double tap: soon after this one, and near it.
        bool IsFollowedBy(const Tap& next) const;
    };
    Tap lastDown, lastFastClick;
    bool hasMovedFar = false; // the finger was far from where it came down
};

} // namespace QuonMinigames

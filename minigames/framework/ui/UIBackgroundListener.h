#pragma once

#include "base/Signal.h"
#include "engine/input/PointerEvent.h"
#include "engine/ui/Graphic.h"
#include "minigames/framework/ui/MainPanelEvent.h"

namespace QuonMinigames {

/// Follows the finger on the empty part of the screen: touches on buttons above do not get here.
class UIBackgroundListener final : public Engine::Component,
                                   public Engine::PointerDownHandler,
                                   public Engine::PointerUpHandler {
public:
    using Needs = Engine::Components<Engine::TouchArea>;

    Base::Signal<const MainPanelEvent&> OnTouch;

    void OnPointerDown(Engine::PointerEvent& event) override;
    void OnPointerUp(Engine::PointerEvent& event) override;
    /// As if the finger had been lifted.
    void Release();

    void Describe(Base::Fields& f) override { FIELDS(f, isPatient); }

protected:
    void Update() override;
    void Disabled() override {
        if (!IsDestroyed()) Release(); // whoever would hear it may be gone, too
    }

private:
    void Tell(MainPanelEvent::TypeOfEvent type, Base::Vector2 delta = {});

    /// A finger that trembles does not move yet. Once it has gone some way, it moves in each frame, wherever it is. The
    /// second of two quick touches is told as that alone.
    bool isPatient = false;

    bool isPressed = false, wasMoved = false;
    Base::Vector2 lastPoint, movedTo; // by the last movement that was told

    /// A place, and the moment in real time.
    struct Tap {
        Base::Vector2 point;
        double time = -1;
        /// The second one of two: it comes soon, and at nearly the same place.
        bool IsFollowedBy(const Tap& next) const;
    };
    Tap lastDown, lastFastClick;
    bool hasLeft = false; // the place where it came down
};

} // namespace QuonMinigames

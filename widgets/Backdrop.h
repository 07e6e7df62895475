#pragma once

#include "engine/input/PointerEvent.h"
#include "engine/input/ReadingTime.h"
#include "engine/ui/Button.h"

namespace Dodi {

/// Large area on which a tap presses a button, such as the dimmed one around a window, which closes it. Swipes don't
/// count, nor do presses on an area that has only just appeared: they were meant for what was there before.
class Backdrop final : public Engine::Component, public Engine::PointerDownHandler, public Engine::ClickHandler {
public:
    void OnPointerDown(Engine::PointerEvent&) override;
    void OnClick(Engine::PointerEvent& event) override;
    void Describe(Base::Fields& f) override {
        f("closeButton", closeButton, {.required = true})("otherButton", otherButton);
    }

protected:
    void Enabled() override;

private:
    Engine::Ref<Engine::Button> closeButton;
    Engine::Ref<Engine::Button> otherButton; // pressed while closeButton is hidden; optional
    Engine::ReadingTime reading;
    bool isTooEarly = false; // true if the last press came before the player could notice the area
};

} // namespace Dodi

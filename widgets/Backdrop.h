#pragma once

#include "engine/input/PointerEvent.h"
#include "engine/scene/Component.h"

namespace Engine {
class Button;
}

namespace Dodi {

/// What darkens the screen around a window. A tap on it presses the button that closes the window, unless it has just
/// come: that tap was meant for something else, or for the button that has opened it.
class Backdrop final : public Engine::Component, public Engine::ClickHandler {
public:
    void OnClick(Engine::PointerEvent& event) override;
    void Describe(Base::Fields& f) override {
        f("closeButton", closeButton, {.required = true})("otherButton", otherButton)("deafFor", deafFor);
    }

protected:
    void Enabled() override;

private:
    Engine::Ref<Engine::Button> closeButton;
    Engine::Ref<Engine::Button> otherButton; // while that one is not there; may be missing
    float deafFor = 0.7f;                    // seconds
    double appeared = 0;
};

} // namespace Dodi

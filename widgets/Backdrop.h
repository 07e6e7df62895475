#pragma once

#include "engine/input/PointerEvent.h"
#include "engine/ui/Button.h"

namespace Dodi {

/// Dimmed area around a window. A tap on it presses the button that closes the window, unless the window has only just
/// appeared: then the tap was meant for what was there before.
class Backdrop final : public Engine::Component, public Engine::ClickHandler {
public:
    void OnClick(Engine::PointerEvent& event) override;
    void Describe(Base::Fields& f) override {
        f("closeButton", closeButton, {.required = true})("otherButton", otherButton);
    }

protected:
    void Enabled() override;

private:
    Engine::Ref<Engine::Button> closeButton;
    Engine::Ref<Engine::Button> otherButton; // pressed while closeButton is hidden; optional
    double appearedAt = 0;
};

} // namespace Dodi

#pragma once

#include "engine/input/PointerEvent.h"
#include "engine/ui/Button.h"
#include "widgets/SecondTap.h"

namespace Dodi {

/// Dimmed area around a window. A tap on it presses the button that closes the window.
class Backdrop final : public Engine::Component, public Engine::ClickHandler {
public:
    void OnClick(Engine::PointerEvent& event) override;
    void Describe(Base::Fields& f) override {
        f("closeButton", closeButton, {.required = true})("otherButton", otherButton);
    }

protected:
    void Enabled() override { secondTap.Expect(); }

private:
    Engine::Ref<Engine::Button> closeButton;
    Engine::Ref<Engine::Button> otherButton; // pressed while closeButton is hidden; optional
    SecondTap secondTap;
};

} // namespace Dodi

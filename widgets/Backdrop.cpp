#include "widgets/Backdrop.h"

#include "engine/app/Application.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Clock.h"
#include "engine/ui/Button.h"

namespace Dodi {

void Backdrop::Enabled() { appeared = Engine::App().clock.UnscaledNow(); }

void Backdrop::OnClick(Engine::PointerEvent& /*event*/) {
    constexpr double SecondTap = 0.3; // seconds, as for buttons
    if (Engine::App().clock.UnscaledNow() < appeared + SecondTap) return;
    const auto& button = otherButton && !closeButton->IsLive() ? otherButton : closeButton;
    if (button) button->Press();
}

} // namespace Dodi

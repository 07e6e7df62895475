#include "widgets/Backdrop.h"

#include "engine/app/Application.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Clock.h"
#include "engine/window/Screen.h"

namespace Dodi {

void Backdrop::Enabled() { appearedAt = Engine::App().clock.SteadyNow(); }

void Backdrop::OnClick(Engine::PointerEvent& event) {
    constexpr double ReactionSeconds = 0.3;
    constexpr float SwipeInches = 0.2f;
    const float distance = (event.position - event.pressPosition).Length();
    if (Engine::App().clock.SteadyNow() < appearedAt + ReactionSeconds) return;
    if (distance > SwipeInches * Engine::App().screen.DotsPerInch()) return;
    const auto& button = otherButton && !closeButton->IsLive() ? otherButton : closeButton;
    if (button) button->Press();
}

} // namespace Dodi

#include "widgets/Backdrop.h"

#include "engine/app/Application.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Clock.h"

namespace Dodi {

void Backdrop::Enabled() { appearedAt = Engine::App().clock.SteadyNow(); }

void Backdrop::OnClick(Engine::PointerEvent& /*event*/) {
    constexpr double ReactionSeconds = 0.3;
    if (Engine::App().clock.SteadyNow() < appearedAt + ReactionSeconds) return;
    const auto& button = otherButton && !closeButton->IsLive() ? otherButton : closeButton;
    if (button) button->Press();
}

} // namespace Dodi

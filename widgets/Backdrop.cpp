#include "widgets/Backdrop.h"

#include "engine/app/Application.h"
#include "engine/input/FingerSlip.h"
#include "engine/scene/SceneObject.h"
#include "engine/window/Screen.h"

namespace Dodi {

void Backdrop::Enabled() { reading.Begin(); }

void Backdrop::OnPointerDown(Engine::PointerEvent&) { isTooEarly = !reading.IsOver(); }

void Backdrop::OnClick(Engine::PointerEvent& event) {
    const float distance = (event.position - event.pressPosition).Length();
    if (isTooEarly || distance > Engine::SlipInches * Engine::App().screen.DotsPerInch()) return;
    const auto& button = otherButton && !closeButton->IsLive() ? otherButton : closeButton;
    if (button) button->Press();
}

} // namespace Dodi

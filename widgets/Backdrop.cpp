/*
 * Starts a reading time when the area appears, checks it when the finger goes down, and on the
 * click presses a button unless that check or a slip forbids it.
 */
#include "widgets/Backdrop.h"

#include "engine/input/FingerSlip.h"
#include "engine/scene/SceneObject.h"

namespace Dodi {

void Backdrop::Enabled() { reading.Begin(); }

// Decided at the press, so holding the finger until the time is over does not help.
void Backdrop::OnPointerDown(Engine::PointerEvent&) { isTooEarly = !reading.IsOver(); }

void Backdrop::OnClick(Engine::PointerEvent& event) {
    if (isTooEarly || Engine::InchesBetween(event.position, event.pressPosition) > Engine::SlipInches) return;
    const auto& button = otherButton && !closeButton->IsLive() ? otherButton : closeButton;
    if (button) button->Press();
}

} // namespace Dodi

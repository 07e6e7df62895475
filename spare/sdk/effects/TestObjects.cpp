/*
 * Two small components that change the transform of their object, by pointer movement or by
 * elapsed time.
 */
#include "spare/sdk/effects/TestObjects.h"

#include "engine/app/Application.h"
#include "engine/time/Clock.h"

namespace Dodi::Test {

void DragObject::OnDrag(Engine::PointerEvent& event) {
    if (Object().Rectangle()) Object().SetLocalPosition(Object().LocalPosition().XY() + event.delta);
}

void RotateObject::LateUpdate() {
    // Unscaled time keeps the rotation independent of the clock's time scale.
    Object().SetLocalEuler(Object().LocalEuler() + direction * (speed * Engine::App().clock.UnscaledDelta()));
}

} // namespace Dodi::Test

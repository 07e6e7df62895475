/*
 * Grows the object by the height of the covered strip, converted from pixels to canvas units, on
 * enabling and at each change of the screen.
 */
#include "widgets/SafeAreaExtrapolation.h"

#include "engine/app/Application.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Canvas.h"
#include "engine/window/Screen.h"

namespace Dodi {

void SafeAreaExtrapolation::Enabled() {
    changes = Engine::App().screen.Changed.Subscribe([this] { Apply(); });
    Apply();
}

void SafeAreaExtrapolation::Disabled() { changes.Disconnect(); }

void SafeAreaExtrapolation::Reset() { Extend(0); }

void SafeAreaExtrapolation::Apply() {
    const Engine::Screen& screen = Engine::App().screen;
    const auto* canvas = Object().GetAbove<Engine::Canvas>();
    if (!canvas) return;
    const Base::Rect safe = screen.SafeArea();
    const float coveredHeight = position == Direction::Up ? screen.Size().y - safe.Max().y : safe.y;
    Extend(coveredHeight / canvas->Outermost().PixelsPerUnit());
}

void SafeAreaExtrapolation::Extend(float height) {
    // Applies only the difference from the present extension, so repeated calls do not add up: 40
    // after 30 grows the object by 10.
    const float growth = height - std::exchange(extension, height);
    // Keeps the opposite edge in place.
    Engine::RectTransform& rect = *Object().Rectangle();
    // With the pivot at 0.5 and a growth of 40, the object moves by 20, up or down.
    const float offset = position == Direction::Up ? rect.Pivot().y * growth : (rect.Pivot().y - 1) * growth;
    rect.SetExtraSize(rect.ExtraSize() + Base::Vector2(0, growth));
    rect.SetAnchoredPosition(rect.AnchoredPosition() + Base::Vector2(0, offset));
}

} // namespace Dodi

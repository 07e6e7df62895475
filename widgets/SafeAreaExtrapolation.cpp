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
    const float covered = position == Direction::Up ? screen.Size().y - safe.Max().y : safe.y;
    Extend(covered / canvas->Outermost().PixelsPerUnit());
}

void SafeAreaExtrapolation::Extend(float height) {
    const float more = height - std::exchange(added, height);
    // Keeps the opposite edge in place.
    Engine::RectTransform& own = *Object().Rectangle();
    const float moved = position == Direction::Up ? own.Pivot().y * more : (own.Pivot().y - 1) * more;
    own.SetExtraSize(own.ExtraSize() + Base::Vector2(0, more));
    own.SetAnchoredPosition(own.AnchoredPosition() + Base::Vector2(0, moved));
}

} // namespace Dodi

#include "minigames/framework/ui/ScreenFit.h"

#include "engine/app/Application.h"
#include "engine/drawing/Sprite.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/FitWhole.h"
#include "engine/ui/RectTransform.h"
#include "engine/window/Screen.h"

#include <algorithm>

namespace QuonMinigames {

void ScreenFit::Created() {
    if (back) backScale = back->Object().LocalScale();
    Update();
}

void ScreenFit::KeepClear() {
    constexpr float share = 2 / 3.0f; // there is some room anyway
    const Base::Vector2 unit =
        Base::Vector2(ConformX, ConformY) * (panel->Object().Rectangle()->Height() / fitted.y * share);
    const Base::Vector2 low = clearArea.Min() * unit, high = (fitted - clearArea.Max()) * unit;
    const auto more = [&](float edge, float Base::Vector2::*axis) {
        return edge == 0 ? low.*axis - fromLow.*axis : edge == 1 ? fromHigh.*axis - high.*axis : 0;
    };
    for (auto& part : panel->Object().Children()) {
        Engine::RectTransform* place = part->Rectangle();
        if (!place || place->AnchorMin() != place->AnchorMax()) continue;
        const Base::Vector2 edge = place->AnchorMin();
        place->SetAnchoredPosition(place->AnchoredPosition() +
                                   Base::Vector2(more(edge.x, &Base::Vector2::x), more(edge.y, &Base::Vector2::y)));
    }
    fromLow = low;
    fromHigh = high;
}

void ScreenFit::Update() {
    const Base::Vector2 screen = Engine::App().screen.Size();
    const Base::Rect safe = Engine::App().screen.SafeArea();
    if ((screen == fitted && safe == clearArea) || screen.y <= 0) return;
    fitted = screen;
    clearArea = safe;
    if (panel) {
        Engine::FitWhole(*panel, panel->ReferenceSize());
        KeepClear();
    }
    if (!back || !back->sprite) return;
    const Base::Vector2 picture = back->sprite->Size();
    back->Object().SetLocalScale(backScale * std::max(screen.x / screen.y * picture.y / picture.x, 1.0f));
}

} // namespace QuonMinigames

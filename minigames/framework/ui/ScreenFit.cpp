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

/// Moves parts that are anchored to an edge of `whole` away from it. Does the same in parts that fill `whole`.
static void MoveFromEdges(const Engine::SceneObject& whole, Base::Vector2 fromLow, Base::Vector2 fromHigh) {
    const auto way = [&](float edge, float Base::Vector2::*axis) {
        return edge == 0 ? fromLow.*axis : edge == 1 ? -fromHigh.*axis : 0;
    };
    for (auto& part : whole.Children()) {
        Engine::RectTransform* place = part->Rectangle();
        if (!place) continue;
        const Base::Vector2 edge = place->AnchorMin();
        if (edge == place->AnchorMax())
            place->SetAnchoredPosition(place->AnchoredPosition() +
                                       Base::Vector2(way(edge.x, &Base::Vector2::x), way(edge.y, &Base::Vector2::y)));
        else if (edge == Base::Vector2() && place->AnchorMax() == Base::Vector2(1, 1))
            MoveFromEdges(*part, fromLow, fromHigh);
    }
}

void ScreenFit::KeepClear() {
    constexpr float share = 2 / 3.0f; // the template leaves some room
    const Base::Vector2 unit =
        Base::Vector2(ConformX, ConformY) * (panel->Object().Rectangle()->Height() / fitted.y * share);
    const Base::Vector2 low = clearArea.Min() * unit, high = (fitted - clearArea.Max()) * unit;
    MoveFromEdges(panel->Object(), low - fromLow, high - fromHigh);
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

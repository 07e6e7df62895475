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
    const float unit = panel->Object().Rectangle()->Height() / fitted.y * share;
    const float top = (fitted.y - clearArea.y - clearArea.height) * unit, bottom = clearArea.y * unit;
    for (auto& part : panel->Object().Children()) {
        Engine::RectTransform* rectangle = part->Rectangle();
        if (!rectangle || rectangle->AnchorMin() != rectangle->AnchorMax()) continue;
        const float edge = rectangle->AnchorMin().y;
        const float more = edge == 1 ? fromTop - top : edge == 0 ? bottom - fromBottom : 0;
        rectangle->SetAnchoredPosition(rectangle->AnchoredPosition() + Base::Vector2(0, more));
    }
    fromTop = top;
    fromBottom = bottom;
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

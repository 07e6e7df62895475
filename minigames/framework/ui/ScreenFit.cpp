#include "minigames/framework/ui/ScreenFit.h"

#include "engine/app/Application.h"
#include "engine/drawing/Sprite.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/FitWhole.h"
#include "engine/window/Screen.h"

#include <algorithm>

namespace QuonMinigames {

void ScreenFit::Created() {
    if (back) backScale = back->Object().LocalScale();
    Update();
}

void ScreenFit::Update() {
    const Base::Vector2 screen = Engine::App().screen.Size();
    if (screen == fitted || screen.y <= 0) return;
    fitted = screen;
    Engine::FitWhole(*panel, panel->ReferenceSize());
    if (!back || !back->sprite) return;
    const Base::Vector2 picture = back->sprite->Size();
    back->Object().SetLocalScale(backScale * std::max(screen.x / screen.y * picture.y / picture.x, 1.0f));
}

} // namespace QuonMinigames

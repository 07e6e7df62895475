/*
 * Darkens the screen with a black sprite, either along a curve for a set time or by fading towards
 * a state that is switched on and off. Both ways set the opacity through CoverScreen() on their
 * updates, which also fits the sprite to the current size of the camera's view.
 */
#include "match3/view/board/BoardShade.h"

#include "engine/app/Application.h"
#include "engine/drawing/Camera.h"
#include "engine/drawing/Sprite.h"
#include "engine/drawing/SpriteRenderer.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Clock.h"
#include "match3/view/board/MainCamera.h"

#include <algorithm>

namespace Puzzle::Match3 {

namespace {

/// The object's sprite becomes twice as large as what is seen, wherever the board stands.
void CoverScreen(Engine::SceneObject& object, float opacity) {
    auto& shade = object.GetOrAdd<Engine::SpriteRenderer>();
    shade.color = Base::Color::Black.WithAlpha(opacity);
    // An invisible shade needs no size, and without a sprite there is nothing to measure.
    const MainCamera* main = opacity > 0 && shade.sprite ? MainCamera::Instance() : nullptr;
    if (!main) return;
    const Engine::Camera& camera = main->Camera();
    // orthographicSize is half of the visible height: at 5 the camera shows 10 units, and the
    // shade is 20 high.
    const float height = 4 * camera.orthographicSize;
    const Base::Vector2 size = shade.sprite->Size();
    object.SetLocalScale({height * camera.Aspect() / size.x, height / size.y, 1});
}

} // namespace

void BoardShadeComponentView::OnInit() {
    curve = {};
    CoverScreen(Object(), 0);
}

void BoardShadeComponentView::Play(Base::Curve opacity, float seconds) {
    curve = std::move(opacity);
    duration = seconds;
    time = 0;
}

void BoardShadeComponentView::OnUpdate(DeltaTime dTime) {
    BoardComponentView::OnUpdate(dTime);
    if (!curve) return;
    time += dTime.FloatSeconds();
    // Emptied before the call below, so that this last update sets the opacity to 0. Later updates
    // return early.
    if (time > duration) curve = {};
    CoverScreen(Object(), curve ? curve.At(time / duration) : 0);
}

void ScreenShade::Update() {
    // A whole fade takes fadeTime at any opacity: 0.02 s of 0.2 s changes 0.55 by 0.055. If the
    // direction changes midway, the fade goes on from the current value.
    const float step = Engine::App().clock.Delta() / fadeTime * opacity;
    current = isShown ? std::min(current + step, opacity) : std::max(current - step, 0.0f);
    CoverScreen(Object(), current);
}

} // namespace Puzzle::Match3

#include "match3/view/board/BoardShade.h"

#include "engine/drawing/Camera.h"
#include "engine/drawing/Sprite.h"
#include "engine/drawing/SpriteRenderer.h"
#include "engine/scene/SceneObject.h"
#include "match3/view/board/MainCamera.h"

namespace Puzzle::Match3 {

void BoardShadeComponentView::OnInit() {
    curve = {};
    Show(0);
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
    if (time > duration) curve = {};
    Show(curve ? curve.At(time / duration) : 0);
}

void BoardShadeComponentView::Show(float opacity) {
    auto& shade = Object().GetOrAdd<Engine::SpriteRenderer>();
    shade.color = Base::Color::Black.WithAlpha(opacity);
    const MainCamera* main = opacity > 0 && shade.sprite ? MainCamera::Instance() : nullptr;
    if (!main) return;
    // Twice as large as what is seen, wherever the board stands.
    const Engine::Camera& camera = main->Camera();
    const float height = 4 * camera.orthographicSize;
    const Base::Vector2 size = shade.sprite->Size();
    Object().SetLocalScale({height * camera.Aspect() / size.x, height / size.y, 1});
}

} // namespace Puzzle::Match3

#include "match3/view/board/MainCamera.h"

#include "engine/app/Application.h"
#include "engine/drawing/Camera.h"
#include "engine/drawing/Sprite.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/FitWhole.h"
#include "engine/ui/Image.h"
#include "engine/ui/LayoutPart.h"
#include "match3/view/board/CameraPipeline.h"

namespace Puzzle::Match3 {

void CanvasBackgroundView::Describe(Base::Fields& f) { FIELDS(f, picture, cover); }

void CanvasBackgroundView::SetBackground(std::shared_ptr<Engine::Sprite> sprite) {
    if (!sprite) return;
    const Base::Vector2 size = sprite->Size();
    for (const auto& image : {picture, cover}) {
        image->SetSprite(sprite);
        image->Object().GetOrAdd<Engine::AspectFitter>().Set(Engine::AspectFitter::Mode::CoverParent, size.x / size.y);
    }
}

void CanvasBackgroundView::SetScale(Base::Vector3 scale) {
    for (const auto& image : {picture, cover}) image->Object().SetLocalScale(scale);
}

void CanvasBackgroundView::SetPosition(Base::Vector2 position) {
    for (const auto& image : {picture, cover}) image->Rectangle().SetAnchoredPosition(position);
}

void CanvasBackgroundView::SetAlpha(float alpha) {
    cover->Object().SetActive(alpha < 1);
    cover->SetColor(cover->GetColor().WithAlpha(1 - alpha));
}

MainCamera* MainCamera::Instance() { return Engine::App().scenes.Find<MainCamera>(); }

void MainCamera::Describe(Base::Fields& f) {
    FIELDS(f, camera, background, ui, backgroundView, pipeline, adaptUiOnceOnStartup);
}

void MainCamera::AdaptUiScale() {
    if (ui && ui->ReferenceSize().y > 0) Engine::FitWhole(*ui, ui->ReferenceSize());
}

void MainCamera::Update() {
    if (!adaptUiOnceOnStartup) AdaptUiScale();
}

} // namespace Puzzle::Match3

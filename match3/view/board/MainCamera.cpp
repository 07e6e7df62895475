/*
 * Fits a level's background and UI to the screen. The background picture exists twice, behind and
 * in front of the board, and both copies get the same size, scale and position so that they stay
 * aligned. Fitting is repeated on each update to follow the screen size, unless
 * adaptUiOnceOnStartup limits the UI to one fit at creation.
 */
#include "match3/view/board/MainCamera.h"

#include "engine/app/Application.h"
#include "engine/drawing/Camera.h"
#include "engine/drawing/Sprite.h"
#include "engine/scene/PartOf.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/FitWhole.h"
#include "engine/ui/Image.h"
#include "engine/window/Screen.h"
#include "match3/view/board/CameraPipeline.h"

namespace Puzzle::Match3 {

void CanvasBackgroundView::Describe(Base::Fields& f) { FIELDS(f, picture, cover); }

void CanvasBackgroundView::SetBackground(std::shared_ptr<Engine::Sprite> sprite) {
    if (!sprite) return;
    for (const auto& image : {picture, cover}) {
        image->SetSprite(sprite);
        image->Rectangle().SetSize(sprite->pixelSize);
    }
    Update();
}

/// Scales the picture so that it fills screens of any shape.
void CanvasBackgroundView::Update() {
    const Base::Vector2 screen = Engine::App().screen.Size(), size = picture->Rectangle().Size();
    // Picks the larger of the two scales. For a 1000 x 2000 picture on a 1080 x 1920 screen, 1080
    // * 2000 >= 1920 * 1000, so the width matches at scale 1.08 and the height becomes 2160, more
    // than the screen needs.
    const float match = screen.x * size.y >= screen.y * size.x ? 0 : 1; // 0: match the width, 1: match the height
    for (const auto& image : {picture, cover}) {
        auto& canvas = Engine::PartOf<Engine::Canvas>(*image->Object().Parent());
        // Leaves the canvas alone while nothing has changed, as this runs on each update.
        if (canvas.ReferenceSize() != size || canvas.Match() != match) canvas.SetReferenceSize(size, match);
    }
}

void CanvasBackgroundView::SetScale(Base::Vector3 scale) {
    for (const auto& image : {picture, cover}) image->Object().SetLocalScale(scale);
}

void CanvasBackgroundView::SetPosition(Base::Vector2 position) {
    for (const auto& image : {picture, cover}) image->Rectangle().SetAnchoredPosition(position);
}

void CanvasBackgroundView::SetAlpha(float alpha) {
    // At alpha 0.25 the cover is 0.75 opaque; at 1 it would be invisible and is switched off.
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

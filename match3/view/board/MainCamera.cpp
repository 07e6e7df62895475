#include "match3/view/board/MainCamera.h"

#include "engine/app/Application.h"
#include "engine/drawing/Camera.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/FitWhole.h"
#include "engine/ui/Image.h"
#include "match3/view/board/CameraPipeline.h"

namespace Puzzle::Match3 {

MainCamera* MainCamera::Instance() { return Engine::App().scenes.Find<MainCamera>(); }

void MainCamera::Describe(Base::Fields& f) {
    FIELDS(f, camera, background, ui, picture, cover, pipeline, adaptUiOnceOnStartup);
}

void MainCamera::ShowBackground(std::shared_ptr<Engine::Sprite> sprite) {
    if (picture && sprite) picture->SetSprite(std::move(sprite));
}

void MainCamera::SetBoardAlpha(float alpha) {
    if (!cover) return;
    cover->Object().SetActive(alpha < 1);
    if (alpha >= 1) return;
    cover->SetSprite(picture->GetSprite());
    cover->SetColor(Base::Color::White.WithAlpha(1 - alpha));
}

void MainCamera::AdaptUiScale() {
    if (ui && ui->ReferenceSize().y > 0) Engine::FitWhole(*ui, ui->ReferenceSize());
}

void MainCamera::Update() {
    if (!adaptUiOnceOnStartup) AdaptUiScale();
}

} // namespace Puzzle::Match3

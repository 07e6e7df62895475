#include "match3/view/board/BoardEffectViews.h"

#include "base/Random.h"
#include "engine/drawing/Camera.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/RectTransform.h"
#include "match3/session/BrixMetaGame.h"
#include "match3/view/binding/BoardViewBinding.h"
#include "match3/view/binding/GameViewBinding.h"
#include "match3/view/binding/ViewContext.h"
#include "match3/view/board/MainCamera.h"
#include "match3/view/pool/EffectAwaiter.h"
#include "match3/view/pool/ObjectPool.h"

namespace Puzzle::Match3 {

void BoardShakeData::Describe(Base::Fields& f) {
    f("shakeCurve", shakeCurve)("intensity", intensity)("startDelayMs", startDelayMs)("isDoNotChange", isDoNotChange);
}

void BoardShakeView::OnInit() {
    BoardComponentView::OnInit();
    modelEvents += Context().BoardPlaced.Subscribe([this] { home = Owner().Game().Object().LocalPosition(); });
}

void BoardShakeView::Shake(const BoardShakeData& data) {
    if (!data.shakeCurve || (isShaking && shake.isDoNotChange)) return;
    End();
    home = Owner().Game().Object().LocalPosition();
    shake = data;
    time = 0;
    isShaking = true;
}

void BoardShakeView::OnUpdate(DeltaTime dTime) {
    BoardComponentView::OnUpdate(dTime);
    if (!isShaking) return;
    time += dTime.FloatSeconds();
    const float shaken = time - static_cast<float>(shake.startDelayMs) / 1000;
    if (shaken < 0) return;
    if (shaken >= shake.shakeCurve.Duration()) return End();
    const float strength = shake.shakeCurve.At(shaken) * 2, at = time * shake.intensity;
    Owner().Game().Object().SetLocalPosition(
        home + Base::Vector3(Base::Noise(at, 0) - 0.5f, Base::Noise(0, at) - 0.5f) * strength);
}

void BoardShakeView::End() {
    if (std::exchange(isShaking, false)) Owner().Game().Object().SetLocalPosition(home);
}

void BoardShakeView::OnBeforeDestroy() {
    End();
    BoardComponentView::OnBeforeDestroy();
}

void GlowCellView::OnInit() {
    BoardComponentView::OnInit();
    shining.clear();
}

void GlowCellView::GlowCell(CellPosition cell) {
    int& count = shining[{cell.X, cell.Y}];
    if (!glow || !Rule().IsEnabled || count >= Rule().MaxOverlappingEffects) return;
    Engine::SceneObject& effect = Context().ObjectPool().GetObject(*glow, Owner().Object());
    effect.SetLocalPosition(Owner().CellPositionToViewPosition(cell));
    Context().FXDestroyAwaiter().PutFx(effect);
    ++count;
    ActionScheduler.AddAction("glow" + std::to_string(++glows), DeltaTime(Rule().OverlappingDelay),
                              [&count] { --count; });
}

// --- on the whole screen

namespace {

Engine::SceneObject& PlayOnBoard(const BoardComponentViewBinding& view, const Engine::SceneObject& effect) {
    Engine::SceneObject& played = view.Context().ObjectPool().GetObject(effect, view.Owner().Object());
    view.Context().FXDestroyAwaiter().PutFx(played);
    return played;
}

} // namespace

bool HasAllEffects(const ViewContext& context) {
    const auto* host = context.GetCustomObject<IBrixMetaGame>();
    return !host || host->PerformanceDevice() == 0;
}

void ScreenLightningView::Show() {
    if (!flash || !Begin()) return;
    PlayOnBoard(*this, *flash);
    if (!goalsFlash || !Context().GoalsPanel) return;
    const auto corners = Context().GoalsPanel->WorldCorners();
    PlayOnBoard(*this, *goalsFlash).SetPosition((corners[0] + corners[2]) / 2);
}

void GlassBreakView::Break() {
    const auto* main = MainCamera::Instance();
    if (!glass || !main || !Rule().IsEnabled || !Begin()) return;
    for (const float edge : {0.0f, 1.0f}) {
        Engine::SceneObject& broken = PlayOnBoard(*this, *glass);
        const Base::Vector3 place = main->Camera().ViewportToWorld({0.5f, edge, 0});
        broken.SetPosition({place.x, place.y, 0});
        broken.SetLocalEuler({0, 0, 180 * edge});
    }
}

} // namespace Puzzle::Match3

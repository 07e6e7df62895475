/*
 * Shows effects that cover the board or the whole screen: shaking, a dark shade, glowing cells,
 * lightning and breaking glass. A call starts each effect; the shake and the shade then advance in
 * OnUpdate(), while glows are counted down by the ActionScheduler. The shake moves the scene
 * object of the game itself, so it must put it back when it ends.
 */
#include "match3/view/board/BoardEffectViews.h"

#include "base/Random.h"
#include "engine/app/Application.h"
#include "engine/drawing/Camera.h"
#include "engine/drawing/Sprite.h"
#include "engine/drawing/SpriteRenderer.h"
#include "engine/drawing/Texture.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/RectTransform.h"
#include "match3/session/BrixMetaGame.h"
#include "match3/view/binding/BoardViewBinding.h"
#include "match3/view/binding/GameViewBinding.h"
#include "match3/view/binding/ViewContext.h"
#include "match3/view/board/MainCamera.h"

namespace Puzzle::Match3 {

void BoardShakeData::Describe(Base::Fields& f) { FIELDS(f, shakeCurve, intensity, startDelayMs, isDoNotChange); }

// The curve sets the strength and `intensity` how fast the noise is run through. With a delay of
// 200 ms, seed 10 and intensity 20, 0.5 seconds give time 0.3 and phase 16. Until the delay has
// passed the offset is zero. x and y read the noise along different axes, so they don't move in
// step.
Base::Vector3 BoardShakeData::OffsetAt(float seconds, float seed) const {
    const float time = seconds - static_cast<float>(startDelayMs) / 1000, phase = seed + time * intensity;
    const float strength = time > 0 ? shakeCurve.At(time) * 2 : 0;
    return Base::Vector3(Base::Noise(phase, 0) - 0.5f, Base::Noise(0, phase) - 0.5f) * strength;
}

void BoardShakeView::OnInit() {
    BoardComponentView::OnInit();
    // If the board is placed anew during a shake, the shake must go on around the new position;
    // otherwise End() would move the board back to the old one.
    modelEvents += Context().BoardPlaced.Subscribe([this] { restPosition = Owner().Game().Object().LocalPosition(); });
}

void BoardShakeView::Shake(const BoardShakeData& data) {
    // A running shake with isDoNotChange keeps going and the new one is dropped; any other is
    // replaced.
    if (!data.shakeCurve || (isShaking && shake.isDoNotChange)) return;
    // Puts the board back first, so that the next line doesn't take a shaken position for the
    // position of rest.
    End();
    restPosition = Owner().Game().Object().LocalPosition();
    shake = data;
    time = 0;
    seed = Engine::App().random.Float(0, 1000);
    isShaking = true;
}

void BoardShakeView::OnUpdate(DeltaTime dTime) {
    BoardComponentView::OnUpdate(dTime);
    if (!isShaking) return;
    time += dTime.FloatSeconds();
    if (time >= shake.Seconds()) return End();
    // Added to the position of rest, not to the current one, so offsets don't add up.
    Owner().Game().Object().SetLocalPosition(restPosition + shake.OffsetAt(time, seed));
}

void BoardShakeView::End() {
    // Does nothing if no shake is running, so it can be called at any time without moving the
    // board.
    if (std::exchange(isShaking, false)) Owner().Game().Object().SetLocalPosition(restPosition);
}

void BoardShakeView::OnBeforeDestroy() {
    // The game's view is reused for the next level, so its scene object must not keep an offset.
    End();
    BoardComponentView::OnBeforeDestroy();
}

static void CoverScreen(Engine::SceneObject& shade) {
    const auto* main = MainCamera::Instance();
    if (!main) return;
    const Base::Vector2 size = shade.Get<Engine::SpriteRenderer>()->sprite->Size();
    // orthographicSize is half the height of the screen. With size 5 and aspect 0.5 the screen is
    // 5 x 10 and the shade becomes 10 x 20; dividing by the sprite's size turns this into a scale.
    const float height = 4 * main->Camera().orthographicSize; // twice the height of the screen
    shade.SetLocalScale({height * main->Camera().Aspect() / size.x, height / size.y, 1});
}

void BoardShadeComponentView::OnInit() {
    BoardComponentView::OnInit();
    playCurve = {};
    auto& shade = Object().GetOrAdd<Engine::SpriteRenderer>();
    // A reused scene object already has its sprite, so the white dot is made only once.
    if (!shade.sprite) {
        const auto dot = std::make_shared<Engine::Texture>(1, 1);
        dot->SetPixel(0, 0, Base::Color::White);
        shade.sprite = std::make_shared<Engine::Sprite>(dot, 1);
    }
    shade.color = {0, 0, 0, 0};
}

// Replaces a curve that is still playing. The size is fitted to the camera only here, not during
// play.
void BoardShadeComponentView::Play(Base::Curve curve, float seconds) {
    CoverScreen(Object());
    playCurve = std::move(curve);
    playDuration = seconds;
    playTime = 0;
}

void BoardShadeComponentView::OnUpdate(DeltaTime dTime) {
    BoardComponentView::OnUpdate(dTime);
    if (!playCurve) return;
    playTime += dTime.FloatSeconds();
    // Without a curve the next line sets the alpha to 0, and later updates return early. The curve
    // runs over 0 to 1: at 0.5 of 2 seconds it is read at 0.25.
    if (playTime > playDuration) playCurve = {};
    Object().Get<Engine::SpriteRenderer>()->color.a = playCurve ? playCurve.At(playTime / playDuration) : 0;
}

void GlowCellView::OnInit() {
    BoardComponentView::OnInit();
    glowCounts.clear();
}

// Returns null if the cell may not glow now. With MaxOverlappingEffects 2, a third glow is refused
// until one of the delays has run out; the count falls after OverlappingDelay, whether or not the
// effect has ended.
Engine::SceneObject* GlowCellView::GlowCell(CellPosition cell) {
    int& count = glowCounts[{cell.X, cell.Y}];
    if (!glow || !Rule().IsEnabled || count >= Rule().MaxOverlappingEffects) return nullptr;
    Engine::SceneObject& effect = Owner().PlayVFX(*glow);
    effect.SetLocalPosition(Owner().CellPositionToViewPosition(cell));
    ++count;
    // The action keeps a reference to the count, so the entry must stay in glowCounts until it has
    // run. OnBeforeDestroy() clears the scheduler before OnInit() empties the map for another
    // level.
    ActionScheduler.AddAction("glow" + std::to_string(++totalGlows), DeltaTime(Rule().OverlappingDelay),
                              [&count] { --count; });
    return &effect;
}

// --- on the whole screen

bool IsStrongDevice(const ViewContext& context) {
    // Without a host the device counts as strong.
    const auto* host = context.GetCustomObject<IBrixMetaGame>();
    return !host || host->PerformanceDevice() == 0;
}

void ScreenLightningView::Show(const ScreenLightningData& data) {
    Begin(data.startDelayMs, [this] {
        const auto* main = MainCamera::Instance();
        if (!flash || !main) return;
        const Base::Vector3 middle = main->Camera().ViewportToWorld({0.5f, 0.5f, 0});
        PutOnScreen(*flash).SetPosition({middle.x, middle.y, 0});
        if (!goalsFlash || !Context().GoalsPanel) return;
        // Corners 0 and 2 are opposite, so their mean is the middle of the panel.
        const auto corners = Context().GoalsPanel->WorldCorners();
        PutOnScreen(*goalsFlash).SetPosition((corners[0] + corners[2]) / 2);
    });
}

void GlassBreakView::Break(const GlassBreakData& data) {
    if (!glass || !Rule().IsEnabled) return;
    // Captures a copy of the data, as the action may run after the caller's data has gone.
    Begin(data.startDelayMs, [this, data] {
        isFixed = data.fixPosition;
        for (int edge = 0; edge < 2; ++edge) PutOnScreen(*glass);
        PlaceGlass();
    });
}

// The first piece goes to the lower edge, later ones to the upper edge, turned by 180 degrees.
void GlassBreakView::PlaceGlass() {
    const auto* main = MainCamera::Instance();
    float edge = 0; // 0: lower edge of the screen; 1: upper edge
    for (auto& broken : Shown()) {
        if (!main || !broken) return;
        const Base::Vector3 position = main->Camera().ViewportToWorld({0.5f, edge, 0});
        broken->SetPosition({position.x, position.y, 0});
        broken->SetLocalEuler({0, 0, 180 * edge});
        edge = 1;
    }
}

void GlassBreakView::OnUpdate(DeltaTime dTime) {
    ScreenEffectView::OnUpdate(dTime);
    // Placed again in each update to follow the camera; otherwise the glass stays where it first
    // appeared in the world.
    if (isFixed) PlaceGlass();
}

} // namespace Puzzle::Match3

/*
 * Plays the end of a coil, driven by signals of the rules. The start of the distribution plays the
 * closing clips and lights the aura, each repaint draws a line to a piece and may light its cell,
 * and the death of the coil finishes the view. Since LastHitShown() is empty, the last hit alone
 * doesn't end the view. `coilColor` carries the tone from the charge to the discharge.
 */
#include "match3/view/elements/TeslaCoilView.h"

#include "engine/drawing/SpriteRenderer.h"
#include "engine/particles/ParticleEffect.h"
#include "engine/scene/SceneObject.h"
#include "match3/rules/mechanisms/TeslaCoil.h"
#include "match3/view/binding/BoardViewBinding.h"
#include "match3/view/binding/GameViewBinding.h"
#include "match3/view/pieces/ChipView.h"
#include "match3/view/pool/ObjectPool.h"

namespace Puzzle::Match3 {

void TeslaCoilView::Describe(Base::Fields& f) {
    StateBasedCellObjectView::Describe(f);
    FIELDS(f, line, discharge, wreck, charges, breaks, top, aura, auraColors);
}

void TeslaCoilView::OnInit() {
    StateBasedCellObjectView::OnInit();
    const auto& coil = static_cast<const ITeslaCoilCellObject&>(Observer());
    // A view that is initialised again would otherwise start with the aura and the tone of its
    // last use.
    aura->Object().SetActive(false);
    coilColor.reset();
    events += coil.OnStartDistribution.Subscribe([this](Color color) { Charge(color); });
    events += coil.OnStartRepaintCellObject.Subscribe([this](const ICellObject& piece, DeltaTime) { Strike(piece); });
    events += coil.OnEndRepaintCellObject.Subscribe([this](const ICellObject& piece) { rays.LetGo(piece); });
    events += coil.OnStartDie.Subscribe([this] { Discharge(); });
}

/// Called by Leave() in Charge(), before the coil strikes.
void TeslaCoilView::FatalDamageReceived() {
    // Replaces the flight or destruction in the base class, so the view stays for the strikes.
    // `breaks` is queued behind `charges`.
    Play(charges);
    Art().LaunchAnimation(AnimationMode::SetNextTrack, breaks);
    PlayInMiddle(wreck);
}

void TeslaCoilView::Charge(Match3::Color color) {
    Leave();
    Sorter.SetCollect();
    // A colour without an entry leaves `coilColor` empty: the aura turns white, and the sparks in
    // Discharge() keep their own colour.
    if (const Base::Color* tone = FindOfColor(auraColors, color)) coilColor = *tone;
    aura->color = coilColor.value_or(Base::Color::White);
    aura->Object().SetActive(true);
}

void TeslaCoilView::Strike(const ICellObject& piece) {
    if (rays.Hold(*this, *top, line, piece)) PlayOwn("Activate");
    // Other pieces get a line but no glow.
    if (!Game().Board().FindView<IColorLightingSupportedObject>(&piece)) return;
    Engine::SceneObject* glow = GlowCell(piece.Owner()->Position());
    if (!glow) return;
    for (auto* particles : glow->GetAllBelow<Engine::ParticleEffect>()) {
        // Looping effects don't end by themselves, so `glows` keeps them for Discharge() or
        // FadeGlows().
        SetUntilPooled(*glow, particles->loop, true);
        SetUntilPooled(*glow, particles->duration, particles->life.to); // so that one follows the other
    }
    glows.emplace_back(glow);
}

void TeslaCoilView::FadeGlows() {
    for (const auto& glow : std::exchange(glows, {}))
        if (glow)
            for (auto* particles : glow->GetAllBelow<Engine::ParticleEffect>()) particles->Stop(false);
}

/// Ends the view. The lines stay visible until then.
void TeslaCoilView::Discharge() {
    // Scheduled before the check, so that a coil that never lit its aura ends too.
    ActionScheduler.AddAction("die", DeltaTime(200), [this] { Finish(); });
    if (!aura->Object().IsActive()) return; // no piece of a colour was left
    aura->Object().SetActive(false);
    Sorter.SetCollectOff();
    for (const auto& glow : std::exchange(glows, {}))
        if (glow) DestroyWithPool(*glow);
    Engine::SceneObject* effect = PlayAt(discharge, top->Position());
    if (effect && coilColor)
        for (auto* sparks : effect->GetAllBelow<Engine::ParticleEffect>())
            SetUntilPooled(*effect, sparks->colorFrom, *coilColor);
}

void TeslaCoilView::OnBeforeDestroy() {
    rays.Clear();
    FadeGlows();
    StateBasedCellObjectView::OnBeforeDestroy();
}

} // namespace Puzzle::Match3

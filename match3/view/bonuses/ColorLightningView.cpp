/*
 * Shows how a lightning gathers the pieces of one colour and destroys them, step by step as the
 * rules report it through events. A ray is sent to each piece that is about to be infected, is
 * handed over if the rules replace that piece, and is let go at the end. A swap passes through
 * Fuse(), which locks the input and shows the aura early, so the later start must not repeat them.
 * A merge of two lightnings sets isDoubled, which turns off the single strike and lets the view
 * leave on its own.
 */
#include "match3/view/bonuses/ColorLightningView.h"

#include "engine/particles/ParticleEffect.h"
#include "engine/scene/SceneObject.h"
#include "match3/rules/elements/ColorComponent.h"
#include "match3/rules/elements/Fusion.h"
#include "match3/rules/pieces/ColorLightning.h"
#include "match3/view/animation/Vectors.h"
#include "match3/view/binding/BoardViewBinding.h"
#include "match3/view/binding/GameViewBinding.h"
#include "match3/view/binding/ViewContext.h"
#include "puzzle/locks/LockStack.h"

namespace Puzzle::Match3 {

void ColorLightningView::Describe(Base::Fields& f) {
    BonusPieceView::Describe(f);
    FIELDS(f, line, aura, auraColors, chipActivateDelayMs, doubleBlast, doubleBlastDelayMs, doubleShake, screenFlash);
}

const IColorLightningCellObject& ColorLightningView::Lightning() const {
    return static_cast<const IColorLightningCellObject&>(Observer());
}

void ColorLightningView::OnInit() {
    constexpr DeltaTime VoiceDelay(200);
    BonusPieceView::OnInit();
    isDoubled = isSoundPlayed = wasFused = false;
    ActionScheduler.AddAction("play_spawn_voice", VoiceDelay, [this] {
        if (!Context().IsEditor()) Lightning().OnViewSpawned([this] { PlayOwn("SpawnVoice"); });
    });
    events += Lightning().BeforeStart.Subscribe([this] {
        if (isDoubled) return;
        KeepView();
        LockInput();
        if (wasFused) return; // Fuse() has played the sound of the merge
        ShowAura(Lightning().Color());
        Sorter.SetActiveOn();
        PlayStrikeSound();
    });
    // The role decides what is left for BeforeStart. In the first role the sound is played now,
    // and isSoundPlayed stops a second one. In the other role wasFused makes BeforeStart skip the
    // aura, the sorting and the sound.
    events += Observer().GetComponent<IFusionCellObjectComponent>()->Merged.Subscribe([this](auto&&, bool isFirstRole) {
        if (isFirstRole) PlayStrikeSound();
        wasFused = !isFirstRole;
    });
    events += Lightning().BeforeInfect.Subscribe([this](const ICellObject& chip) { Hold(chip); });
    events += Lightning().AfterInfect.Subscribe(
        [this](const ICellObject& piece, const ICellObject& chip) { Exchange(piece, chip); });
    events += Lightning().BeforeEnd.Subscribe([this] {
        if (!isDoubled) End();
    });
}

/// Plays the sound once: when the player swaps the lightning with another piece, or else when it starts to strike.
void ColorLightningView::PlayStrikeSound() {
    if (std::exchange(isSoundPlayed, true)) return;
    PlayOwn(isDoubled ? "DoubleLightning" : "Damage");
    if (Lightning().IsFusionBonus()) PlayOwn("FusionVoice");
}

void ColorLightningView::LockInput() {
    // Both Fuse() and BeforeStart ask for the lock. One is enough, and the pointer is kept because
    // the view must release that same lock later.
    if (inputLock) return;
    inputLock = std::make_shared<ReleasableLock>();
    Context().InputLock.AddLock(inputLock);
}

void ColorLightningView::ShowAura(Match3::Color color) {
    // The first aura wins: after a swap it has the colour of the other piece, and a later call
    // leaves it as it is.
    if (shownAura) return;
    shownAura = PlayVFX(aura, &art->Object(), false); // follows the art during a swap
    // A colour without an entry in auraColors gives null, and the aura then keeps the colours of
    // its template.
    const Base::Color* tone = FindOfColor(auraColors, color);
    if (!shownAura || !tone) return;
    for (auto* particles : shownAura->GetAllBelow<Engine::ParticleEffect>())
        for (Base::Color* particleColor : {&particles->colorFrom, &particles->colorTo})
            SetUntilPooled(*shownAura, *particleColor, *tone);
}

/// Swaps the lightning with a plain piece. With another special piece, the one that the player has moved flies to the
/// other one.
void ColorLightningView::Fuse(const ICellObject& other, bool isFirstRole) {
    EndFusion();
    LockInput();
    PlayShared("Merge");
    if (dynamic_cast<const IColorLightningCellObject*>(&other)) return FuseWithLightning(other, isFirstRole);
    const auto* color = other.GetComponent<IColorCellObjectComponent>();
    if (!color) {
        PlayVFX(fusionEffect);
        Sorter.SetActiveOn();
        FlyInto(other, isFirstRole, isFirstRole);
        return;
    }
    ShowAura(color->Color());
    // The aura is already on at this point. For a diagonal offset such as (1, 1), or for none at
    // all, the pieces just don't move.
    const Direction direction = ToDirection(other.Owner()->Position() - CellPosition());
    if (direction == Direction::None || IsDiagonal(direction)) return;
    Swap(direction, isFirstRole, false);
    // The other piece gets the reverse direction and the opposite role, so that the two halves of
    // the swap match.
    if (auto* chip = Game().Board().FindCellObject(other)) chip->Swap(Reverse(direction), !isFirstRole, false);
}

void ColorLightningView::FuseWithLightning(const ICellObject& other, bool isFirstRole) {
    // From here on BeforeStart, GoOff() and BeforeEnd do nothing in this view. It leaves after the
    // flight instead of through End().
    isDoubled = true;
    PlayVFX(fusionEffect);
    Sorter.SetActiveOn();
    LeaveAfter(FlyInto(other, isFirstRole, true));
    // The effects for the whole board belong to the pair, so just the view in the first role plays
    // them.
    if (!isFirstRole) return;
    ShakeBoard(doubleShake);
    if (auto* flash = Game().Board().GetBoardComponent<ScreenLightningView>()) flash->Show(screenFlash);
    // Computed now and copied into the action, because `other` may have left its cell when the
    // delay is over.
    const Base::Vector3 position = Game().Board().CellPositionToViewPosition(other.Owner()->Position());
    ActionScheduler.AddAction("double blast", DeltaTime(doubleBlastDelayMs),
                              [this, position] { PlayBeside(doubleBlast, position); });
}

/// Doesn't end the view: End() is called when the rules have finished.
void ColorLightningView::GoOff() {
    if (!isDoubled) Play("work");
}

void ColorLightningView::Hold(const ICellObject& chip) {
    if (rays.Hold(*this, Object(), line, chip, DeltaTime(chipActivateDelayMs), Lightning().IsFusionBonus()))
        PlayOwn("Activate");
}

void ColorLightningView::Exchange(const ICellObject& piece, const ICellObject& chip) {
    auto* view = Game().Board().FindView<CellObjectView>(&piece);
    // Without a view for the new piece the ray stays on the old one.
    if (!view) return;
    view->Appear();
    rays.Exchange(chip, view->Object());
}

void ColorLightningView::End() {
    rays.LetGo();
    Release(shownAura);
    PlayOwn("Destroy");
    Play("die");
    LeaveAfter(art->Length("die"));
}

// Repeats part of End(), because a merged lightning doesn't run End() and a view may also be
// removed in the middle of a strike. The input lock is released here and not in End(), so the
// player has to wait until the view is gone.
void ColorLightningView::OnBeforeDestroy() {
    rays.Clear();
    Release(shownAura);
    if (inputLock) inputLock->Release();
    inputLock = nullptr;
    BonusPieceView::OnBeforeDestroy();
}

} // namespace Puzzle::Match3

/*
 * Turns the steps of a slot machine into spinning reels. A new grade schedules a spin, which
 * stores its goal and symbols in `states`; OnUpdate() advances it, and Show() derives sprite,
 * position and scale from the distance that is left. The step that starts the last reel also
 * schedules the highlight, which repeats the last hit. Health is computed from the grade, so the
 * base class picks a look for each step.
 */
#include "match3/view/elements/SlotMachineView.h"

#include "engine/drawing/Sprite.h"
#include "engine/drawing/SpriteRenderer.h"
#include "engine/particles/ParticleEffect.h"
#include "engine/scene/SceneObject.h"
#include "match3/rules/mechanisms/SlotMachine.h"
#include "match3/view/binding/ViewContext.h"
#include "match3/view/pool/ObjectPool.h"

#include <algorithm>
#include <cmath>

namespace Puzzle::Match3 {

void SlotMachineView::Symbol::Describe(Base::Fields& f) { FIELDS(f, prize, sprite); }

void SlotMachineView::Describe(Base::Fields& f) {
    StateBasedCellObjectView::Describe(f);
    FIELDS(f, reels, symbols, idleSymbol, preSpinDelayMs, lights, damageVfx);
}

const ISlotMachineCellObject& SlotMachineView::Machine() const {
    return static_cast<const ISlotMachineCellObject&>(Observer());
}

static constexpr int Closed = 5; // Health() of a machine before its first step

// Grade 0 gives 5, grade 1 gives 4 and grade 4 gives 1. A living machine must stay below grade 5,
// because the base class takes a health under 1 for the last hit.
int SlotMachineView::Health() const { return Machine().IsDead() ? 0 : Closed - Machine().Grade(); }

void SlotMachineView::OnInit() {
    StateBasedCellObjectView::OnInit();
    // Spin() and Show() index `states` by reel, so it needs its full size first. The fresh entries
    // also drop any earlier highlight.
    states.assign(reels.size(), {});
    // With no turns to make, the idle symbol appears at once.
    for (std::size_t i = 0; i < reels.size(); ++i) Spin(i, idleSymbol, 0);
    for (auto& light : lights) light->SetActive(false);
    DamageApplyFinished();
    events += Machine().DamageApplied.Subscribe([this](const auto&, const Damage& damage) { ShowHit(damage); });
    events += Machine().GradeUpdated.Subscribe([this] { OnGradeUpdated(); });
    events += Machine().GradeReset.Subscribe([this](const ICellObjectData*) {
        for (std::size_t i = 0; i < reels.size(); ++i) {
            // A spin that still waits for its delay would otherwise start after the reset and
            // bring a prize back.
            ActionScheduler.RemoveAction("spin" + std::to_string(i));
            if (states[i].finalSymbol != idleSymbol) Spin(i, idleSymbol, 2);
        }
        UpdateLook();
    });
}

/// Shows the reels when the shutters have opened.
void SlotMachineView::DamageApplyFinished() {
    // At init the shown health is 5 and the reels are off. They appear once the hit of the first
    // step has been shown, and not already when the grade changes.
    for (auto& reel : reels) reel->SetActive(ShownHealth() < Closed);
}

void SlotMachineView::OnGradeUpdated() {
    const int grade = Machine().Grade();
    // Grade 1 only opens the shutters. Grade 2 starts reel 0, grade 3 reel 1 and so on, and the
    // subtraction below can't become negative.
    if (grade < 2) return;
    const auto reel = static_cast<std::size_t>(grade - 2);
    constexpr float Turns = 5; // so that all reels have stopped when HighlightPrizes() is called
    if (reel < reels.size())
        ActionScheduler.AddAction("spin" + std::to_string(reel), DeltaTime(preSpinDelayMs),
                                  [this, reel] { Spin(reel, SymbolOf(Machine().SpawnData()), Turns); });
    // With three reels this is grade 4. The prize itself is read when a spin starts, not when it
    // is scheduled.
    if (reel + 1 == reels.size())
        ActionScheduler.AddAction("cheer", Machine().SpinTime(), [this] { HighlightPrizes(); });
}

/// Lights up the prizes, and shows the last hit once more.
void SlotMachineView::HighlightPrizes() {
    for (Reel& reel : states) reel.highlightTime = 0;
    for (auto& light : lights) light->SetActive(true);
    // ShowHit() overwrites the stored damage, so it gets a copy instead of a reference to it. It
    // reads the health anew, and so shows the last hit if the machine has died by now.
    if (LastDamage()) ShowHit(Damage(*LastDamage()));
}

// Replaces the flight to a goal that the base class would try here. The view finishes even if
// there is no effect to play.
void SlotMachineView::FatalDamageReceived() {
    if (Engine::SceneObject* effect = PlayInMiddle(damageVfx))
        for (auto* particles : effect->GetAllBelow<Engine::ParticleEffect>())
            if (!particles->sprite) SetUntilPooled(*effect, particles->sprite, SymbolOf(Machine().SpawnData()));
    Finish();
}

std::shared_ptr<Engine::Sprite> SlotMachineView::SymbolOf(const ICellObjectData* prize) const {
    // The idle symbol stands in both for no prize and for a type that isn't in `symbols`.
    if (!prize) return idleSymbol;
    const auto symbol = std::ranges::find(symbols, prize->TypeId(), &Symbol::prize);
    return symbol == symbols.end() ? idleSymbol : symbol->sprite;
}

void SlotMachineView::Spin(std::size_t reel, std::shared_ptr<Engine::Sprite> finalSymbol, float turns) {
    // Starts from the sprite that is visible now, so the reel doesn't jump. The omitted last field
    // returns to -1, which ends a highlight.
    states[reel] = {0, turns, RendererOf(reel).sprite, std::move(finalSymbol)};
    Show(reel);
}

void SlotMachineView::OnUpdate(DeltaTime dTime) {
    constexpr float TurnsPerSecond = 20;
    // Size of a prize over its highlightTime.
    static const Base::Curve scaleCurve({{0, 1}, {0.08f, 0.8f}, {0.22f, 1.3f}, {0.36f, 0.95f}, {0.5f, 1}});
    StateBasedCellObjectView::OnUpdate(dTime);
    for (std::size_t i = 0; i < states.size(); ++i) {
        Reel& reel = states[i];
        // The curve runs once: a negative time means not started, and a time beyond its end means
        // done. The scale holds only for a reel that stands still, as Show() below sets it too.
        if (reel.highlightTime >= 0 && reel.highlightTime < scaleCurve.Duration()) {
            reel.highlightTime += dTime.FloatSeconds();
            reels[i]->SetLocalScale(Base::Vector3::One * scaleCurve.At(reel.highlightTime));
        }
        if (reel.turned >= reel.goal) continue;
        // Slows down towards the end.
        const float speed = TurnsPerSecond * std::clamp((reel.goal - reel.turned) / 3, 0.15f, 1.0f);
        reel.turned = std::min(reel.turned + speed * dTime.FloatSeconds(), reel.goal);
        Show(i);
    }
}

Engine::SpriteRenderer& SlotMachineView::RendererOf(std::size_t reel) const {
    // A reel is switched off while the shutters are closed, but its symbol has to be set then too.
    return *reels[reel]->GetBelow<Engine::SpriteRenderer>(Engine::Inactive::Too);
}

/// Shows the current symbol of a reel. Symbols move from top to bottom like on a drum, and are flattened at both ends.
void SlotMachineView::Show(std::size_t index) {
    constexpr float Radius = 0.4f; // in cells
    const Reel& reel = states[index];
    // Five turns with 1.7 done leave 3.3, so symbol 3 is nearest and 0.3 above the middle. The
    // angle is 0.3 times pi, which puts it about 0.32 cells up at 0.59 of its height. The sprite
    // changes at half a symbol, where it is flattest.
    const float remaining = reel.goal - reel.turned, nearest = std::floor(remaining + 0.5f);
    Engine::SceneObject& symbol = *reels[index];
    auto& sprite = RendererOf(index).sprite;
    // The first test also covers a spin of 0 turns, and an empty list, by which the last branch
    // could not divide. That branch adds the reel's index, so that neighbouring reels show
    // different symbols.
    if (nearest < 1 || symbols.empty())
        sprite = reel.finalSymbol;
    else if (nearest >= reel.goal)
        sprite = reel.initialSymbol;
    else
        sprite = symbols[(index + static_cast<std::size_t>(nearest)) % symbols.size()].sprite;
    const float angle = (remaining - nearest) * Base::Pi;
    symbol.SetLocalPosition({symbol.LocalPosition().x, Radius * std::sin(angle), 0});
    symbol.SetLocalScale({1, std::max(std::cos(angle), 0.05f), 1});
}

} // namespace Puzzle::Match3

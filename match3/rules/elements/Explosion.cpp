/*
 * Plans all hits of an explosion at launch, each with its due time, and then deals them tick by
 * tick. Launch moves the component from Ready to Exploding, Tick goes on to Releasing once no hit
 * is left, and Finish ends in Done. Until then one lock keeps the board unstable and another,
 * shared by all cells that were hit, stops gravity.
 */
#include "match3/rules/elements/Explosion.h"

#include "match3/rules/board/CellSet.h"
#include "match3/rules/elements/Health.h"
#include "match3/rules/movement/GravityFlow.h"
#include "match3/rules/movement/Stability.h"
#include "puzzle/board/CellNeighbours.h"
#include "puzzle/game/StateDigest.h"

#include <algorithm>
#include <utility>

namespace Puzzle::Match3 {

void IExplosionComponent::Launch(ExplosionSettings newSettings) {
    settings = std::move(newSettings);
    state = State::Exploding;
    stabilityLock = game.Board().GetComponent<IStabilityBoardComponent>()->CreateLock(this);
    stabilityLock->Lock();
    // A given id such as 7 serves both kinds of hits. With 0, two ids are generated, so damage
    // code can tell a hit in the area from one beside it.
    siblingDamageId = settings.DamageId > 0 ? settings.DamageId : Damage::GenerateDamageId(game);
    damageId = settings.DamageId > 0 ? settings.DamageId : Damage::GenerateDamageId(game);
    PlanHits();
    Wake();
}

void IExplosionComponent::PlanHits() {
    Cell& center = Center();
    CellSet planned(center.Owner().Height());
    const auto plan = [&](Cell& cell, DamageType type) {
        // A cell is planned once, by whoever comes first. The area is planned before its
        // neighbours, so a cell inside it keeps the type Explosion.
        if (planned.Has(cell.Position())) return;
        planned.Set(cell.Position(), true);
        const CellOffset toCenter = center.Position() - cell.Position();
        const Fixed distance = (FixedVector2(toCenter.X, toCenter.Y) + settings.CenterOffset).Length();
        // With a delay of 100 ms, 50 ms per cell and no centre offset, a cell three columns away
        // is due after 100 + 50 * 3 = 250 ms.
        const DeltaTime delay = settings.Delay + settings.TimePerCell * distance.ToInt();
        hits.push_back({&cell, game.CurrentTime() + delay, type});
    };

    const CellNeighbours area(settings.Pattern);
    for (Cell& cell : area.Enumerate(center, true)) plan(cell, DamageType::Explosion);
    // The count is taken before the loop because plan() appends to the same list. Otherwise
    // neighbours would get neighbours too, and the hits would spread across the board.
    for (std::size_t i = 0, count = hits.size(); i < count; ++i)
        for (const CellOffset step : {CellOffset{1, 0}, CellOffset{-1, 0}, CellOffset{0, 1}, CellOffset{0, -1}})
            if (Cell* cell = center.Owner().GetCell(hits[i].Cell->Position() + step))
                plan(*cell, DamageType::ExplosionSibling);
}

void IExplosionComponent::Tick(DeltaTime dt) {
    switch (state) {
    case State::Exploding:
        RunWave();
        // Code called by the hits may release this component, which sets Done. The second test
        // keeps that state from being overwritten.
        if (hits.empty() && state == State::Exploding) state = State::Releasing;
        break;
    case State::Releasing:
        settings.ReleaseDelay -= dt;
        if (settings.ReleaseDelay <= DeltaTime::Zero) Finish();
        break;
    case State::Ready:
    case State::Done: Rest(); break;
    }
}

void IExplosionComponent::RunWave() {
    std::vector<PlannedHit> wave;
    // Due hits leave the list before any is dealt, so callbacks never meet a half-processed list.
    // A long tick can gather several distances in one wave. Cells without a health component are
    // dropped here and get neither lock nor callback.
    std::erase_if(hits, [&](const PlannedHit& hit) {
        const bool isDue = hit.Due <= game.CurrentTime();
        if (isDue && hit.Cell->GetComponent<IHealthCellComponent>()) wave.push_back(hit);
        return isDue;
    });
    if (wave.empty()) return;

    // Every hit of the wave carries this list, so it is filled before the first one is dealt. It
    // also contains cells that the damage context excludes below.
    auto& cells = *game.Make<std::vector<const Cell*>>();
    for (const PlannedHit& hit : wave) cells.push_back(hit.Cell);

    const auto* context = settings.DamageContext;
    for (const PlannedHit& hit : wave) {
        if (context && !context->CanDamage(*hit.Cell)) continue;
        const std::int32_t id = hit.Type == DamageType::Explosion ? damageId : siblingDamageId;
        const bool isApplied = Hit(hit.Cell, Damage(id, hit.Type, 1, settings.CustomData, {.Damaged = &cells}));
        // Gravity stops and OnCellDamage is called even if the hit damaged nothing; only the
        // signal Damaged depends on the result.
        LockGravity(hit.Cell, gravityLock);
        if (settings.OnCellDamage) settings.OnCellDamage(*hit.Cell);
        if (isApplied) Damaged.Raise(hit.Cell->Position());
    }
}

// Can run twice, after the countdown and again on release. The exchange leaves null behind, so the
// stability lock is released once, and a component that was never launched has none to release.
void IExplosionComponent::Finish() {
    state = State::Done;
    gravityLock->Release();
    if (stabilityLock) std::exchange(stabilityLock, nullptr)->Release();
}

void IExplosionComponent::AddState(StateDigest& digest) const {
    digest.Add(static_cast<int>(state));
    digest.Add(hits.size());
    digest.Add(settings.ReleaseDelay.Milliseconds());
}

void IExplosionComponent::OnRelease() { Finish(); }

} // namespace Puzzle::Match3

/*
 * Implements objects that are counted as they leave the board. An IAutoObjective sets its time of
 * death when it enters a cell, holds a stability lock until then, and dies in a later tick. Coins
 * instead wait for damage, and report how many there are.
 */
#include "match3/rules/objectives/Tokens.h"

#include "match3/rules/elements/GameCache.h"
#include "match3/rules/movement/Mass.h"
#include "match3/rules/movement/Move.h"
#include "match3/rules/movement/Stability.h"
#include "puzzle/game/StateDigest.h"
#include "puzzle/tools/ObjectControls.h"

namespace Puzzle::Match3 {

const std::shared_ptr<UserActionTokenCellObjectData>& UserActionTokenCellObjectData::Instance() {
    static const auto instance = std::make_shared<UserActionTokenCellObjectData>();
    return instance;
}

// Each new cell restarts the time: entering at 1000 with a SpawnTime of 600 gives 1600, and the
// first tick at or after that ends it. The lock is created once and then reused; a board without
// the stability component works without it.
void IAutoObjective::OnChangeOwner(Cell* oldOwner, Cell* newOwner) {
    ICellObject::OnChangeOwner(oldOwner, newOwner);
    if (!newOwner) return;
    dieAt = game.CurrentTime() + times.SpawnTime.Value();
    auto* stability = game.Board().GetComponent<IStabilityBoardComponent>();
    if (!stabilityLock && stability) stabilityLock = stability->CreateLock(this);
    if (stabilityLock) stabilityLock->Lock();
}

void IAutoObjective::OnTick(DeltaTime) {
    if (IsDead() || dieAt > game.CurrentTime()) return;
    if (stabilityLock) stabilityLock->Release();
    Die();
}

// Also frees the lock if the object is taken away before its time is up.
void IAutoObjective::OnRelease() {
    if (stabilityLock) stabilityLock->Release();
    ICellObject::OnRelease();
}

void IAutoObjective::AddState(StateDigest& digest) const { digest.Add(dieAt.Milliseconds); }

BonusCoin::BonusCoin(const Origin& origin) : Element(origin) {
    Add<IMoveCellObjectComponent>();
    Add<IMassCellObjectComponent>();
    Add<IHealthCellObjectComponent>(1, DefaultDamageApplicator(DamageType::Explosion | DamageType::MatchSibling));
    AddSeekerTargetByHealth();
}

void BonusCoin::OnInit() {
    Element::OnInit();
    const CellObjectCache& coins = game.Board().GetComponent<IGameCacheBoardComponent>()->GetCellObjectCache<BonusCoin>(
        std::string(BonusLevelCoinCellObjectData::Name));
    // Each coin listens to the shared cache, so a listener of any single coin learns the total.
    const auto notify = [this, &coins](ICellObject&) { ObjectsCountChanged.Raise(coins.Count()); };
    connections += coins.Added.Subscribe(notify);
    connections += coins.Removed.Subscribe(notify);
}

std::vector<std::shared_ptr<ICellObjectActions>> BonusLevelCoinCellObjectFeature::GetEditorActions(Game&) const {
    return {std::make_shared<OnOffCellObjectFeatureControl>(
        EntityType(), std::make_shared<BonusLevelCoinCellObjectData>(), "Монета")};
}

} // namespace Puzzle::Match3

/*
 * Carries a seeker from its hit or swap to its release. How it dies is kept in `mode`, which
 * OnMerged or SetLightingDieMode sets; the delays, the blast and the number of helicopters all
 * follow from it. It must therefore be settled before Die is called. OnDie launches the blast and
 * sets a timer for the helicopters, and the two run side by side. OnTick watches both and releases
 * the seeker when neither is left to wait for.
 */
#include "match3/rules/pieces/Seeker.h"

#include "match3/rules/elements/EditorCommands.h"
#include "match3/rules/finish/LevelFinishSequence.h"
#include "match3/rules/movement/GravityFlow.h"
#include "match3/rules/movement/Mass.h"
#include "match3/rules/movement/Move.h"
#include "match3/rules/pieces/Cargo.h"
#include "match3/rules/pieces/Helicopter.h"
#include "match3/rules/playing/PreGame.h"
#include "puzzle/game/StateDigest.h"

namespace Puzzle::Match3 {

void ColorlessSeekerCellObjectData::Serialize(OrderedSerializer::IOrderedSerializer& s) {
    // Version 0 stored a component here. It is still read, into a local that is then dropped, so
    // that the data after it is read from the right place. Version 1 stores nothing.
    std::shared_ptr<ShakableCellObjectComponentData> obsolete;
    if (s.Version() < 1) s.AddAny(obsolete);
}

IColorlessSeekerCellObject::IColorlessSeekerCellObject(const Origin& origin,
                                                       const ColorlessSeekerCellObjectFeature& feature)
    : SpecialPiece(origin), feature(feature), explosion(*Add<IExplosionComponent>()) {
    Add<IMassCellObjectComponent>();
    Add<IMoveCellObjectComponent>();
    Add<IHealthCellObjectComponent>(
        1, DefaultDamageApplicator(DamageType::Explosion | DamageType::DoubleTap | DamageType::Swipe, {false, false}));
    Add<IShakableCellObjectComponent>();
    auto* fusion = Add<IFusionCellObjectComponent>();
    // The seeker itself has to accept bombs and rockets: the test that a rocket sets in
    // AllowFusionWithRocketsAndBombs knows rockets and bombs, but no seekers.
    fusion->SetFuseCriteria([](const ICellObject& other) {
        return dynamic_cast<const IColorlessSeekerCellObject*>(&other) ||
               dynamic_cast<const IColorlessBombCellObject*>(&other) ||
               dynamic_cast<const IColorlessRocketCellObject*>(&other);
    });
    Add<IRichSeekerTargetCellObjectComponent>();
    HoldTurnWhenPlayed();
    connections +=
        fusion->Merged.Subscribe([this](ICellObject& other, bool isFirstRole) { OnMerged(other, isFirstRole); });
    connections += explosion.Damaged.Subscribe([this](CellPosition cell) { Damaged.Raise(cell); });
}

DeltaTime IColorlessSeekerCellObject::SpawnTime() const { return feature.SpawnTimeout.Value(); }

void IColorlessSeekerCellObject::SetLightingDieMode() {
    mode = DieMode::Lighting;
    // HoldTurnWhenPlayed reacts to taps and swipes, and a seeker in this mode may have had
    // neither, so the hold is taken here.
    HoldTurn();
}

void IColorlessSeekerCellObject::OnMerged(ICellObject& other, bool isFirstRole) {
    HoldTurn();
    // None makes Explode and Spawn do nothing. Of two swapped seekers, the one with the first role
    // stays at None and the other becomes Doubled, so there is one blast and one group of
    // helicopters instead of two.
    mode = DieMode::None;
    isCargoOnTop = !isFirstRole;
    if (dynamic_cast<const IColorlessSeekerCellObject*>(&other)) {
        if (!isFirstRole) mode = DieMode::Doubled;
    } else if (auto* bomb = dynamic_cast<IColorlessBombCellObject*>(&other)) {
        // The cargo gets its own copy of the bomb's data, so it doesn't depend on the bomb, which
        // is used up by the merge. The same holds for the rocket below.
        cargo = std::make_shared<ColorlessSeekerCargoBombCellObjectData>(
            std::make_shared<ColorlessBombCellObjectData>(bomb->Data()));
    } else if (auto* rocket = dynamic_cast<IColorlessRocketCellObject*>(&other)) {
        cargo = std::make_shared<ColorlessSeekerCargoRocketCellObjectData>(
            std::make_shared<ColorlessRocketCellObjectData>(rocket->Data()));
    }
    if (cargo) {
        mode = DieMode::Cargo;
        // With the first role, the blast and the helicopter start from the partner's cell.
        // Otherwise spawnCell stays null, which means the seeker's own cell.
        if (isFirstRole) spawnCell = other.Owner();
    }
    if (mode != DieMode::None) {
        // Here the mode is Doubled or Cargo. Both cells stay closed until the blast, by default
        // for 150 ms, so nothing falls into them before it.
        const DeltaTime lockDuration = (cargo ? feature.CargoExplodeTimeout : feature.DoubleExplodeTimeout).Value();
        for (Cell* cell : {Owner(), other.Owner()}) LockGravity(cell, lockDuration);
    }
    // Comes last, since OnDie reads the mode, the cargo and the cell that were set above.
    Die();
}

DeltaTime IColorlessSeekerCellObject::Choose(const ValueRef<DeltaTime>& plain, const ValueRef<DeltaTime>& doubled,
                                             const ValueRef<DeltaTime>& withCargo) const {
    // Default, None and Lighting share the plain setting.
    return (mode == DieMode::Doubled ? doubled : mode == DieMode::Cargo ? withCargo : plain).Value();
}

void IColorlessSeekerCellObject::OnDie() {
    // This lock never opens: the dying seeker must stay where it is, because Spawn still uses its
    // cell.
    GetComponent<IMoveCellObjectComponent>()->AddLock(ForeverLock::Instance());
    CloseCell(Choose(feature.ReleaseTimeout, feature.DoubleReleaseTimeout, feature.CargoReleaseTimeout));
    HoldBoard();
    After(Choose(feature.SpawnTimeout, feature.DoubleSpawnTimeout, feature.CargoSpawnTimeout), "Spawn",
          [this] { Spawn(); });
    // Called at once because the blast has its own delay. With the default settings, a plain
    // seeker hits after 20 ms and sends its helicopter after 150.
    Explode();
}

void IColorlessSeekerCellObject::Explode() {
    const auto* finish = game.Board().GetComponent<ILevelFinishSequenceBoardComponent>();
    // If the blast isn't launched, explosion.IsStarted() stays false, and OnTick relies on that to
    // release the seeker without it.
    if (mode == DieMode::None || mode == DieMode::Lighting || (finish && finish->IsActive())) return;
    const bool isDoubled = mode == DieMode::Doubled;
    explosion.Launch(
        {.Pattern = Offsets2D::FromRadiusSquare(1),
         .Delay = Choose(feature.ExplodeTimeout, feature.DoubleExplodeTimeout, feature.CargoExplodeTimeout),
         .Center = spawnCell,
         .Shake = {Offsets2D::FromRadiusSquare(5),
                   Choose(feature.ShakeTimeout, feature.DoubleShakeTimeout, feature.CargoShakeTimeout),
                   DeltaTime::Zero,
                   {isDoubled ? "DoubleColorlessSeeker" : "ColorlessSeeker"},
                   isDoubled ? 6 : 4}});
}

void IColorlessSeekerCellObject::Spawn() {
    // Set before the early return, or a seeker with mode None would never be released by OnTick.
    hasSpawned = true;
    if (mode == DieMode::None) return;
    const auto* boosters = game.Board().GetComponent<PreBoostersBoardComponent>();
    const bool isBoosted = boosters && boosters->ColorSeekerBoosterIsActive;
    // Two swapped seekers send 3 helicopters, or 5 with the booster; otherwise it is 1, or 2 with
    // the booster. A cargo never comes with Doubled, so a boosted seeker with a cargo sends one
    // loaded helicopter and one empty.
    const int count = mode == DieMode::Doubled ? (isBoosted ? 5 : 3) : (isBoosted ? 2 : 1);
    Cell& from = spawnCell ? *spawnCell : *Owner();
    for (int index = 0; index < count; ++index) {
        const HelicopterLaunch launch{index, count, HoldsTurn()};
        ICellObject* helicopter =
            cargo && !(index == 1 && count == 2) // the additional helicopter has no cargo
                ? game.Factory().Build(ColorlessHelicopterWithCargoInstanceCellObjectData(launch, cargo, isCargoOnTop))
                : game.Factory().Build(ColorlessHelicopterInstanceCellObjectData(launch));
        // A helicopter is linked to its seeker only if it flies alone; in a group, Base is left as
        // it was built.
        if (count == 1) dynamic_cast<IHelicopter&>(*helicopter).Base = this;
        from.Attach(*helicopter);
    }
}

void IColorlessSeekerCellObject::OnTick(DeltaTime dt) {
    SpecialPiece::OnTick(dt);
    if (!IsDead()) return;
    Wake(); // the explosion must be watched, even if no action of After() is left
    // Both parts must be over, in either order. A blast that was never launched doesn't count, so
    // then the helicopters alone decide.
    if (hasSpawned && (!explosion.IsStarted() || explosion.IsDone())) Release();
}

void IColorlessSeekerCellObject::AddState(StateDigest& digest) const {
    // The digest takes the number of the mode, so reordering DieMode changes digests.
    digest.Add(static_cast<int>(mode));
    digest.Add(hasSpawned);
}

void ColorlessSeekerCellObjectFeature::Serialize(OrderedSerializer::IOrderedSerializer& s) {
    CellObjectFeature::Serialize(s);
    s.AddAny(SpawnTimeout, ExplodeTimeout, ReleaseTimeout, ShakeTimeout);
    // From here on, the shake time comes before the release time, while the plain settings above
    // have them the other way round. Stored data depends on both orders.
    s.AddAny(DoubleSpawnTimeout, DoubleExplodeTimeout, DoubleShakeTimeout, DoubleReleaseTimeout);
    s.AddAny(CargoSpawnTimeout, CargoExplodeTimeout, CargoShakeTimeout, CargoReleaseTimeout);
}

std::vector<std::shared_ptr<ICellObjectActions>> ColorlessSeekerCellObjectFeature::GetEditorActions(Game&) const {
    return {std::make_shared<BonusOnOffCellObjectFeatureControl>(
        EntityType(), std::make_shared<ColorlessSeekerCellObjectData>(), "Вертолет", BonusEntityTypeIdArray)};
}

} // namespace Puzzle::Match3

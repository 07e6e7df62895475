/*
 * Runs the artifact from its collection to the last hit. OnReceived attaches a number of birds to
 * the artifact's own cell, and getting that first cell makes each bird take off. TakeOff picks and
 * reserves a target, builds the path and schedules HitTarget for its end, which frees the
 * reservation, deals the damage and ends the bird. The flight time is derived from the path
 * length, so waiting is also expressed as length.
 */
#include "match3/rules/mechanisms/BirdArtifact.h"

#include "match3/rules/composition/RulesSettings.h"
#include "match3/rules/elements/SpawnCountSetting.h"
#include "match3/rules/movement/GravityFlow.h"
#include "match3/rules/objectives/TargetsManager.h"
#include "puzzle/editor/EditorValues.h"
#include "puzzle/movement/Path.h"
#include "puzzle/tools/ObjectControls.h"
#include "puzzle/values/FixedMath.h"

#include <algorithm>

namespace Puzzle::Match3 {

DeltaTime IBirdArtifactCellObject::ReceiveDelay() const { return feature.BeeHiveCellObjectModel->SpawnBeeDelay(); }

void IBirdArtifactCellObject::OnReceived() {
    const int count = game.Board().GetComponent<IBirdArtifactBoardComponent>()->SpawnCount();
    // The loop number becomes the bird's Index, which sets how long it waits before flying. If the
    // factory builds nothing, that number is skipped and the others keep their turns.
    for (int i = 0; i < count; ++i)
        if (ICellObject* bird = game.Factory().Build(BirdArtifactProjectileCellObjectData(1, i)))
            Owner()->Attach(*bird);
}

void IBirdArtifactCellObject::OnDie() {
    // One duration serves both locks, so gravity and the cell are held for the same time. They are
    // set before the base class handles the death.
    const DeltaTime stay = feature.BeeHiveCellObjectModel->DeathDuration();
    LockGravity(Owner(), stay);
    if (Owner()) Owner()->LockByDelay(stay);
    EntityOf::OnDie();
}

void BirdArtifactCellObjectFeature::Serialize(OrderedSerializer::IOrderedSerializer& s) {
    CellObjectFeature::Serialize(s);
    s.AddAny(BeeHiveCellObjectModel);
}

void BirdArtifactCellObjectFeature::CheckGameState(const Game& game, ProblemList& reporter) const {
    CellObjectFeature::CheckGameState(game, reporter);
    CheckReceivers(game, BirdArtifactCellObjectData::Name,
                   "You are not allowed to put artifact receiver and bee hive in the same cell",
                   "No artifact receiver for Bee-Hive was added on board", reporter);
}

std::vector<FeatureControl> BirdArtifactCellObjectFeature::GetEditorControls(Game&) const {
    FeatureControl control({Id(), 0},
                           std::make_shared<OnOffCellObjectFeatureControl>(
                               EntityType(), std::make_shared<BirdArtifactCellObjectData>(), "Кот (артефакт)"));
    control.GlobalActions =
        std::make_shared<SpawnCountSetting<IBirdArtifactBoardComponent, BirdArtifactBoardComponentData>>(
            std::string(BirdArtifactCellObjectData::Name), "Настройка улья", "Кол-во пчел",
            std::make_shared<AbstractData::IntType>(0, BirdArtifactBoardComponentData::MaxSpawnCount, 3));
    return {control};
}

// The birds

IBirdArtifactProjectileCellObject::IBirdArtifactProjectileCellObject(
    const Origin& origin, const BirdArtifactProjectileCellObjectFeature& feature)
    : SpecialPiece(origin, 25), feature(feature) {}

void IBirdArtifactProjectileCellObject::OnChangeOwner(Cell* oldOwner, Cell* newOwner) {
    SpecialPiece::OnChangeOwner(oldOwner, newOwner);
    // Only the step from no cell to a cell starts the flight. A move between cells or a removal
    // must not start a second one.
    if (!oldOwner && newOwner) TakeOff(*newOwner);
}

void IBirdArtifactProjectileCellObject::TakeOff(const Cell& from) {
    // Lasts until OnDie calls Release(), so the bird has to die on every path, even without a
    // target.
    HoldBoard();
    auto& targets = *game.Board().GetComponent<ITargetsManagerBoardComponent>();
    // Asks for a single target without randomness. If the list is empty, the bird heads for cell
    // 0, 0.
    const auto best = targets.GetPrioritizedTargetsList(1, {}, /*isRandom*/ false);
    target = game.Board().GetCell(best.empty() ? CellPosition{0, 0} : best.front());
    if (target) targets.ReserveCell(target->Position());

    // It hovers, then flies in an arc.
    const BeeProjectileCellObjectModel& model = *feature.BeeProjectileCellObjectModel;
    const Fixed angle = Fixed(model.StartAngle) * FixedMath::Deg2Rad;
    const FixedVector2 heading{FixedMath::Cos(angle), FixedMath::Sin(angle)};
    const CellOffset way = target ? target->Position() - from.Position() : CellOffset::Zero;
    // Milliseconds to seconds, growing with the index: with Delay 200 and DelayBetweenBeeSpawn
    // 100, the bird with Index 3 waits (200 + 300) / 1000 = 0.5 s.
    const Fixed wait(model.Delay + model.DelayBetweenBeeSpawn * Index(), 1000);
    // Height of the bend above the start, capped below by the board height: way.Y 3 plus a random
    // 4 gives 7, but 6 on a board of height 6.
    const int lift = way.Y + game.GetRandom(model.MinYOffset, model.MaxYOffset);
    // For a target in the same column the control point moves one cell aside; otherwise all three
    // points would share one X and the arc would be a straight line.
    const Bezier2Path arc({{}, {way.X == 0 ? -1 : 0, std::min(lift, game.Board().Height())}, {way.X, way.Y}});
    path = std::make_shared<ComplexPath>(
        std::vector<PathPart>{std::make_shared<PointPath>(FixedVector2(), heading, model.Speed() * wait),
                              std::make_shared<LerpPath>(arc, 50)});
    // The hover counts as speed times wait in length, so one division covers both parts. At speed
    // 8, a wait of 0.5 s adds 4; with an arc of 12 that is 16 * 1000 / 8 = 2000 ms.
    time = DeltaTime((path->GetLength() * 1000 / model.Speed()).ToInt());
    After(time + NextTick, "hit", [this] { HitTarget(); });
}

void IBirdArtifactProjectileCellObject::HitTarget() {
    if (target) {
        game.Board().GetComponent<ITargetsManagerBoardComponent>()->ReleaseCell(target->Position());
        Hit(target, Damage(game, DamageType::Explosion, Data().Damage));
    }
    Die();
}

void BirdArtifactProjectileCellObjectFeature::Serialize(OrderedSerializer::IOrderedSerializer& s) {
    CellObjectFeature::Serialize(s);
    s.AddAny(BeeProjectileCellObjectModel);
}

} // namespace Puzzle::Match3

/*
 * Turns hits on a house into pieces for a level goal. The damage applicator reports a hit without
 * lowering health, and the subscription in SetUp adds it to a counter. OnTick moves hits one at a
 * time into a queue of release times, and ReleasePiece builds the piece when its time comes. When
 * the goal reaches zero, the remaining hits are dropped and the queue is emptied at once.
 * CheckBirdHouse makes sure that a level has either both the house and its goal or neither.
 */
#include "match3/rules/mechanisms/BirdHouse.h"

#include "match3/rules/movement/Mass.h"
#include "match3/rules/movement/Stability.h"
#include "match3/rules/objectives/LevelObjectives.h"
#include "match3/rules/objectives/Objective.h"
#include "puzzle/diagnostics/ProblemList.h"
#include "puzzle/game/StateDigest.h"

#include <algorithm>

namespace Puzzle::Match3 {

DamageResult BirdHouseDamageApplicator::Apply(std::int32_t&, Damage& damage) {
    if (canDamage && !canDamage()) return DamageResult::DamageNotApplied;
    // Has to be worked out before the value is cleared below. Damage of a wrong type is cleared
    // too, but does not count as a hit.
    const bool isCounted = HasAny(damageTypes, damage.Type) && damage.Value > 0;
    damage.Value = 0;
    damage.CustomData = nullptr;
    return isCounted ? DamageResult::DamageAppliedAndStopped : DamageResult::DamageNotApplied;
}

void BirdHouseSettings::SerializeDamageTypes(OrderedSerializer::IOrderedSerializer& s) {
    std::vector<std::int64_t> types;
    // Stores the flags as a list of single bits, so a mask of 5 becomes 1 and 4. The loop stops at
    // Fireball, so a flag with a higher value would be left out.
    for (std::int64_t type = 1; type <= static_cast<std::int64_t>(DamageType::Fireball); type *= 2)
        if (HasAny(DamageTypes, static_cast<DamageType>(type))) types.push_back(type);
    s.AddAny(types);
    if (s.IsWriter()) return;
    DamageTypes = DamageType::Invalid;
    for (const std::int64_t type : types) DamageTypes = DamageTypes | static_cast<DamageType>(type);
}

void IBirdHouseCellObject::SetUp(const BirdHouseSettings& newSettings) {
    settings = &newSettings;
    // The health of 1 is never used up, because the applicator ignores it. Only the DamageApplied
    // event matters, and it feeds the hit counter.
    const auto* health = Add<IHealthCellObjectComponent>(
        1, BirdHouseDamageApplicator(settings->DamageTypes, [this] { return CanDamage(); }));
    connections += health->DamageApplied.Subscribe([this](auto&&...) {
        ++hits;
        Wake();
    });
    Add<IMassCellObjectComponent>();
    Add<IRichSeekerTargetCellObjectComponent>();
    PinCell();
    RefuseProtection();
}

bool IBirdHouseCellObject::CanDamage() const { return goal && goal->Progress() > 0; }

// Adds up hits and queued pieces over all houses with the same goal. With 3 still needed, one
// house with a hit and a queued piece and another with one hit make 3, so the result is true.
// CanDamage() comes before the last comparison because it also rules out a null goal.
bool IBirdHouseCellObject::IsAtWork() const {
    int pendingPieces = 0;
    for (const Cell& cell : std::as_const(game).Board().AllCells())
        if (const auto* house = cell.GetFirstObject<IBirdHouseCellObject>(); house && house->goal == goal)
            pendingPieces += house->hits + static_cast<int>(house->releaseTimes.size());
    return pendingPieces > 0 && CanDamage() && pendingPieces >= goal->Progress();
}

void IBirdHouseCellObject::OnInit() {
    IElement::OnInit();
    if (game.IsEditorMode()) return;
    const std::string_view piece = MakePiece()->TypeId();
    for (const ILevelObjective* objective :
         game.Board().GetComponent<ILevelObjectivesBoardComponent>()->ObjectivesToWin())
        if (!goal && TypeIdOf(objective->EntityData()) == piece) goal = objective;
    if (goal) connections += goal->Updated.Subscribe([this](auto&&...) { Wake(); });

    // Set one full period back, so the first hit does not have to wait.
    lastPieceTime = game.CurrentTime() - settings->ScoreSpawnPeriod.Value();
    // Drawn once per house, so houses hit at the same moment release at different times. The upper
    // bound is kept at 1 or more even if the setting is zero.
    delay = DeltaTime(game.GetRandom(0, std::max(settings->DesyncTimoutRange.Value().Milliseconds(), 1)));
    stabilityLock = game.Board().GetComponent<IStabilityBoardComponent>()->CreateLock(this);

    // Only one seeker at a time aims at the element while its goal needs more hits than are on their way.
    auto& seekerTarget = *GetComponent<IRichSeekerTargetCellObjectComponent>();
    // With 3 still needed, the callback gives false for 2 hits ahead and true for 3. Without a
    // goal it gives false.
    seekerTarget.BeginWithLastLayer(std::make_shared<RichSeekerLayerValidator>(
        *this, [this](int hitsAhead) { return goal && goal->Progress() - hitsAhead < 1; }));
    seekerTarget.SetLayer(1);
}

void IBirdHouseCellObject::OnRelease() {
    if (stabilityLock) stabilityLock->Release();
    IElement::OnRelease();
}

void IBirdHouseCellObject::OnTick(DeltaTime dt) {
    IElement::OnTick(dt);
    if (game.IsEditorMode()) return;
    const Time now = game.CurrentTime();
    const bool isGoalReached = goal && goal->Progress() == 0;
    if (isGoalReached) hits = 0;
    while (!releaseTimes.empty() && (isGoalReached || releaseTimes.front() <= now)) ReleasePiece();
    // At most one hit per period enters the queue. With a period of 300, three hits at time 1000
    // enter at about 1000, 1300 and 1600, and each is released after the delay. Since the delay is
    // fixed, the queue stays sorted and its front is the earliest.
    if (hits > 0 && lastPieceTime + settings->ScoreSpawnPeriod.Value() <= now) {
        --hits;
        lastPieceTime = now;
        releaseTimes.push_back(now + delay);
    }
    // The flag makes this happen once, although the goal stays at zero on later ticks.
    if (isGoalReached && !isComplete) {
        isComplete = true;
        GetComponent<IRichSeekerTargetCellObjectComponent>()->SetLayer(0);
        if (settings->DestroyAfterObjectiveFinished) return Die();
        ScoreEnded.Raise();
    }
    // The lock is on only while pieces wait in the queue, so the board does not count as settled
    // before they are out.
    stabilityLock->SetState(!releaseTimes.empty());
    if (hits == 0 && releaseTimes.empty())
        Rest();
    else
        Wake();
}

void IBirdHouseCellObject::ReleasePiece() {
    // Removed first, so the loop in OnTick moves on even if no piece can be built.
    releaseTimes.erase(releaseTimes.begin());
    if (ICellObject* piece = game.Factory().Build(*MakePiece())) Owner()->Attach(*piece);
    Score.Raise();
}

void IBirdHouseCellObject::AddState(StateDigest& digest) const {
    IElement::AddState(digest);
    digest.Add(hits);
    digest.Add(static_cast<int>(releaseTimes.size()));
}

void CheckBirdHouse(const Game& game, const EntityTypeId& house, const EntityTypeId& piece, ProblemList& reporter) {
    const auto* objectives = game.Board().GetComponent<ILevelObjectivesBoardComponent>();
    // A goal with an initial value of zero does not count as one.
    const bool hasGoal = objectives && std::ranges::any_of(objectives->ObjectivesToWin(), [&](const auto* objective) {
                             return TypeIdOf(objective->EntityData()) == piece.Id && objective->InitialValue() > 0;
                         });
    bool hasHouse = false;
    for (const Cell& cell : game.Board().AllCells())
        for (const ICellObject* object : cell.Objects()) hasHouse |= object->TypeId() == house;
    if (hasHouse && !hasGoal) reporter.Error(house.Id + " требует наличие в целях " + piece.ToString() + "!");
    if (hasGoal && !hasHouse) reporter.Error("В целях есть " + piece.ToString() + ", но на поле его нет!");
}

} // namespace Puzzle::Match3

/*
 * Turns hits into a load level and then into a volley of chips. The health component reports
 * damage to Load, which raises the grade and, at MaxGrade, sets the number of chips to shoot.
 * OnTick then shoots them one at a time through TrySpawnNext and lands them through FinishFlights.
 * The grade falls back to 0 with the last chip, so the cycle repeats until Close ends it. Ticks
 * have no effect without the cache from OnInit, which isn't created in the editor.
 */
#include "match3/rules/generators/CannonChips.h"

#include "match3/rules/board/Chip.h"
#include "match3/rules/elements/GameCache.h"
#include "match3/rules/matching/ShuffleIgnore.h"
#include "match3/rules/movement/Mass.h"
#include "match3/rules/objectives/LevelObjectives.h"
#include "match3/rules/objectives/Objective.h"
#include "match3/rules/objectives/TargetsManager.h"
#include "match3/rules/spawning/Issuance.h"
#include "puzzle/game/StateDigest.h"
#include "puzzle/tools/ObjectControls.h"

#include <algorithm>
#include <utility>

namespace Puzzle::Match3 {

void CannonChipsCellObjectData::Serialize(OrderedSerializer::IOrderedSerializer& s) {
    s.AddAny(Health, MaxHealth);
    if (s.Version() >= 1) s.AddAny(Direction);
}

ICannonChipsCellObject::ICannonChipsCellObject(const Origin& origin, const CannonChipsCellObjectFeature& feature)
    : Element(origin, 1), feature(feature) {
    auto* health =
        Add<IHealthCellObjectComponent>(1, InfinityHealthDamageApplicator(feature.DamageTypes, /*isBlocking*/ true));
    Add<IMassCellObjectComponent>();
    Add<IRichSeekerTargetCellObjectComponent>();
    PinCell();
    RefuseProtection();
    RefuseUselessHammer([this](CellOffset) { return grade == this->feature.MaxGrade; });
    connections += health->DamageApplied.Subscribe(
        [this](const auto&, const Damage& damage) { Load(damage.Value + 1 /*subtracted by the applicator*/); });
}

void ICannonChipsCellObject::OnInit() {
    Element::OnInit();
    if (game.IsEditorMode()) return;
    Board& board = game.Board();
    // Only the first goal that contains the target object is kept. Without such a goal, the cannon
    // never closes and never gives the colour back to reshuffles.
    if (const auto* objectives = board.GetComponent<ILevelObjectivesBoardComponent>())
        for (const ILevelObjective* objective : objectives->ObjectivesToWin())
            if (!goal && objective->EntityData().Contains(*feature.TargetObjectData)) goal = objective;
    chipsOfTargetColor = &board.GetComponent<IGameCacheBoardComponent>()->ConstructActiveCellObjectCache(
        [color = feature.TargetColor](const ICellObject& object) {
            const auto* chip = dynamic_cast<const IChipCellObject*>(&object);
            return chip && chip->Color() == color;
        });
    if (auto* shuffle = board.GetComponent<IShuffleIgnoreBoardComponent>()) {
        shuffle->AddColor(feature.TargetColor);
        isColorIgnored = true;
    }
    // Accepts hits only as far as they still load the cannon: at grade 1 of 3, two are accepted
    // and three are not. A closed cannon has grade -1 and accepts none.
    GetComponent<IRichSeekerTargetCellObjectComponent>()->BeginWithFirstLayer(
        std::make_shared<RichSeekerLayerValidator>(
            *this, [this](int hits) { return grade >= 0 && grade + hits <= this->feature.MaxGrade; }));
}

void ICannonChipsCellObject::SetGrade(int newGrade, int seekerLayer) {
    grade = newGrade;
    GetComponent<IRichSeekerTargetCellObjectComponent>()->SetLayer(seekerLayer);
    GradeUpdated.Raise();
}

void ICannonChipsCellObject::Load(int hits) {
    if (grade == Closed) return;
    const int newGrade = std::min(grade + std::max(hits, 1), feature.MaxGrade);
    // A volley is ordered once. Hits that come while it is being shot find the grade at its cap
    // and readyToSpawnCount above 0, so they are lost, not saved for the next volley.
    if (newGrade == feature.MaxGrade && readyToSpawnCount < 1) {
        readyToSpawnCount = feature.TargetCount;
        isAboutToShoot = true;
    }
    SetGrade(newGrade, std::min(newGrade, 2));
}

void ICannonChipsCellObject::Close() {
    constexpr int LeastImportantLayer = 3;
    // Closed must be set before the hit below: if that hit reaches the cannon itself, Load ignores
    // it. Chips in flight still land, but those not yet shot stay unshot, since OnTick shoots only
    // while the grade isn't Closed.
    SetGrade(Closed, LeastImportantLayer);
    Hit(Owner(), Damage(game, DamageType::Explosion, 0)); // can only damage something that lies over the cannon
    if (auto* targetsManager = game.Board().GetComponent<ITargetsManagerBoardComponent>())
        targetsManager->ReserveCell(Owner()->Position());
    GetComponent<IHealthCellObjectComponent>()->LockStack.AddLock(ForeverLock::Instance());
}

void ICannonChipsCellObject::OnTick(DeltaTime dt) {
    if (!chipsOfTargetColor || !Owner()) return;
    FinishFlights();
    if (isColorIgnored && goal && goal->Progress() < 1) {
        game.Board().GetComponent<IShuffleIgnoreBoardComponent>()->RemoveColor(feature.TargetColor);
        isColorIgnored = false;
    }
    if (grade != Closed && goal && chipsOfTargetColor->Count() >= goal->Progress()) Close();

    // True only until the first chip of a volley has left. With the default delays, that chip
    // needs 400 ms on the timer and each later one 100 ms. If the first attempt fails, the timer
    // restarts and the full 400 ms apply again.
    const bool isLoaded = readyToSpawnCount >= feature.TargetCount && grade >= feature.MaxGrade;
    timeSinceShot += dt;
    if (timeSinceShot < feature.SpawnDelay.Value() + (isLoaded ? feature.ShootDelay.Value() : DeltaTime::Zero)) return;
    timeSinceShot = DeltaTime::Zero;
    isAboutToShoot = false;
    const bool hasShot = grade != Closed && readyToSpawnCount > 0 && TrySpawnNext();
    // Signals mark changes only. A series ends with the next attempt that shoots nothing, so after
    // its last chip, not together with it.
    if (hasShot == isShooting) return;
    isShooting = hasShot;
    if (hasShot)
        SpawnSequenceStarted.Raise();
    else
        SpawnSequenceEnded.Raise();
}

bool ICannonChipsCellObject::TrySpawnNext() {
    auto* issuance = game.Board().GetComponent<ICellObjectCustomIssuanceBoardComponent>();
    auto lock = std::make_shared<ReleasableLock>();
    const auto [oldChip, chip] = issuance->TryIssueImmediateFromPosition(*feature.TargetObjectData, lock);
    // The count of chips to shoot is still untouched here, so a later tick tries again.
    if (!chip) return false;
    // One lock is shared by the cells of all flying chips, and FinishFlights releases it when no
    // flight is left.
    if (!volleyLock) volleyLock = std::make_shared<ReleasableLock>();
    chip->Owner()->TryLock(volleyLock);
    if (oldChip) issuance->ReserveChip(*oldChip);

    const DeltaTime flightTime = feature.FlyTime.Value();
    flights.push_back({game.CurrentTime() + flightTime, oldChip, std::move(lock)});
    const bool isFirst = readyToSpawnCount-- == feature.TargetCount;
    if (isFirst) Shoot.Raise();
    Spawn.Raise(*chip, flightTime);
    if (readyToSpawnCount < 1) SetGrade(0, 0);
    return true;
}

void ICannonChipsCellObject::FinishFlights() {
    // Flights are stored in order of launch, so the loop stops at the first one still in the air.
    // Once the cannon is released, they all finish without waiting for their time.
    while (!flights.empty() && (IsReleased() || flights.front().Arrival <= game.CurrentTime())) {
        const Flight flight = std::move(flights.front());
        flights.erase(flights.begin());
        flight.Lock->Release();
        if (!flight.OldChip) continue;
        // The old chip may have been released during the flight. Then it must not die again, but
        // its reservation still has to be given up.
        if (!flight.OldChip->IsReleased()) flight.OldChip->Die();
        game.Board().GetComponent<ICellObjectCustomIssuanceBoardComponent>()->ReleaseReservedChip(*flight.OldChip);
    }
    if (flights.empty() && volleyLock) std::exchange(volleyLock, nullptr)->Release();
}

void ICannonChipsCellObject::OnRelease() {
    FinishFlights();
    Element::OnRelease();
}

void ICannonChipsCellObject::AddState(StateDigest& digest) const {
    digest.Add(grade);
    digest.Add(readyToSpawnCount);
    digest.Add(timeSinceShot.Milliseconds());
    digest.Add(flights.size());
}

void CannonChipsCellObjectFeature::Serialize(OrderedSerializer::IOrderedSerializer& s) {
    s.AddAny(FlyTime); // first, because it was once the only field
    CellObjectFeature::Serialize(s);
    s.AddAny(MaxGrade, TargetCount, SpawnDelay, ShootDelay, TargetObjectData, TargetColor, DamageTypes);
    // OnInit and TrySpawnNext dereference this pointer, so stored rules that name no object get a
    // red chip when they are read.
    if (!s.IsWriter() && !TargetObjectData) TargetObjectData = std::make_shared<ChipCellObjectData>(ColorEnum::Red);
}

std::vector<std::shared_ptr<ICellObjectActions>> CannonChipsCellObjectFeature::GetEditorActions(Game&) const {
    const auto tool = [&](Direction direction, const char* hint) {
        return std::make_shared<OnOffCellObjectFeatureControl>(
            EntityType(), std::make_shared<CannonChipsCellObjectData>(1, direction), hint);
    };
    return {tool(Direction::Right, "Пушка красная (вправо)"), tool(Direction::Left, "Пушка красная (влево)")};
}

} // namespace Puzzle::Match3

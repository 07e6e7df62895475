/*
 * Counts hits on the clock as a grade and destroys it once the grade exceeds `MaxGrade`. The
 * health component takes the hits but loses nothing, so OnHit() does the counting and also notes
 * whether the hit keeps the bird awake in this turn. Changes of the board's status then use that
 * note to reset the grade or start afresh. SetGrade() keeps the seeker layer equal to the grade.
 */
#include "match3/rules/mechanisms/ClockWithBird.h"

#include "match3/rules/boosters/JesterCap.h"
#include "match3/rules/movement/Mass.h"
#include "match3/rules/movement/Move.h"
#include "match3/rules/objectives/TargetsManager.h"
#include "match3/rules/playing/BoardStatus.h"
#include "puzzle/game/StateDigest.h"

#include <algorithm>

namespace Puzzle::Match3 {

IClockWithBirdCellObject::IClockWithBirdCellObject(const Origin& origin, const ClockWithBirdCellObjectFeature& feature)
    : Element(origin), feature(feature) {
    Add<IMassCellObjectComponent>(true);
    Add<IMoveCellObjectComponent>();
    const auto* health = Add<IHealthCellObjectComponent>(
        Data().Health, InfinityHealthDamageApplicator(DamageType::Explosion | DamageType::MatchSibling));
    connections +=
        health->DamageApplied.Subscribe([this](auto& health, const Damage& damage) { OnHit(health, damage); });
    seekerTarget = Add<IRichSeekerTargetCellObjectComponent>();
    PinCell();
    CloseCellsAfterDeath();
    RefuseUselessHammer([this](CellOffset) { return grade > MaxGrade; });
}

void IClockWithBirdCellObject::OnInit() {
    Element::OnInit();
    // Without the subscriptions below, `targets` stays null in the editor; only OnStatusChanged()
    // reads it, and it isn't called there.
    if (game.IsEditorMode()) return;
    seekerTarget->BeginWithLastLayer(
        std::make_shared<RichSeekerLayerValidator>(*this, [this](int hits) { return grade + hits <= MaxGrade; }));
    seekerTarget->SetLayer(grade);
    targets = game.Board().GetComponent<ITargetsManagerBoardComponent>();
    const auto* status = game.Board().GetComponent<IBoardStatusBoardComponent>();
    connections += status->StatusChanged.Subscribe([this](BoardStatus, BoardStatus now) { OnStatusChanged(now); });
    if (const auto* jesterCap = game.Board().GetComponent<IJesterCapBoosterBoardComponent>())
        connections += jesterCap->Activated.Subscribe(
            [this, status] { isJesterCapUsed |= status->Status() == BoardStatus::DoNothing; });
}

void IClockWithBirdCellObject::OnHit(const IHealthCellObjectComponent& health, const Damage& damage) {
    if (grade > MaxGrade) return;
    DamageApplied.Raise(health, damage);
    // A hit with neither custom data nor an inflictor still raises the grade, but doesn't keep the
    // bird awake.
    const bool hasSource = damage.CustomData || damage.Inflictor != DamageInflictor();
    isHitInTurn |= hasSource && !IsByBooster(damage);
    const int strength = damage.Value + 1; // the applicator has subtracted one point
    // The upper limit stops the grade at `MaxGrade` + 1. At grade 0, a remaining value of 4 gives
    // strength 5, which is cut to 2. Single steps let listeners see 0 to 1 and then 1 to 2.
    for (int i = std::clamp(strength, 1, MaxGrade - grade + 1); i > 0; --i) SetGrade(grade + 1);
    if (grade > MaxGrade) After(feature.ReleaseTime.Value(), "die", [this] { Die(); });
}

bool IClockWithBirdCellObject::IsByBooster(const Damage& damage) const {
    if (!damage.CustomData) return isJesterCapUsed; // the hit doesn't name its source
    const auto* data = dynamic_cast<const DefaultCustomData*>(damage.CustomData);
    return data && dynamic_cast<const IBooster*>(data->Source);
}

void IClockWithBirdCellObject::SetGrade(int newGrade) {
    const int oldGrade = std::exchange(grade, newGrade);
    seekerTarget->SetLayer(grade);
    if (oldGrade != grade) OnGradeChanged.Raise(grade, oldGrade);
}

void IClockWithBirdCellObject::OnStatusChanged(BoardStatus status) {
    if (status == BoardStatus::DoNothing) isHitInTurn = false;
    if (status == BoardStatus::PlayerTurn) isJesterCapUsed = false;
    const bool mayFallAsleep = status == BoardStatus::PlayerTurnEnd && !isHitInTurn && grade <= MaxGrade;
    // A reserved cell keeps its grade, as does a clock that is waiting for its delayed death.
    if (mayFallAsleep && !targets->IsReserved(Owner()->Position())) SetGrade(0);
}

/// The clock only leaves the board after enough hits.
void IClockWithBirdCellObject::OnDie() {
    if (grade > MaxGrade) Element::OnDie();
}

void IClockWithBirdCellObject::AddState(StateDigest& digest) const {
    Element::AddState(digest);
    digest.Add(grade);
    digest.Add(isHitInTurn);
}

} // namespace Puzzle::Match3

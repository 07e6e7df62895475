#include "match3/rules/events/Announcements.h"

#include "match3/rules/events/EventNotification.h"
#include "match3/rules/guide/Guide.h"
#include "match3/rules/objectives/LevelObjectives.h"
#include "match3/rules/objectives/Objective.h"
#include "match3/rules/pieces/ColorLightning.h"
#include "match3/rules/playing/UserInputLock.h"
#include "puzzle/game/StateDigest.h"

#include <algorithm>
#include <utility>

namespace Puzzle::Match3 {

namespace {

constexpr int leastMoves = 10; // that a level is left with

void SetMoves(Board& board, const std::function<int(int)>& change) {
    if (ILevelObjective* moves = board.GetComponent<ILevelObjectivesBoardComponent>()->UserActionObjective())
        moves->SetProgressExternal(change(moves->Progress()), false);
}

} // namespace

void IAnnouncement::Begin(DeltaTime duration, std::function<void()> newOnEnd) {
    onEnd = std::move(newOnEnd);
    left = duration;
    Owner()->GetComponent<IUserInputLockBoardComponent>()->TryAddLock(inputLock);
    Wake();
}

void IAnnouncement::Complete() {
    if (!onEnd) return;
    inputLock->Release();
    std::exchange(onEnd, nullptr)();
}

void IAnnouncement::Tick(DeltaTime dt) {
    if (!onEnd) return Rest();
    left -= dt;
    if (left <= DeltaTime::Zero) Complete();
}

void IAnnouncement::AddState(StateDigest& digest) const {
    digest.Add(static_cast<bool>(onEnd));
    digest.Add(left.Milliseconds());
}

void IPersonalRewardBoardComponent::Process(const ICommand& command) {
    if (dynamic_cast<const PersonalRewardConsumeCommand*>(&command)) {
        GiveMoves();
        return Complete();
    }
    const auto* init = dynamic_cast<const PersonalRewardInitCommand*>(&command);
    if (!init) return;
    additionalMoves = init->AdditionalMoves;
    if (init->ReducedMoves > 0)
        SetMoves(*Owner(), [&](int moves) { return std::max(moves - init->ReducedMoves, leastMoves); });
}

DeltaTime IPersonalRewardBoardComponent::MovesDelay() const { return feature.MovesDelay.Value(); }

void IPersonalRewardBoardComponent::ProcessOnGameStart(std::function<void()> onProcessEnd) {
    if (additionalMoves < 1) return onProcessEnd();
    const auto* guide = Owner()->GetComponent<IGuideBoardComponent>();
    untilMoves = MovesDelay();
    Begin((guide && guide->HasTutorial() ? feature.DurationBeforeGuide : feature.Duration).Value(),
          std::move(onProcessEnd));
    Show.Raise(additionalMoves);
}

void IPersonalRewardBoardComponent::GiveMoves() {
    if (std::exchange(untilMoves, DeltaTime::Zero) > DeltaTime::Zero)
        SetMoves(*Owner(), [this](int moves) { return moves + additionalMoves; });
}

void IPersonalRewardBoardComponent::Tick(DeltaTime dt) {
    IAnnouncement::Tick(dt);
    if (untilMoves <= DeltaTime::Zero) return;
    Wake(); // though play may have begun
    if (untilMoves <= dt)
        GiveMoves();
    else
        untilMoves -= dt;
}

void IPersonalRewardBoardComponent::AddState(StateDigest& digest) const {
    IAnnouncement::AddState(digest);
    digest.Add(additionalMoves);
    if (untilMoves > DeltaTime::Zero) digest.Add(untilMoves.Milliseconds());
}

void PersonalRewardComponentFeature::Serialize(OrderedSerializer::IOrderedSerializer& s) {
    CommandedBoardComponentFeature::Serialize(s);
    if (s.Version() >= 1) s.AddAny(MovesDelay, Duration, DurationBeforeGuide);
}

void IPvpEventBoardComponent::Process(const ICommand& command) {
    if (dynamic_cast<const PvpEventCompleteCommand*>(&command)) return Complete();
    const auto* init = dynamic_cast<const PvpEventInitCommand*>(&command);
    if (!init) return;
    isActive = init->IsActive;
    auto* notifications = Owner()->GetComponent<IEventNotificationBoardComponent>();
    if (isActive && notifications)
        notifications->RegisterEventObject(EventNotificationType::Pvp,
                                           std::make_shared<ColorLightningCellObjectData>());
}

void IPvpEventBoardComponent::ProcessOnGameStart(std::function<void()> onProcessEnd) {
    if (!isActive) return onProcessEnd();
    Begin(Duration, std::move(onProcessEnd));
    Show.Raise();
}

void IPvpEventBoardComponent::AddState(StateDigest& digest) const {
    IAnnouncement::AddState(digest);
    digest.Add(isActive);
}

} // namespace Puzzle::Match3

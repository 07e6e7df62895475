/*
 * Holds back the start of a game until an announcement is over. Init commands store what to
 * announce; ProcessOnGameStart() then calls its callback at once if there is nothing to show, or
 * hands it to Begin() and raises Show. A later consume or complete command leads to Complete(),
 * which runs the callback. An init command must therefore be processed before the game starts, or
 * its announcement is skipped.
 */
#include "match3/rules/events/Announcements.h"

#include "match3/rules/events/EventNotification.h"
#include "match3/rules/objectives/LevelObjectives.h"
#include "match3/rules/objectives/Objective.h"
#include "match3/rules/pieces/ColorLightning.h"
#include "match3/rules/playing/UserInputLock.h"
#include "puzzle/game/StateDigest.h"

#include <algorithm>
#include <stdexcept>
#include <utility>

namespace Puzzle::Match3 {

void IAnnouncement::Complete() {
    // The member is cleared before the call, so a second Complete() does nothing, and a callback
    // that begins another announcement doesn't have it wiped afterwards.
    if (const auto callback = std::exchange(onEnd, nullptr)) callback();
}

void IAnnouncement::AddState(StateDigest& digest) const { digest.Add(static_cast<bool>(onEnd)); }

void IPersonalRewardBoardComponent::Process(const ICommand& command) {
    constexpr int minMoves = 10; // events leave at least this many; a level that has fewer gets this many, too
    if (dynamic_cast<const PersonalRewardConsumeCommand*>(&command)) {
        inputLock->Release();
        return Complete();
    }
    const auto* init = dynamic_cast<const PersonalRewardInitCommand*>(&command);
    if (!init) return;
    // Stored before the return below, so that a command can bring additional moves without
    // reducing any.
    additionalMoves = init->AdditionalMoves;
    if (init->ReducedMoves <= 0) return;
    auto* objectives = Owner()->GetComponent<ILevelObjectivesBoardComponent>();
    if (!objectives) throw std::logic_error("The rules have no objectives");
    // With 25 moves left and a reduction of 5, 20 remain; with 12 left, the result would be 7 and
    // is raised to 10.
    if (ILevelObjective* moves = objectives->UserActionObjective())
        moves->SetProgressExternal(std::max(moves->Progress() - init->ReducedMoves, minMoves), false);
}

void IPersonalRewardBoardComponent::ProcessOnGameStart(std::function<void()> onProcessEnd) {
    if (additionalMoves < 1) return onProcessEnd();
    // The lock and the callback come before Show, so that a listener which ends the announcement
    // at once finds both in place.
    Owner()->GetComponent<IUserInputLockBoardComponent>()->TryAddLock(inputLock);
    Begin(std::move(onProcessEnd));
    Show.Raise(additionalMoves);
}

void IPersonalRewardBoardComponent::AddState(StateDigest& digest) const {
    IAnnouncement::AddState(digest);
    digest.Add(additionalMoves);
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
    Begin(std::move(onProcessEnd));
    Show.Raise();
}

void IPvpEventBoardComponent::AddState(StateDigest& digest) const {
    IAnnouncement::AddState(digest);
    digest.Add(isActive);
}

} // namespace Puzzle::Match3

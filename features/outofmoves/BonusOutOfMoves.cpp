/*
 * Counts how often a player runs out of moves on a level and turns that count into additional
 * moves for a purchase. LevelStarted() fixes the rules for the level in the save, the events
 * subscribed in Begin() raise or clear the failure count, and GetAdditionalMoves() computes the
 * moves from both. A flag in the save links showing the offer with its outcome: the next spent
 * move clears it, while leaving the offer turns it into a failure.
 */
#include "features/outofmoves/BonusOutOfMoves.h"

#include "app/shop/Shop.h"
#include "engine/app/Log.h"
#include "meta/match3/DodiMetaGame.h"
#include "meta/match3/Match3Progress.h"
#include "ui/states/GameStateManager.h"

#include <algorithm>

namespace Dodi {

// With AttemptsAvailability 3, MovesCountPerStep 2 and MaxMovesCount 5, two failures give 0 moves,
// three give 2, four give 4, and five give 5, because 6 exceeds the maximum.
int BonusOutOfMovesInfo::MovesAfter(int attempts, int level) const {
    if (!IsAvailable || level < LevelAvailability || attempts < AttemptsAvailability) return 0;
    constexpr std::int64_t MaxMoves = 1'000'000; // the config may have any numbers
    // The +1 makes the first sufficient number of failures count as a full step. The 64-bit type
    // keeps the difference and the product below from overflowing, even with extreme 32-bit
    // numbers.
    const std::int64_t steps = std::int64_t{attempts} - AttemptsAvailability + 1;
    const auto moves = std::min<std::int64_t>(MovesCountPerStep * steps, MaxMovesCount);
    // A negative step or maximum from the config ends up as 0 here, so the result never takes
    // moves away.
    return static_cast<int>(std::clamp<std::int64_t>(moves, 0, MaxMoves));
}

/// The fields have no limits, because saves contain this record, too: one with a number that an older version of the
/// game has accepted could not be read any more.
void BonusOutOfMovesInfo::Describe(Base::Fields& f) {
    f("SegmentId", SegmentId)("IsAvailable", IsAvailable)("LevelAvailability", LevelAvailability);
    f("AttemptsAvailability", AttemptsAvailability)("MovesCountPerStep", MovesCountPerStep);
    f("MaxMovesCount", MaxMovesCount);
}

void ABBonusOutOfMovesConfig::Describe(Base::Fields& f) {
    ControllerConfig::Describe(f);
    REMOTE_FIELDS(f, bonusOutOfMovesInfos, defaultBonusOutOfMovesInfo);
}

void BonusOutOfMovesStorage::Describe(Base::Fields& f) {
    f("Attempt", Attempt)("Level", Level)("Segment", Segment)("Info", Info);
    f("AdditionalMovesBought", AdditionalMovesBought)("AdditionalMovesSawn", AdditionalMovesSawn);
    f("IsFreeIncreasingAvailable", IsFreeIncreasingAvailable);
}

static void LogAttempt(int attempt) { Engine::Log::Message("BonusMoves - " + std::to_string(attempt)); }

/// Forgets the failures if the feature was turned off, so that it starts anew when it is back.
void BonusOutOfMovesFeatureController::Resume() {
    if (!IsNeedToBeActive() && save.Info) ResetSave();
}

void BonusOutOfMovesFeatureController::Begin() {
    OnOfferLeft(); // the game may have been closed while the offer was open
    // Subscriptions left from an earlier Begin() would count each failure twice.
    events.Clear();
    events += game.match3.OnLevelStarted.Subscribe([this] { LevelStarted(); });
    events += game.match3.OnMatch3LevelEnd.Subscribe([this](bool hasWon) {
        if (hasWon) ResetSave();
    });
    events += game.match3.OnMatch3LevelFinish.Subscribe([this](const std::string& reason, int result, int turnsLeft) {
        // CountFailure() also clears the offer flag, so a later return to the home screen does not
        // count the same failure again.
        if (reason == "game" && result == 0 && turnsLeft < 1) CountFailure();
    });
    events += game.states.GameStateChanged.Subscribe([this](GameState state) {
        if (state == GameState::Design) OnOfferLeft();
    });
    events += game.match3.OnOutOfMovesShowed.Subscribe([this](int moves) {
        // While no additional moves are due, the flag stays unset, and failures are counted only
        // through OnMatch3LevelFinish.
        if (GetAdditionalMoves() == 0) return;
        save.IsFreeIncreasingAvailable = moves == 0;
        ++save.AdditionalMovesSawn;
        MarkForSaving();
    });
    events += game.match3.OnMoveSpent.Subscribe([this] {
        // The exchange returns the old value, so only the first move after an offer marks the
        // save.
        if (std::exchange(save.IsFreeIncreasingAvailable, false)) MarkForSaving();
    });
}

void BonusOutOfMovesFeatureController::End() {
    events.Clear();
    ResetSave();
}

void BonusOutOfMovesFeatureController::LevelStarted() {
    const int level = game.progress.GetActiveBranchLevelNumber();
    // Another attempt at the same level keeps the failures and the rules.
    if (save.Level != level) ResetSave();
    save.Level = level;
    // The copy in the save keeps the rules stable between attempts, even if the config or the
    // player's bank segment changes meanwhile.
    if (!save.Info) {
        if (const BankSegment* segment = game.shop.bank.CurrentSegment()) save.Segment = segment->ID;
        const auto& infos = config.bonusOutOfMovesInfos;
        const auto info = std::ranges::find(infos, save.Segment, &BonusOutOfMovesInfo::SegmentId);
        save.Info = info == infos.end() ? config.defaultBonusOutOfMovesInfo : *info;
    }
    save.AdditionalMovesBought = save.AdditionalMovesSawn = 0;
    save.IsFreeIncreasingAvailable = false;
    MarkForSaving();
}

/// Counts a failure if the player has left the offer of more moves. Leaving a level earlier is no failure.
void BonusOutOfMovesFeatureController::OnOfferLeft() {
    if (save.IsFreeIncreasingAvailable) CountFailure();
}

void BonusOutOfMovesFeatureController::CountFailure() {
    save.IsFreeIncreasingAvailable = false;
    ++save.Attempt;
    MarkForSaving();
    LogAttempt(save.Attempt);
}

void BonusOutOfMovesFeatureController::ResetSave() const {
    save = {};
    MarkForSaving();
    LogAttempt(save.Attempt);
}

std::vector<DeveloperCommand> BonusOutOfMovesFeatureController::DeveloperCommands() {
    std::vector<DeveloperCommand> commands;
    for (const int attempts : {0, 3, 10})
        commands.push_back(
            {Base::Format("Failed {0} times", attempts), [this, attempts] { Cheat_ChangeAttempts(attempts); }});
    return commands;
}

// Changes only the counter. Without rules stored by LevelStarted(), GetAdditionalMoves() still
// returns 0.
void BonusOutOfMovesFeatureController::Cheat_ChangeAttempts(int attempts) {
    ForceStart();
    if (!Activated()) return;
    save.Attempt = attempts;
    MarkForSaving();
}

int BonusOutOfMovesFeatureController::GetAdditionalMoves() const {
    return save.Info ? save.Info->MovesAfter(save.Attempt, game.progress.GetMainBranchLevelNumber()) : 0;
}

void BonusOutOfMovesFeatureController::MarkAdditionalMovesBoughtState() {
    if (GetAdditionalMoves() == 0) return;
    ++save.AdditionalMovesBought;
    MarkForSaving();
    LogAttempt(save.Attempt);
}

} // namespace Dodi

/*
 * Keeps level numbers and attempts for each branch, and the outcome of the last attempt, in one
 * storage item. Every setter changes the data through Data() and then marks it for saving with
 * Save(); code that edits Data() directly has to do the same. Attempts belong to the active
 * branch, so SetActiveBranch() decides which counter is read and written.
 */
#include "meta/match3/Match3Progress.h"

#include "app/storage/StorageManager.h"

namespace Dodi {

void LevelOutcome::Describe(Base::Fields& f) {
    f("CurrentLevelDifficulty", CurrentLevelDifficulty)("IsFirstLossOfTheDayLevel", IsFirstLossOfTheDayLevel)(
        "IsFirstLossOf6HoursLevel", IsFirstLossOf6HoursLevel)("CurrentAttemptWinStatus", CurrentAttemptWinStatus)(
        "FirstLossOfTheDayAttemptTime", FirstLossOfTheDayAttemptTime)("FirstLossOf6HoursAttemptTime",
                                                                      FirstLossOf6HoursAttemptTime);
}

void Match3Storage::Describe(Base::Fields& f) {
    f("BranchLevels", BranchLevels)("LevelAttempts", LevelAttempts)("CurrentLevelData", CurrentLevelData);
    constexpr Base::FieldMarks countLimits{.atLeast = 0, .atMost = 1'000'000'000}; // so that counting on can't overflow
    f("Match3LevelsPlayed", Match3LevelsPlayed, countLimits)("OverallDaysPlayed", OverallDaysPlayed, countLimits);
    f("BankLevelPlayed", BankLevelPlayed);
}

Match3Storage& Match3Progress::Data() { return Storage::GetOrCreate<Match3Storage>(); }
void Match3Progress::Save() { Storage::MarkForSaving<Match3Storage>(); }

int Match3Progress::GetLevelNumber(const std::string& branch) const {
    const auto& levels = Data().BranchLevels;
    const auto found = levels.find(branch);
    // A branch without an entry counts as being at level 1; find() keeps the lookup from creating
    // one.
    return found == levels.end() ? 1 : found->second;
}

void Match3Progress::SetLevelNumber(int levelNumber, const std::string& branch) {
    // An unchanged number neither saves nor raises the signal. Listeners run last, so they already
    // read the new number.
    if (levelNumber == GetLevelNumber(branch)) return;
    Data().BranchLevels[branch] = levelNumber;
    Save();
    OnLevelNumberChanged.Raise(levelNumber);
}

int Match3Progress::GetCurrentLevelAttempt() const {
    const auto& attempts = Data().LevelAttempts;
    const auto found = attempts.find(activeBranch);
    return found == attempts.end() ? 0 : found->second;
}

void Match3Progress::SetCurrentLevelAttempt(int count) {
    Data().LevelAttempts[activeBranch] = count;
    Save();
}

void Match3Progress::AddCurrentLevelData(int difficulty, Base::DateTime now, bool hasWon) {
    LevelOutcome& outcome = Data().CurrentLevelData;
    // Returns true for the first loss in a period of so many hours. The next loss after it begins a new period.
    const auto noteFirstLoss = [&](Base::DateTime& periodStart, double hours) {
        // A period runs from its first loss, not from the latest one. With 6 hours and a loss at
        // 10:00, a loss at 15:00 is not a first one, nor is one at exactly 16:00, but one at 16:01
        // is and starts a new period. A win yields false and leaves the start alone.
        const bool isFirstLoss = !hasWon && periodStart + Base::TimeSpan::FromHours(hours) < now;
        if (isFirstLoss) periodStart = now;
        return isFirstLoss;
    };
    // The cast checks nothing, so the numbers of the rules' difficulties have to agree with those
    // of LevelDifficulty.
    outcome.CurrentLevelDifficulty = static_cast<LevelDifficulty>(difficulty);
    outcome.CurrentAttemptWinStatus = hasWon;
    outcome.IsFirstLossOfTheDayLevel = noteFirstLoss(outcome.FirstLossOfTheDayAttemptTime, 24);
    outcome.IsFirstLossOf6HoursLevel = noteFirstLoss(outcome.FirstLossOf6HoursAttemptTime, 6);
    Save();
}

int Match3Progress::GetAverageLevelsPerDay() const {
    const Match3Storage& data = Data();
    // Avoids dividing by zero before the first counted day. The division rounds down: 7 levels in
    // 2 days give 3.
    return data.OverallDaysPlayed < 1 ? 0 : data.Match3LevelsPlayed / data.OverallDaysPlayed;
}

} // namespace Dodi

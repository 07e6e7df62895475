/*
 * Offers conditions a set of variables about the player's levels and losses, and stores which
 * level a trigger was last asked about. The constructor registers a function under each name, so a
 * value is worked out only when a condition asks for it. Asking for M3BeforeSuperDifficultLevel
 * can also write: it notes the level for the asking trigger in TriggersStorage and compares such
 * notes with the one made at each level change.
 */
#include "meta/match3/LevelVariables.h"

#include "app/storage/StorageManager.h"

#include <algorithm>
#include <optional>

namespace Dodi {

// --- TriggersStorage

void TriggersStorage::AddTrigger(const std::string& trigger, const TriggerData& data) {
    auto& list = Triggers[trigger];
    // A trigger has at most one entry for each id: a known id gets the new value, so repeated
    // calls don't make the list grow.
    const auto found = std::ranges::find(list, data.id, &TriggerData::id);
    if (found == list.end())
        list.push_back(data);
    else
        found->value = data.value;
    Storage::MarkForSaving<TriggersStorage>();
}

void TriggersStorage::RemoveTriggersDataById(const std::string& trigger) {
    // Removes the entries of the trigger for all data ids, not just one.
    Triggers.erase(trigger);
    Storage::MarkForSaving<TriggersStorage>();
}

bool TriggersStorage::CheckTriggers(const std::string& firstTrigger, const std::string& secondTrigger,
                                    std::string_view dataId) const {
    const auto find = [&](const std::string& trigger) -> const std::string* {
        const auto list = Triggers.find(trigger);
        if (list == Triggers.end()) return nullptr;
        const auto found = std::ranges::find(list->second, dataId, &TriggerData::id);
        return found == list->second.end() ? nullptr : &found->value;
    };
    const std::string *a = find(firstTrigger), *b = find(secondTrigger);
    // A missing entry never counts as equal, not even if both are missing.
    return a && b && *a == *b;
}

// --- LevelVariables

namespace {

// Both names are keys in the saved data. If they changed, earlier entries would no longer be
// found.
const std::string LevelChanging = "LevelChangingTriggerId";
constexpr const char* LevelData = "LevelChangingTriggerDataId";

void Remember(const std::string& trigger, int level) {
    Storage::GetOrCreate<TriggersStorage>().AddTrigger(trigger, {LevelData, std::to_string(level)});
}

/// Variable for a lost level. Without `difficulty` any level counts.
struct Loss {
    const char* name;
    std::optional<LevelDifficulty> difficulty;
    bool LevelOutcome::*flag = nullptr; // has to be set, too: the loss is the first one for some time
};
constexpr Loss Losses[] = {
    {"M3LevelLoss", {}},
    {"M3SimpleLevelLoss", LevelDifficulty::Simple},
    {"M3DifficultLevelLoss", LevelDifficulty::Hard},
    {"M3SuperDifficultLevelLoss", LevelDifficulty::SuperHard},
    {"M3FirstLossOfTheDay", {}, &LevelOutcome::IsFirstLossOfTheDayLevel},
    {"M3DifficultLevelFirstLossOfTheDay", LevelDifficulty::Hard, &LevelOutcome::IsFirstLossOfTheDayLevel},
    {"M3FirstLossOf6Hours", {}, &LevelOutcome::IsFirstLossOf6HoursLevel},
};

bool HasLost(const Loss& loss) {
    const LevelOutcome& outcome = Match3Progress::Data().CurrentLevelData;
    // Without a difficulty, the current one is compared with itself and passes. An entry for Hard
    // fails if the current level is Simple.
    return !outcome.CurrentAttemptWinStatus && (!loss.flag || outcome.*loss.flag) &&
           loss.difficulty.value_or(outcome.CurrentLevelDifficulty) == outcome.CurrentLevelDifficulty;
}

} // namespace

LevelVariables::LevelVariables(ConditionVariables& variables, Match3Progress& progress, DifficultyOf newDifficultyOf)
    : progress(progress), difficultyOf(std::move(newDifficultyOf)) {
    // Notes the new level under a trigger of its own, against which TakeSuperHardAhead() checks
    // the other triggers.
    levelChanges = progress.OnLevelNumberChanged.Subscribe([](int level) { Remember(LevelChanging, level); });
    // Capturing by reference works beyond the loop because `loss` refers to an element of the
    // static array and not to a copy.
    for (const Loss& loss : Losses) variables[loss.name] = [&loss](auto&) { return HasLost(loss); };
    // Without `this->` the name would mean the constructor's parameter, which the lambda doesn't
    // capture.
    variables["M3CurrentLevel"] = [this](auto&) { return this->progress.GetMainBranchLevelNumber(); };
    variables["AverageLevelsPerDay"] = [this](auto&) {
        return static_cast<float>(this->progress.GetAverageLevelsPerDay());
    };
    variables["M3AfterSuperDifficultLevel"] = [this](auto&) {
        // Asks about the level before the current one. On level 1 that is 0, which IsSuperHard()
        // answers with false without calling difficultyOf().
        return IsSuperHard(this->progress.GetActiveBranchLevelNumber() - 1);
    };
    variables["M3BeforeSuperDifficultLevel"] = [this](const ConditionData& data) {
        return TakeSuperHardAhead(data.triggerId);
    };
}

bool LevelVariables::IsSuperHard(int level) const {
    return level > 0 && difficultyOf(level) == Puzzle::Match3::DifficultyType::SuperHard;
}

bool LevelVariables::TakeSuperHardAhead(const std::string& triggerId) const {
    const int level = progress.GetActiveBranchLevelNumber();
    // Without a trigger there is nothing to note, so the answer can be repeated.
    if (triggerId.empty()) return IsSuperHard(level);
    // Lets a trigger get a true answer only once for a level. Say the change to level 12 was
    // noted: the first question finds no 12 for the trigger, notes it and answers by difficulty;
    // the second finds 12 in both places and returns false. After the change to 13 the notes
    // differ, and the trigger is answered again.
    if (Storage::GetOrCreate<TriggersStorage>().CheckTriggers(triggerId, LevelChanging, LevelData)) return false;
    // Noted before the difficulty is known, so levels that aren't super hard are noted as well.
    Remember(triggerId, level);
    return IsSuperHard(level);
}

} // namespace Dodi

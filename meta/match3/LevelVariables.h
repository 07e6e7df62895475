#pragma once

#include "app/conditions/ConditionsChecker.h"
#include "match3/rules/objectives/LevelType.h"
#include "meta/match3/Match3Progress.h"

#include <vector>

namespace Dodi {

/// Remembers values from the moment at which something happened, such as the number of the level.
class TriggersStorage final : public StorageItem {
public:
    static constexpr std::string_view StorageTypeName = "TriggerStorage";
    static constexpr int StorageVersion = 1;

    struct TriggerData {
        std::string id, value;
        void Describe(Base::Fields& f) { f("id", id)("value", value); }
    };
    std::map<std::string, std::vector<TriggerData>> Triggers;

    void AddTrigger(const std::string& trigger, const TriggerData& data);
    /// Returns true if both triggers have remembered the same value under `dataId`.
    bool CheckTriggers(const std::string& firstTrigger, const std::string& secondTrigger,
                       std::string_view dataId) const;
    void RemoveTriggersDataById(const std::string& trigger);

    void Describe(Base::Fields& f) override { f("Triggers", Triggers); }
};

/// Lets the conditions of offers ask about the player's levels: how the last one ended, and how hard the next one is. A
/// condition with a trigger id finds each super hard level only once.
class LevelVariables {
public:
    /// Returns the difficulty of a level of the active branch; simple after the last level.
    using DifficultyOf = std::function<Puzzle::Match3::DifficultyType(int levelNumber)>;

    LevelVariables(ConditionVariables& variables, Match3Progress& progress, DifficultyOf difficultyOf);
    LevelVariables(const LevelVariables&) = delete;

private:
    /// Returns true if the next level is super hard. With a trigger id, returns true only once for each level, and
    /// saves that the condition has asked.
    bool TakeSuperHardAhead(const std::string& triggerId) const;
    bool IsSuperHard(int level) const;

    const Match3Progress& progress;
    const DifficultyOf difficultyOf;
    Base::Connection levelChanges;
};

} // namespace Dodi

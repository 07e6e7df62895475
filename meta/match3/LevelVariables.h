#pragma once

#include "app/conditions/ConditionsChecker.h"
#include "match3/rules/objectives/LevelType.h"
#include "meta/match3/Match3Progress.h"

#include <vector>

namespace Dodi {

/// Marks that remember how things stood when something happened.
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
    /// Both remember the same.
    bool CheckTriggers(const std::string& one, const std::string& other, std::string_view dataId) const;
    void RemoveTriggersDataById(const std::string& trigger);

    void Describe(Base::Fields& f) override { f("Triggers", Triggers); }
};

/// Lets conditions ask about the levels of the player: how the last one has ended, and how hard the next one is. Who
/// asks for an offer hears of a very hard level once.
class LevelVariables {
public:
    /// Of a level of the active branch; a simple one where the levels end.
    using DifficultyOf = std::function<Puzzle::Match3::DifficultyType(int levelNumber)>;

    LevelVariables(ConditionVariables& variables, Match3Progress& progress, DifficultyOf difficultyOf);
    LevelVariables(const LevelVariables&) = delete;

private:
    bool IsBeforeSuperHard(const std::string& triggerId) const;
    bool IsSuperHard(int level) const;

    const Match3Progress& progress;
    const DifficultyOf difficultyOf;
    Base::Connection levelChanges;
};

} // namespace Dodi

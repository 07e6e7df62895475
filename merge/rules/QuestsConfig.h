#pragma once

#include "engine/content/Config.h"
#include "merge/rules/SaveData.h"

#include <map>

namespace MergeGame {

/// How a chain chooses its next quest. Common: in the order of the config. All others are automatic: Fillers prefers
/// quests for which the player has items already, Paywalls those whose items the shop sells. FillersMaxLevel only takes
/// quests whose items are all on the board.
enum class QuestItemType : std::int32_t { None, Common, Fillers, Paywalls, FillersMaxLevel };
ENUM_NAMES(QuestItemType, None, Common, Fillers, Paywalls, FillersMaxLevel);

/// Number of items of one kind.
struct QuestTarget {
    ObjectType Type = ObjectType::None;
    int Stage = 0, Count = 1;

    void Describe(Base::Fields& f) {
        f("ObjectType", Type);
        FIELDS(f, Stage, Count);
    }
};

struct QuestRewards {
    int EnergyRewardAmount = 0, CamerasRewardAmount = 0;
    std::vector<QuestTarget> StackItemReward; // the player gets one of each; `Count` is ignored

    void Describe(Base::Fields& f) { FIELDS(f, EnergyRewardAmount, CamerasRewardAmount, StackItemReward); }
};

/// Quest with the wanted items and its rewards.
struct TargetStageList {
    std::vector<QuestTarget> StageList;
    QuestRewards Rewards;
    int RandomWeight = 1; // for the random choice of automatic chains

    void Describe(Base::Fields& f) { FIELDS(f, StageList, Rewards, RandomWeight); }
};

/// Chain of quests that come one after the other. Automatic chains choose a quest that suits the board.
class QuestConfig final : public Engine::Config {
public:
    std::string ChainID; // empty: the name of the file
    QuestItemType Kind = QuestItemType::Common;
    std::vector<TargetStageList> Targets;

    void Describe(Base::Fields& f) override {
        FIELDS(f, ChainID);
        f("QuestItemType", Kind);
        FIELDS(f, Targets);
    }
    void Loaded() override {
        if (ChainID.empty()) ChainID = name;
    }
};

/// Conditions for the start of a chain.
struct QuestQueue {
    std::shared_ptr<QuestConfig> QuestChainConfig;
    std::vector<std::shared_ptr<QuestConfig>> CompletedChainsToStartCurrent; // all must be completed
    std::vector<std::shared_ptr<QuestConfig>> ChainsToTryStart;              // when this chain is completed
    /// ResetCompletionOnStart: the chain starts again from its beginning, whatever is completed.
    /// ResetAllCompletionOnStart: also forgets the progress of all other chains.
    bool ResetCompletionOnStart = false, ResetAllCompletionOnStart = false;

    void Describe(Base::Fields& f) {
        FIELDS(f, QuestChainConfig, CompletedChainsToStartCurrent, ChainsToTryStart, ResetCompletionOnStart,
               ResetAllCompletionOnStart);
    }
};

/// Conditions for an automatic chain.
struct AutoQuestsData {
    std::shared_ptr<QuestConfig> questsPool;
    /// The chain starts after this number of completed quests of all chains, and at this level of the season pass.
    int minQuestsForStart = 0, minBattlePassLevelForStart = 0;
    /// After minQuestsForCooldown quests, the chain pauses for `cooldown` seconds.
    bool isCooldownAvailable = true;
    int minQuestsForCooldown = 0;
    float cooldown = 0;

    void Describe(Base::Fields& f) {
        FIELDS(f, questsPool, minQuestsForStart, minBattlePassLevelForStart, isCooldownAvailable, minQuestsForCooldown,
               cooldown);
    }
};

class QuestsConfig final : public Engine::Config {
public:
    /// Level of the season pass from which merges may create items in bubbles.
    int BattlePassLevelForBubble = 5;
    std::vector<QuestQueue> QuestConfigs; // a new game starts with the first one
    std::vector<AutoQuestsData> AllData;  // one for each automatic kind

    void Describe(Base::Fields& f) override {
        FIELDS(f, BattlePassLevelForBubble, QuestConfigs);
        f("AutoQuestsConfig", AllData);
    }
    void Loaded() override;
};

// --- saved data

struct QuestsSave {
    struct QuestSaveInfo {
        std::string ChainID;
        bool IsActive = false;
        int CurrentStage = 0;
        bool IsCompleted = false;

        void Describe(Base::Fields& f) {
            f("ChainID", ChainID)("IsActive", IsActive)("CurrentStage", CurrentStage, ACount);
            f("IsCompleted", IsCompleted);
        }
    };
    struct AutoQuestSaveData {
        int passedInIterationCount = 0; // completed quests since the last cooldown
        Base::DateTime cooldownFinishTime;
        bool isCooldownActive = false;
        std::optional<TargetStageList> savedQuest; // the active one

        void Describe(Base::Fields& f) {
            f("passedInIterationCount", passedInIterationCount, ACount)("cooldownFinishTime", cooldownFinishTime);
            f("isCooldownActive", isCooldownActive)("savedQuest", savedQuest);
        }
    };
    std::vector<QuestSaveInfo> QuestSaveInfos;
    int PassedQuestsCount = 0;
    std::map<QuestItemType, AutoQuestSaveData> AutoQuestsSaves;

    void Describe(Base::Fields& f) {
        f("QuestSaveInfos", QuestSaveInfos)("PassedQuestsCount", PassedQuestsCount, ACount);
        f("AutoQuestsSaves", AutoQuestsSaves);
    }
};

struct QuestsData {
    QuestsSave Save;
    void Describe(Base::Fields& f) { f("Save", Save); }
};

} // namespace MergeGame

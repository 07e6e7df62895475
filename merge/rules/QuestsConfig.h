#pragma once

#include "engine/content/Config.h"
#include "merge/rules/SaveData.h"

#include <map>

namespace MergeGame {

enum class QuestItemType : std::int32_t { None, Common, Fillers, Paywalls, FillersMaxLevel };
ENUM_NAMES(QuestItemType, None, Common, Fillers, Paywalls, FillersMaxLevel);

/// So many items of one kind.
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
    std::vector<QuestTarget> StackItemReward; // one of each

    void Describe(Base::Fields& f) { FIELDS(f, EnergyRewardAmount, CamerasRewardAmount, StackItemReward); }
};

/// One quest: what is wanted, and what it brings.
struct TargetStageList {
    std::vector<QuestTarget> StageList;
    QuestRewards Rewards;
    int RandomWeight = 1; // among those that an automatic chain chooses from

    void Describe(Base::Fields& f) { FIELDS(f, StageList, Rewards, RandomWeight); }
};

/// Quests that come one after the other. Those of an automatic chain come as they fit the board.
class QuestConfig final : public Engine::Config {
public:
    std::string ChainID; // without one it is called as its file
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

/// When a chain begins.
struct QuestQueue {
    std::shared_ptr<QuestConfig> QuestChainConfig;
    std::vector<std::shared_ptr<QuestConfig>> CompletedChainsToStartCurrent; // must have come first
    std::vector<std::shared_ptr<QuestConfig>> ChainsToTryStart;              // when this one is done
    /// It begins anew, whatever came first; and so do all the others.
    bool ResetCompletionOnStart = false, ResetAllCompletionOnStart = false;

    void Describe(Base::Fields& f) {
        FIELDS(f, QuestChainConfig, CompletedChainsToStartCurrent, ChainsToTryStart, ResetCompletionOnStart,
               ResetAllCompletionOnStart);
    }
};

/// When an automatic chain is there.
struct AutoQuestsData {
    std::shared_ptr<QuestConfig> questsPool;
    int minQuestsForStart = 0, minBattlePassLevelForStart = 0;
    /// After so many of its quests it stays away for so many seconds.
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
    /// The level of the season pass from which merges may bring bubbles.
    int BattlePassLevelForBubble = 5;
    std::vector<QuestQueue> QuestConfigs; // the first one begins
    std::vector<AutoQuestsData> AllData;  // one for each automatic kind

    void Describe(Base::Fields& f) override {
        FIELDS(f, BattlePassLevelForBubble, QuestConfigs);
        f("AutoQuestsConfig", AllData);
    }
    void Loaded() override;
};

// --- what is saved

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
        int passedInIterationCount = 0;
        Base::DateTime cooldownFinishTime;
        bool isCooldownActive = false;
        std::optional<TargetStageList> savedQuest; // the present one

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

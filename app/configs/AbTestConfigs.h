#pragma once

#include "base/EnumNames.h"
#include "online/configs/FeatureConfig.h"

/// What is tried out on a part of the players before all get it.
namespace Dodi {

/// How the game begins for a new player.
class StartFlowFeature final : public ZephOnline::RemoteConfigWithInstance<StartFlowFeature> {
public:
    enum class StartFlowType : std::int32_t { SeveralMinigames, Minigame, Match3 };
    friend ENUM_NAMES(StartFlowType, SeveralMinigames, Minigame, Match3);

    StartFlowType FlowType = StartFlowType::SeveralMinigames;
    // With several minigames: how many quests are done before match-3 opens, and while how many the player is shown the
    // way to them.
    std::int32_t NoMatch3ChainLength = 3, MaxTaskTutorialQuestNumber = 2;

    void Describe(Base::Fields& f) override;
};

/// Which levels the player gets.
class Match3FutureRemoteConfig final : public ZephOnline::RemoteConfigWithInstance<Match3FutureRemoteConfig> {
public:
    static constexpr std::string_view Match3DefaultChain = "test"; // everybody has it

    std::string RulesId, Chain{Match3DefaultChain};
    // The server cannot change this: the folder on the web where newer levels are, if there is one.
    std::string Match3LevelsUrl;

    void Describe(Base::Fields& f) override;
};

struct AbQuestConfig {
    std::string QuestId;
    std::int32_t Price = 0; // in stars
    std::int32_t SoftCurrencyReward = 0, HardCurrencyReward = 0;

    void Describe(Base::Fields& f) { FIELDS(f, QuestId, Price, SoftCurrencyReward, HardCurrencyReward); }
};

/// The quests of a room, as JSON.
struct AbQuestGraphConfig {
    std::int32_t RoomType = 0;
    std::string Json;
    void Describe(Base::Fields& f) { f("RoomType", RoomType, {.atMost = 0x7fffffff})("Json", Json); }
};

class AbQuestsRemoteConfig final : public ZephOnline::RemoteConfigWithInstance<AbQuestsRemoteConfig> {
public:
    std::vector<AbQuestConfig> QuestConfigs;
    std::vector<AbQuestGraphConfig> QuestGraphConfigs;

    void Describe(Base::Fields& f) override;
};

} // namespace Dodi

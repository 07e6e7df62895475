#pragma once

#include "base/EnumNames.h"
#include "online/configs/FeatureConfig.h"

// Configs of A/B tests: settings that are tried out on a part of the players.
namespace Dodi {

/// How the game begins for a new player.
class StartFlowFeature final : public ZephOnline::RemoteConfigWithInstance<StartFlowFeature> {
public:
    enum class StartFlowType : std::int32_t { SeveralMinigames, Minigame, Match3 };
    friend ENUM_NAMES(StartFlowType, SeveralMinigames, Minigame, Match3);

    StartFlowType FlowType = StartFlowType::SeveralMinigames;
    // Only for SeveralMinigames: how many quests must be done before levels open, and until how many the tutorial leads
    // the player to the quests.
    std::int32_t NoMatch3ChainLength = 3, MaxTaskTutorialQuestNumber = 2;

    void Describe(Base::Fields& f) override;
};

/// Which levels the player gets.
class Match3FutureRemoteConfig final : public ZephOnline::RemoteConfigWithInstance<Match3FutureRemoteConfig> {
public:
    static constexpr std::string_view Match3DefaultChain = "test"; // chain of levels that all players have

    /// RulesId: id of other rules for all levels; empty = the usual ones. Chain: the chain of levels that this player
    /// gets first.
    std::string RulesId, Chain{Match3DefaultChain};
    // Folder on the web with newer levels; empty = none. Servers can't change it.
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

/*
 * Compares the configs of the game with a fixed list of what the live server sends, in both
 * directions. The test turns the configs of a started game into JSON and works with its member
 * names. A name that is only in the list fails, since data from the server would find no config
 * any more. A name that only the game has fails if that config treats its absence from the answer
 * as an error.
 */
#include "engine/content/Json.h"
#include "online/configs/RemoteFeaturesContainer.h"
#include "tests/features/GameWithFeatures.h"

using namespace Dodi;

namespace {

/// Names of the configs that the live server sends. The game refuses the whole answer if it lacks a config that needs
/// one, so each name that the game expects must be in this list.
constexpr std::string_view SentByTheServer[] = {
    "ABBankSegmentations",
    "ABBonusOutOfMoves",
    "ABMatch3LevelStickers",
    "AbQuests",
    "Advertisement",
    "AnalyticEvents",
    "AnalyticsConfigData",
    "Announcement",
    "ApologyRewardsFeature",
    "ApplicationStoreLinks",
    "BackToGameFeature",
    "BalloonRaceFeature",
    "BaseData",
    "BattlePassFeature",
    "CascadeEventController",
    "CashCupFeature",
    "CleaningUpMinigame",
    "ContextCheckPromotionBankOffers",
    "ContextDailyBankOffers",
    "ContextOffers",
    "ContextSingleOffers",
    "ContextWeeklyBankOffers",
    "DailyRewardEvent",
    "DeviceSpecification",
    "EndContentEvent",
    "FeatureLeaderboardBalance",
    "Features",
    "FriendsLeaderboard",
    "GoldenTicketEnable",
    "ImpassableLevelReward",
    "KingsCupEvent",
    "Leaderboards",
    "LeaderBoardsFeature",
    "Match3BackgroundsConfigDataCollection",
    "Match3Future",
    "Match3SchemeTransitions",
    "Match3SpecialBackgrounds",
    "MemoryUsage",
    "MergeFeature",
    "MinigamesAb",
    "MinigamesInCore",
    "MissionBonus",
    "MissionBonusAssets",
    "MoneyBox",
    "Offers",
    "OutOfMovesEconomics",
    "PendingPurchases",
    "PersonalReward",
    "Pinata",
    "Pvp",
    "PvpContest",
    "QuestTaskData",
    "RateUs",
    "RateUsManager",
    "RegattaFeature",
    "RoomsFeatures",
    "SecondWindFeature",
    "SingleOfferFeature",
    "SocialMediaFeature",
    "StartFlowFeature",
    "TicketsTournamentEvent",
    "TournamentFeature",
    "TropicalQuestFeature",
    "TutorialEvents",
    "UserProfileFeature",
    "WeeklyRatingEvent",
};

struct ServerConfigs : GameWithFeatures {
    ServerConfigs() : GameWithFeatures({"LeaderboardsConfig"}) {}
};

TEST_F(ServerConfigs, LiveServerSendsAllThatAreNeeded) {
    // Both loops take the names from the JSON. A config that is left out because it is disabled
    // would fail the first loop and go unnoticed in the second.
    game->configs.SkipSerializeIfDisabled = false;
    const Engine::Json configs = game->configs.GetAsJson();
    for (const std::string_view name : SentByTheServer)
        EXPECT_TRUE(configs.Has(name))
            << "The server sends the config " << name << ", which the game doesn't know any more. If its class was "
            << "renamed, write \"id\": \"" << name << "\" in its file in content/configs/, so that it keeps its name "
            << "on the server. If it was removed, also remove it from SentByTheServer. The server must still send it "
            << "to older versions of the game.";
    // Here the names come from the game. Find gets only names that the same collection has just
    // written, so it has a config for each.
    for (const auto& [name, values] : configs.Members()) {
        const auto& behaviours = game->configs.Find(name)->DeserializeBehaviours;
        if (std::ranges::find(SentByTheServer, name) != std::end(SentByTheServer)) continue;
        // Every behaviour but Exception passes. A new config with UseBuildCache may be absent from
        // the list, while one with Exception fails until its name is added.
        EXPECT_NE(behaviours.notExistNetworkStash, ZephOnline::NotExistNetworkStash::Exception)
            << "The server doesn't send the config " << name << ", so the game would refuse all configs of the server. "
            << "Write \"deserializeBehaviours\": {\"notExistNetworkStash\": \"UseBuildCache\"} in its file in "
            << "content/configs/. Once the server sends it, add it to SentByTheServer.";
    }
}

} // namespace

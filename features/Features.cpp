#include "features/Features.h"

#include "app/features/FeaturesManager.h"
#include "app/storage/StorageManager.h"
#include "engine/content/Content.h"
#include "features/announcement/AnnouncementWindow.h"
#include "features/announcement/RoomAnnouncement.h"
#include "features/apology/ApologyRewards.h"
#include "features/backtogame/BackToGame.h"
#include "features/balloonrace/BalloonRace.h"
#include "features/battlepass/BattlePassFeatureController.h"
#include "features/battlepass/BattlePassScreen.h"
#include "features/battlepass/BattlePassSkins.h"
#include "features/battlepass/BattlePassWindows.h"
#include "features/cascade/CascadeEventController.h"
#include "features/cascade/CascadeLevelCompleteWindow.h"
#include "features/cascade/CascadeWindows.h"
#include "features/cleaning/CleaningUp.h"
#include "features/cleaning/CleaningWindow.h"
#include "features/common/EventWidget.h"
#include "features/common/FadesFramesBelow.h"
#include "features/common/InstructionWindow.h"
#include "features/contest/PvpContestFeature.h"
#include "features/contest/PvpContestWindows.h"
#include "features/cups/CashCup.h"
#include "features/cups/CupStartWindow.h"
#include "features/cups/EndContent.h"
#include "features/cups/EndContentStartWindow.h"
#include "features/cups/KingsCup.h"
#include "features/dailyreward/DailyRewardController.h"
#include "features/dailyreward/DailyRewardWindow.h"
#include "features/duel/PvpFeature.h"
#include "features/duel/PvpPlayerWidget.h"
#include "features/duel/PvpWindows.h"
#include "features/elimination/TropicalQuestFeatureController.h"
#include "features/films/Films.h"
#include "features/friends/FacebookAvatarsLibrary.h"
#include "features/friends/FriendsLeaderboard.h"
#include "features/friends/FriendsLeaderboardFeatureController.h"
#include "features/goldenticket/GoldenTicket.h"
#include "features/impassable/ImpassableLevelReward.h"
#include "features/leaderboards/LeaderBoardsFeatureController.h"
#include "features/leaderboards/LeaderBoardsWidget.h"
#include "features/leaderboards/LeaderboardWindow.h"
#include "features/leaderboards/LeaderboardsManager.h"
#include "features/leaderboards/PlayerFace.h"
#include "features/leaderboards/StandingsPanel.h"
#include "features/leaderboards/WonPoints.h"
#include "features/merge/BattlePassMergeRewardWindow.h"
#include "features/merge/MergeEventScreen.h"
#include "features/merge/MergeFeatureController.h"
#include "features/merge/MergeStartWindow.h"
#include "features/minigamesincore/MinigamesInCore.h"
#include "features/missionbonus/MissionBonusController.h"
#include "features/missionbonus/MissionBonusWindow.h"
#include "features/offers/OffersController.h"
#include "features/offers/OffersFlowConfig.h"
#include "features/offers/OffersScreen.h"
#include "features/offers/PendingPurchases.h"
#include "features/offers/SingleOffers.h"
#include "features/outofmoves/BonusOutOfMoves.h"
#include "features/personalreward/PersonalReward.h"
#include "features/piggybank/MoneyBox.h"
#include "features/piggybank/MoneyBoxMainWindow.h"
#include "features/pinata/PinataController.h"
#include "features/pinata/PinataWindows.h"
#include "features/profile/ChooseAvatarController.h"
#include "features/profile/UserProfileFeatureController.h"
#include "features/profile/UserProfileWindow.h"
#include "features/races/RaceScreen.h"
#include "features/rateus/RateUs.h"
#include "features/rateus/RateUsWindow.h"
#include "features/regatta/Regatta.h"
#include "features/regatta/RegattaFish.h"
#include "features/secondwind/SecondWind.h"
#include "features/secondwind/SecondWindItem.h"
#include "features/socialmedia/SocialMedia.h"
#include "features/tickets/TicketsTournament.h"
#include "features/tournaments/TournamentEventFeatureController.h"
#include "features/tournaments/TournamentWindows.h"
#include "features/weeklyrating/RatingScreen.h"
#include "features/weeklyrating/WeeklyRatingFeatureController.h"
#include "merge/window/MainWindow.h"

#include <algorithm>

namespace Dodi {

// A feature has a line in each of these.

void RegisterFeatures(Engine::Content& content) {
    content.components.Add<PrizeView, EventWidget>();
    content.configs.Add<CascadeEventControllerConfig>().Add<PinataConfig>().Add<MissionBonusConfig>();
    content.configs.Add<MissionBonusAssetsConfig>();
    content.components.Add<CascadeEventStartWindow, CascadeEventWindow, CascadeEventView, CascadeLevelCompleteWindow>();
    content.components.Add<PinataMainWindow, PinataSmallObject, PinataRewardWindow, PinataWidgetController>();
    content.components.Add<MissionBonusMainWindow>();
    content.configs.Add<BattlePassFeatureConfig>();
    content.components.Add<BattlePassScreen, BattlePassLevelBlock, BattlePassRewardView, BattlePassScreenBank,
                           BattlePassActivatePremiumItem>();
    content.components.Add<BattlePassSpriteSkinChanger, BattlePassSkinChanger, BattlePassSkinObjectChanger>();
    content.components.Add<BattlePassBuyWindow, BattlePassPremiumActivateWindow, GoldenPlayer>();
    content.configs.Add<DailyRewardEventConfig>();
    content.configs.Add<MergeFeatureConfig>();
    content.components
        .Add<MergeEventScreen, MergeEventScreenRewardItem, MergeCollectionCard, MergeCollectionCardsGroup>();
    content.components.Add<MergeCardsWindow>();
    content.components.Add<MergeStartWindow, MergeButtonTutorial, BattlePassMergeRewardWindow>();
    MergeGame::RegisterMerge(content);
    MergeGame::RegisterWindow(content);
    content.configs.Add<AnnouncementConfig>().Add<SocialMediaFeatureRemoteConfig>();
    content.components.Add<AnnouncementWindow, MinigameView, SocialMediaButton, RateUsWindow>();
    content.configs.Add<ApologyRewardsFeatureConfig>().Add<BackToGameFeatureConfig>();
    content.configs.Add<ImpassableLevelRewardConfig>().Add<ABBonusOutOfMovesConfig>();
    content.configs.Add<PersonalRewardConfig>().Add<RateUsConfig>();
    content.components.Add<DailyRewardWindow, DailyRewardDaySlot, DailyRewardProgressBarSlot>();
    content.configs.Add<LeaderboardsConfig>().Add<FeatureLeaderboardBalanceConfig>().Add<PlayerNameStyle>();
    content.components.Add<LeaderboardWindow, LeaderboardList, WonPoints, StandingsPanel>();
    content.components.Add<LeaderboardPlayerInfoControl, PlayerFace>();
    content.configs.Add<KingsCupEventConfig>().Add<CashCupFeatureConfig>().Add<EndContentEventConfig>();
    content.components.Add<CupStartWindow, CupPlace, EndContentStartWindow>();
    content.configs.Add<RegattaFeatureConfig>().Add<BalloonRaceFeatureConfig>();
    content.components.Add<RaceScreen, RaceLine, RegattaFishAnimator, BalloonRaceInstructionWindow>();
    content.configs.Add<TropicalQuestFeatureConfig>();
    content.components.Add<TropicalQuestEventScreen, TropicalQuestPlayersWindow, IslandAvatar>();
    content.configs.Add<MoneyBoxConfig>().Add<GoldenTicketEnableRemoteConfig>().Add<PendingPurchasesConfig>();
    content.configs.Add<OffersFlowConfig>();
    content.components.Add<OffersScreen, OffersScreenItemsQueue, OfferCard, OfferUIItemBuyButton, MoneyBoxMainWindow,
                           GoldenTicketWindow, ScratchCardMask>();
    content.configs.Add<TournamentFeatureConfig>().Add<TicketsTournamentEventConfig>();
    content.configs.Add<WeeklyRatingEventConfig>();
    content.components.Add<RatingScreen>();
    content.configs.Add<LeaderBoardsFeatureConfig>().Add<FriendsLeaderboardConfig>().Add<SocialPicturesConfig>();
    content.components.Add<TabSwitcher, PlayersLeaderboard, LeaderBoardsWidget, FriendsLeaderboard>();
    content.configs.Add<UserProfileFeatureConfig>();
    content.components.Add<UserProfileWindow, UserProfileAvatarController>();
    content.components.Add<ChooseAvatarWindow, AvatarWidget, EnterNameWindow>();
    content.components.Add<TournamentScreen, TournamentCard, PlayTournamentPopup, TournamentCountdown>();
    content.components.Add<InstructionWindow, InstructionButton, FadesFramesBelow>();
    content.configs.Add<CleaningUpMinigameConfig>();
    content.components.Add<CleaningWindow>();
    content.configs.Add<SecondWindFeatureConfig>();
    content.components.Add<SecondWindFeatureUIItem>();
    content.configs.Add<MinigamesAbRemoteConfig>().Add<MinigamesInCoreConfig>();
    content.components.Add<MinigamesInCoreBriefingWindow>();
    content.configs.Add<FilmsConfig>();
    content.components.Add<FilmOffer>();
    content.configs.Add<PvpConfig>();
    content.components.Add<PvpGraphicFader, PvpPlayerWidget, PvpProgressRewardItem, PvpProgressRewardsController,
                           PvpDuelWindowLives, PvpDuelWindow, PvpAnnounceWindow, PvpFinishWindow, PvpInfoWindow,
                           PvpVersusWindow, PvpProgressWidget, PvpDuelTopWidget, PvpDuelRewardWindow>();
    content.configs.Add<PvpContestConfig>();
    content.components.Add<DuelScoreWidget, PvpEventWindow, PvpDuelResultsWindow>();
}

static void RegisterFeatureStorages(StorageManager& storage) {
    storage.RegisterStorageType<CascadeEventStorage>();
    storage.RegisterStorageType<PinataStorage>();
    storage.RegisterStorageType<MissionBonusSave>();
    storage.RegisterStorageType<BattlePassFeatureSaveV1>();
    storage.RegisterStorageType<BattlePassFeatureSave>();
    storage.RegisterStorageType<DailyRewardStorage>();
    storage.RegisterStorageType<MergeFeatureSave>();
    storage.RegisterStorageType<ApologyRewardsSave>();
    storage.RegisterStorageType<AnnouncementSave>();
    storage.RegisterStorageType<SocialMediaStorage>();
    storage.RegisterStorageType<BackToGameStorage>();
    storage.RegisterStorageType<ImpassableLevelRewardStorage>();
    storage.RegisterStorageType<BonusOutOfMovesStorage>();
    storage.RegisterStorageType<PersonalRewardStorage>();
    storage.RegisterStorageType<RateUsStorage>();
    storage.RegisterStorageType<LocalLeaderboardsStorageV1>();
    storage.RegisterStorageType<LocalLeaderboardsStorage>();
    storage.RegisterStorageType<FeatureLeaderboardBalanceSave>();
    storage.RegisterStorageType<KingsCupStorage>();
    storage.RegisterStorageType<CashCupSave>();
    storage.RegisterStorageType<EndContentEventStorageV1>();
    storage.RegisterStorageType<EndContentEventStorage>();
    storage.RegisterStorageType<RegattaFeatureSave>();
    storage.RegisterStorageType<BalloonRaceSave>();
    storage.RegisterStorageType<TropicalQuestFeatureSave>();
    storage.RegisterStorageType<MoneyBoxStorage>();
    storage.RegisterStorageType<GoldenTicketStateStorage>();
    storage.RegisterStorageType<PvpStorage>();
    storage.RegisterStorageType<PvpFeatureState>();
    storage.RegisterStorageType<TicketsTournamentStorage>();
    storage.RegisterStorageType<WeeklyRatingStateStorage>();
    storage.RegisterStorageType<LeaderBoardsStorage>();
    storage.RegisterStorageType<FriendsLeaderboardStateStorage>();
    storage.RegisterStorageType<UserProfileStorage>();
    storage.RegisterStorageType<TournamentsStorageV1>();
    storage.RegisterStorageType<TournamentsStorage>();
    storage.RegisterStorageType<CleaningUpMinigameStorage>();
    storage.RegisterStorageType<SecondWindStorage>();
    storage.RegisterStorageType<MinigamesInCoreStorage>();
}

/// A game, and which features it gets: those with these configs, or all.
struct GameToFill {
    MainManager& game;
    const std::vector<std::string>& wanted;

    bool Wants(const ControllerConfig& config) const {
        return wanted.empty() || std::ranges::find(wanted, config.ClassName()) != wanted.end();
    }
};

/// One without a config is not there.
template <class Feature, class Config>
static void Add(const GameToFill& to) {
    const auto* config = Config::Instance();
    if (config && to.Wants(*config)) to.game.features.AddFeature<Feature>(to.game, *config);
}

/// What the player wins or loses against others. All of it is there, or none.
template <class Feature, class Config>
static void AddRated(const GameToFill& to) {
    auto* leaderboards = to.game.features.FindFeature<LeaderboardsManager>();
    const auto* config = Config::Instance();
    if (leaderboards && config) to.game.features.AddFeature<Feature>(to.game, *leaderboards, *config);
}

template <class Save, class Config>
static void AddContextSingleOffers(const GameToFill& to, ContextSingleOfferEventController::Place place) {
    const auto* config = Config::Instance();
    if (!config || !to.Wants(*config)) return;
    MainManager& game = to.game;
    game.features.AddFeature<ContextSingleOfferEventController>(
        Save::StorageTypeName, game, *config, game.storage.GetOrCreateItem<Save>(),
        [&game] { game.storage.MarkForSaving<Save>(); }, place);
}

/// Where two want the same turn or place, the first here gets it.
static void AddFeatures(const GameToFill& game) {
    using enum ContextSingleOfferEventController::Place;
    Add<LeaderboardsManager, LeaderboardsConfig>(game);
    Add<BackToGameFeatureController, BackToGameFeatureConfig>(game);
    AddRated<PvpFeature, PvpConfig>(game);
    Add<CascadeEventController, CascadeEventControllerConfig>(game);
    AddRated<PvpContestFeature, PvpContestConfig>(game);
    AddRated<KingsCupEventController, KingsCupEventConfig>(game);
    AddRated<EndContentEventController, EndContentEventConfig>(game);
    Add<CascadeOffersController, OffersRemoteConfig>(game);
    Add<ContextOffersEventController, ContextOffersRemoteConfig>(game);
    AddContextSingleOffers<ContextSingleOfferStorage, ContextSingleOffersRemoteConfig>(game, Everywhere);
    AddContextSingleOffers<ContextDailyBankOfferStorage, ContextDailyBankOffersRemoteConfig>(game, Bank);
    AddContextSingleOffers<ContextWeeklyBankOfferStorage, ContextWeeklyBankOffersRemoteConfig>(game, Bank);
    AddContextSingleOffers<ContextCheckPromotionBankOfferStorage, ContextCheckPromotionBankOffersRemoteConfig>(game,
                                                                                                               Bank);
    AddRated<TournamentEventFeatureController, TournamentFeatureConfig>(game);
    Add<BattlePassFeatureController, BattlePassFeatureConfig>(game);
    Add<MergeFeatureController, MergeFeatureConfig>(game);
    Add<SecondWindFeatureController, SecondWindFeatureConfig>(game);
    AddRated<LeaderBoardsFeatureController, LeaderBoardsFeatureConfig>(game);
    Add<RoomCleaningUpMinigameController, CleaningUpMinigameConfig>(game);
    AddRated<TicketsTournamentEventController, TicketsTournamentEventConfig>(game);
    Add<PinataController, PinataConfig>(game);
    Add<MoneyBoxController, MoneyBoxConfig>(game);
    const auto* crafts = MinigamesAbRemoteConfig::Instance();
    if (crafts && crafts->Enabled()) Add<MinigamesInCoreController, MinigamesInCoreConfig>(game);
    AddRated<WeeklyRatingFeatureController, WeeklyRatingEventConfig>(game);
    Add<FriendsLeaderboardFeatureController, FriendsLeaderboardConfig>(game);
    AddRated<RegattaFeatureController, RegattaFeatureConfig>(game);
    Add<SingleOfferFeatureController, SingleOfferFeatureConfig>(game);
    AddRated<CashCupFeatureController, CashCupFeatureConfig>(game);
    Add<TropicalQuestFeatureController, TropicalQuestFeatureConfig>(game);
    Add<ApologyRewardsFeatureController, ApologyRewardsFeatureConfig>(game);
    Add<DailyRewardEventController, DailyRewardEventConfig>(game);
    AddRated<BalloonRaceFeatureController, BalloonRaceFeatureConfig>(game);
    Add<GoldenTicketFeatureController, GoldenTicketEnableRemoteConfig>(game);
    Add<PendingPurchasesController, PendingPurchasesConfig>(game);
    Add<BonusOutOfMovesFeatureController, ABBonusOutOfMovesConfig>(game);
    Add<PersonalRewardFeatureController, PersonalRewardConfig>(game);
    Add<RateUsController, RateUsConfig>(game);
    Add<MissionBonusFeatureController, MissionBonusConfig>(game);
    Add<UserProfileFeatureController, UserProfileFeatureConfig>(game);
    Add<AnnouncementFeatureController, AnnouncementConfig>(game);
    Add<SocialMediaFeatureController, SocialMediaFeatureRemoteConfig>(game);
    Add<ImpassableLevelRewardFeature, ImpassableLevelRewardConfig>(game);
    Add<FilmsController, FilmsConfig>(game); // where nothing is sold
}

FeatureSet AllFeatures(std::vector<std::string> onlyWithConfigs) {
    return {RegisterFeatureStorages, [wanted = std::move(onlyWithConfigs)](MainManager& game) {
                AddFeatures({game, wanted});
            }};
}

} // namespace Dodi

/*
 * Ties each feature's controller, config, components and save records together in one constant
 * table, and walks that table to set up the game. Registration of content and of records takes
 * every row, whether or not the feature will run. Adding is selective: a controller is made only
 * if its config exists and passes the filter of wanted names. The steps depend on each other:
 * types are registered first, then the configs must be there, and only then can controllers be
 * added. The order of the rows matters too, because competitions look up the LeaderboardsManager
 * that an earlier row has added.
 */
#include "features/Features.h"

#include "app/features/FeaturesManager.h"
#include "app/storage/StorageManager.h"
#include "engine/content/Content.h"
#include "engine/scene/Component.h"
#include "features/announcement/AnnouncementWindow.h"
#include "features/announcement/RoomAnnouncement.h"
#include "features/apology/ApologyRewards.h"
#include "features/backtogame/BackToGame.h"
#include "features/balloonrace/BalloonRace.h"
#include "features/balloonrace/BalloonRaceScreens.h"
#include "features/battlepass/BattlePassFeatureController.h"
#include "features/battlepass/BattlePassScreen.h"
#include "features/battlepass/BattlePassSkins.h"
#include "features/battlepass/BattlePassWindows.h"
#include "features/cascade/CascadeEventController.h"
#include "features/cascade/CascadeLevelCompleteWindow.h"
#include "features/cascade/CascadeWindows.h"
#include "features/cleaning/CleaningUp.h"
#include "features/cleaning/CleaningWindow.h"
#include "features/common/CupStartWindow.h"
#include "features/common/EventWidget.h"
#include "features/common/FadesFramesBelow.h"
#include "features/common/InstructionWindow.h"
#include "features/contest/PvpContestFeature.h"
#include "features/contest/PvpContestWindows.h"
#include "features/cups/CashCup.h"
#include "features/cups/EndContent.h"
#include "features/cups/EndContentStartWindow.h"
#include "features/cups/KingsCup.h"
#include "features/dailyreward/DailyRewardController.h"
#include "features/dailyreward/DailyRewardWindow.h"
#include "features/duel/PvpFeature.h"
#include "features/duel/PvpPlayerWidget.h"
#include "features/duel/PvpWindows.h"
#include "features/elimination/TropicalQuestFeatureController.h"
#include "features/films/BankRouletteFeature.h"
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
#include "features/leaderboards/RatingPosition.h"
#include "features/leaderboards/StandingsPanel.h"
#include "features/leaderboards/WonPoints.h"
#include "features/merge/BattlePassMergeRewardWindow.h"
#include "features/merge/MergeEventScreen.h"
#include "features/merge/MergeFeatureController.h"
#include "features/merge/MergeStartWindow.h"
#include "features/minigamesincore/MinigamesInCore.h"
#include "features/missionbonus/MissionBonusController.h"
#include "features/missionbonus/MissionBonusWindow.h"
#include "features/offers/ContextSingleOffers.h"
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
#include "features/reviewapp/ReviewApp.h"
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
#include <concepts>
#include <type_traits>

namespace Dodi {

namespace {

/// A game to which features are added: those whose configs are wanted, or all.
struct TargetGame {
    MainManager& game;
    // Only a reference: the list belongs to the function that AllFeatures() returns, which
    // outlives each call of a row.
    const std::vector<std::string>& wanted;

    // An empty list means no filter. Otherwise ClassName() must equal an entry exactly: with the
    // names "A" and "B", a config called "C" is left out. A name that fits no config is ignored
    // without a warning.
    bool Wants(const ControllerConfig& config) const {
        return wanted.empty() || std::ranges::find(wanted, config.ClassName()) != wanted.end();
    }
};

/// Adds a feature if it has a config. Competitions with leaderboards are added whenever the LeaderboardsManager was,
/// even if their configs are not among the wanted ones.
template <class Controller, class Config>
void Add(const TargetGame& target) {
    // The config is looked up at the moment of adding, not when the table is built. If it is
    // absent now, the feature is left out silently, and nothing here tries again later.
    const auto* config = Config::Instance();
    if (!config) return;
    auto& features = target.game.features;
    // The constructor decides at compile time which branch exists. A controller that can be built
    // from a LeaderboardsManager& as its second argument counts as a competition, with no list to
    // maintain. The other branch is discarded, so a controller needs only the constructor that
    // fits its own branch.
    if constexpr (std::is_constructible_v<Controller, MainManager&, LeaderboardsManager&, const Config&>) {
        // Finds only what earlier rows have added, so the row of the LeaderboardsManager must stay
        // above all competitions. If that manager was left out, for example because its config was
        // not wanted, competitions are skipped even when their own configs are named.
        if (auto* leaderboards = features.template FindFeature<LeaderboardsManager>())
            features.template AddFeature<Controller>(target.game, *leaderboards, *config);
    } else if (target.Wants(*config)) {
        // The controller keeps a reference to this config if it derives from GameFeature, so the
        // config object must live as long as the feature.
        features.template AddFeature<Controller>(target.game, *config);
    }
}

/// Adds the context offers of one config, with a record of their own. The record also names the feature, except for
/// offers that can appear everywhere.
template <class Config, class Save, ContextSingleOfferEventController::Place place>
void AddContextSingleOffers(const TargetGame& target) {
    const auto* config = Config::Instance();
    // Unlike competitions in Add(), these offers are always subject to the filter.
    if (!config || !target.Wants(*config)) return;
    MainManager& game = target.game;
    using enum ContextSingleOfferEventController::Place;
    // Several rows add this same controller class, three of them for the Bank, so the class name
    // alone could not tell the features apart. The name of the record type differs from row to row
    // and serves instead.
    const std::string_view name = place == Everywhere ? "ContextSingleOfferEventController" : Save::StorageTypeName;
    // The record is fetched here because its type depends on the row, while the controller class
    // is the same for all of them. It is created on first use.
    game.features.AddFeature<ContextSingleOfferEventController>(name, game, *config,
                                                                game.storage.GetOrCreateItem<Save>(), place);
}

// Adds the minigames only if two configs agree: MinigamesAbRemoteConfig must exist and be enabled,
// and MinigamesInCoreConfig must exist and be wanted. Only the second is compared with the wanted
// names, so naming just the first adds nothing.
void AddMinigamesInCore(const TargetGame& target) {
    const auto* crafts = MinigamesAbRemoteConfig::Instance();
    if (crafts && crafts->Enabled()) Add<MinigamesInCoreController, MinigamesInCoreConfig>(target);
}

// One row of the table. Plain function pointers are enough, since everything that differs between
// rows is fixed by template arguments; this also lets the whole table be a compile-time constant.
struct FeatureRow {
    // May be null for a row that only registers types; callers must check it before the call.
    void (*add)(const TargetGame&);
    // Never null in rows made by Row(), so it is called without a check. The same holds for
    // registerStorages.
    void (*registerContent)(Engine::Content&);
    void (*registerStorages)(StorageManager&);
};

/// Registers types of any kind: configs, components of windows, records of the save.
template <class... Types>
constexpr FeatureRow Row(void (*add)(const TargetGame&)) {
    // The two lambdas capture nothing, which is what lets them turn into function pointers. With
    // an empty list of types, as in Row<>, both do nothing, and the row serves only to add a
    // controller.
    return {add,
            [](Engine::Content& content) {
                // std::type_identity carries the type as an empty argument, so no config or
                // component has to be constructed. The fold below calls this once for each type,
                // in the order of the list.
                const auto registerType = [&]<class T>(std::type_identity<T>) {
                    // For other types the call is not even compiled, so lists may mix all kinds.
                    // The price is that a type with none of the expected base classes is passed
                    // over without an error. The base class must also be public, or
                    // std::derived_from is false.
                    if constexpr (std::derived_from<T, Engine::Config>) content.configs.Add<T>();
                    if constexpr (std::derived_from<T, Engine::Component>) content.components.Add<T>();
                };
                (registerType(std::type_identity<Types>()), ...);
            },
            [](StorageManager& storage) {
                const auto registerType = [&]<class T>(std::type_identity<T>) {
                    // Records are picked from the same list as configs and components, so a new
                    // record type only has to be named in its feature's row. Older forms of a
                    // record, where a row lists them, are registered in the same way.
                    if constexpr (std::derived_from<T, StorageItem>) storage.RegisterStorageType<T>();
                };
                (registerType(std::type_identity<Types>()), ...);
            }};
}

/// Row of one feature: its controller, its config, and all components and records that belong to it.
template <class Controller, class Config, class... Types>
constexpr FeatureRow Feature() {
    // The config joins the types to register, but the controller does not: it is used only by
    // Add(). For Feature<RateUsController, RateUsConfig, RateUsStorage, RateUsWindow>, the last
    // three pass through both registering functions, and the controller is made later from its
    // config.
    return Row<Config, Types...>(Add<Controller, Config>);
}

using enum ContextSingleOfferEventController::Place;

/// All features. Among equal priorities, the feature that stands first here comes first.
constexpr FeatureRow rows[] = {
    Row<PrizeView, EventWidget, CupStartWindow, CupPlace, InstructionWindow, InstructionButton, FadesFramesBelow>(
        nullptr), // shared by many features
    Feature<LeaderboardsManager, LeaderboardsConfig, FeatureLeaderboardBalanceConfig, PlayerNameStyle,
            LocalLeaderboardsStorageV1, LocalLeaderboardsStorage, FeatureLeaderboardBalanceSave, LeaderboardWindow,
            LeaderboardList, WonPoints, StandingsPanel, LeaderboardPlayerInfoControl, PlayerFace,
            RatingPositionVariantSelector>(),
    Feature<BackToGameFeatureController, BackToGameFeatureConfig, BackToGameStorage>(),
    Feature<PvpFeature, PvpConfig, PvpStorage, PvpGraphicFader, PvpPlayerWidget, PvpProgressRewardItem,
            PvpProgressRewardsController, PvpDuelWindowLives, PvpDuelWindow, PvpAnnounceWindow, PvpFinishWindow,
            PvpInfoWindow, PvpVersusWindow, PvpProgressWidget, PvpDuelTopWidget, PvpDuelRewardWindow>(),
    Feature<CascadeEventController, CascadeEventControllerConfig, CascadeEventStorage, CascadeEventStartWindow,
            CascadeEventWindow, CascadeEventView, CascadeLevelCompleteWindow>(),
    Feature<PvpContestFeature, PvpContestConfig, PvpFeatureState, DuelScoreWidget, PvpEventWindow,
            PvpDuelResultsWindow>(),
    Feature<KingsCupEventController, KingsCupEventConfig, KingsCupStorage>(),
    Feature<EndContentEventController, EndContentEventConfig, EndContentEventStorageV1, EndContentEventStorage,
            EndContentStartWindow, EndContentStartWindowGate>(),
    Row<OffersFlowConfig, OffersScreen, OffersScreenItemsQueue, OfferCard, OfferUIItemBuyButton>(
        Add<CascadeOffersController, OffersRemoteConfig>),
    Row<>(Add<ContextOffersEventController, ContextOffersRemoteConfig>),
    Row<>(AddContextSingleOffers<ContextSingleOffersRemoteConfig, ContextSingleOfferStorage, Everywhere>),
    Row<>(AddContextSingleOffers<ContextDailyBankOffersRemoteConfig, ContextDailyBankOfferStorage, Bank>),
    Row<>(AddContextSingleOffers<ContextWeeklyBankOffersRemoteConfig, ContextWeeklyBankOfferStorage, Bank>),
    Row<>(AddContextSingleOffers<ContextCheckPromotionBankOffersRemoteConfig, ContextCheckPromotionBankOfferStorage,
                                 Bank>),
    Feature<TournamentEventFeatureController, TournamentFeatureConfig, TournamentsStorageV1, TournamentsStorage,
            TournamentScreen, TournamentCard, TournamentRewardsWindow, PlayTournamentPopup, TournamentCountdown>(),
    Feature<ReviewAppController, ReviewAppControllerConfig, ReviewAppStorage>(),
    Feature<BattlePassFeatureController, BattlePassFeatureConfig, BattlePassFeatureSaveV1, BattlePassFeatureSave,
            BattlePassScreen, BattlePassLevelBlock, BattlePassRewardView, BattlePassScreenBank,
            BattlePassActivatePremiumItem, BattlePassSpriteSkinChanger, BattlePassSkinChanger,
            BattlePassSkinObjectChanger, BattlePassSkinChangeRouter, BattlePassSkinsConfig, BattlePassBuyWindow,
            BattlePassLockedReward, BattlePassBuyMovesLabel, BattlePassPremiumActivateWindow, BattlePassMessageWindow,
            GoldenPlayer>(),
    Feature<MergeFeatureController, MergeFeatureConfig, MergeFeatureSave, MergeEventScreen, MergeEventScreenRewardItem,
            MergeCollectionCard, MergeCardsGroupBackground, MergeCollectionCardsGroup, MergeRewardAnimatedCard,
            MergeCardsWindow, MergeRewardViewFlyQueue, BattlePassRewardViewFlyQueue, MergeStartWindow,
            MergeButtonTutorial, BattlePassMergeRewardWindow>(),
    Feature<SecondWindFeatureController, SecondWindFeatureConfig, SecondWindStorage, SecondWindFeatureUIItem>(),
    Feature<LeaderBoardsFeatureController, LeaderBoardsFeatureConfig, LeaderBoardsStorage, TabSwitcher,
            PlayersLeaderboard, LeaderBoardsWidget>(),
    Feature<RoomCleaningUpMinigameController, CleaningUpMinigameConfig, CleaningUpMinigameStorage, CleaningWindow>(),
    Feature<TicketsTournamentEventController, TicketsTournamentEventConfig, TicketsTournamentStorage>(),
    Feature<PinataController, PinataConfig, PinataStorage, PinataMainWindow, PinataSmallObject,
            PinataWidgetController>(),
    Feature<MoneyBoxController, MoneyBoxConfig, MoneyBoxStorage, MoneyBoxMainWindow>(),
    Row<MinigamesAbRemoteConfig, MinigamesInCoreConfig, MinigamesInCoreStorage, MinigamesInCoreBriefingWindow>(
        AddMinigamesInCore),
    Feature<WeeklyRatingFeatureController, WeeklyRatingEventConfig, WeeklyRatingStateStorage, RatingScreen,
            WeeklyRatingTutorial, WeeklyRatingVictoryPanelWidget>(),
    Feature<FriendsLeaderboardFeatureController, FriendsLeaderboardConfig, SocialPicturesConfig,
            FriendsLeaderboardStateStorage, FriendsLeaderboard>(),
    Feature<RegattaFeatureController, RegattaFeatureConfig, RegattaFeatureSave, RaceScreen, RaceLine,
            RegattaFishAnimator>(),
    Row<>(Add<SingleOfferFeatureController, SingleOfferFeatureConfig>),
    Feature<CashCupFeatureController, CashCupFeatureConfig, CashCupSave>(),
    Feature<TropicalQuestFeatureController, TropicalQuestFeatureConfig, TropicalQuestFeatureSave,
            TropicalQuestEventScreen, TropicalQuestEventsScreenIsland, TropicalQuestPlayersWindow, IslandAvatar>(),
    Feature<ApologyRewardsFeatureController, ApologyRewardsFeatureConfig, ApologyRewardsSave>(),
    Feature<DailyRewardEventController, DailyRewardEventConfig, DailyRewardStorage, DailyRewardWindow,
            DailyRewardDaySlot, DailyRewardProgressBarSlot>(),
    Feature<BalloonRaceFeatureController, BalloonRaceFeatureConfig, BalloonRaceSave, BalloonRaceInstructionWindow>(),
    Feature<GoldenTicketFeatureController, GoldenTicketEnableRemoteConfig, GoldenTicketStateStorage, GoldenTicketWindow,
            ScratchCardMask>(),
    Feature<PendingPurchasesController, PendingPurchasesConfig>(),
    Feature<BonusOutOfMovesFeatureController, ABBonusOutOfMovesConfig, BonusOutOfMovesStorage>(),
    Feature<PersonalRewardFeatureController, PersonalRewardConfig, PersonalRewardStorage>(),
    Feature<RateUsController, RateUsConfig, RateUsStorage, RateUsWindow>(),
    Feature<MissionBonusFeatureController, MissionBonusConfig, MissionBonusAssetsConfig, MissionBonusSave,
            MissionBonusMainWindow, MissionBonusLostBonusWindow>(),
    Feature<UserProfileFeatureController, UserProfileFeatureConfig, UserProfileStorage, UserProfileWindow,
            UserProfileAvatarController, ChooseAvatarWindow, AvatarWidget, EnterNameWindow>(),
    Feature<AnnouncementFeatureController, AnnouncementConfig, AnnouncementSave, AnnouncementWindow, MinigameView>(),
    Feature<SocialMediaFeatureController, SocialMediaFeatureRemoteConfig, SocialMediaViewConfig, SocialMediaStorage,
            SocialMediaButton>(),
    Feature<ImpassableLevelRewardFeature, ImpassableLevelRewardConfig, ImpassableLevelRewardStorage>(),
    Feature<FilmsController, FilmsConfig, FilmOffer>(), // films outside the shop
    Feature<BankRouletteFeatureController, RouletteFeatureConfig>(),
};

} // namespace

// Takes no filter: even a feature that is not wanted, or turns out to have no config, has its
// types registered, so content that mentions them can still be loaded.
void RegisterFeatures(Engine::Content& content) {
    for (const auto& row : rows) row.registerContent(content);
    // The types of MergeGame are not listed in the table, so they need these two calls of their
    // own.
    MergeGame::RegisterMerge(content);
    MergeGame::RegisterWindow(content);
}

// Returns two functions to be run later, not features that exist already. The names are moved into
// the second one, so the caller's list need not be kept.
FeatureSet AllFeatures(std::vector<std::string> onlyWithConfigs) {
    return {[](StorageManager& storage) {
                // Belongs before the second function: constructors such as GameFeature's ask the
                // storage for their record at once. All record types are registered, even if the
                // filter later leaves out their features.
                for (const auto& row : rows) row.registerStorages(storage);
            },
            [wanted = std::move(onlyWithConfigs)](MainManager& game) {
                // Runs from top to bottom, which puts the LeaderboardsManager ahead of the
                // competitions that search for it. Rows without an add function, such as the first
                // with its shared widgets, are passed over.
                for (const auto& row : rows)
                    if (row.add) row.add({game, wanted});
            }};
}

} // namespace Dodi

#include "meta/home/Home.h"

#include "app/configs/AbTestConfigs.h"
#include "app/configs/GameConfigs.h"
#include "app/features/Hooks.h"
#include "app/storage/CommonStorage.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/drawing/Camera.h"
#include "engine/drawing/Sprite.h"
#include "engine/input/Input.h"
#include "engine/scene/Copy.h"
#include "engine/scene/Scenes.h"
#include "engine/text/Languages.h"
#include "engine/time/Ask.h"
#include "match3/rules/objectives/LevelSettings.h"
#include "meta/MainManager.h"
#include "meta/home/StateSwitchers.h"
#include "meta/home/UnlockSequence.h"
#include "meta/screens/LevelLabels.h"
#include "meta/screens/LevelWindows.h"
#include "meta/screens/MetaHudScreen.h"
#include "meta/screens/NoticeWindow.h"
#include "meta/screens/RoomCompleteScreen.h"
#include "meta/screens/SettingsScreen.h"
#include "meta/screens/TasksWindow.h"
#include "meta/screens/WinStreak.h"
#include "puzzle/game/Game.h"
#include "rooms/config/RoomsData.h"
#include "rooms/locations/LocationsScreen.h"
#include "rooms/objects/AnimationModule.h"
#include "rooms/room/RoomManager.h"
#include "sdk/device/TargetSettings.h"
#include "ui/rewards/RewardsWindow.h"
#include "ui/rewards/UnlockBoosterRewardWindow.h"
#include "ui/shop/Interstitials.h"
#include "ui/states/LoadingTask.h"
#include "ui/widgets/TimeStringBuilder.h"

#include <algorithm>
#include <optional>
#include <utility>

namespace Dodi {

using Engine::App;
using Puzzle::Match3::LevelType;

namespace {
const std::string FinishFlow = "roomFinishFlow", EntryLocker = "ApplicationContext";
}

Home::Home(MainManager& game) : game(game), coins(game) {
    game.CurrentHome = this;
    rooms = &Engine::Copy(*App().content.Load<RoomManager>("rooms/RoomManager"));
    game.ui.GameplayCamera = rooms->RoomCamera;
    rooms->SetRoomsData(game.meta.Rooms(), *this);
    events += game.currencies.CurrencyChanged.Subscribe([this](auto, int) { RefreshCounters(); });
    events += game.ui.Screens->OnFrameShowed.Subscribe([this](auto&) {
        if (screen) RefreshTutorial();
    });
    events += game.progress.OnLevelNumberChanged.Subscribe([this](int) { RefreshState(); });
    events += game.levels.LevelsChanged.Subscribe([this] {
        shownLevel.clear();
        RefreshState();
    });
    events += game.lives.CurrentLivesCountChanged.Subscribe([this](int) { RefreshLives(); });
    events += game.ui.OnBackButtonPressed.Subscribe([this] { AskWhetherToQuit(); });
    events += game.bank.Activity.OnTasksWanted.Subscribe([this] { ShowQuestsWindow(); });
    events += rooms->AppearSequenceFinished.Subscribe([this](RoomObjectSlot& slot) { ThingIsThere(slot); });
    events += finalEffect.OnEffectHided.Subscribe([this] {
        if (finishing.IsRunning()) return;
        finishing = App().scenes.routines.Start(
            [this] { return ShowInterstitial(this->game, InterstitialPlacements::AfterRoomSlotComplete); });
    });
}

Home::~Home() {
    game.CurrentHome = nullptr;
    entering.Stop();
    finishing.Stop();
    for (const auto& locker : {EntryLocker, FinishFlow}) game.ui.UiInput->RemoveLocker(locker);
    ticking.Stop();
    events.Clear();
    windowEvents.Clear();
    if (rooms) rooms->Object().DestroyNow(); // it asks us to the last
}

Engine::Routine Home::Prepare(LoadingTask& loading) {
    co_await App().content.StartLoading<Room>(
        game.meta.Rooms()[game.meta.CurrentRoomType()].assetReferenceRoom.Address());
    loading.SetProgress(0.5f);
    ShowRoom(game.meta.CurrentRoomType());
    isNewRoom = game.meta.RoomShown();
    if (!game.ui.Tabs->Find("MetaScreen")) co_await AddTabs(loading);
    screen = game.ui.Tabs->Find<MetaScreen>("MetaScreen");
    if (!screen) co_return;
    events += screen->OnLevelPressed.Subscribe([this] { StartLevel(); });
    events += screen->OnLivesPressed.Subscribe([this] { ShowLivesWindow(); });
    events += screen->OnCoinsPressed.Subscribe([this] { game.bank.ShowBankWindow(true); });
    events += screen->OnTasksPressed.Subscribe([this] { ShowQuestsWindow(); });
    events += screen->OnGemsPressed.Subscribe([this] { ShowEarnStars(true); });
    events += screen->OnNewPressed.Subscribe([this] { OpenNextRoom(); });
    if (auto* comingSoon = screen->Object().FindDescendant("ComingSoon"))
        events += comingSoon->Get<Engine::Button>()->Clicked.Subscribe([this] {
            NoticeWindow::Open(game.ui, "ProjectComingSoonWindow", {.answer = [this](bool isAccepted) {
                                   if (isAccepted) StartLevel();
                               }});
        });
    if (auto* locations = game.ui.Tabs->Find<LocationsScreen>("LocationsScreen")) {
        events += locations->PreviewRoomClicked.Subscribe([this](RoomType room) { PreviewRoom(room); });
        locations->ScrollTo(game.meta.CurrentRoomType(), true);
    }
    game.ui.Tabs->ShowTab("MetaScreen", true);
    game.ui.Screens->Show("MetaHudScreen");
    game.ui.EnableUi();
    RefreshState();
    ticking = App().scenes.routines.Start([this]() -> Engine::Routine {
        for (;; co_await Engine::RealSeconds(0.5)) RefreshLives(), RefreshMultiplier();
    });
}

/// Only while nothing else is going on. From another tab the way leads home first.
void Home::AskWhetherToQuit() const {
    const bool isBusy = IsRewardsChainShowing() || finishing.IsRunning() || slotsToCome > 0 || !game.ui.IsShown();
    if (isBusy || game.ui.Windows->Served() || game.ui.Popups->Served() || game.ui.Tutorials->Served()) return;
    if (game.ui.Tabs->Served() != screen.Get()) return game.ui.Tabs->ShowTab("MetaScreen");
    NoticeWindow::Open(game.ui, "QuitGameWindow", {.answer = [](bool isAccepted) {
                           if (isAccepted) App().Quit();
                       }});
}

bool Home::ShowRoom(RoomType room, bool isPreview) {
    if (!rooms->Initialize(room, game.meta.GetOpenedSlots(room), isPreview)) return false;
    roomClicks = rooms->CurrentRoom()->RoomObjectClicked.Subscribe([this, isPreview](RoomObject& object) {
        object.Animations().PlayTapAnimation();
        if (!isPreview) coins.Touched(object);
    });
    return true;
}

void Home::ShowWords(const std::string& frameType, const std::string& term) const {
    game.ui.Popups->Show(frameType, [term](BaseFrame* frame) {
        if (auto* words = dynamic_cast<RoomCompleteScreen*>(frame)) words->Play(term);
    });
}

/// From left to right. They stay for the next time.
Engine::Routine Home::AddTabs(LoadingTask& loading) {
    for (const char* tab : {"BankScreen", "LocationsScreen", "MetaScreen", "RatingScreen", "SettingsScreen"}) {
        if (std::string_view(tab) == "RatingScreen" && game.features.Features().empty()) continue; // nobody fills it
        co_await Engine::Ask<BaseFrame*>([&](auto answer) { game.ui.Tabs->AddTab(tab, answer); });
        loading.SetProgress(loading.Progress() + 0.1f);
    }
    if (auto* bank = game.ui.Tabs->Find<BankScreen>("BankScreen")) game.bank.Initialize(*bank);
    if (auto* settings = game.ui.Tabs->Find<SettingsScreen>("SettingsScreen")) {
        settings->Bind(game.settings, game.notifications);
        game.BindAccount(*settings);
    }
    if (auto* locations = game.ui.Tabs->Find<LocationsScreen>("LocationsScreen"))
        locations->CreateControls(game.meta.Rooms()[BranchType::Main]);
}

void Home::RefreshLocations() const {
    const RoomQuests& quests = game.meta.Quests();
    if (auto* locations = game.ui.Tabs->Find<LocationsScreen>("LocationsScreen"))
        locations->UpdateAllRooms(quests.Room(), static_cast<int>(quests.Completed().size()),
                                  static_cast<int>(quests.All().size()));
}

void Home::PreviewRoom(RoomType room) {
    game.ui.Tabs->ShowTab("MetaScreen");
    game.ui.UiInput->Lock(FinishFlow, InputManager::LockLevel::LockSwipes);
    HideScreen(MetaScreenState::Finalization);
    windowEvents.Clear();
    windowEvents += rooms->PreviewTimelapseFinished.Subscribe([this] {
        game.ui.Popups->Show("CommonClosePopup", [this](BaseFrame* frame) {
            if (auto* popup = dynamic_cast<CommonClosePopup*>(frame))
                windowEvents += popup->OnClosePressed.Subscribe([this] { EndPreview(); });
        });
    });
    if (!ShowRoom(room, true)) EndPreview();
}

void Home::EndPreview() {
    windowEvents.Clear();
    game.ui.Popups->Hide();
    game.ui.UiInput->RemoveLocker(FinishFlow);
    ShowRoom(game.meta.CurrentRoomType());
    ShowScreen();
}

void Home::HideScreen(MetaScreenState reason) {
    game.ui.Screens->Hide();
    if (screen) screen->SetState(reason);
}

void Home::ShowScreen() {
    game.ui.Screens->Show("MetaHudScreen");
    RefreshState();
}

void Home::Enter(GameState from) {
    game.multiplier.ResetLocalData();
    tutorials.Begin();
    shownFeatures = 0;
    isSettling = true;
    entering = App().scenes.routines.Start([this, from] { return RunEntry(from); });
    if (screen) RefreshTutorial();
}

Engine::Routine Home::RunEntry(GameState from) {
    if (game.match3.HasRewardToPay()) co_await ShowInterstitial(game, InterstitialPlacements::AfterMatch3Complete);
    LockEntry(InputManager::LockLevel::LockAllInput);
    if (const auto reward = game.match3.TakeRewardToPay(); reward && screen)
        co_await screen->PlayReward(reward->coins, reward->stars, game.currencies.GetHardCurrency(),
                                    game.currencies.GetSoftCurrency());
    game.currencies.NotifyCurrenciesUpdated();
    auto& common = game.storage.GetOrCreateItem<CommonStorage>();
    common.LastEnterMetaDate = game.now();
    game.storage.MarkForSaving<CommonStorage>();
    game.features.ForeachActiveFeatures<IEnterMetaHandler>([from](auto& feature) { feature.EnterMeta(from); });
    if (from == GameState::Match3) co_await PlayEndLevelAnimations();
    co_await UnlockFeatures(game.features);
    AnnounceFeatures(game.features);
    LockEntry(InputManager::LockLevel::LockSwipes);
    if (from != GameState::Design && from != GameState::Quon) {
        co_await ShowFeatures(from);
        co_await ShowNewBooster();
    }
    game.ui.UiInput->RemoveLocker(EntryLocker);
    isSettling = false;
    if (screen) RefreshTutorial();
    if (from == GameState::Match3 && shownFeatures == 0 && !game.ui.Windows->Served() &&
        tutorials.NeedUseAutoOpenTasksScreen()) {
        ShowQuestsWindow();
    } else if (isNewRoom && from == GameState::Design) {
        game.sounds.PlayVoiceOver(&VoiceOverConfig::roomStart);
        ShowWords("RoomOpenScreen", RoomsData::TitleLocalizationKey(game.meta.CurrentRoomType()));
    }
}

Engine::Routine Home::BringWhatWasMade() {
    const Quest* made = game.meta.Quests().Find(std::exchange(game.crafts.FinishedQuest, {}));
    if (!made) co_return;
    game.ui.DisableUi();
    Base::Connection started;
    co_await Engine::Ask<>(
        [&](auto answer) {
            started = rooms->CurrentRoom()->AppearSequenceStarted.Subscribe([answer](auto&&...) { answer(); });
            CompleteQuest(*made);
            if (slotsToCome == 0) answer();
        },
        3);
}

void Home::LockEntry(InputManager::LockLevel level) {
    game.ui.UiInput->RemoveLocker(EntryLocker);
    game.ui.UiInput->Lock(EntryLocker, level);
}

/// A touch lets the player go on while the last ones are still on their way.
Engine::Routine Home::PlayEndLevelAnimations() {
    auto features = game.features.GetActiveFeatures<IEndLevelAnimationPlayer>();
    std::ranges::stable_sort(features, std::greater(), &IEndLevelAnimationPlayer::EndLevelAnimationOrder);
    std::ranges::stable_partition(features, &IEndLevelAnimationPlayer::IsInQueue);
    const auto running = std::make_shared<int>(0);
    const auto isOver = [running] { return *running == 0; };
    for (auto* feature : features) {
        const bool isAlone = feature->IsInQueue();
        const int others = (*running)++;
        Engine::Guarded("what a level has brought to a feature",
                        [&] { feature->PlayEndLevelAnimation(Engine::Completion<>([running] { --*running; })); });
        if (*running == others) continue; // nothing
        if (!isAlone) {
            co_await Engine::Seconds(0.3f);
            continue;
        }
        // It may have a window for the player to answer.
        const auto hasWindow = [this] { return game.ui.Windows->Served() || game.ui.Popups->Served(); };
        co_await Engine::Until([&] { return isOver() || hasWindow(); });
        if (isOver()) continue;
        LockEntry(InputManager::LockLevel::LockSwipes);
        co_await Engine::Until(isOver);
        LockEntry(InputManager::LockLevel::LockAllInput);
    }
    co_await Engine::Until([isOver] { return isOver() || !App().input.Touches().empty(); });
}

Engine::Routine Home::ShowFeatures(GameState from) {
    const auto* config = FeaturesConfig::Instance();
    const int most = config ? config->MaxPopupsChainCountAtTime : 0;
    auto features = game.features.GetActiveFeatures<IEnterMetaShowChainHandler>();
    std::ranges::stable_sort(features, std::greater(), [](auto* feature) { return feature->GetPriority(); });
    for (auto* feature : features) {
        if (shownFeatures == most) break;
        const auto shown = co_await Engine::Ask<Shown>([&](auto answer) {
            Engine::Guarded("a feature that shows itself",
                            [&] { feature->Show(from, Engine::Completion<Shown>(answer, Shown::Nothing)); });
        });
        if (shown == Shown::EndsTheChain) break;
        if (shown == Shown::Something) ++shownFeatures;
    }
}

/// After the level that has introduced it.
Engine::Routine Home::ShowNewBooster() {
    const auto& boosters = game.boosters.Settings.InGameBoostersSettings;
    const auto found = std::ranges::find_if(boosters, [this](const auto& booster) {
        return booster.LevelAllowedFrom + 1 == game.progress.GetMainBranchLevelNumber() &&
               !game.boosters.IsUnlocked(booster.BoosterType);
    });
    if (found == boosters.end()) co_return;
    game.boosters.Unlock(found->BoosterType);
    const RewardInfo pack = AsReward(found->BoosterType, found->PackSize);
    const auto text = [](const std::string& term) { return App().languages.GetLocalizedText(term); };
    co_await Engine::Ask<>([&](auto answer) {
        NoticeWindow::Open(game.ui, "UnlockBoosterWindow",
                           {text(found->NameTerm) + "\n" + text(found->DescriptionTerm),
                            {pack},
                            [this, pack, answer](bool) { UnlockBoosterRewardWindow::Open(game.ui, pack, answer); }});
    });
}

// --- the screen

void Home::RefreshCounters() {
    if (!screen) return;
    screen->SetCoinsData(game.currencies.GetHardCurrency());
    screen->SetGemsData(game.currencies.GetSoftCurrency());
    screen->SetExtraMoves(game.match3.GetAdditionalMovesOnStart());
    RefreshTasks();
}

void Home::RefreshTasks() {
    if (!screen) return;
    screen->SetTasksData(static_cast<int>(game.meta.Quests().Completed().size()),
                         static_cast<int>(game.meta.Quests().All().size()), game.meta.GetQuestsCountReadyToComplete());
}

void Home::RefreshLives() {
    if (!screen) return;
    const std::string time = game.livesSale.TimeText();
    screen->SetLivesData(game.lives.CurrentLivesCount(), game.lives.IsInfinityLives(), time);
}

void Home::RefreshState() {
    if (!screen) return;
    const bool hasQuests = !game.meta.Quests().Current().empty();
    RefreshLevel();
    screen->SetState(levelType == LevelType::Bank      ? MetaScreenState::Robbery
                     : hasQuests                       ? MetaScreenState::InProgress
                     : game.meta.IsNextRoomAvailable() ? MetaScreenState::Complete
                                                       : MetaScreenState::CompleteComingSoon);
    screen->SetLocked(tutorials.IsLevelLocked());
    RefreshLocations();
    RefreshTutorial();
    RefreshCounters();
}

void Home::RefreshTutorial() {
    if (isSettling && entering.IsRunning()) return tutorials.Hide(); // first he sees what he has won
    const bool isFirstRobbery =
        levelType == LevelType::Bank && !game.storage.GetOrCreateItem<Match3Storage>().BankLevelPlayed;
    tutorials.Refresh(*screen, isFirstRobbery);
}

void Home::RefreshLevel() {
    if (!screen) return;
    const int level = game.progress.GetActiveBranchLevelNumber();
    if (const std::string uid = game.match3.GetLevelUid(level); !uid.empty() && uid != shownLevel) {
        shownLevel = uid;
        const auto level = game.levels.Preview(uid);
        const auto* settings = Puzzle::Match3::FindLevelSettings(level->Board());
        difficulty = Puzzle::Match3::DifficultyOf(level->Board());
        levelType = settings ? settings->Type() : LevelType::Common;
    }
    screen->SetLevelData(level, difficulty, game.progress.ActiveBranch() != Match3Progress::MainBranch);
}

void Home::RefreshMultiplier() {
    const bool isDouble = game.multiplier.IsMultiplierActive();
    const std::string left = GetTimeString(game.multiplier.TimeLeft());
    using enum Match3LevelLabelsAvailabilityType;
    screen->SetLevelX2Data(isDouble, left);
    screen->SetLevelLabel(FindLevelLabel(game, PlayButton));
    if (auto* window = dynamic_cast<LevelBriefingWindow*>(game.ui.Windows->Served())) {
        const int factor = game.match3.DifficultyFactor(static_cast<int>(difficulty));
        window->SetMultiplier(isDouble ? factor * game.multiplier.MultiplierFactor() : factor, isDouble, left);
        window->SetLevelLabel(FindLevelLabel(game, LevelBriefing), game.match3.GetAdditionalMovesOnStart());
    }
}

/// The first one begins without a question.
void Home::StartLevel() {
    if (game.match3.GetLevelUid(game.progress.GetActiveBranchLevelNumber()).empty())
        return screen->ShowMessage("metascreen.morelevels");
    if (tutorials.IsLevelLocked()) {
        screen->PlayChainTap();
        if (tutorials.LockPlayButton()) return;
        return NoticeWindow::Open(game.ui, "StartFlowMinigamesInfoWindow", {.answer = [this](bool isAccepted) {
                                      if (isAccepted) ShowQuestsWindow();
                                  }});
    }
    if (game.progress.GetMainBranchLevelNumber() < 2) {
        if (!MetaScreenTutorialsDriver::IsUseNewFlow()) return PlayLevel();
        return NoticeWindow::Open(game.ui, "Match3PromoBriefingWindow", {.answer = [this](bool isAccepted) {
                                      if (isAccepted) PlayLevel();
                                  }});
    }
    auto& save = game.storage.GetOrCreateItem<Match3Storage>();
    if (levelType == LevelType::Bank && !std::exchange(save.BankLevelPlayed, true)) {
        game.storage.MarkForSaving<Match3Storage>();
        RefreshTutorial();
    }
    const bool isKnown = game.progress.GetMainBranchLevelNumber() > 5; // before that, nothing is special yet
    const char* window = isKnown && levelType == LevelType::Bonus  ? "LevelBriefingBonus"
                         : isKnown && levelType == LevelType::Bank ? "LevelBriefingRobbery"
                                                                   : "LevelBriefingWindow";
    game.ui.Windows->Show(window, [this](BaseFrame* frame) {
        auto* window = dynamic_cast<LevelBriefingWindow*>(frame);
        if (!window) return;
        window->Show(game.levels, game.match3);
        game.match3.SetupBottomContent(LevelWindow::Briefing, window->BottomContent());
        WinStreakPanel::Add(game.match3, window->TopContent(), WinStreakPanel::Moment::Before);
        window->SetCoinReward(game.match3.GetCompletionReward(static_cast<int>(difficulty), levelType).Money);
        RefreshMultiplier();
        windowEvents.Clear();
        windowEvents += window->OnPlayPressed.Subscribe([this] {
            const bool mayPlay = game.lives.CurrentLivesCount() > 0 || game.lives.IsInfinityLives();
            game.ui.Windows->Hide();
            mayPlay ? PlayLevel() : ShowLivesWindow();
        });
        windowEvents += window->OnLabelX2Pressed.Subscribe([this, window] {
            std::vector<std::shared_ptr<Engine::Sprite>> icons;
            game.features.ForeachActiveFeatures<IMultiplierBonusIconProvider>([&](auto& feature) {
                if (auto icon = feature.CollectionItemIcon()) icons.push_back(std::move(icon));
            });
            window->ShowMultiplierTooltip(icons, game.multiplier.MultiplierFactor() *
                                                     game.match3.DifficultyFactor(static_cast<int>(difficulty)));
        });
        if (game.progress.GetMainBranchLevelNumber() == game.data.LevelThatActivatesBoostersSelection)
            ShowBoosterTutorial(*window);
    });
}

void Home::ShowBoosterTutorial(LevelBriefingWindow& window) {
    if (!window.ShowBoosterTutorial()) return;
    TellOfLevel("level_boost_tutorial_start");
    windowEvents += window.OnBoosterTutorialFinish.Subscribe([this] { TellOfLevel("level_boost_tutorial_finish"); });
}

void Home::TellOfLevel(const char* event) const {
    game.analytics.SendEvent(event, game.analytics.Begin({.quest = false}));
}

void Home::PlayLevel() const {
    TellOfLevel("tap_m3_button");
    game.states.SwitchToState(GameState::Match3);
}

void Home::ShowLivesWindow() {
    game.livesSale.ShowWindow([this] { StartLevel(); });
}

// --- quests

void Home::ShowQuestsWindow(std::function<void()> roomFinished) {
    game.ui.Windows->Show("TasksWindow", [this, roomFinished = std::move(roomFinished)](BaseFrame* frame) {
        auto* window = dynamic_cast<TasksWindow*>(frame);
        if (!window) return;
        game.playerAnalytics.SendEvent("journal_open", Engine::Json::Object({{"open_by_user", "true"}}));
        const RoomQuests& quests = game.meta.Quests();
        TasksWindow::Contents contents{.title = RoomsData::LocalizedTitle(quests.Room()),
                                       .completed = static_cast<int>(quests.Completed().size()),
                                       .count = static_cast<int>(quests.All().size()),
                                       .chest = RoomReward(),
                                       .finished = roomFinished};
        for (const std::string& id : std::exchange(seenQuests, {}))
            if (const Quest* quest = quests.Find(id)) contents.before.push_back(quest);
        for (const Quest* quest : quests.Current()) {
            contents.tasks.push_back({quest, quests.StatusOf(*quest) == QuestStatus::Started ? 0 : quest->Price});
            seenQuests.push_back(quest->Id());
        }
        const auto* films = QuestTaskDataConfig::Instance(); // none when the server has taken them away
        if (films && App().web.IsOnline() && game.shop.ads.IsAdsFullyAvailable(RewardedPlacements::RewardTaskButton))
            contents.film = films->GetItem(RewardedPlacements::RewardTaskButton);
        contents.isTutorial = game.meta.CurrentRoomIndex() == 0 && quests.Completed().empty() &&
                              game.meta.GetQuestsCountReadyToComplete() > 0;
        window->Show(std::move(contents));
        windowEvents.Clear();
        windowEvents += window->QuestButtonClicked.Subscribe([this](const Quest& quest) { StartQuest(quest); });
        windowEvents += window->FilmClicked.Subscribe([this] { WatchFilm(); });
    });
}

void Home::StartQuest(const Quest& quest) {
    const bool hasBegun = game.meta.Quests().StatusOf(quest) != QuestStatus::NotStarted;
    if (!game.meta.TryStartQuest(quest)) return ShowEarnStars(false);
    RefreshCounters();
    auto* window = dynamic_cast<TasksWindow*>(game.ui.Windows->Served());
    if (!window || hasBegun) return BeginQuest(quest);
    window->ShowTransaction(quest, quest.Price, [this, &quest] { BeginQuest(quest); });
}

void Home::WatchFilm() {
    constexpr auto place = RewardedPlacements::RewardTaskButton;
    game.shop.ads.TryShowAds(place, [this](AdActionResultType result) {
        auto* window = dynamic_cast<TasksWindow*>(game.ui.Windows->Served());
        if (result != AdActionResultType::Success || !window) return;
        const auto rewards = game.shop.ads.TryApplyRewardsByPlacement(place, false);
        window->ShowFilmPaid([this, rewards] {
            RewardsWindow::Open(game, {"rewards.title", rewards.value_or(std::vector<RewardInfo>())});
        });
    });
}

/// Levels bring them.
void Home::ShowEarnStars(bool hasAsked) {
    game.ui.Windows->Show("EarnStarsWindow", [this, hasAsked](BaseFrame* frame) {
        auto* window = dynamic_cast<EarnStarsWindow*>(frame);
        if (!window) return;
        window->SetData(hasAsked);
        windowEvents.Clear();
        windowEvents += window->OnPlayPressed.Subscribe([this] { StartLevel(); });
    });
}

void Home::BeginQuest(const Quest& quest) {
    game.ui.Windows->Hide();
    if (quest.data->Action.ActionType == QuestActionData::ActionTypes::Box) return StartBox(quest);
    if (QuonManager::CanPlay(quest.data->Action)) {
        game.states.SwitchToState(GameState::Quon, CraftFor(game, quest));
        return;
    }
    game.ui.DisableUi();
    CompleteQuest(quest);
}

void Home::StartBox(const Quest& quest) {
    rooms->IsBoxActive = true;
    rooms->DisableRoomClickableComponents("box");
    HideScreen(MetaScreenState::Finalization);
    game.ui.UiInput->Lock(FinishFlow, InputManager::LockLevel::LockSwipes); // nor does he go to another tab
    unpacking = std::make_unique<UnpackingAction>(*rooms->CurrentRoom(), quest.data->Action.BoxSettings,
                                                  rooms->RoomObjectDragSlotPrefab.Get());
    unpacking->Start([this, &quest] {
        rooms->IsBoxActive = false;
        rooms->EnableRoomClickableComponents("box");
        game.ui.UiInput->RemoveLocker(FinishFlow);
        game.ui.Screens->Show("MetaHudScreen");
        CompleteQuest(quest);
    });
}

void Home::CompleteQuest(const Quest& quest) {
    const RoomQuests& quests = game.meta.Quests();
    const bool wasComplete = quests.IsRoomComplete();
    seenQuests.clear();
    for (const Quest* current : quests.Current()) seenQuests.push_back(current->Id());
    game.meta.CompleteQuest(quest);
    if (!wasComplete && quests.IsRoomComplete()) game.rewards.ApplyRewards(RoomReward(), "room_complete", false);
    game.storage.Flush();
    for (auto& result : quest.data->QuestCompleteResults)
        Engine::Guarded("buying a slot", [&] { slotsToCome += rooms->BuyRoomSlot(result.SlotId, result.ObjectId); });
    if (slotsToCome == 0) QuestIsOver(); // nothing will tell us
}

void Home::ThingIsThere(const RoomObjectSlot& slot) {
    game.playerAnalytics.SendRoomEvent("room_object_placed");
    if (slotsToCome == 0 || --slotsToCome > 0) return;
    QuestIsOver();
    if (screen) finalEffect.PlayEffect(slot, &screen->TasksButton());
}

void Home::QuestIsOver() {
    game.ui.EnableUi();
    if (game.meta.Quests().IsRoomComplete()) {
        finishing = App().scenes.routines.Start([this] { return FinishRoom(); });
    } else {
        RefreshState();
    }
}

std::vector<RewardInfo> Home::RoomReward() const {
    const auto& rewards = game.meta.Rooms()[game.meta.CurrentRoomType()].rewards;
    return rewards ? rewards->Rewards : std::vector<RewardInfo>();
}

/// The player takes his reward. Then everybody looks at the finished room, and once more at how it was done.
Engine::Routine Home::FinishRoom() {
    game.playerAnalytics.SendRoomEvent("room_finish");
    rooms->DisableRoomClickableComponents(FinishFlow);
    game.ui.UiInput->Lock(FinishFlow, InputManager::LockLevel::LockAllInput);
    if (screen) screen->SetState(MetaScreenState::InProgress); // the last stars fly to a button of it
    RefreshTasks();                                            // the coins of the chest are still to come
    co_await Engine::Seconds(1.5);
    game.ui.UiInput->RemoveLocker(FinishFlow);
    co_await Engine::Ask<>([this](auto answer) { ShowQuestsWindow(answer); });
    co_await Engine::Ask<>([this](auto answer) {
        RewardsWindow::Open(game, {"room.reward", RoomReward(), "features/dailyreward/ChestGold"}, answer);
        game.ui.Windows->Hide();
    });

    game.ui.UiInput->Lock(FinishFlow, InputManager::LockLevel::LockAllInput);
    game.ui.Screens->Hide();
    if (screen) screen->SetState(MetaScreenState::Finalization);
    game.playerAnalytics.SendRoomEvent("room_complete",
                                       Engine::Json::Object({{"gift_values", RewardsJson(RoomReward())}}));
    ShowWords("RoomCompleteScreen");
    co_await Engine::Ask<>([this](auto answer) { rooms->PlayCurtains(answer); });
    game.analytics.SendEvent("timelapse_seen",
                             Engine::Json::Object({{"location_id", Base::NameOf(game.meta.CurrentRoomType())}}));
    co_await Engine::Ask<>([this](auto answer) { rooms->StartCurrentRoomTimelapse(answer); });
    rooms->EnableRoomClickableComponents(FinishFlow);
    game.ui.UiInput->RemoveLocker(FinishFlow);
    game.ui.Screens->Show("MetaHudScreen");
    RefreshState();
}

void Home::OpenNextRoom() {
    if (finishing.IsRunning()) return;
    finishing = App().scenes.routines.Start([this]() -> Engine::Routine {
        co_await Engine::NextFrame(); // with the last step this home ends, and `finishing` with it
        co_await ShowInterstitial(game, InterstitialPlacements::AfterRoomComplete);
        game.meta.ChangeCurrentRoom(game.meta.GetNextRoomType());
        game.states.SwitchToState(GameState::Design);
    });
}

// --- asked by the room

IRoomSoundManager* Home::Sounds() { return &game.sounds; }

void Home::PlayVoiceOver(VoiceOver voice) {
    game.sounds.PlayVoiceOver(voice == VoiceOver::Setup ? &VoiceOverConfig::setup : &VoiceOverConfig::roomFinish);
}

bool Home::IsRoomCompleted() { return game.meta.Quests().IsRoomComplete(); }
bool Home::IsDesigning() { return game.states.State() == GameState::Design; }

void Home::SetInputEnabled(const Engine::Component& holder, bool enabled) {
    const std::string locker = "Room" + std::to_string(holder.Id());
    if (enabled)
        game.ui.UiInput->RemoveLocker(locker);
    else
        game.ui.UiInput->Lock(locker, InputManager::LockLevel::LockAllInput);
}

void Home::GetSlotResources(const std::string& textureName, int count, const std::string& dataKey,
                            const CraftResults& onLoaded) {
    game.crafts.GetSlotResources(textureName, count, dataKey, onLoaded);
}

void Home::UnloadTextures(const std::string& textureName, int count) { game.crafts.UnloadTextures(textureName, count); }

} // namespace Dodi

/*
 * Takes a quest from the tasks window to the changed room. Start() pays for it, StartWork() sends
 * the player to a craft, a box or straight to the result, and Complete() saves the progress and
 * puts the objects into the room. From there signals carry the flow: an object has appeared, its
 * final effect plays, and OnQuestFinished() either refreshes the home or starts FinishRoom(). The
 * list `completeQuestsSlots` links these steps, since it holds the slots whose appearance is still
 * awaited.
 */
#include "meta/home/QuestFlow.h"

#include "app/analytics/Analytics.h"
#include "app/economy/Currencies.h"
#include "app/economy/RewardEnroller.h"
#include "app/shop/Shop.h"
#include "app/storage/StorageManager.h"
#include "base/Text.h"
#include "engine/app/Log.h"
#include "engine/time/Ask.h"
#include "meta/MainManager.h"
#include "meta/analytics/PlayerAnalytics.h"
#include "meta/crafts/QuonManager.h"
#include "meta/home/Home.h"
#include "meta/home/LevelStart.h"
#include "meta/home/StateSwitchers.h"
#include "meta/match3/Campaign.h"
#include "meta/match3/Match3Progress.h"
#include "meta/quests/MetagameManager.h"
#include "meta/screens/MetaButtons.h"
#include "meta/screens/RoomCompleteScreen.h"
#include "meta/screens/TasksWindow.h"
#include "rooms/config/RoomsData.h"
#include "rooms/room/RoomManager.h"
#include "rooms/room/RoomObjectSlot.h"
#include "ui/frames/UiManager.h"
#include "ui/rewards/RewardsWindow.h"
#include "ui/shop/BankWindowController.h"
#include "ui/shop/Interstitials.h"
#include "ui/states/GameStateManager.h"
#include "ui/transitions/StillPicture.h"
#include "widgets/LingeringDark.h"

#include <algorithm>
#include <utility>

namespace Dodi {

static const std::string FinishFlow = "roomFinishFlow", Box = "box";

QuestFlow::QuestFlow(MainManager& game, Home& home, RoomManager& rooms) : game(game), home(home), rooms(rooms) {
    events += rooms.AppearSequenceFinished.Subscribe([this](RoomObjectSlot& slot) { OnObjectAppeared(slot); });
    events += finalEffect.OnEffectComplete.Subscribe([this] { OnStarsLanded(); });
    events += finalEffect.OnEffectPlayed.Subscribe([this] {
        // Effects of several objects may follow closely; while one ad routine runs, no second one
        // is started.
        if (advertising.IsRunning()) return;
        advertising.Start(
            [this] { return ShowInterstitial(this->game, InterstitialPlacements::AfterRoomSlotComplete); });
    });
}

QuestFlow::~QuestFlow() {
    game.ui.HideActiveFrame("TasksWindow"); // the window points to this room's quests
}

// --- the tasks

void QuestFlow::ShowWindow(TasksOpening opening) {
    // Taken out before `fill` copies the rest of `opening`, since Show() gets this callback
    // separately.
    auto onClosed = std::move(opening.onClosed);
    const auto fill = [this, opening](TasksWindow* window) {
        if (!window) return;
        game.analytics.SendMetaEvent("journal_open", game.analytics.WithCommonValues({{"open_by_user", "true"}}));
        Fill(*window, opening);
        Listen(*window);
    };
    game.ui.Windows->Show<TasksWindow>("TasksWindow", opening.queueType, fill, std::move(onClosed));
}

const QuestTaskData* QuestFlow::FilmAmongTasks() const {
    constexpr auto placement = RewardedPlacements::RewardTaskButton;
    const auto* config = QuestTaskDataConfig::Instance(); // null if the server has disabled this config
    // Without the config, without an available ad or without an entry for this placement, the
    // result is null and the window gets no film.
    return config && game.shop.ads.IsAdsFullyAvailable(placement) ? config->GetItem(placement) : nullptr;
}

void QuestFlow::Fill(TasksWindow& window, const TasksOpening& opening) {
    const RoomQuests& quests = game.meta.Quests();
    const AdvertisementManager& ads = game.shop.ads;
    TasksWindow::Contents contents{.title = RoomsData::LocalizedTitle(quests.Room()),
                                   .completed = static_cast<int>(quests.Completed().size()),
                                   .count = static_cast<int>(quests.All().size()),
                                   .chest = RoomReward(),
                                   .film = FilmAmongTasks(),
                                   .isTutorial = opening.isTutorial,
                                   .onRoomFinished = opening.onRoomFinished};
    // Hands over the tasks that the player saw last and empties the list, which the loop below
    // fills with the present ones. The window can thus show what has changed. Quests that this
    // room doesn't know are left out.
    for (const std::string& id : std::exchange(seenQuests, {}))
        if (const Quest* quest = quests.Find(id)) contents.before.push_back(quest);
    for (const Quest* quest : quests.Current()) {
        // A started quest is paid already and costs 0; any other shows its price.
        contents.tasks.push_back({quest, quests.StatusOf(*quest) == QuestStatus::Started ? 0 : quest->Price});
        seenQuests.push_back(quest->Id());
    }
    window.Show(std::move(contents));
    // Taken only once: the stars are animated on the first opening after the last task, and a
    // later opening finds 0.
    if (opening.onRoomFinished && std::exchange(starsOfLastTask, 0) > 0)
        window.AnimateQuestRewardToStarMetaContainer(game.currencies.GetSoftCurrency(), 0, {});
    const bool hasFullChest = ads.IsChestFull() && !opening.onRoomFinished; // the room's own chest comes first
    window.SetAdsPanel(hasFullChest);
    if (hasFullChest) window.SetAdsChestPanelData(ads.WatchedAdsForChestCount(), ads.AdsForFullChest(), false);
}

void QuestFlow::Listen(TasksWindow& window) {
    // The connections are shared with the window for earning stars, so filling either window ends
    // the handlers of the other.
    windowEvents.Clear();
    windowEvents += window.OnAdsChestClaimedPressed.Subscribe([this, &window] {
        const Base::Vector3 position = window.GetAdsChestPosition();
        // The position is read before the window is hidden, because the chest opens from there.
        game.ui.HideActiveFrame(window);
        game.bank.Chest.Open(position);
    });
    windowEvents += window.QuestButtonClicked.Subscribe([this](const Quest& quest) { Start(quest); });
    windowEvents += window.FilmClicked.Subscribe([this] { WatchFilm(); });
}

// Covers three stretches of work: a box is being unpacked, an object is appearing, or the finished
// room is celebrated.
bool QuestFlow::IsBusy() const { return rooms.IsBoxActive || IsObjectAppearing() || finishing.IsRunning(); }

void QuestFlow::Start(const Quest& quest) {
    // Asked before TryStartQuest(), which may change the status. A quest that had begun was paid
    // earlier, so it goes to work without the payment animation.
    const bool hasBegun = game.meta.Quests().StatusOf(quest) != QuestStatus::NotStarted;
    auto* window = dynamic_cast<TasksWindow*>(game.ui.Windows->Served());
    // If the quest can't be started, the player is shown how to earn stars instead.
    if (!game.meta.TryStartQuest(quest)) return ShowEarnStars(false);
    home.Display().RefreshCounters();
    if (!window || hasBegun) return StartWork(quest);
    // The work starts only when the window has shown the payment. The quest is held by reference
    // until then, so it must outlive the animation.
    window->ShowTransaction(quest, quest.Price, [this, &quest] { StartWork(quest); });
}

/// The reward is paid even if the player has left home, and this object is gone, when the ad ends.
void QuestFlow::WatchFilm() {
    constexpr auto placement = RewardedPlacements::RewardTaskButton;
    game.shop.ads.TryShowAds(placement, [&game = game](AdActionResultType result) {
        // An ad that was broken off or failed pays nothing and leaves the window as it is.
        if (result != AdActionResultType::Success) return;
        const auto paidRewards = game.shop.ads.ApplyAllRewardsByPlacement(placement, false);
        const auto showRewards = [&game, rewards = paidRewards](auto from) {
            RewardsWindow::Open(
                game, {.rewards = rewards, .show = RewardShow::Flight, .from = from, .window = "AdsRewardWindow"});
        };
        auto* window = dynamic_cast<TasksWindow*>(game.ui.Windows->Served());
        // With the tasks window in front, the rewards fly from a place that the window supplies;
        // otherwise they are shown without a starting point.
        if (window)
            window->CompleteFilmAndClose(showRewards);
        else
            showRewards(std::nullopt);
    });
}

void QuestFlow::ShowEarnStars(bool isOpenedByPlayer) {
    const bool isBeforeLevels = MetaScreenTutorialsDriver::IsUseNewFlow() && game.meta.CurrentRoomIndex() == 0 &&
                                game.progress.GetMainBranchLevelNumber() == 1;
    if (isBeforeLevels) return StartLevel(game); // explains that quests come before the first level
    // Tells the closing callback whether the window closes because of the play button. It is
    // shared, because both callbacks outlive this call.
    const auto isPlaying = std::make_shared<bool>(false);
    const auto fill = [this, isOpenedByPlayer, isPlaying](EarnStarsWindow* window) {
        if (!window) return;
        // With 100 as the last level, a next level of 100 still counts as more levels, and 101
        // doesn't. Only then does the contest decide between the other two texts.
        const bool hasMoreLevels = game.progress.GetMainBranchLevelNumber() <= game.campaign.LastLevel();
        const bool isContest = home.Screen() && home.Screen()->EndContentState() != EndContentMetaScreenState::Inactive;
        window->SetData(isOpenedByPlayer, hasMoreLevels ? "earnstars.hint"
                                          : isContest   ? "earnstars.contest"
                                                        : "earnstars.nolevels");
        windowEvents.Clear();
        windowEvents += window->OnPlayPressed.Subscribe([this, isOpenedByPlayer, isPlaying, window] {
            *isPlaying = true;
            // If the player has opened the window, the level starts at once. If it came up because
            // stars were missing, the extra steps of features are shown before the level.
            if (isOpenedByPlayer) return StartLevel(game);
            game.ui.HideActiveFrame(*window);
            home.Entry().OfferExtraSteps([this] { StartLevel(game); });
        });
    };
    const auto closed = [&game = game, isOpenedByPlayer, isPlaying] { // may be called after the player has left home
        // Closing without playing still brings the extra steps. After the play button they are
        // left out here, since its handler has offered them already. The home is looked up anew
        // instead of using `this`, which may be gone.
        if (!isOpenedByPlayer && !*isPlaying && game.CurrentHome) game.CurrentHome->Entry().OfferExtraSteps();
    };
    game.ui.Windows->Show<EarnStarsWindow>("EarnStarsWindow", ShowingQueueType::ReplaceServed, fill, closed);
}

// --- the work of a quest

/// Starts the work of a quest. The tasks window closes last, so that handlers of its closing find IsBusy() true. Only
/// for crafts it stays open, behind their cover.
void QuestFlow::StartWork(const Quest& quest) {
    // A craft happens in a state of its own, so nothing is completed here.
    if (QuonManager::CanPlay(quest.data->Action)) {
        game.states.SwitchToState(GameState::Quon, CraftFor(game, quest));
        return;
    }
    if (quest.data->Action.ActionType == QuestActionData::ActionTypes::Box) {
        StartBox(quest);
    } else {
        // Stays off until OnQuestFinished() turns it on again, so the steps that follow Complete()
        // have to lead there.
        game.ui.DisableUi();
        Complete(quest);
    }
    game.ui.HideActiveFrame("TasksWindow");
    LingeringDark::Lift(); // something new is already appearing in the room
}

void QuestFlow::StartBox(const Quest& quest) {
    if (!rooms.CurrentRoom()) return Complete(quest); // without a room there is nothing to unpack
    // Set before anything is hidden, so that IsBusy() is true for the whole time of the unpacking.
    rooms.IsBoxActive = true;
    rooms.DisableRoomClickableComponents(Box);
    home.HideScreen();
    swipeLock.emplace(game.ui, Box, InputManager::LockLevel::LockSwipes); // the player must not swipe to another tab
    unpacking = std::make_unique<UnpackingAction>(*rooms.CurrentRoom(), quest.data->Action.BoxSettings,
                                                  rooms.RoomObjectDragSlotPrefab.Get());
    // Undoes the preparations above and then completes the quest. The screen is back before
    // Complete(), because the final effect sends its stars to the tasks button there.
    unpacking->Start([this, &quest] {
        game.ui.ForceDisableUI(); // until the new object has appeared
        home.ShowScreen();
        rooms.IsBoxActive = false;
        rooms.EnableRoomClickableComponents(Box);
        swipeLock.reset();
        Complete(quest);
    });
}

// --- the objects of a quest

void QuestFlow::Complete(const Quest& quest) {
    const RoomQuests& quests = game.meta.Quests();
    // Needed to tell the quest that finishes the room from one completed in a room that was
    // complete before; only the first may bring the room's reward.
    const bool wasComplete = quests.IsRoomComplete();
    // Recorded before CompleteQuest(), so that the list still has this quest and the tasks window
    // can show it as done.
    seenQuests.clear();
    for (const Quest* current : quests.Current()) seenQuests.push_back(current->Id());
    game.meta.CompleteQuest(quest);
    isChestPending = !wasComplete && quests.IsRoomComplete();
    // The reward is paid here, long before FinishRoom() shows it, so the Flush() below saves it
    // together with the quest.
    if (isChestPending) game.rewards.ApplyRewards(RoomReward(), "room_complete", false);
    starsOfLastTask = isChestPending ? quest.SoftCurrencyReward : 0;
    game.storage.Flush(); // so that nothing is lost if the game ends now
    const RoomObjectSlot* appearing = nullptr;
    const RoomObjectSlot* visible = nullptr; // unpacked from a box, and therefore visible already
    // Each result is guarded separately, so a slot that fails doesn't keep the others from being
    // bought. If there are several, the last appearing slot stands for the quest; a visible one
    // counts only if none appears.
    for (auto& result : quest.data->QuestCompleteResults)
        Engine::Guarded("the purchase of a room slot", [&] {
            if (!rooms.CurrentRoom()) return;
            const RoomObjectSlot& slot = rooms.CurrentRoom()->GetRoomSlot(result.SlotId);
            rooms.BuyRoomSlot(result.SlotId, result.ObjectId);
            if (slot.IsPresented()) // AppearSequenceFinished will be raised
                appearing = &slot;
            else
                visible = &slot;
        });
    // The flow pauses here and goes on in OnObjectAppeared().
    if (appearing) return completeQuestsSlots.push_back(appearing);
    if (visible)
        PlayFinalEffect(*visible);
    else
        OnQuestFinished(0); // no signal will follow
}

void QuestFlow::OnObjectAppeared(const RoomObjectSlot& slot) {
    game.playerAnalytics.SendRoomEvent("room_object_placed");
    // The signal comes for other objects too; only a slot that a quest is waiting for gets the
    // final effect.
    if (std::erase(completeQuestsSlots, &slot) > 0) PlayFinalEffect(slot);
}

void QuestFlow::PlayFinalEffect(const RoomObjectSlot& slot) {
    const float seconds =
        finalEffect.PlayEffect(slot, home.Screen() ? &home.Screen()->TasksButton().Object() : nullptr);
    // Zero seconds mean that no stars fly, and OnStarsLanded() then ignores the end of the effect.
    areStarsFlying = seconds > 0;
    // If another quest's object is still appearing, the end is left to that one, so the input
    // isn't turned on too early.
    if (completeQuestsSlots.empty()) OnQuestFinished(seconds);
}

void QuestFlow::OnStarsLanded() {
    // exchange() makes each flight count once, even if the signal comes again.
    if (!std::exchange(areStarsFlying, false) || !home.Screen()) return;
    home.Screen()->TasksButton().InEffect();
    // While work goes on, only the tasks are updated, as a tutorial would get in the way.
    if (IsBusy())
        home.Display().RefreshTasks();
    else
        home.Display().RefreshState(); // may start the next tutorial
}

// `seconds` is how long the stars of the last effect still fly; FinishRoom() waits for them, while
// an unfinished room is refreshed right away.
void QuestFlow::OnQuestFinished(float seconds) {
    game.ui.EnableUi();
    if (game.meta.Quests().IsRoomComplete())
        finishing.Start([this, seconds] { return FinishRoom(seconds); });
    else
        home.Display().RefreshState();
}

std::vector<RewardInfo> QuestFlow::RoomReward() const {
    const auto& rewards = game.meta.Rooms()[game.meta.CurrentRoomType()].rewards;
    // A room without a reward gives an empty list, so callers need no check for null.
    return rewards ? rewards->Rewards : std::vector<RewardInfo>();
}

/// Celebrates the finished room: the player gets the reward, a character admires the room, and a timelapse repeats the
/// renovation.
Engine::Routine QuestFlow::FinishRoom(float seconds) {
    game.playerAnalytics.SendRoomEvent("room_finish");
    rooms.DisableRoomClickableComponents(FinishFlow);
    std::optional<InputLock> inputLock(std::in_place, game.ui, FinishFlow, InputManager::LockLevel::LockAllInput);
    // shows the tasks button, to which the last stars fly
    if (home.Screen()) home.Screen()->SetState(MetaScreenState::InProgress);
    home.Display().RefreshTasks();
    // The flight is added to the configured delay: 1.5 and 2 seconds make 3.5, so the window
    // doesn't cover the stars.
    co_await Engine::Seconds(rooms.RoomFinishFlowQuestWindowShowDelay + seconds);
    inputLock.reset();
    // The ad that began with the final effect must be over before the tasks window opens.
    co_await Engine::Until([this] { return !advertising.IsRunning(); });
    // Goes on when the window calls `onRoomFinished`, not when it closes; the next step needs it
    // open.
    co_await Engine::Ask<>([this](auto done) { ShowWindow({.onRoomFinished = done}); });
    co_await Engine::Ask<>([this](auto done) {
        // Complete() has paid this reward already; here it is only shown.
        PaidRewards reward{"room.reward", RoomReward(), "StarChest"};
        reward.window = "CompleteRoomRewardWindow";
        // Read before Hide() below, since the reward starts from the chest in that window.
        if (const auto* tasks = dynamic_cast<TasksWindow*>(game.ui.Windows->Served()))
            reward.from = tasks->ChestPlace();
        isChestPending = false;
        RewardsWindow::Open(game, std::move(reward), done);
        game.ui.Windows->Hide();
    });

    inputLock.emplace(game.ui, FinishFlow, InputManager::LockLevel::LockAllInput);
    StillPicture::FadeInto(0.2f, [this] { home.HideScreen(); });
    auto countableRewards = RoomReward();
    // Removes timed rewards from a copy for the analytics only; the player has received them all
    // the same.
    std::erase_if(countableRewards, &RewardInfo::IsTimer);
    game.playerAnalytics.SendRoomEvent("room_complete",
                                       Engine::Json::Object({{"gift_values", RewardsJson(countableRewards)}}));
    game.ui.Popups->Show("RoomCompleteScreen", [](BaseFrame* frame) {
        if (auto* screen = dynamic_cast<RoomCompleteScreen*>(frame)) screen->Play(false);
    });
    co_await Engine::Ask<>([this](auto done) { rooms.PlayCurtains(done); });
    game.analytics.SendMetaEvent("timelapse_seen",
                                 Engine::Json::Object({{"location_id", Base::NameOf(game.meta.CurrentRoomType())}}));
    const auto playTimelapse = [this](auto done) { // begins with the ruin
        StillPicture::FadeInto(0.6f, [&] { rooms.StartCurrentRoomTimelapse(done); });
    };
    // Without a room this step is skipped, because `done` would never be called and the input
    // would stay locked.
    if (rooms.CurrentRoom()) co_await Engine::Ask<>(playTimelapse); // null if its content is missing
    rooms.EnableRoomClickableComponents(FinishFlow);
    inputLock.reset();
    isRoomFinished = true;
    StillPicture::FadeInto(0.2f, [this] { home.ShowScreen(); });
    // Raised last, when the input is free and the screen is being shown again, so listeners find
    // the celebration complete.
    game.meta.OnFinishRoomFlowComplete.Raise();
}

} // namespace Dodi

#include "meta/home/Home.h"

#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/drawing/Camera.h"
#include "engine/scene/Copy.h"
#include "engine/scene/Scenes.h"
#include "engine/text/Languages.h"
#include "meta/MainManager.h"
#include "meta/screens/TasksWindow.h"
#include "rooms/config/RoomsData.h"
#include "rooms/room/RoomManager.h"

namespace Dodi {

using Engine::App;

namespace {
const std::string FinishFlow = "roomFinishFlow";
}

Home::Home(MainManager& game) : game(game) {
    rooms = &Engine::Copy(*App().content.Load<RoomManager>("rooms/RoomManager"));
    game.ui.GameplayCamera = rooms->RoomCamera;
    rooms->SetRoomsData(game.meta.Rooms(), *this);
    events += game.currencies.CurrencyChanged.Subscribe([this](auto, int) { RefreshCounters(); });
    events += game.lives.CurrentLivesCountChanged.Subscribe([this](int) { RefreshLives(); });
    events += rooms->AppearSequenceFinished.Subscribe([this](RoomObjectSlot&) { ThingIsThere(); });
}

Home::~Home() {
    finishing.Stop();
    ticking.Stop();
    events.Clear();
    windowEvents.Clear();
    if (rooms) rooms->Object().DestroyNow(); // it asks us to the last
}

Engine::Routine Home::Prepare() {
    rooms->Initialize(game.meta.CurrentRoomType(), game.meta.Quests().GetOpenedSlots());
    game.meta.RoomShown();
    if (!game.ui.Tabs->Find("MetaScreen")) {
        const auto isThere = std::make_shared<bool>(false);
        game.ui.Tabs->AddTab("MetaScreen", [isThere](BaseFrame*) { *isThere = true; });
        co_await Engine::Until([isThere] { return *isThere; });
    }
    screen = game.ui.Tabs->Find<MetaScreen>("MetaScreen");
    if (!screen) co_return;
    events += screen->OnLevelPressed.Subscribe([this] { StartLevel(); });
    events += screen->OnTasksPressed.Subscribe([this] { ShowQuestsWindow(); });
    events += screen->OnNewPressed.Subscribe([this] { OpenNextRoom(); });
    game.ui.Tabs->ShowTab("MetaScreen", true);
    game.ui.EnableUi();
    RefreshState();
    ticking = App().scenes.routines.Start([this]() -> Engine::Routine {
        for (;; co_await Engine::RealSeconds(0.5)) RefreshLives();
    });
}

void Home::Enter(GameState) {
    game.match3.TakeRewardToPay();
    game.currencies.NotifyCurrenciesUpdated();
}

// --- the screen

void Home::RefreshCounters() {
    if (!screen) return;
    screen->SetCoinsData(game.currencies.GetHardCurrency());
    screen->SetGemsData(game.currencies.GetSoftCurrency());
    screen->SetTasksData(game.meta.GetQuestsCountReadyToComplete());
}

void Home::RefreshLives() {
    if (!screen) return;
    game.lives.Update();
    const bool isInfinite = game.lives.IsInfinityLives();
    std::string description = App().languages.GetLocalizedText("lives.full");
    if (isInfinite || !game.lives.IsMaxLives()) {
        const auto left = isInfinite ? game.lives.InfinityLivesModeTimeLeft() : game.lives.NextLifeRecoveryTimeLeft();
        const auto seconds = static_cast<int>(left.TotalSeconds());
        description = Base::Format("{0:D2}:{1:D2}", seconds / 60, seconds % 60);
    }
    screen->SetLivesData(game.lives.CurrentLivesCount(), description);
}

void Home::RefreshState() {
    if (!screen) return;
    const bool hasQuests = !game.meta.Quests().Current().empty();
    screen->SetState(hasQuests                          ? MetaScreenState::InProgress
                     : game.meta.IsNextRoomAvailable() ? MetaScreenState::Complete
                                                        : MetaScreenState::CompleteComingSoon);
    screen->SetLevelData(game.progress.GetActiveBranchLevelNumber());
    RefreshCounters();
}

void Home::StartLevel() {
    if (game.lives.CurrentLivesCount() > 0 || game.lives.IsInfinityLives())
        game.states.SwitchToState(GameState::Match3);
    else
        game.ui.Windows->Show("LivesWindow");
}

// --- quests

void Home::ShowQuestsWindow() {
    game.ui.Windows->Show("TasksWindow", [this](BaseFrame* frame) {
        auto* window = dynamic_cast<TasksWindow*>(frame);
        if (!window) return;
        const RoomQuests& quests = game.meta.Quests();
        std::vector<TasksWindow::Row> rows;
        for (const Quest* quest : quests.Current())
            rows.push_back({quest, quests.StatusOf(*quest) == QuestStatus::Started});
        window->Show(RoomsData::LocalizedTitle(quests.Room()), static_cast<int>(quests.Completed().size()),
                     static_cast<int>(quests.All().size()), rows);
        windowEvents.Clear();
        windowEvents += window->QuestButtonClicked.Subscribe([this](const Quest& quest) { StartQuest(quest); });
    });
}

void Home::StartQuest(const Quest& quest) {
    if (!game.meta.TryStartQuest(quest)) {
        return game.ui.Windows->Show("EarnStarsWindow", [this](BaseFrame* frame) {
            auto* window = dynamic_cast<EarnStarsWindow*>(frame);
            if (!window) return;
            windowEvents.Clear();
            windowEvents += window->OnPlayPressed.Subscribe([this] { StartLevel(); });
        });
    }
    RefreshCounters();
    game.ui.Windows->Hide();
    game.ui.DisableUi();
    CompleteQuest(quest);
}

void Home::CompleteQuest(const Quest& quest) {
    game.meta.CompleteQuest(quest);
    game.storage.Flush();
    auto& results = quest.data->QuestCompleteResults;
    slotsToCome += static_cast<int>(results.size());
    for (auto& result : results)
        Engine::Guarded("buying a slot", [&] { rooms->BuyRoomSlot(result.SlotId, result.ObjectId); });
    if (slotsToCome == 0) { // nothing will tell us that it is over
        game.ui.EnableUi();
        RefreshState();
    }
}

void Home::ThingIsThere() {
    if (slotsToCome == 0 || --slotsToCome > 0) return;
    if (game.meta.Quests().IsRoomComplete())
        finishing = App().scenes.routines.Start([this] { return FinishRoom(); });
    else
        game.ui.EnableUi();
    RefreshState();
}

/// Everybody looks at the finished room, and then once more at how it was done.
Engine::Routine Home::FinishRoom() {
    rooms->DisableRoomClickableComponents(FinishFlow);
    if (screen) screen->SetState(MetaScreenState::Finalization);
    co_await Engine::Seconds(1);
    const auto isOver = std::make_shared<bool>(false);
    rooms->PlayCurtains([isOver] { *isOver = true; });
    co_await Engine::Until([isOver] { return *isOver; });
    *isOver = false;
    rooms->StartCurrentRoomTimelapse([isOver] { *isOver = true; });
    co_await Engine::Until([isOver] { return *isOver; });
    if (const auto& rewards = game.meta.Rooms()[game.meta.CurrentRoomType()].rewards)
        game.rewards.ApplyRewards(rewards->Rewards, "room_complete");
    game.storage.Flush();
    rooms->EnableRoomClickableComponents(FinishFlow);
    game.ui.EnableUi();
    RefreshState();
}

void Home::OpenNextRoom() {
    game.meta.ChangeCurrentRoom(game.meta.GetNextRoomType());
    game.states.SwitchToState(GameState::Design);
}

// --- asked by the room

IRoomSoundManager* Home::Sounds() { return &game.sounds; }
bool Home::IsRoomCompleted() { return game.meta.Quests().IsRoomComplete(); }
bool Home::IsDesigning() { return game.states.State() == GameState::Design; }

void Home::SetInputEnabled(const Engine::Component& holder, bool enabled) {
    const std::string locker = "Room" + std::to_string(holder.Id());
    if (enabled)
        game.ui.UiInput->RemoveLocker(locker);
    else
        game.ui.UiInput->Lock(locker, InputManager::LockLevel::LockAllInput);
}

} // namespace Dodi

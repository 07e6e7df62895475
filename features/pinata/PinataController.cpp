#include "features/pinata/PinataController.h"

#include "app/analytics/Analytics.h"
#include "app/economy/MultiplierManager.h"
#include "app/economy/RewardEnroller.h"
#include "app/storage/StorageManager.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/drawing/Sprite.h"
#include "engine/text/Languages.h"
#include "features/common/AskWindow.h"
#include "features/pinata/PinataWindows.h"
#include "meta/MainManager.h"
#include "meta/home/LevelStart.h"
#include "ui/frames/UiManager.h"
#include "ui/rewards/RewardsWindow.h"
#include "ui/widgets/TimeStringBuilder.h"

#include <algorithm>

namespace Dodi {

using Engine::App;

PinataController::PinataController(MainManager& game, const PinataConfig& config)
    : EventFeature("PinataController", game, config) {}

// --- activation

bool PinataController::IsNeedToBeActive() const {
    return !config.PinataInfos.empty() &&
           (save.StateType != PinataState::Rest || (MayRun() && DueWindow()) || IsAnnounced());
}

/// Announces the event only until the player's first one.
bool PinataController::IsAnnounced() const {
    return EventFeature::IsAnnounced() && save.PinataId == 0 && save.StateType == PinataState::Rest && DueWindow();
}

void PinataController::End() {
    playing.Stop();
    EventFeature::End();
}

bool PinataController::IsFilling() const {
    return save.StateType == PinataState::InProgress && game.now() < save.EndTime && !Chain().IsAllBroken();
}

std::function<std::string()> PinataController::TimeLeft() const {
    return lifetime.Guard([this]() -> std::string {
        const bool isRunning = save.StateType == PinataState::InProgress;
        return GetTimeString(isRunning ? save.EndTime - game.now() : Base::TimeSpan(),
                             {.atEnd = Engine::Translate("pinata.completed")});
    });
}

// --- the event

/// Returns the current window if the event can still begin and the player has not had it yet.
std::optional<EventWindow> PinataController::DueWindow() const {
    const EventWindow window = OrAnyTime(config.CurrentWindow(game.now(), save.LastDates));
    const bool isUsed = std::ranges::find(save.LastDates, window.Start) != save.LastDates.end() && !CheatActivated();
    return isUsed || !window.CanBeStarted(game.now()) ? std::nullopt : std::optional(window);
}

void PinataController::StartDueEvent() {
    const auto window = DueWindow();
    if (save.StateType != PinataState::Rest || !MayRun() || !window) return;
    save.StateType = PinataState::InProgress;
    save.StartTime = window->Start;
    save.EndTime = window->End();
    std::erase_if(save.LastDates, [this](auto date) { return date < game.now() - Base::TimeSpan::FromDays(21); });
    save.LastDates.push_back(window->Start);
    save.ClearProgress();
    newCandies = 0;
    isNew = true;
    isEndShown = false;
    MarkForSaving();
    SendAnalytics("event_pinata_start", {});
}

std::vector<RunningEvent> PinataController::RunningEvents() {
    if (save.StateType != PinataState::InProgress) return {};
    return {{save.EndTime, OrAnyTime(config.CurrentWindow(game.now()))}};
}

void PinataController::CompleteIfOver() {
    const bool isOver = game.now() >= save.EndTime || Chain().IsAllBroken();
    if (save.StateType == PinataState::InProgress && isOver) {
        save.StateType = PinataState::Completed;
        isNew = false;  // too late to announce the event
        newCandies = 0; // no candies fly to the button any more
    }
    if (save.StateType != PinataState::Completed) return;
    save.IsNeededToBeClosed = Chain().CountToBreak() == 0;
    MarkForSaving();
}

void PinataController::CompleteEvent_ByCheats() {
    save.EndTime = game.now();
    MarkForSaving();
    CompleteIfOver();
}

std::vector<DeveloperCommand> PinataController::DeveloperCommands() {
    return {{"Finish", [this] { CompletePinata(); }}};
}

void PinataController::CompletePinata() {
    CompleteEvent_ByCheats();
    if (save.StateType == PinataState::Completed) FinishEvent();
}

/// Closes the event. The next one begins when the player comes home.
void PinataController::FinishEvent() {
    SendAnalytics("event_pinata_finish",
                  {{"pinata_finalscore", save.CandiesProgress}, {"pinata_amount", save.PinataProgress}});
    save.StateType = PinataState::Rest;
    // Ended before its start, because the device's clock had been ahead: the player gets it again at its time.
    if (save.EndTime < save.StartTime && save.PinataProgress == 0) std::erase(save.LastDates, save.StartTime);
    save.ClearProgress();
    ++save.PinataId;
    MarkForSaving();
    RefreshWidget();
}

void PinataController::Resume() {
    if (save.StateType == PinataState::Completed && save.IsNeededToBeClosed) FinishEvent();
}

/// Ends the event when its time runs out, even while its window is open or a level is running.
void PinataController::Update() {
    if (save.StateType != PinataState::InProgress || game.now() < save.EndTime) return;
    CompleteIfOver();
    RefreshWidget();
    if (auto* window = dynamic_cast<PinataMainWindow*>(game.ui.Windows->Served())) Fill(*window);
}

void PinataController::SendAnalytics(const char* name, std::initializer_list<Engine::Json::Member> values) const {
    Engine::Json json = game.analytics.CommonValues({.quest = std::string_view(name) != "event_pinata_score"});
    json.Append("pinata_id", save.PinataId);
    for (auto& [key, value] : values) json.Append(key, value);
    game.analytics.SendEvent(name, json);
}

void PinataController::CompleteMatch3(bool isWin, int pointsFactor) {
    if (save.StateType != PinataState::InProgress || Chain().IsAllBroken()) {
        if (save.StateType == PinataState::Completed && save.IsNeededToBeClosed) FinishEvent();
        return;
    }
    const PinataChain before = Chain();
    const int fullBefore = before.FullWith(save.CandiesProgress);
    newCandies = 0; // only candies of the last level fly to the button
    if (std::exchange(save.IsPinataFinished, false)) {
        ++save.PinataVisualProgress;
        MarkForSaving();
    }
    // Shows the next pinata before its first candies.
    RefreshWidget();
    if (save.PinataVisualProgress >= std::ssize(config.PinataInfos)) return; // no pinata is left to fill
    save.LastScore = isWin ? pointsFactor : 0; // a won level brings one candy, multiplied by the factor
    save.CandiesProgress += save.LastScore;
    save.IsPinataFinished = before.FullWith(save.CandiesProgress) > fullBefore;
    save.LastMainWindowScoreScore += save.LastScore;
    newCandies = save.LastScore;
    MarkForSaving();
    SendAnalytics("event_pinata_score",
                  {{"pinata_score", save.LastScore}, {"factor_active", game.multiplier.MultiplierFactor()}});
}

std::shared_ptr<Engine::Sprite> PinataController::CollectionItemIcon() const {
    return IsFilling() ? App().content.Load<Engine::Sprite>(config.pinataItemToShield) : nullptr;
}

// --- at home

void PinataController::EnterMeta(GameState) {
    StartDueEvent();
    CompleteIfOver();
    RefreshWidget();
}

void PinataController::ButtonPressed() {
    save.IsPinataWidgetShown = true;
    MarkForSaving(); // saved now, because another window may open first
    Open();
    RefreshWidget();
}

/// The button is also marked if the player has never opened the event, or if it ended too early for them.
void PinataController::RefreshWidget() {
    using enum EventButton::Look;
    const PinataChain chain = Chain(), shown = ShownChain();
    const bool isRunning = save.StateType != PinataState::Rest;
    const bool isAllFull = save.CandiesProgress >= chain.Total() && !chain.IsAllBroken();
    const bool isReady = isRunning && newCandies == 0 && (isAllFull || save.IsPinataFinished);
    const auto look = isReady ? Claim : isRunning ? Counting : IsAnnounced() ? Locked : Hidden;
    const int fullCount = isRunning ? chain.CountToBreak(newCandies) : 0;
    const bool hasExclamationMark = isRunning && (IsFailed() || (!save.IsPinataWidgetShown && fullCount == 0));
    if (!button.Show(look, isReady ? [] { return Engine::Translate("pinata.open"); } : TimeLeft(),
                     hasExclamationMark ? -1 : fullCount))
        return;
    if (auto* pinata = button->Object().Get<PinataWidgetController>()) pinata->SetStyle(look == Claim);
    button->SetIcon(App().content.Load<Engine::Sprite>(config.At(shown.Current()).Id));
    button->Bar().Show(shown.Earned(newCandies), shown.Needed());
}

void PinataController::PlayEndLevelAnimation(Engine::Completion<> done) {
    if (!HasEndLevelAnimation()) return done();
    button.Play([this] { return PlayCandies(); }, std::move(done));
}

Engine::Routine PinataController::PlayCandies() {
    const int candies = std::exchange(newCandies, 0);
    co_await button->Receive(App().content.Load<Engine::Sprite>(config.pinataItemToShield), candies,
                             game.multiplier.MultiplierFactor() > 1,
                             [pinata = button->Object().Get<PinataWidgetController>()] {
                                 if (pinata) pinata->PlayScoreHit();
                             });
    const PinataChain shown = ShownChain();
    co_await button->Bar().FillTo(shown.Earned(), shown.Needed());
    button->Sounds.Play("CommonGiftReceived");
    RefreshWidget();
}

int PinataController::GetPriority() const {
    return save.StateType == PinataState::Completed ? config.ApplyRewardPriority : config.ShowPriority;
}

/// Opens the window once after the start of the event, and once after its end.
void PinataController::Show(GameState, Engine::Completion<Shown> done) {
    Engine::Log::Message(Base::Format("Start {0} {1}", FeatureName(), GetPriority()));
    const bool isOver = save.StateType == PinataState::Completed;
    const bool hasNews = isOver ? !isEndShown : isNew;
    if (!hasNews) return done(Shown::Nothing);
    isNew = false;
    isEndShown = isOver;
    Open(std::move(done));
}

void PinataController::Open(Engine::Completion<Shown> done) {
    playing.Start([this, done] { return ShowEventWindows(done); });
}

/// Shows the main window, and lets the player break the pinata. Goes on while there are more candies than the next
/// pinata needs, or if the event is over.
Engine::Routine PinataController::ShowEventWindows(Engine::Completion<Shown> done) {
    while (co_await ShowMainWindow()) {
        CompleteIfOver();
        const bool isFull = save.StateType != PinataState::Rest && Chain().IsReady();
        if (!isFull && save.StateType != PinataState::Completed) co_return LeaveForLevel(game, done);
        game.ui.Windows->Hide();
        if (!isFull) break;
        const int before = save.PinataProgress;
        co_await BreakPinata();
        const bool isTaken = save.PinataProgress > before;
        if (!isTaken || (!Chain().IsOverfull() && save.StateType != PinataState::Completed)) break;
    }
    done(Shown::Something);
}

Engine::Ask<> PinataController::ShowMainWindow() {
    CompleteIfOver();
    return AskWindow<PinataMainWindow>("PinataMainWindow", [this](PinataMainWindow& window, auto accept) {
        Fill(window);
        return window.ActionPressed.Subscribe(accept);
    });
}

void PinataController::Fill(PinataMainWindow& window) {
    if (save.StateType == PinataState::Rest)
        window.ShowLocked(config, config.StartEventTriggerData.Match3LevelIndex);
    else
        window.Show(config, save, TimeLeft());
    save.LastMainWindowScoreScore = 0;
    MarkForSaving();
}

/// Lets the player hit the pinata until it breaks. Its rewards are paid when they are taken; until then the pinata
/// stays full.
Engine::Ask<> PinataController::BreakPinata() {
    const int index = Chain().Current();
    const PinataInfo& pinata = config.At(index);
    return RewardsWindow::Taken(game, {.titleTerm = "pinata.reward",
                                       .rewards = pinata.RewardInfos,
                                       .chest = pinata.Id,
                                       .isPaidLater = true,
                                       .window = "PinataRewardWindow",
                                       .onTaken = lifetime.Guard([this, index] { PayPinata(index); })});
}

void PinataController::PayPinata(int index) {
    if (index != save.PinataProgress) return; // already paid
    if (++save.PinataProgress > save.PinataVisualProgress) {
        save.PinataVisualProgress = save.PinataProgress;
        save.IsPinataFinished = false;
    }
    game.rewards.ApplyRewards(config.At(index).RewardInfos,
                              Base::Format("pinata_{0}_{1}", save.PinataId, save.PinataProgress), false);
    SendAnalytics("event_pinata_reward_open", {{"pinata_name", save.PinataProgress}});
    CompleteIfOver();
    MarkForSaving();
    RefreshWidget();
}

// --- reminders

void PinataController::RegisterPushNotifications() {
    if (!MayRun()) return;
    if (save.StateType == PinataState::InProgress)
        Remind("pinata.pushnotification.event_end", save.EndTime - Base::TimeSpan::FromMinutes(15), save.EndTime);
    Remind("pinata.pushnotification.event_started", GetNextStartTime(config.Times(), game.now()));
}

} // namespace Dodi

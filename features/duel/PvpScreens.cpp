/*
 * Decides when the windows of the duels open at home, and in which order. Signals put a time into
 * newsTime, and Update() opens the windows once that has passed and the player is free; a touch of
 * the shield or ShowNews() does not wait for it. ShowEventWindows() then leads from the
 * announcement through profile and rules to the arena and the final result, and reads the state of
 * the feature again after waiting, since it may change while a window is open.
 */
#include "features/duel/PvpScreens.h"

#include "app/network/InternetManager.h"
#include "engine/text/Languages.h"
#include "engine/time/Clock.h"
#include "features/duel/PvpWindows.h"
#include "meta/home/Home.h"
#include "meta/home/LevelStart.h"
#include "ui/frames/UiManager.h"
#include "ui/states/GameStateManager.h"

namespace Dodi {

using Engine::App;
using FinishType = PvpFeature::FinishType;

PvpScreens::PvpScreens(MainManager& game, PvpFeature& feature, EventButton& button, const PvpConfig& config,
                       PvpStorage& save)
    : DuelScreens(game), feature(feature), config(config), save(save), shield(game, feature, button, config, save) {
    // A time of 0 has already passed, so Update() acts on it as soon as no hit is pending.
    events += hitPopup.PopupClosed.Subscribe([this] {
        if (this->feature.State() == PvpState::DuelFinished) newsTime = 0;
    });
    events += feature.OnEventTimeOut.Subscribe([this] { // else the player is told at the next visit home
        const bool isBetweenDuels = this->feature.State() == PvpState::SearchingOpponent;
        if (isBetweenDuels && IsFreeAtHome(this->game) && !HasToWait()) newsTime = 0;
    });
    events += game.ui.Tabs->OnChangedTab.Subscribe([this](int) { // the player has to see the new tab first
        // Moves planned news back to 0.27 seconds from now. A finished duel plans news here even
        // if there was none.
        if (newsTime || this->feature.State() == PvpState::DuelFinished) newsTime = App().clock.UnscaledNow() + 0.27;
    });
    events += arena.InfoPressed.Subscribe([this] { ShowRules(); });
}

/// The number does not change while the player looks at it; it only disappears without a network.
void PvpScreens::ShowOnlineCount() {
    const bool isOnline = game.internet.IsInternetAvailable();
    if (std::exchange(wasOnline, isOnline) == isOnline) return;
    arena.ShowOnlineCount();
    if (auto* window = game.ui.FindActiveFrame<PvpAnnounceWindow>("PvpAnnounceWindow"))
        window->SetOnlineCount(feature.Others.Count());
}

void PvpScreens::Update() {
    ShowOnlineCount();
    // Comes before the shield, which has to know whether the popup will still show the hit, or it
    // would explain the same hit with a tooltip.
    hitPopup.Update(arena.IsOpen());
    shield.Update(hitPopup.HasPendingHit());
    if (!newsTime || hitPopup.HasPendingHit() || App().clock.UnscaledNow() < *newsTime) return;
    // Cleared before the checks: if the player is busy or offline now, this news is dropped, not
    // tried again in the next frame. While a hit is pending, the line above keeps it instead.
    newsTime.reset();
    const bool isFree = !playing.IsRunning() && IsFreeAtHome(game) && !HasToWait();
    if (isFree && game.internet.IsInternetAvailable() && HasNews()) Begin();
}

void PvpScreens::Close() {
    arena.Close();
    CloseWindows({"PvpInfoWindow", "PvpDuelRewardWindow", "PvpChestRewardWindow", "PvpProgressWidgetPopup",
                  "PvpAnnounceWindow", "PvpDuelWindow", "PvpFinishWindow"});
}

void PvpScreens::Touched() {
    shield.MarkHitsSeen();
    // Without a duel the windows open offline too.
    if (save.HasDuel() && !game.internet.IsInternetAvailable()) return ShowNoInternetText(game);
    Begin();
}

// --- news

void PvpScreens::ShowNews(Engine::Completion<Shown> done) {
    // This call takes over planned news, or Update() might open the windows a second time.
    newsTime.reset();
    if (game.internet.IsInternetAvailable() && HasNews())
        Begin(std::move(done));
    else
        done(Shown::Nothing);
}

/// Returns true between two duels while the player must not be interrupted. Unlike IsFreeAtHome(), this includes the
/// endless rounds of the grand contest.
bool PvpScreens::HasToWait() const {
    return feature.State() == PvpState::SearchingOpponent && !game.states.IsNothingHappensInCurrentState(true);
}

bool PvpScreens::IsAnnouncementDue() const {
    // In a state other than None, ActivePvp has to exist.
    return feature.State() == PvpState::None || (!save.ActivePvp->IsAnnounced && !feature.IsEventTimeout());
}

bool PvpScreens::HasNews() const {
    // Before the event, an announcement counts as due but not as news, so it appears on a touch
    // alone.
    if (feature.State() == PvpState::None) return false;
    const bool isOver = feature.State() == PvpState::SearchingOpponent && feature.IsEventTimeout();
    return IsAnnouncementDue() || isOver || feature.State() == PvpState::DuelFinished;
}

Engine::Routine PvpScreens::ShowEventWindows() {
    if (IsAnnouncementDue()) {
        if (!co_await Announce()) co_return turnDone(Shown::Nothing); // leaves the turn to other windows
        // The player has accepted, but the event has not begun, so there is no duel to show yet.
        if (feature.State() == PvpState::None) co_return LeaveForLevel();
    }
    if (feature.State() == PvpState::SearchingOpponent && feature.IsEventTimeout()) {
        feature.FinishPvp();
        co_await ShowFinish(FinishType::TimeOut);
        co_return;
    }
    // The result of a finished duel comes first, without a question about the profile.
    if (feature.State() != PvpState::DuelFinished && !co_await AskForProfile()) co_return;
    // The order of the conditions matters: the flag is set only when the rules are about to be
    // shown, so a visit in another state does not use up the first time.
    if (feature.State() == PvpState::SearchingOpponent && !std::exchange(save.IsFirstInfoWindowShown, true)) {
        feature.MarkForSaving();
        co_await Engine::Ask<>([this](auto done) { ShowRules(done); });
    }
    if (co_await arena.Show()) co_return LeaveForLevel();
    if (const FinishType type = arena.TakeEnding(); type != FinishType::None) co_await ShowFinish(type);
}

Engine::Ask<> PvpScreens::Announce() {
    // The level at which the event starts, or 0 if it is already running.
    const int level = feature.State() == PvpState::None ? config.StartEventTriggerData.Match3LevelIndex : 0;
    // Set before the window opens, so a player who declines does not get the announcement again as
    // news.
    if (save.ActivePvp) save.ActivePvp->IsAnnounced = true;
    feature.MarkForSaving();
    return AskIn<PvpAnnounceWindow>("PvpAnnounceWindow", [this, level](PvpAnnounceWindow& window, auto accept) {
        window.SetInfo(feature.Milestones(), level, feature.Others.Count());
        Base::Connections events;
        events += window.InfoPressed.Subscribe([this] { ShowRules(); });
        events += window.PlayPressed.Subscribe(accept);
        return events;
    });
}

void PvpScreens::ShowRules(std::function<void()> onClosed) const {
    const auto fill = [this](PvpInfoWindow* window) {
        const auto count = config.EventInfo.DuelSettings.size();
        if (window) window->SetInfo(Base::Format(Engine::Translate("pvpnew.info_4"), count));
    };
    Open<PvpInfoWindow>(*game.ui.Popups, "PvpInfoWindow", fill, std::move(onClosed));
}

Engine::Ask<> PvpScreens::ShowFinish(FinishType type) {
    // Nothing is connected to the answer; both callers wait for the window and ignore the result.
    return AskIn<PvpFinishWindow>("PvpFinishWindow", [this, type](PvpFinishWindow& window, auto&&) {
        const bool hasWon = type == FinishType::Win;
        const char* message = hasWon                        ? "pvpnew.finish.win"
                              : type == FinishType::TimeOut ? "pvpnew.finish.time"
                                                            : "pvpnew.finish.fail";
        window.SetInfo(player, message, hasWon);
        return Base::Connections();
    });
}

} // namespace Dodi

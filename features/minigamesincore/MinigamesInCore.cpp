/*
 * Offers a craft at home for certain levels of the main branch and remembers the outcome for each
 * level. The button, the briefing and the start of the craft each ask Offer() anew, so none of
 * them relies on an earlier answer. From the briefing, skipping leads straight to Finish, while
 * playing switches to the Quon state, whose callback leads there with the result.
 */
#include "features/minigamesincore/MinigamesInCore.h"

#include "app/storage/StorageManager.h"
#include "base/Text.h"
#include "engine/content/Content.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "meta/crafts/QuonManager.h"
#include "meta/home/Home.h"
#include "meta/home/StateSwitchers.h"
#include "meta/match3/Match3Progress.h"
#include "sdk/log/CustomDebug.h"
#include "ui/frames/UiManager.h"
#include "ui/states/GameStateManager.h"

#include <algorithm>

namespace Dodi {

using enum MinigameInCoreStateType;

void MinigamesInCoreConfig::Describe(Base::Fields& f) {
    EventControllerConfig::Describe(f);
    REMOTE_FIELDS(f, Minigames, Reward);
}

// --- MinigamesInCoreBriefingWindow

void MinigamesInCoreBriefingWindow::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    FIELDS(f, playButton, skipButton, reward);
}

void MinigamesInCoreBriefingWindow::OnInitialize() {
    clicks += playButton->Clicked.Subscribe([this] {
        // A press that cannot lock the channel is ignored.
        if (Ui().TryToLockChannel()) OnPlayPressed.Raise();
    });
    clicks += skipButton->Clicked.Subscribe([this] { OnSkipPressed.Raise(); });
}

void MinigamesInCoreBriefingWindow::SetReward(int number) {
    reward->SetText(Base::Format("+{0}", number));
    // Hides the parent and not just the text, so that everything else in it disappears too when
    // there is no reward.
    reward->Object().Parent()->SetActive(number > 0);
}

// --- MinigamesInCoreController

static void LogMessage(const std::string& text) {
    CustomDebug::Log("[MinigamesInCore] <color=yellow>" + text + "</color>");
}

// Returns null if there is nothing to offer, otherwise a pointer into the config, which must not
// be changed while the pointer is in use. A saved state of None counts as not played: for level
// 12, None still allows the offer, while Skipped or Completed ends it.
const MinigameInCoreConfig* MinigamesInCoreController::Offer() const {
    if (!Activated()) return nullptr;
    const int level = game.progress.GetMainBranchLevelNumber();
    const auto offer = std::ranges::find(config.Minigames, level, &MinigameInCoreConfig::Level);
    const auto previous = std::ranges::find(save.Minigames, level, &MinigameInCoreState::Level);
    const bool wasPlayedOrSkipped = previous != save.Minigames.end() && previous->State != None;
    // The test for the end of the list must come before CanPlay, which reads the entry.
    if (wasPlayedOrSkipped || offer == config.Minigames.end() || !QuonManager::CanPlay(offer->Data)) return nullptr;
    return &*offer;
}

void MinigamesInCoreController::Begin() { LogMessage("Activate"); }

void MinigamesInCoreController::EnterMeta(GameState) {
    LogMessage("EnterMeta");
    RefreshWidget();
}

void MinigamesInCoreController::RefreshWidget() {
    button.Show(Offer() ? EventButton::Look::Counting : EventButton::Look::Hidden);
}

void MinigamesInCoreController::ShowBriefing() {
    const MinigameInCoreConfig* offer = Offer();
    if (!offer) return;
    // Loads the craft while the player is still reading. The callback for closing the window
    // releases it again unless the game is switching to another state.
    game.crafts.Preload(offer->Data);
    const auto fill = [this](MinigamesInCoreBriefingWindow* window) {
        if (!window) return;
        window->SetReward(config.Reward);
        // Drops the subscriptions of the previous briefing, so that one press is not handled
        // twice.
        windowEvents.Clear();
        windowEvents += window->OnPlayPressed.Subscribe([this] { Play(); });
        windowEvents += window->OnSkipPressed.Subscribe([this] {
            game.ui.Windows->Hide();
            Finish(game.progress.GetMainBranchLevelNumber(), false);
        });
    };
    game.ui.Windows->Show<MinigamesInCoreBriefingWindow>(
        "MiniGameBriefingWindow", ShowingQueueType::ReplaceServed, fill, [this, &data = offer->Data] {
            if (!game.states.IsStateSwitching()) game.crafts.UnloadPreloaded(data); // closed without playing
        });
}

void MinigamesInCoreController::Play() {
    const MinigameInCoreConfig* offer = Offer();
    if (!offer) return;
    LogMessage("StartQUON");
    // The level is copied into the callback, so the result is saved for the level of the offer,
    // whatever the progress is by then.
    game.states.SwitchToState(GameState::Quon, std::make_shared<QuonStateSwitchPayload>(
                                                   offer->Data, [this, level = offer->Level](bool isCompleted) {
                                                       Finish(level, isCompleted);
                                                   }));
    // Must come after the switch is requested: the closing callback checks IsStateSwitching() and
    // would otherwise unload the craft that is about to be played.
    game.ui.Windows->Hide();
}

/// Saves the result. A craft that was started but not completed is not offered again.
void MinigamesInCoreController::Finish(int level, bool isCompleted) {
    LogMessage("OnCompleteGame " + Base::ToText(isCompleted));
    // Removing the old entry first keeps one entry for each level, which matters because Offer()
    // looks only at the first match.
    std::erase_if(save.Minigames, [level](auto& old) { return old.Level == level; });
    save.Minigames.push_back({level, isCompleted ? Completed : Skipped});
    MarkForSaving();
    // Must follow the change of the save, because the button's look depends on Offer(), which
    // reads it.
    RefreshWidget();
}

} // namespace Dodi

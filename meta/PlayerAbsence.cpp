/*
 * Merges the application's pause and focus signals into one paused flag and acts only when that
 * flag changes. Leaving flushes the log and returning checks the memory, even while the game is
 * still starting. Once the game is past its initialization, the change also goes to the sessions,
 * then to analytics, then to the active features that handle pauses. Quitting doesn't touch the
 * flag and only sends an event.
 */
#include "meta/PlayerAbsence.h"

#include "app/analytics/Analytics.h"
#include "app/device/MemoryUsage.h"
#include "app/economy/LivesManager.h"
#include "app/features/FeaturesManager.h"
#include "app/features/Hooks.h"
#include "app/log/LogTransmitter.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/time/Clock.h"
#include "meta/MainManager.h"
#include "meta/screens/MetaScreen.h"
#include "ui/frames/UiManager.h"
#include "ui/states/GameSessionManager.h"
#include "ui/states/GameStateManager.h"

#include <utility>

namespace Dodi {

using Engine::App;

PlayerAbsence::PlayerAbsence(MainManager& game) : game(game) {
    for (auto* signal : {&App().Paused, &App().FocusLost}) events += signal->Subscribe([this] { HandlePause(true); });
    for (auto* signal : {&App().Resumed, &App().FocusGained})
        events += signal->Subscribe([this] { HandlePause(false); });
    for (auto& [signal, hasFocus] : {std::pair(&App().FocusLost, false), std::pair(&App().FocusGained, true)})
        events += signal->Subscribe(
            [hasFocus] { Engine::Log::Message(Base::Format("MainManager. Focus changed to {0}", hasFocus)); });
    events += App().Quitting.Subscribe([this] { SendSessionEvent("game_exit"); });
}

void PlayerAbsence::HandlePause(bool isNowPaused) {
    // The exchange stores the new value first, so isPaused is already the new state below.
    // FocusLost followed by Paused makes one pause, and the first of Resumed and FocusGained ends
    // it.
    if (std::exchange(isPaused, isNowPaused) == isNowPaused) return;
    if (isPaused)
        App().The<LogTransmitter>().Flush();
    else
        CheckMemory();
    if (game.states.State() <= GameState::Initializing) return;
    game.sessions.HandlePause(isPaused);
    // Sent on leaving and on returning alike; is_paused tells the two apart.
    SendSessionEvent("game_pause");
    // Worked out once, after the sessions have handled the change, so all features get the same
    // answer.
    const bool isIdle =
        dynamic_cast<MetaScreen*>(game.ui.Tabs->Served()) && game.states.IsNothingHappensInCurrentState(true);
    game.features.ForeachActiveFeatures<IPauseHandler>(
        [&](auto& feature) { feature.OnApplicationPause(isPaused, game.states.State(), isIdle); });
}

/// Returns home through a cover if too much memory is used, which frees what isn't needed. Only while the player is
/// idle at home.
void PlayerAbsence::CheckMemory() const {
    if (game.states.State() != GameState::Design || !game.states.IsNothingHappensInCurrentState(true)) return;
    game.memory.CheckMemoryUsage(false);
    if (game.memory.IsNeedToCleanupResources) game.states.SwitchToState(GameState::Design);
}

// The minutes start again each hour: at 3900 seconds on the clock, 3900 / 60 = 65 and 65 % 60
// sends "5".
void PlayerAbsence::SendSessionEvent(const char* event) const {
    // analytics expects the minutes within the hour, 0 to 59
    const int minutes = static_cast<int>(App().clock.UnscaledNow() / 60) % 60;
    game.analytics.SendEvent(event,
                             game.analytics.WithCommonValues({{"is_paused", isPaused ? "1" : "0"},
                                                              {"lives", std::to_string(game.lives.CurrentLivesCount())},
                                                              {"session_length", std::to_string(minutes)}}));
}

} // namespace Dodi

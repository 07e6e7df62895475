/*
 * Decides when the current room is covered with dust, and pays coins for wiping it off. Two paths
 * lead to Clean(): Show(), right after the start of the game, and a routine that waits for a
 * confirmed time, after a return to the game or when Show() found the time unconfirmed. Both call
 * CorrectLastCleaning() before CanLaunch(), because that check relies on the saved time. Clean()
 * opens the window, whose callback leads to Cleaned(), which saves the time, pays, and shows the
 * reward. `isLaunched` bars another launch until the shine has ended.
 */
#include "features/cleaning/CleaningUp.h"

#include "app/economy/RewardEnroller.h"
#include "app/storage/StorageManager.h"
#include "app/time/CheckedTime.h"
#include "base/Find.h"
#include "engine/time/WaitUntil.h"
#include "features/cleaning/CleaningWindow.h"
#include "meta/home/Home.h"
#include "meta/quests/MetagameManager.h"
#include "rooms/config/RoomType.h"
#include "sdk/log/CustomDebug.h"
#include "ui/frames/UiManager.h"
#include "ui/rewards/RewardsWindow.h"
#include "ui/states/GameStateManager.h"

namespace Dodi {

using Engine::App;

/// Seconds after a return in which the room may still become dusty. Later it would interrupt the player.
static constexpr double MaxWaitForTime = 15;

void RoomSettingsPair::Describe(Base::Fields& f) { FIELDS(f, RoomId, RoomSettings); }

void CleaningUpMinigameConfig::Describe(Base::Fields& f) {
    ControllerConfig::Describe(f);
    REMOTE_FIELDS(f, minigame, roomDirtSpritePairs, OfflineMinutesDurationStartMinigame, ProgressToFinish,
                  TutorialInactiveInterval);
}

const RoomSettings* CleaningUpMinigameConfig::TryGetRoomSettings(RoomType roomId) const {
    const auto* pair = Base::FindBy(roomDirtSpritePairs, roomId, &RoomSettingsPair::RoomId);
    return pair ? &pair->RoomSettings : nullptr;
}

const RoomSettings* RoomCleaningUpMinigameController::DustOfRoom() const {
    return config.TryGetRoomSettings(game.meta.CurrentRoomType());
}

/// Returns the time of the last cleaning; before the first one, the time of the player's registration.
Base::DateTime RoomCleaningUpMinigameController::LastCleaning() const {
    // A default time means that no cleaning has been saved yet. Counting from the registration
    // keeps a new player's room free of dust for one full interval.
    return save.LastCleaningUpTime == Base::DateTime()
               ? game.storage.GetOrCreateItem<CommonStorage>().RegistrationTimeUTC
               : save.LastCleaningUpTime;
}

void RoomCleaningUpMinigameController::CorrectLastCleaning() {
    Base::DateTime last = LastCleaning();
    // The correction works on a local copy. Without a change nothing is stored, so a player who
    // has never cleaned keeps the default time and still counts from the registration.
    if (!CorrectSavedTime(last, game.now())) return;
    save.LastCleaningUpTime = last;
    MarkForSaving();
}

bool RoomCleaningUpMinigameController::IsDue() const {
    // The limit itself counts as due: with 240 minutes, a room cleaned at 10:00 can be dusty again
    // from 14:00 on.
    return game.now() >= LastCleaning() + Base::TimeSpan::FromMinutes(config.OfflineMinutesDurationStartMinigame);
}

// Clean() dereferences DustOfRoom() without a check of its own, so it may be called only after
// this has returned true.
bool RoomCleaningUpMinigameController::CanLaunch() const {
    CustomDebug::Log("RoomCleaningUpMinigameController TryLaunch...");
    if (isLaunched) {
        CustomDebug::Log("Already launched");
    } else if (!IsDue()) {
        CustomDebug::Log(Base::Format("Can't launch. Last cleaning up time is {0} less then {1}", LastCleaning(),
                                      config.OfflineMinutesDurationStartMinigame));
    } else if (!DustOfRoom()) {
        CustomDebug::Log(Base::Format("Can't launch. Can't find config for room: {0}", game.meta.CurrentRoomType()));
    } else {
        return true;
    }
    return false;
}

/// Loads the window behind the loading screen, so that the player doesn't see the room without its dust first.
void RoomCleaningUpMinigameController::EnterMeta(GameState from) {
    if (from == GameState::Initializing && IsDue() && DustOfRoom()) game.ui.Windows->Prewarm(config.minigame, {});
}

void RoomCleaningUpMinigameController::Show(GameState from, Engine::Completion<Shown> done) {
    const bool isFirst =
        from == GameState::Initializing && game.CurrentHome && game.CurrentHome->Entry().ShownFeatures() == 0;
    // A missing home screen also ends here. Each path through this method has to pass on or call
    // `done`, which tells the caller whether something was shown.
    if (!isFirst) return done(Shown::Nothing);
    CorrectLastCleaning();
    if (CanLaunch()) return Clean(std::move(done));
    // The caller isn't kept waiting for the time: it gets Shown::Nothing at once, and the dust may
    // follow later from the routine.
    if (!game.time.IsConfirmed()) CleanWhenTimeIsConfirmed();
    done(Shown::Nothing);
}

void RoomCleaningUpMinigameController::OnApplicationPause(bool isPaused, GameState gameState, bool isNothingHappens) {
    if (!isPaused && gameState == GameState::Design && isNothingHappens) CleanWhenTimeIsConfirmed();
}

void RoomCleaningUpMinigameController::CleanWhenTimeIsConfirmed() {
    returning.Start([this]() -> Engine::Routine {
        // Leaving GameState::Design ends the wait early as well; the checks after it then decide
        // whether the dust may still appear.
        const auto isDecided = [this] { return game.time.IsConfirmed() || game.states.State() != GameState::Design; };
        const bool isInTime = co_await Engine::WaitUntil(isDecided, 25, MaxWaitForTime * 1000);
        // The player may have moved on during the wait, so the state is checked again here, and
        // the saved time is corrected only now that the current time is known.
        if (!isInTime || !IsFreeAtHome(game)) co_return;
        CorrectLastCleaning();
        if (CanLaunch()) Clean({});
    });
}

void RoomCleaningUpMinigameController::Clean(Engine::Completion<Shown> done) {
    const RoomSettings& dust = *DustOfRoom();
    const auto dustSprite = App().content.Load<Engine::Sprite>(dust.DirtSpriteRef.Address());
    // Nothing has been saved or marked as launched at this point, so a later attempt remains
    // possible.
    if (!dustSprite) {
        CustomDebug::Log("Can't launch. dirtSprite is null");
        return done(Shown::Nothing);
    }
    // The number of coins is copied into the callback, so that the reward doesn't depend on
    // `dust`, a reference into the config, while the player wipes.
    game.ui.Windows->Show<CleaningWindow>(config.minigame, [=, this, coins = dust.HardCurrencyReward](auto* window) {
        if (!window) return done(Shown::Nothing);
        isLaunched = true;
        game.CurrentHome->HideScreen();
        window->Show({.picture = dustSprite,
                      .progressToFinish = config.ProgressToFinish,
                      .hintAfter = config.TutorialInactiveInterval,
                      .isFirstTime = !save.FirstLaunchTutorialShowed},
                     [=, this] { Cleaned(*window, coins, done); });
        CustomDebug::Log("Success launch");
    });
}

void RoomCleaningUpMinigameController::Cleaned(CleaningWindow& window, int coins, std::function<void(Shown)> done) {
    // The next interval starts at the end of the cleaning, not when the window opened.
    save.LastCleaningUpTime = game.now();
    save.FirstLaunchTutorialShowed = true;
    MarkForSaving();
    game.CurrentHome->ShowScreen(); // the coins will fly to the counter of the home screen
    const std::vector<RewardInfo> reward{RewardInfo::HardCurrency(coins)};
    // The coins are granted before the reward window opens, so they don't depend on its animation.
    game.rewards.ApplyRewards(reward, "cleaning_minigame", false);
    RewardsWindow::Open(game,
                        {.rewards = reward, .show = RewardShow::Flight, .window = "CleaningUpMinigameRewardWindow"},
                        [this, done = std::move(done), window = Engine::Ref(&window)] {
                            // Both branches below must end in `finish`: it is the only place that
                            // resets `isLaunched` and reports Shown::Something. The window is held
                            // by a Ref and checked, as it may be gone by the time the reward has
                            // been shown.
                            const auto finish = [this, done] {
                                isLaunched = false;
                                done(Shown::Something);
                            };
                            if (window)
                                window->Shine(finish);
                            else
                                finish();
                        });
}

} // namespace Dodi

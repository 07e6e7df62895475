/*
 * Turns state changes, pauses and quitting into signals about sessions, and keeps their dates in
 * the common storage. Entering home and returning from a pause both start a session, so several
 * starts may come before one end. The mark of a pause is stored too, which lets the next start
 * report the time away even in a new process.
 */
#include "ui/states/GameSessionManager.h"

#include "app/storage/CommonStorage.h"
#include "app/storage/StorageManager.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "ui/states/GameStateManager.h"

#include <utility>

namespace Dodi {

namespace {
CommonStorage& Data() { return Storage::GetOrCreate<CommonStorage>(); }

template <class... Values>
void Log(std::string_view text, const Values&... values) {
    Engine::Log::Message("[game.session.manager] " + Base::Format(text, values...));
}
} // namespace

GameSessionManager::GameSessionManager(GameStateManager& states, CheckedTime now, CheckedTime deviceTime)
    : now(std::move(now)), deviceTime(std::move(deviceTime)) {
    events += states.GameStateChanged.Subscribe([this](GameState state) {
        if (state == GameState::Design) StartSession();
    });
    events += Engine::App().Quitting.Subscribe([this] { EndSession(); });
}

// The date is written by EndSession alone, so a game that was closed during a pause still counts
// as the first session.
bool GameSessionManager::IsFirstSession() const { return Data().LastSessionEndDate == Base::DateTime(); }

Base::TimeSpan GameSessionManager::LastSessionEndDeltaTime() const { return now() - Data().LastSessionEndDate; }

void GameSessionManager::StartSession() {
    Data().SessionStartTime = deviceTime(); // `now` may still have the time at which the player left
    Storage::MarkForSaving<CommonStorage>();
    OnSessionStart.Raise(Data().SessionStartTime);
    Log("Start session");
    isFirstSessionStarted = true;
    EndPause();
}

/// Also ends a pause during which the device has closed the game.
void GameSessionManager::EndPause() {
    // Clears the mark as it reads it, so one pause is reported once.
    if (!std::exchange(Data().IsAppPaused, false)) return;
    Storage::MarkForSaving<CommonStorage>();
    const Base::DateTime returnTime = deviceTime(), leaveTime = Data().LastGameEntryDate;
    const Base::TimeSpan timeAway = returnTime - leaveTime;
    Log("Session start time: {0}", returnTime);
    Log("Last game entry date: {0}", leaveTime);
    Log("Offline time in minutes: {0}", timeAway.TotalMinutes());
    // Exactly 30 minutes gives false, a second more gives true.
    OnSessionPauseTerminated.Raise(timeAway, timeAway > Base::TimeSpan::FromMinutes(OfflineTimeInMinutes));
}

void GameSessionManager::HandlePause(bool isPaused) {
    // Before home was first entered there is no session to pause.
    if (!isFirstSessionStarted) return;
    if (isPaused) {
        Data().IsAppPaused = true;
        Data().LastGameEntryDate = now();
        Storage::MarkForSaving<CommonStorage>();
        Log("Session paused");
        // Written at once, since a paused game may be closed without Quitting.
        Storage::Flush();
        OnSessionPaused.Raise();
    } else {
        // Subscribers thus hear of the start first, then of the time away, then of the end of the
        // pause.
        StartSession();
        OnSessionUnPaused.Raise();
    }
}

void GameSessionManager::EndSession() {
    // After a regular end the next start must not report a pause.
    Data().IsAppPaused = false;
    Data().LastGameEntryDate = Data().LastSessionEndDate = now();
    Storage::MarkForSaving<CommonStorage>();
    Log("Session end");
    Storage::Flush();
    OnSessionEnd.Raise();
}

} // namespace Dodi

#include "ui/states/GameSessionManager.h"

#include "app/storage/CommonStorage.h"
#include "app/storage/StorageManager.h"
#include "engine/app/Application.h"
#include "ui/states/GameStateManager.h"

#include <utility>

namespace Dodi {

namespace {
CommonStorage& Data() { return Storage::GetOrCreate<CommonStorage>(); }
} // namespace

GameSessionManager::GameSessionManager(GameStateManager& states, CheckedTime now) : now(std::move(now)) {
    events += states.GameStateChanged.Subscribe([this](GameState state) {
        if (state == GameState::Design) StartSession();
    });
    events += Engine::App().Paused.Subscribe([this] { HandlePause(true); });
    events += Engine::App().Resumed.Subscribe([this] { HandlePause(false); });
    events += Engine::App().Quitting.Subscribe([this] { EndSession(); });
}

bool GameSessionManager::IsFirstSession() const { return Data().LastSessionEndDate == Base::DateTime(); }

Base::TimeSpan GameSessionManager::LastSessionEndDeltaTime() const { return now() - Data().LastSessionEndDate; }

void GameSessionManager::StartSession() {
    Data().SessionStartTime = now();
    OnSessionStart.Raise(now());
    EndPause();
    isFirstSessionStarted = true;
}

/// Also one that began before the game was closed by the device.
void GameSessionManager::EndPause() {
    if (!std::exchange(Data().IsAppPaused, false)) return;
    Storage::MarkForSaving<CommonStorage>();
    const Base::TimeSpan away = now() - Data().LastGameEntryDate;
    OnSessionPauseTerminated.Raise(away, away > Base::TimeSpan::FromMinutes(OfflineTimeInMinutes));
}

void GameSessionManager::HandlePause(bool isPaused) {
    if (!isFirstSessionStarted) return;
    if (isPaused) {
        Data().IsAppPaused = true;
        Data().LastGameEntryDate = now();
        Storage::MarkForSaving<CommonStorage>();
        Storage::Flush();
        OnSessionPaused.Raise();
    } else {
        StartSession();
        OnSessionUnPaused.Raise();
    }
}

void GameSessionManager::EndSession() {
    Data().IsAppPaused = false;
    Data().LastGameEntryDate = Data().LastSessionEndDate = now();
    Storage::MarkForSaving<CommonStorage>();
    Storage::Flush();
    OnSessionEnd.Raise();
}

} // namespace Dodi

#pragma once

#include "base/Signal.h"
#include "engine/time/OwnRoutine.h"

namespace Dodi {

class Analytics;
class InternetManager;
class StorageManager;
class TechnicalUiManager;
class ZephOnlineManager;

/// Deletes the player's account, when he has asked for it twice, or has had his data deleted by the makers of the game.
/// After that the game has to be started again.
class DeleteAccountMediator {
public:
    DeleteAccountMediator(ZephOnlineManager& online, StorageManager& storage, TechnicalUiManager& windows,
                          const InternetManager& internet, const Analytics& analytics);

    void ShowDeleteAccountDialog();

private:
    void DeleteCurrentAccount();
    Engine::Routine DeletePersonalData();
    void WipeDevice() const;

    ZephOnlineManager& online;
    StorageManager& storage;
    TechnicalUiManager& windows;
    const InternetManager& internet;
    const Analytics& analytics;
    Engine::OwnRoutine deleting;
    Base::Connection dataDeleted;
};

} // namespace Dodi

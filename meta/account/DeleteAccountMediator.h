#pragma once

#include "base/Signal.h"
#include "engine/time/OwnRoutine.h"

namespace Dodi {

class Analytics;
class InternetManager;
class StorageManager;
class TechnicalUiManager;
class ZephOnlineManager;

/// Deletes the player's account after two confirmations, or when the player has asked the developers to delete their
/// personal data. Afterwards the game has to be restarted.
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

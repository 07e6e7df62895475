#pragma once

namespace Dodi {

class Analytics;
class InternetManager;
class StorageManager;
class TechnicalUiManager;
class ZephOnlineManager;

/// Deletes the player's account, when he has asked for it twice. After that the game has to be started again.
class DeleteAccountMediator {
public:
    DeleteAccountMediator(ZephOnlineManager& online, StorageManager& storage, TechnicalUiManager& windows,
                          const InternetManager& internet, const Analytics& analytics)
        : online(online), storage(storage), windows(windows), internet(internet), analytics(analytics) {}

    void ShowDeleteAccountDialog();

private:
    void DeleteCurrentAccount();
    void WipeDevice() const;

    ZephOnlineManager& online;
    StorageManager& storage;
    TechnicalUiManager& windows;
    const InternetManager& internet;
    const Analytics& analytics;
};

} // namespace Dodi

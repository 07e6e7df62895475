#pragma once

#include "base/Fields.h"
#include "engine/net/Web.h"
#include "sdk/startup/IInitializableService.h"

namespace Modules::General {

struct InAppUpdateAbTestData {
    bool IsSoftUpdateEnabled = false;
    std::string ForcedUpdateVersion; // older versions must be updated

    void Describe(Base::Fields& f) { FIELDS(f, IsSoftUpdateEnabled, ForcedUpdateVersion); }
};

/// Asks the player to update the game if the store has a newer version. Players can postpone this for a week, unless
/// their version is too old: then the game does not start.
class InAppUpdateChecker : public IInitializableService {
public:
    using InQueue = InitQueueService<3, InAppUpdateChecker>;

    ~InAppUpdateChecker() override { request.Abort(); }

    void InitializeService(ServiceContainer& services, ServiceStart done) override;
    /// Calls back with true when the game may go on, and never if the player must update. A new call replaces the
    /// callback of the previous one.
    void CheckForUpdates(std::function<void(bool)> newCallback = {});

private:
    void GoOn() const {
        if (const auto copy = callback) copy(true); // copied: it may call CheckForUpdates()
    }
    void Compare(const std::string& storePage);
    void ShowUpdatePopup(bool isForced);

    InAppUpdateAbTestData abTestData;
    std::function<void(bool)> callback;
    Engine::WebHandle request;
};

} // namespace Modules::General

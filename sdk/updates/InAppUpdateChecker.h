#pragma once

#include "base/Fields.h"
#include "engine/net/Web.h"
#include "sdk/startup/IInitializableService.h"

namespace Modules::General {

struct InAppUpdateAbTestData {
    bool IsSoftUpdateEnabled = false;
    std::string ForcedUpdateVersion; // older ones cannot be played any more

    void Describe(Base::Fields& f) { FIELDS(f, IsSoftUpdateEnabled, ForcedUpdateVersion); }
};

/// Asks the player to update the game when its store has a newer one. He can put that off for a week, unless his
/// version is too old: then the game does not start.
class InAppUpdateChecker : public IInitializableService {
public:
    using InQueue = InitQueueService<3, InAppUpdateChecker>;

    ~InAppUpdateChecker() override { request.Abort(); }

    void InitializeService(ServiceContainer& services, ServiceStart start) override;
    /// Answers true when the game may go on; nothing while the player has to update it. The last one to ask is
    /// answered.
    void CheckForUpdates(std::function<void(bool)> newCallback = {});

private:
    void GoOn() const {
        if (const auto tell = callback) tell(true); // who is told may ask again
    }
    void Compare(const std::string& storePage);
    void ShowUpdatePopup(bool isForced);

    InAppUpdateAbTestData abTestData;
    std::function<void(bool)> callback;
    Engine::WebHandle request;
};

} // namespace Modules::General

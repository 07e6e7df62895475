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

private:
    void Compare(const std::string& storePage);
    void ShowUpdatePopup(bool isForced);

    InAppUpdateAbTestData abTestData;
    ServiceStart start;
    Engine::WebHandle request;
};

} // namespace Modules::General

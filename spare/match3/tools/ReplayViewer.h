#pragma once

#include "engine/scene/SceneObject.h"
#include "match3/session/Session.h"

// Opens the list of replays directly, without starting a level first.
namespace Puzzle::Match3 {

class DeveloperTools;
class Match3Service;
class ReplayList;

/// Session that shows the list of replays. It ends when the developer chooses one or closes the list.
class Match3ReplayViewerSession final : public Engine::Component, public IMatch3Session {
public:
    void Init(Match3Service& newService) { service = &newService; }
    void StartSession(IMatch3SessionsController& sessionsController, std::shared_ptr<IMatch3SessionData> data) override;
    void StopSession() override { Object().Destroy(); }

protected:
    void Update() override;

private:
    Match3Service* service = nullptr;
    IMatch3SessionsController* controller = nullptr;
    Engine::Ref<ReplayList> list;
};

void LaunchLocalReplayViewerSession(DeveloperTools& tools, Match3Service& service, IMatch3SessionsController& sessions);
void LaunchRemoteReplayViewerSession(DeveloperTools& tools, Match3Service& service,
                                     IMatch3SessionsController& sessions);

} // namespace Puzzle::Match3

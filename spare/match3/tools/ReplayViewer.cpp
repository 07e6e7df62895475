/*
 * Runs the list of replays as a session of its own. The launch functions pass a local or remote
 * repository in the session's arguments, StartSession() opens the list with it, and Update() stops
 * the session once the list is no longer shown.
 */
#include "spare/match3/tools/ReplayViewer.h"

#include "engine/scene/SceneObject.h"
#include "match3/screen/session/SessionData.h"
#include "match3/tools/DeveloperTools.h"
#include "match3/tools/ReplayList.h"

#include <utility>

namespace Puzzle::Match3 {

void Match3ReplayViewerSession::StartSession(IMatch3SessionsController& sessionsController,
                                             std::shared_ptr<IMatch3SessionData> data) {
    controller = &sessionsController;
    list = &Object().Add<ReplayList>();
    // Init() must have set `service` before, and the arguments must hold a repository. Arguments
    // of another type make the cast throw std::bad_cast.
    list->Open(*dynamic_cast<Match3GameSessionArgs&>(data->SessionArgs()).replayRepository, *service, *controller);
}

void Match3ReplayViewerSession::Update() {
    // `list` is empty until StartSession() has run, so earlier updates do nothing.
    if (list && !list->IsShown()) controller->StopCurrentSession();
}

static void LaunchViewer(Replays::ReplayRepository& replays, Match3Service& service,
                         IMatch3SessionsController& sessions) {
    auto data = std::make_shared<Match3GameSessionData>("");
    // Only the address is stored, so the repository must outlive its use by the session.
    data->SessionArgs().replayRepository = &replays;
    sessions.LaunchSession<Match3ReplayViewerSession>(service, std::move(data));
}

void LaunchLocalReplayViewerSession(DeveloperTools& tools, Match3Service& service,
                                    IMatch3SessionsController& sessions) {
    LaunchViewer(tools.LocalReplays, service, sessions);
}

void LaunchRemoteReplayViewerSession(DeveloperTools& tools, Match3Service& service,
                                     IMatch3SessionsController& sessions) {
    LaunchViewer(tools.RemoteReplays, service, sessions);
}

} // namespace Puzzle::Match3

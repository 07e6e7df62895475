/*
 * Shows a cover, waits and then asks the controller for the next step. StartSession() copies the
 * panel and takes the delay from it, Update() counts the delay down, and LaunchNext() either
 * launches the game or stops the current session. Init() must come before StartSession(), which
 * reaches the canvas through the service.
 */
#include "match3/screen/session/TransitionSessions.h"

#include "engine/app/Application.h"
#include "engine/content/CopyOf.h"
#include "engine/time/Clock.h"
#include "engine/ui/Canvas.h"
#include "match3/screen/session/Match3Service.h"
#include "match3/screen/session/SessionData.h"
#include "match3/view/board/MainCamera.h"

#include <limits>

namespace Puzzle::Match3 {

void TransitionSession::StartSession(IMatch3SessionsController& sessionsController,
                                     std::shared_ptr<IMatch3SessionData> newData) {
    controller = &sessionsController;
    data = std::move(newData);
    // The panel is placed under the canvas of the camera, not under this object, so StopSession()
    // has to destroy it separately.
    panel = &Engine::CopyOf<Match3TransitionPanel>(PanelTemplate(), &service->camera.CanvasUI()->Object());
    delay = panel->delay;
}

void TransitionSession::Update() {
    delay -= Engine::App().clock.Delta();
    if (delay > 0) return;
    delay = std::numeric_limits<float>::max(); // prevents a second call of LaunchNext()
    LaunchNext(*controller, data);
}

void TransitionSession::StopSession() {
    // There is no panel if the session is stopped before it has started.
    if (panel) panel->Object().Destroy();
    Object().Destroy();
}

void Match3TransitionInSession::LaunchNext(IMatch3SessionsController& controller,
                                           std::shared_ptr<IMatch3SessionData> data) {
    controller.LaunchGame(std::move(data));
}

void Match3TransitionOutSession::LaunchNext(IMatch3SessionsController& controller,
                                            std::shared_ptr<IMatch3SessionData>) {
    // The data is not needed, since no level follows from here.
    controller.StopCurrentSession();
}

} // namespace Puzzle::Match3

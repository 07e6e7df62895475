#include "match3/screen/session/Match3SessionController.h"

#include "engine/app/Application.h"
#include "engine/scene/Scenes.h"

#include <utility>

namespace Puzzle::Match3 {

void Match3SessionController::LaunchGame(Data data) {
    StopCurrentSession();
    session = &Engine::App().scenes.Add("M3Session").Add<Match3GameSession>();
    session->Init(service);
    try {
        session->StartSession(*this, std::move(data));
    } catch (...) {
        StopCurrentSession(); // nobody is left with half a level
        throw;
    }
}

void Match3SessionController::LaunchTransitionOutSession(Data) {
    StopCurrentSession();
    Closed.Raise();
}

void Match3SessionController::StopCurrentSession() {
    const auto stopped = std::exchange(session, nullptr);
    if (stopped) stopped->StopSession();
}

} // namespace Puzzle::Match3

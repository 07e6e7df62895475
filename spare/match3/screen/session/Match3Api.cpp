/*
 * Runs a level as a session and passes the calls of each frame to its handlers in order. Match3Api
 * owns the current session and moves it to a list when it ends. There it outlives the handler call
 * that may have ended it, until the next Update().
 */
#include "spare/match3/screen/session/Match3Api.h"

#include "spare/match3/screen/session/SessionHandlers.h"

#include <utility>

namespace Puzzle::Match3 {

Match3Api& Match3SessionHandler::Api() const { return session->Api(); }
const SessionParams& Match3SessionHandler::Params() const { return session->Params(); }
Match3Service& Match3SessionHandler::Service() const { return Api().ViewService; }

// --- Session

void Session::Init(Match3Api& newApi, SessionParams newParams) {
    api = &newApi;
    params = std::move(newParams);
    handlers = BuildHandlers();
    // All handlers get their session before the first OnInit(), because they find each other
    // through it.
    for (const auto& handler : handlers) handler->session = this;
    CallHandlers(&Match3SessionHandler::OnInit);
    CallHandlers(&Match3SessionHandler::OnBeforeGameStart);
    isStartPending = true;
}

void Session::CallHandlers(void (Match3SessionHandler::*function)()) {
    for (const auto& handler : handlers)
        if (!isOver) (handler.get()->*function)();
}

void Session::Update() {
    if (std::exchange(isStartPending, false)) {
        CallHandlers(&Match3SessionHandler::OnGameStart);
        CallHandlers(&Match3SessionHandler::OnAfterGameStart);
    }
    CallHandlers(&Match3SessionHandler::OnUpdate);
}

void Session::Dispose() {
    // The flag is set first, so CallHandlers() skips the remaining handlers, and a second call
    // does nothing.
    if (std::exchange(isOver, true)) return;
    for (const auto& handler : handlers) handler->Dispose();
}

// --- Match3Api

Match3Api::Match3Api(Match3Service& service)
    : ViewService(service), MakeSession([] { return std::make_unique<GameSession>(); }) {}

void Match3Api::StartGame(const std::string& levelUid, bool skipGoalsPreview) {
    EndSession();
    current = MakeSession();
    try {
        current->Init(*this, {levelUid, skipGoalsPreview});
    } catch (...) {
        EndSession(); // leaves no partly initialized session behind
        throw;
    }
}

void Match3Api::EndSession() {
    if (!current) return;
    // `current` is already null when the handlers are disposed, so a nested call returns at once.
    stopped.push_back(std::move(current));
    stopped.back()->Dispose();
}

void Match3Api::StopCurrentSession() {
    EndSession();
    SessionFinished.Raise();
}

void Match3Api::Update() {
    // No handler of a stopped session is running at this point.
    stopped.clear();
    if (current) current->Update();
}

void Match3Api::LateUpdate() {
    if (current) current->LateUpdate();
}

} // namespace Puzzle::Match3

#pragma once

#include "base/Signal.h"
#include "match3/screen/session/Match3GameSession.h"

namespace Puzzle::Match3 {

/// Owns the one session that there is at a time.
class Match3SessionController final : public IMatch3SessionsController {
public:
    explicit Match3SessionController(Match3Service& service) : service(service) {}
    Match3SessionController(const Match3SessionController&) = delete;
    ~Match3SessionController() override { StopCurrentSession(); }

    /// The player has left the levels.
    Base::Signal<> Closed;

    void LaunchGame(Data data) override;
    void LaunchTransitionOutSession(Data data) override;
    void StopCurrentSession() override;

    /// Null when there is none.
    Match3GameSession* CurrentSession() const { return session.Get(); }

private:
    Match3Service& service;
    Engine::Ref<Match3GameSession> session;
};

} // namespace Puzzle::Match3

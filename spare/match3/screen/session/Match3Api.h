#pragma once

#include "base/Function.h"
#include "base/Signal.h"

#include <memory>
#include <string>
#include <vector>

/// For hosts that put a level together from single jobs, and leave out what they do not want. The game itself plays its
/// levels with Match3GameSession.
namespace Puzzle::Match3 {

class Match3Api;
class Match3Service;
class Session;

struct SessionParams {
    std::string LevelUid;
    bool SkipGoalsPreview = false;
};

/// Does one job in a session. In each of these calls all take part, in their order.
class Match3SessionHandler {
public:
    virtual ~Match3SessionHandler() = default;

    /// Only those before it have been made ready.
    virtual void OnInit() {}
    virtual void OnBeforeGameStart() {}
    virtual void OnGameStart() {} // in the first frame
    virtual void OnAfterGameStart() {}
    virtual void OnUpdate() {}
    virtual void OnLateUpdate() {}
    /// The session is over; it may have broken off before this one was ready.
    virtual void Dispose() {}

protected:
    Match3::Session& Session() const { return *session; }
    Match3Api& Api() const;
    const SessionParams& Params() const;
    Match3Service& Service() const;
    template <class T>
    T* GetHandler() const;

private:
    friend class Match3::Session;
    Match3::Session* session = nullptr;
};

/// One level, played by its handlers.
class Session {
public:
    using Handlers = std::vector<std::unique_ptr<Match3SessionHandler>>;

    virtual ~Session() = default;

    void Init(Match3Api& newApi, SessionParams newParams);
    void Update();
    void LateUpdate() { Tell(&Match3SessionHandler::OnLateUpdate); }
    void Dispose();

    Match3Api& Api() const { return *api; }
    const SessionParams& Params() const { return params; }
    /// The first that is a T, or null.
    template <class T>
    T* GetHandler() const {
        for (const auto& handler : handlers)
            if (auto* found = dynamic_cast<T*>(handler.get())) return found;
        return nullptr;
    }

protected:
    virtual Handlers BuildHandlers() const = 0;

private:
    /// Any of them may end the session.
    void Tell(void (Match3SessionHandler::*what)());

    Match3Api* api = nullptr;
    SessionParams params;
    Handlers handlers;
    bool startGame = false, isOver = false;
};

/// Plays levels, one at a time. Whoever owns it calls it once a frame, and again late in the frame.
class Match3Api final {
public:
    explicit Match3Api(Match3Service& service);
    Match3Api(const Match3Api&) = delete;
    ~Match3Api() { EndSession(); }

    /// Also when there was none to be stopped.
    Base::Signal<> SessionFinished;
    Match3Service& ViewService;
    /// What each level is played by. At first it makes a GameSession.
    std::function<std::unique_ptr<Session>()> MakeSession;

    /// Throws when there is no such level.
    void StartGame(const std::string& levelUid, bool skipGoalsPreview = true);
    void StopCurrentSession();
    /// Null when no level is played.
    Session* CurrentSession() const { return current.get(); }

    void Update();
    void LateUpdate();

private:
    void EndSession();

    std::unique_ptr<Session> current;
    std::vector<std::unique_ptr<Session>> stopped; // one of their own handlers may have done it, and be under way
};

template <class T>
T* Match3SessionHandler::GetHandler() const {
    return session->GetHandler<T>();
}

} // namespace Puzzle::Match3

#pragma once

#include "base/Function.h"
#include "base/Signal.h"

#include <memory>
#include <string>
#include <vector>

// Plays levels in sessions that consist of handlers, so that a host can leave some of them out. The game plays its
// levels with Match3GameSession instead.
namespace Puzzle::Match3 {

class Match3Api;
class Match3Service;
class Session;

struct SessionParams {
    std::string LevelUid;
    bool SkipGoalsPreview = false;
};

/// Does one job in a session, such as input or sounds. Each of these functions is called for all handlers, in their
/// order.
class Match3SessionHandler {
public:
    virtual ~Match3SessionHandler() = default;

    /// Called once, at the start. Only the handlers before this one are initialized already.
    virtual void OnInit() {}
    virtual void OnBeforeGameStart() {}
    virtual void OnGameStart() {} // in the first frame
    virtual void OnAfterGameStart() {}
    virtual void OnUpdate() {}
    virtual void OnLateUpdate() {}
    /// Called at the end of the session, even if it has ended before OnInit() of this handler.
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
    void LateUpdate() { CallHandlers(&Match3SessionHandler::OnLateUpdate); }
    void Dispose();

    Match3Api& Api() const { return *api; }
    const SessionParams& Params() const { return params; }
    /// Returns the first handler that is a T, or null.
    template <class T>
    T* GetHandler() const {
        for (const auto& handler : handlers)
            if (auto* found = dynamic_cast<T*>(handler.get())) return found;
        return nullptr;
    }

protected:
    virtual Handlers BuildHandlers() const = 0;

private:
    /// Calls a function of all handlers, until one of them ends the session.
    void CallHandlers(void (Match3SessionHandler::*function)());

    Match3Api* api = nullptr;
    SessionParams params;
    Handlers handlers;
    bool isStartPending = false; // OnGameStart() will be called in the next Update()
    bool isOver = false;
};

/// Plays levels, one at a time. Its owner must call Update() and LateUpdate() in each frame.
class Match3Api final {
public:
    explicit Match3Api(Match3Service& service);
    Match3Api(const Match3Api&) = delete;
    ~Match3Api() { EndSession(); }

    /// Raised by StopCurrentSession(), even if there was no session.
    Base::Signal<> SessionFinished;
    Match3Service& ViewService;
    /// Creates the session for each level. By default this is a GameSession.
    std::function<std::unique_ptr<Session>()> MakeSession;

    /// Throws if there is no such level.
    void StartGame(const std::string& levelUid, bool skipGoalsPreview = true);
    void StopCurrentSession();
    /// Returns null while no level is played.
    Session* CurrentSession() const { return current.get(); }

    void Update();
    void LateUpdate();

private:
    void EndSession();

    std::unique_ptr<Session> current;
    // destroyed in the next frame, because their handlers may still be running
    std::vector<std::unique_ptr<Session>> stopped;
};

template <class T>
T* Match3SessionHandler::GetHandler() const {
    return session->GetHandler<T>();
}

} // namespace Puzzle::Match3

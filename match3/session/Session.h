#pragma once

#include "engine/scene/SceneObject.h"

#include <functional>
#include <memory>
#include <string>

namespace Puzzle {
class GameData;
class GameRules;
} // namespace Puzzle

namespace Puzzle::Match3 {

class IMatch3SessionsController;

/// Options of a session. Each kind of session derives its own.
struct Match3SessionArgs {
    virtual ~Match3SessionArgs() = default;
};

/// Which level a session is about, with the session's options.
class IMatch3SessionData {
public:
    virtual ~IMatch3SessionData() = default;
    virtual std::string LevelUid() const = 0;
    virtual Match3SessionArgs& SessionArgs() const = 0;
};

/// One state of the level screen: playing a level, editing one, or the window or cover between two levels.
class IMatch3Session {
public:
    virtual ~IMatch3Session() = default;
    virtual void StartSession(IMatch3SessionsController& sessionsController,
                              std::shared_ptr<IMatch3SessionData> data) = 0;
    virtual void StopSession() = 0;
};

/// Starts and stops sessions; only one runs at a time. Sessions use it to start the next one.
class IMatch3SessionsController {
public:
    using Data = std::shared_ptr<IMatch3SessionData>;

    virtual ~IMatch3SessionsController() = default;

    virtual void LaunchGame(Data data) = 0;
    /// Plays the level with the developers' cheats. Levels that follow have them, too.
    virtual void LaunchGameplayCheatSession(Data data) = 0;
    /// Like LaunchGameplayCheatSession(), for a level that may have been edited: reads the list of levels anew first.
    virtual void LaunchEditorCheatSession(Data data) = 0;
    /// Starts a session of a class that this interface has no function for. `Session::Init(service)` is called first.
    template <class Session, class Service>
    void LaunchSession(Service& service, Data data) {
        CreateAndLaunch(
            [&service](Engine::SceneObject& object) -> IMatch3Session& {
                auto& session = object.Add<Session>();
                session.Init(service);
                return session;
            },
            std::move(data));
    }
    /// Opens the start window of a level, where the player chooses boosters. LaunchNextLevelSession() is for the level
    /// after a victory.
    virtual void LaunchStartLevelSession(Data data) = 0;
    virtual void LaunchNextLevelSession(Data data) = 0;

    /// Show a cover, if the host has one, and then start the level or leave the levels.
    virtual void LaunchTransitionInSession(Data data) = 0;
    virtual void LaunchTransitionOutSession(Data data) = 0;
    virtual void StopCurrentSession() = 0;
    /// Stops the current session and registers `next` in its place, without starting it.
    virtual void ReplaceCurrentSession(IMatch3Session& next) = 0;

    /// Whether a level can be launched now. Whatever has not been preloaded until then is loaded while the level
    /// starts.
    virtual bool IsCompletedPrewarm() const = 0;
    /// Stores in the level's args where its replay is recorded, if there are developer tools. Each launch of a level
    /// calls it.
    virtual void SetupReplayRepository(IMatch3SessionData& data) const = 0;
    /// Drops pooled views and cached templates, if the controller is set up to do so.
    virtual void ClearServiceCacheIfNeed() = 0;
    /// Position of a level in the chain "test", counted from 1; 0 = the chain does not have it.
    virtual int GetLevelIndexByLevelUid(std::string_view levelUid) const = 0;

protected:
    using MakeSession = std::function<IMatch3Session&(Engine::SceneObject&)>;
    /// Creates a session with `make`, stops the current one and starts the new one.
    virtual void CreateAndLaunch(const MakeSession& make, Data data) = 0;
};

/// Provides the rules by which levels are played.
class IFeatureRepository {
public:
    virtual ~IFeatureRepository() = default;

    /// `levelData` may be null: returns the rules for any level.
    virtual std::shared_ptr<const GameRules> GetRules(const GameData* levelData) = 0;
};

} // namespace Puzzle::Match3

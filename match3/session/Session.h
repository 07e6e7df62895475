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

/// How a session is to be played. Each kind of session adds its own.
struct Match3SessionArgs {
    virtual ~Match3SessionArgs() = default;
};

/// The level that a session plays, and how.
class IMatch3SessionData {
public:
    virtual ~IMatch3SessionData() = default;
    virtual std::string LevelUid() const = 0;
    virtual Match3SessionArgs& SessionArgs() const = 0;
};

/// One stay in a level, in the editor or between two levels.
class IMatch3Session {
public:
    virtual ~IMatch3Session() = default;
    virtual void StartSession(IMatch3SessionsController& sessionsController,
                              std::shared_ptr<IMatch3SessionData> data) = 0;
    virtual void StopSession() = 0;
};

/// Starts sessions, one after the other. Sessions use it to hand over to the next.
class IMatch3SessionsController {
public:
    using Data = std::shared_ptr<IMatch3SessionData>;

    virtual ~IMatch3SessionsController() = default;

    virtual void LaunchGame(Data data) = 0;
    /// The level with all that developers can do to it, and so are those that follow from it.
    virtual void LaunchGameplayCheatSession(Data data) = 0;
    /// The same for one that may just have been made: the levels are listed anew first.
    virtual void LaunchEditorCheatSession(Data data) = 0;
    /// A kind of session that others bring along.
    template <class Session, class Service>
    void LaunchSession(Service& service, Data data) {
        LaunchOther(
            [&service](Engine::SceneObject& object) -> IMatch3Session& {
                auto& made = object.Add<Session>();
                made.Init(service);
                return made;
            },
            std::move(data));
    }
    /// Asks the player first whether he wants to play the level, and with which boosters.
    virtual void LaunchStartLevelSession(Data data) = 0;
    virtual void LaunchNextLevelSession(Data data) = 0;

    /// Into the level, and back to where the player came from. A host that has its own ways replaces them.
    virtual void LaunchTransitionInSession(Data data) = 0;
    virtual void LaunchTransitionOutSession(Data data) = 0;
    virtual void StopCurrentSession() = 0;
    /// Ends the present session. This one is still to be started.
    virtual void ReplaceCurrentSession(IMatch3Session& next) = 0;

    /// Whether a level can begin. What has not been made ahead by then is made on the way.
    virtual bool IsCompletedPrewarm() const = 0;
    /// Lets the level be recorded where the host keeps replays. Each launch of a level does it.
    virtual void SetupReplayRepository(IMatch3SessionData& data) const = 0;
    virtual void ClearServiceCacheIfNeed() = 0;
    /// From 1 on, in the levels for tests; 0 for any other.
    virtual int GetLevelIndexByLevelUid(std::string_view levelUid) const = 0;

protected:
    using MakeSession = std::function<IMatch3Session&(Engine::SceneObject&)>;
    /// Ends the present session, and begins this one.
    virtual void LaunchOther(const MakeSession& make, Data data) = 0;
};

/// Has the rules by which a level is played.
class IFeatureRepository {
public:
    virtual ~IFeatureRepository() = default;

    /// Without level data: the rules of all levels.
    virtual std::shared_ptr<const GameRules> GetRules(const GameData* levelData) = 0;
};

} // namespace Puzzle::Match3

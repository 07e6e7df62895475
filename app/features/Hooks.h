#pragma once

#include "engine/app/Completion.h"

/// The moments of the game that features can take part in. A controller has the interfaces of those it wants to hear
/// of.
namespace Dodi {

enum class GameState;

class IUpdatable {
public:
    virtual void Update() = 0; // each frame

protected:
    ~IUpdatable() = default;
};

class IMatch3LevelCompleteHandler {
public:
    virtual void CompleteMatch3(bool isWin, int levelDifficulty) = 0;

protected:
    ~IMatch3LevelCompleteHandler() = default;
};

/// The player comes home.
class IEnterMetaHandler {
public:
    virtual void EnterMeta(GameState fromState) = 0;

protected:
    ~IEnterMetaHandler() = default;
};

class IPrioritized {
public:
    virtual int GetPriority() const = 0;

protected:
    ~IPrioritized() = default;
};

/// Shows something when the player comes home: one feature after the other, the highest priority first.
class IEnterMetaShowChainHandler : public IPrioritized {
public:
    /// Answers when the next one may show itself.
    virtual void Show(Engine::Completion<> done) = 0;

protected:
    ~IEnterMetaShowChainHandler() = default;
};

} // namespace Dodi

#pragma once

#include "base/Signal.h"

#include <string>

namespace Puzzle::Match3 {

/// Identifies a level: name for the player, id and number for the host. An empty uid means no level.
struct LevelMetaData {
    std::string LevelName, LevelUid;
    int LevelNumber = 0;
};

/// Base class of everything that a level reports to its host. Hosts tell events apart with dynamic_cast.
class IMatch3Event {
public:
    virtual ~IMatch3Event() = default;
};

/// The part of the host that every kind of session needs. IBrixMetaGame adds what played levels need.
class IMetaGame {
public:
    virtual ~IMetaGame() = default;

    /// The host's currencies, prices or boosters have changed, so what shows them must be refreshed.
    Base::Signal<> NeedRefresh;

    virtual void Notify(const IMatch3Event& event) = 0;

    virtual LevelMetaData CurrentLevelData() const = 0;
    virtual LevelMetaData GetLevelData(const std::string& levelUid) const = 0;
    virtual void CompleteCurrentLevel() = 0;
    virtual void SetCurrentLevel(const std::string& levelUid) = 0;
    virtual void ResetCurrentLevel() = 0;
};

} // namespace Puzzle::Match3

#pragma once

#include "base/Signal.h"

#include <string>

namespace Puzzle::Match3 {

/// Which level it is, for people and for the host. Without a uid it is none.
struct LevelMetaData {
    std::string LevelName, LevelUid;
    int LevelNumber = 0;
};

/// Something that happened in a level and that the host wants to know. The kinds are told apart by their classes.
class IMatch3Event {
public:
    virtual ~IMatch3Event() = default;
};

/// The game around the levels, as far as every session needs it.
class IMetaGame {
public:
    virtual ~IMetaGame() = default;

    /// Prices or stocks have changed.
    Base::Signal<> NeedRefresh;

    virtual void Notify(const IMatch3Event& event) = 0;

    virtual LevelMetaData CurrentLevelData() const = 0;
    virtual LevelMetaData GetLevelData(const std::string& levelUid) const = 0;
    virtual void CompleteCurrentLevel() = 0;
    virtual void SetCurrentLevel(const std::string& levelUid) = 0;
    virtual void ResetCurrentLevel() = 0;
};

} // namespace Puzzle::Match3

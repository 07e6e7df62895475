#pragma once

#include "base/Signal.h"
#include "match3/rules/objectives/LevelType.h"

#include <map>
#include <string>

namespace Puzzle::Match3 {
class LevelPlayer;
}

namespace Dodi {

class Campaign;

/// One that can't be read passes for a simple one.
struct LevelKind {
    Puzzle::Match3::DifficultyType difficulty{};
    Puzzle::Match3::LevelType type{};
};

/// What levels are like. To find it out, the whole level is read, so they are remembered until there are others.
class LevelKinds final {
public:
    LevelKinds(Puzzle::Match3::LevelPlayer& levels, const Campaign& campaign);

    /// Where the levels end, a simple one.
    LevelKind Of(const std::string& uid);
    /// Of the next level, or the one that is played.
    LevelKind Current();

private:
    LevelKind Read(const std::string& uid) const;

    Puzzle::Match3::LevelPlayer& levels;
    const Campaign& campaign;
    std::map<std::string, LevelKind> known; // by uid
    Base::Connection changes;
};

} // namespace Dodi

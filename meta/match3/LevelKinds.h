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

/// Difficulty and type of a level. Levels that can't be read count as simple ones.
struct LevelKind {
    Puzzle::Match3::DifficultyType difficulty{};
    Puzzle::Match3::LevelType type{};
};

/// Finds out difficulty and type of levels. Since the whole level has to be read for that, results are cached until the
/// levels change.
class LevelKinds final {
public:
    LevelKinds(Puzzle::Match3::LevelPlayer& levels, const Campaign& campaign);

    /// Returns a simple level if `uid` is empty.
    LevelKind Of(const std::string& uid);
    /// Returns the kind of the level that is played now or next.
    LevelKind Current();

private:
    LevelKind Read(const std::string& uid) const;

    Puzzle::Match3::LevelPlayer& levels;
    const Campaign& campaign;
    std::map<std::string, LevelKind> cache; // by uid
    Base::Connection levelChanges;
};

} // namespace Dodi

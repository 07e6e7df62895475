/*
 * Moves the player to another level of the current chain, by building that level's uid from the
 * current one and passing it to the meta game.
 */
#include "match3/editor/CurrentLevelSetter.h"

#include "base/Text.h"
#include "engine/app/Log.h"
#include "match3/screen/session/Match3Service.h"
#include "match3/session/BrixMetaGame.h"
#include "puzzle/levels/LevelRepository.h"

#include <algorithm>

namespace Puzzle::Match3 {

CurrentLevelSetter::CurrentLevelSetter(const Match3Host& host) : host(host) {}

int CurrentLevelSetter::CurrentNumber() const { return host.metaGame.CurrentLevelData().LevelNumber; }

void CurrentLevelSetter::Apply(int levelNumber) const {
    const std::string currentUid = host.metaGame.CurrentLevelData().LevelUid, digits = std::to_string(levelNumber);
    // The part before the first slash is the chain, followed by the number with at least four
    // digits: 7 becomes 0007. The minimum keeps the unsigned subtraction from wrapping for longer
    // numbers.
    const std::string uid = Base::Format("{0}/{1}{2}.{3}", currentUid.substr(0, currentUid.find('/')),
                                         std::string(4 - std::min<std::size_t>(digits.size(), 4), '0'), digits,
                                         FileDescriptions::LevelExtension);
    if (host.levels.TryFindLevel(uid))
        host.metaGame.SetCurrentLevel(uid);
    else
        Engine::Log::Warning("There is no level " + uid);
}

void CurrentLevelSetter::Reset() const { host.metaGame.ResetCurrentLevel(); }

} // namespace Puzzle::Match3

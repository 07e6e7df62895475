/*
 * Translates match events into two signals and finds the level from which a booster may be used.
 * Both booster kinds share one search, which counts levels across the chains and compares the
 * count with the booster's settings. Availability is then judged against level 1, the number that
 * GetLevelData() gives too. The dummy host adds logging and a fixed reward.
 */
#include "spare/meta/match3/BaseMetaGame.h"

#include "base/ClassName.h"
#include "base/Text.h"
#include "engine/app/Log.h"
#include "match3/session/Match3Events.h"
#include "puzzle/levels/LevelRepository.h"
#include "sdk/log/CustomDebug.h"

#include <typeinfo>

namespace Dodi {

using namespace Puzzle::Match3;

namespace {

constexpr int FirstLevel = 1;

LevelMetaData MakeLevelData(int number, const std::string& uid) {
    return {.LevelName = Base::Format("Level {0}", number), .LevelUid = uid, .LevelNumber = number};
}

} // namespace

// A won and a lost level both ask to close; apart from these and the start, events raise nothing.
void BaseMetaGame::Notify(const IMatch3Event& event) {
    if (dynamic_cast<const LevelWinEvent*>(&event) || dynamic_cast<const LevelLoseEvent*>(&event))
        OnMatch3WantsClose.Raise();
    else if (dynamic_cast<const StartLevelEvent*>(&event))
        OnLevelStarted.Raise();
}

LevelMetaData BaseMetaGame::GetLevelData(const std::string& levelUid) const {
    return MakeLevelData(FirstLevel, levelUid);
}

template <class Booster>
LevelMetaData BaseMetaGame::AccessibilityLevel(Booster type) const {
    const auto* boosterSettings = settings.Find(type);
    if (!boosterSettings) {
        Engine::Log::Warning(Base::Format("Not found settings for booster '{0}'", type));
        return {};
    }
    int number = 0;
    // Counting goes on from one chain to the next: with chains of 10 and 5 levels, 12 is the
    // second level of the second chain.
    for (const auto& chain : levels.Chains())
        for (const Puzzle::Level& level : chain->Levels())
            if (++number == boosterSettings->LevelAllowedFrom) return MakeLevelData(number, level.Uid());
    Engine::Log::Warning(Base::Format("Not found level where booster allowed {0}", type));
    return {};
}

LevelMetaData BaseMetaGame::GetStartBoosterAccessibilityLevel(StartBoosterType type) const {
    return AccessibilityLevel(type);
}
LevelMetaData BaseMetaGame::GetInGameBoosterAccessibilityLevel(InGameBoosterType type) const {
    return AccessibilityLevel(type);
}
// With an allowed level of 1 this is 1 >= 1, so true; with 5 it is false.
bool BaseMetaGame::IsStartBoosterAvailable(StartBoosterType type) const {
    return FirstLevel >= AccessibilityLevel(type).LevelNumber;
}
bool BaseMetaGame::IsInGameBoosterAvailable(InGameBoosterType type) const {
    return FirstLevel >= AccessibilityLevel(type).LevelNumber;
}

bool BaseMetaGame::IsStartBoosterSelected(StartBoosterType type) const {
    // Uses find(), since operator[] would insert and cannot be called on a const map. A type
    // absent from the map is not selected.
    const auto found = startBoosterActivity.find(type);
    return found != startBoosterActivity.end() && found->second > 0;
}

void DummyBrixMetaGame::Notify(const IMatch3Event& event) {
    BaseMetaGame::Notify(event);
    if (!dynamic_cast<const CellObjectDestroyedEvent*>(&event))
        CustomDebug::LogFormat("Notify: {0}", Base::ClassName(typeid(event)));
}

LevelCompletionReward DummyBrixMetaGame::GetCurrentLevelCompletionReward(int) const { return {100, 100}; }

} // namespace Dodi

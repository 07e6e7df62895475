#pragma once

#include "app/features/Hooks.h"
#include "base/Signal.h"

#include <cstdint>
#include <functional>
#include <string>

namespace Puzzle::Match3 {
enum class DifficultyType : std::int32_t;
enum class LevelType : std::int32_t;
} // namespace Puzzle::Match3

namespace Dodi {

class LevelBriefingWindow;
class MainManager;
class MetaScreen;

/// One that can't be read is shown as a simple one.
struct LevelKind {
    Puzzle::Match3::DifficultyType difficulty{};
    Puzzle::Match3::LevelType type{};
};
LevelKind KindOfLevel(const MainManager& game, const std::string& uid);

/// The window before the next level, from wherever the player goes there. It may outlive whoever has opened it. `turn`
/// learns whether he has closed it, and what was to follow may come, or a level begins.
void ShowBriefing(MainManager& game, LevelKind kind, std::function<void(LevelBriefingWindow&)> shown = {},
                  Engine::Completion<Shown> turn = {});

/// The next one, from home or from the merge board. Does nothing for who is on his way already.
void StartLevel(MainManager& game, Engine::Completion<Shown> turn = {});

/// At once: he has seen all that comes before it.
void PlayNextLevel(MainManager& game);

/// The player wants to play, from a window of a feature: that goes, and the way to the level is a part of its turn.
void LeaveForLevel(MainManager& game, Engine::Completion<Shown>& turn);

/// Something can't be done without a network: the windows go, and home says so.
void ShowNoInternetText(MainManager& game);

/// The way from home into the next level: what that is like, the window before it, and what keeps the player from it.
class LevelStart final {
public:
    explicit LevelStart(MainManager& game) : game(game) {}

    /// Another one may be next.
    void Refresh(MetaScreen& screen);
    /// The levels themselves have changed.
    void Forget() { shownLevel.clear(); }
    bool IsBankLevel() const;

    /// Whether events count double, and what else the next level has.
    void RefreshLabels(MetaScreen& screen) const;

    void TryStart(const MetaScreen& screen, Engine::Completion<Shown> turn = {});

private:
    void ShowBoosterTutorial(LevelBriefingWindow& window);

    MainManager& game;
    std::string shownLevel;
    LevelKind kind; // of that
    Base::Connections windowEvents;
};

} // namespace Dodi

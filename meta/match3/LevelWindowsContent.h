#pragma once

#include "app/features/Hooks.h"
#include "match3/rules/objectives/LevelType.h"
#include "match3/session/BrixMetaGame.h"

namespace Dodi {

class Analytics;
class BaseDataConfig;
class FeaturesManager;
class LabelX2Control;
class LevelKinds;
class LevelRewards;
class Match3Progress;
class WinStreakManager;

/// Content that the game adds to the windows before and after levels: special rewards, the win streak, duels, and
/// content of features.
class LevelWindowsContent : public virtual Puzzle::Match3::IBrixMetaGame {
public:
    /// Shows the win streak at the bottom of a window, or the feature with the highest priority.
    void SetupBottomContent(LevelWindow window, Engine::SceneObject& parent, int difficulty) const;
    /// Begins the tutorial about choosing boosters if it is due: in the first window before the level that unlocks
    /// them. Returns a function to call at its end; empty if there is no tutorial.
    std::function<void()> BeginBoosterTutorial();
    WinStreakManager& WinStreak() const { return context.winStreak; }

    bool IsPvpEvent() const override { return FindDuel(); }
    bool ShowPvpEvent(std::function<void()> done) override;
    void VictoryShown(Engine::SceneObject& above, Engine::SceneObject& offer, Engine::SceneObject& coins) override;
    void VictoryBottomShown(Engine::SceneObject& below) override;
    void RestartShown(Engine::SceneObject& above) override;
    void NextLevelShown(Engine::SceneObject& window, int levelDifficulty) override;

protected:
    struct Context {
        FeaturesManager& features;
        WinStreakManager& winStreak;
        const LevelRewards& rewards;
        LevelKinds& kinds;
        const Match3Progress& progress;
        const BaseDataConfig& data;
        const Analytics& analytics;
    };
    explicit LevelWindowsContent(const Context& context) : context(context) {}

    /// The level that is played, or was played last.
    struct Level {
        int difficulty = 0;
        Puzzle::Match3::LevelType type{};
    };
    void BeginLevel(Level level) { played = level; }
    const Level& Played() const { return played; }

private:
    /// Returns all duels, sorted by priority. Only the opponent of the first one is shown.
    std::vector<IDuelLevelHandler*> Duels() const;
    /// Returns the first duel for which the next level counts, or null.
    IDuelLevelHandler* FindDuel() const;
    /// Adds a label about special rewards to a window. Returns null if its template is missing.
    LabelX2Control* AddReward(Engine::SceneObject& parent, Level level) const;
    /// Adds a label about moves that are added to the level, which is hidden if there are none.
    void AddExtraMoves(Engine::SceneObject& window) const;

    const Context context;
    Level played;
    bool wasBoosterTutorialShown = false;
};

} // namespace Dodi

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

/// What the windows of levels say besides the levels themselves: what they bring, how the win streak and duels stand,
/// and whatever features have to say there.
class LevelWindowsContent : public virtual Puzzle::Match3::IBrixMetaGame {
public:
    /// Shows the win streak there, or lets a feature say something.
    void SetupBottomContent(LevelWindow window, Engine::SceneObject& place, int difficulty) const;
    /// Before the level with which the player gets to choose boosters, the first window that has them shows him where,
    /// and calls the answer when he has seen it. Others get an empty one.
    std::function<void()> BeginBoosterTutorial();
    WinStreakManager& WinStreak() const { return about.winStreak; }

    bool IsPvpEvent() const override { return FindDuel(); }
    bool ShowPvpEvent(std::function<void()> done) override;
    void VictoryShown(Engine::SceneObject& above, Engine::SceneObject& offer, Engine::SceneObject& coins) override;
    void VictoryBottomShown(Engine::SceneObject& below) override;
    void RestartShown(Engine::SceneObject& above) override;
    void NextLevelShown(Engine::SceneObject& window, int levelDifficulty) override;

protected:
    struct Subjects {
        FeaturesManager& features;
        WinStreakManager& winStreak;
        const LevelRewards& rewards;
        LevelKinds& kinds;
        const Match3Progress& progress;
        const BaseDataConfig& data;
        const Analytics& analytics;
    };
    explicit LevelWindowsContent(const Subjects& about) : about(about) {}

    /// The one that is played, or was the last.
    struct Level {
        int difficulty = 0;
        Puzzle::Match3::LevelType type{};
    };
    void BeginLevel(Level level) { played = level; }
    const Level& Played() const { return played; }

private:
    /// The one whose opponent is shown comes first.
    std::vector<IDuelLevelHandler*> Duels() const;
    /// That the level counts for, or null.
    IDuelLevelHandler* FindDuel() const;
    /// Where a window of the levels has its place for it. Null where there is none.
    LabelX2Control* AddReward(Engine::SceneObject& place, Level level) const;

    const Subjects about;
    Level played;
    bool wasBoosterTutorialShown = false;
};

} // namespace Dodi

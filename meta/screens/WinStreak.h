#pragma once

#include "engine/scene/Component.h"
#include "ui/frames/BaseFrame.h"

#include <vector>

namespace Engine {
class Button;
class Image;
class Text;
} // namespace Engine

namespace Puzzle::Match3 {
enum class StartBoosterType : std::int32_t;
}

namespace Dodi {

using Puzzle::Match3::StartBoosterType;

class LevelWindowsContent;
class WinStreakManager;

/// One victory of the win streak, with the boosters that it brings to the next level.
class WinStreakStage final : public Engine::Component {
public:
    enum class State { Locked, Ahead, Reached, Current };

    void Show(const LevelWindowsContent& game, const std::vector<StartBoosterType>& boosters, State state);
    /// Lets the stage jump into view. PlayLost() lets it fall.
    void PlayWon(float delay) const;
    /// Breaks the lock after `delay` seconds.
    void PlayUnlocked(float delay) const;
    void PlayLost(float delay, bool withFlag);

    void Describe(Base::Fields& f) override;

private:
    Engine::Ref<Engine::SceneObject> reached, current, lock, prizes;
    Engine::Ref<Engine::Image> prizeSample; // a template
};

/// Panel with the player's win streak, for the windows before and after a level.
class WinStreakPanel final : public Engine::Component {
public:
    enum class Moment { Before, Lost, Won };

    /// Returns true if such a window has the panel: from the unlock of the streak on, and before a level already when
    /// it is announced. After a victory the streak must not be empty.
    static bool IsShownAt(const LevelWindowsContent& game, Moment moment);
    /// Adds the panel to a window.
    static void Add(const LevelWindowsContent& game, Engine::SceneObject& parent, Moment moment, int difficulty);

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;

private:
    void Show(const LevelWindowsContent& newGame, Moment moment);
    void Unlock() const;
    /// Opens the WinStreakInfoWindow.
    void Explain() const;

    Engine::Ref<Engine::SceneObject> stagesRoot, cover;
    Engine::Ref<Engine::Image> icon;
    Engine::Ref<Engine::Text> announceText;
    Engine::Ref<Engine::Button> infoButton;
    Engine::Ref<WinStreakStage> stageSample; // a template
    float loseDelay = 0.25f;                 // seconds between two stages that fall
    float unlockDelay = 0.6f;                // seconds until the cover of the locked streak disappears
    const LevelWindowsContent* game = nullptr;
};

/// Window that explains the win streak.
class WinStreakInfoWindow final : public BaseFrame {
public:
    void SetWindowData(const LevelWindowsContent& game);

    void Describe(Base::Fields& f) override;

protected:
    void OnInitialize() override;

private:
    Engine::Ref<Engine::SceneObject> stagesRoot;
    Engine::Ref<WinStreakStage> stageSample; // a template
    Engine::Ref<Engine::Image> icon;
    Engine::Ref<Engine::Text> descriptionText;
    Engine::Ref<Engine::Button> playButton;
    Base::Connections clicks;
};

} // namespace Dodi

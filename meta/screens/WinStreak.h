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

/// A victory in the row, with what it brings to the next level.
class WinStreakStage final : public Engine::Component {
public:
    enum class State { Locked, Ahead, Reached, Current };

    void Show(const LevelWindowsContent& game, const std::vector<StartBoosterType>& boosters, State state);
    /// Comes with a jump, or falls.
    void PlayWon(float delay) const;
    /// Its lock breaks, as soon as it can be seen.
    void PlayUnlocked(float delay) const;
    void PlayLost(float delay, bool withFlag);

    void Describe(Base::Fields& f) override;

private:
    Engine::Ref<Engine::SceneObject> reached, current, lock, prizes;
    Engine::Ref<Engine::Image> prizeSample; // a template
};

/// Above the windows before and after a level: how many victories the player has in a row.
class WinStreakPanel final : public Engine::Component {
public:
    enum class Moment { Before, Lost, Won };

    /// The player is as far.
    static bool IsThere(const LevelWindowsContent& game, Moment moment);
    /// Comes to stand there.
    static void Add(const LevelWindowsContent& game, Engine::SceneObject& place, Moment moment, int difficulty);

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;

private:
    void Show(const LevelWindowsContent& newGame, Moment moment);
    void Unlock() const;
    /// In a window.
    void Explain() const;

    Engine::Ref<Engine::SceneObject> stagesRoot, cover;
    Engine::Ref<Engine::Image> icon;
    Engine::Ref<Engine::Text> announceText;
    Engine::Ref<Engine::Button> infoButton;
    Engine::Ref<WinStreakStage> stageSample; // a template
    float loseDelay = 0.25f;                 // seconds, between two that fall
    float unlockDelay = 0.6f;                // seconds, until what has hidden it goes
    const LevelWindowsContent* game = nullptr;
};

/// Explains it.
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

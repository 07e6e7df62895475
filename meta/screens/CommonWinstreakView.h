#pragma once

#include "engine/motion/Tween.h"
#include "engine/scene/Component.h"
#include "engine/scene/SceneObject.h"

namespace Engine {
class Button;
class Image;
class Sprite;
class Text;
} // namespace Engine

namespace Dodi {

class PaddingProgressBar;
class ScreenTitleLocalize;
class WinStreakManager;

/// Progress bar of the win streak, for places that are too small for the WinStreakPanel.
class CommonWinstreakView final : public Engine::Component {
public:
    /// Shows the player's streak. From the second call on, changes are animated.
    void SetInfo(const WinStreakManager& streak);

    // Setters for screens that show something else on this bar.
    void SetProgress(float value);
    void SetLabelText(const std::string& text) const; // key of a text
    void SetProgressText(const std::string& text) const;
    void SetIcon(std::shared_ptr<Engine::Sprite> sprite) const;

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;

private:
    void AnimateTo(float target, const std::function<void()>& showNew);

    Engine::Ref<ScreenTitleLocalize> labelText;
    Engine::Ref<Engine::Text> progressText;
    Engine::Ref<PaddingProgressBar> progress;
    Engine::Ref<Engine::SceneObject> progressFill;
    Engine::Ref<Engine::Image> icon, rays;
    float originalRaysFade = 1;
    bool wasShown = false;
    Engine::Sequence animationSequence;
};

/// The win streak without animations, for windows. Until the streak is unlocked, it shows the level that unlocks it.
class WinStreakInfoView final : public Engine::Component {
public:
    /// Raised when the player presses the view or its tutorial.
    Base::Signal<> OnClick;

    void SetInfo(const WinStreakManager& streak);
    /// Shows or hides a tooltip that explains the streak. It disappears when the player presses the view.
    void SetupTutorial(bool isActive) const { winStreakTutorial->SetActive(isActive); }

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;

private:
    Engine::Ref<Engine::Text> labelText, levelText, progressText;
    Engine::Ref<PaddingProgressBar> progress;
    Engine::Ref<Engine::SceneObject> progressFill; // hidden while the progress is below progressStartThreshold
    float progressStartThreshold = 0.3f;
    Engine::Ref<Engine::Image> icon;
    Engine::Ref<Engine::SceneObject> winStreakTutorial;
    Engine::Ref<Engine::Button> button, winStreakTutorialButton;
};

} // namespace Dodi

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

/// How many levels the player has won in a row, on one bar: for places that are too small for the WinStreakPanel.
class CommonWinstreakView final : public Engine::Component {
public:
    /// From the second time on he sees how it changes.
    void SetInfo(const WinStreakManager& streak);

    // For whoever shows something else on it.
    void SetProgress(float value);
    void SetLabelText(const std::string& text) const; // a term
    void SetProgressText(const std::string& text) const;
    void SetIcon(std::shared_ptr<Engine::Sprite> sprite) const;

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;

private:
    void Change(float target, const std::function<void()>& showNew);

    Engine::Ref<ScreenTitleLocalize> labelText;
    Engine::Ref<Engine::Text> progressText;
    Engine::Ref<PaddingProgressBar> progress;
    Engine::Ref<Engine::SceneObject> progressFill;
    Engine::Ref<Engine::Image> icon, rays;
    float originalRaysFade = 1;
    bool wasShown = false;
    Engine::Sequence animationSequence;
};

/// The same for windows where it only stands. Before there is a streak, it says from which level on.
class WinStreakInfoView final : public Engine::Component {
public:
    /// The player has pressed it.
    Base::Signal<> OnClick;

    void SetInfo(const WinStreakManager& streak);
    /// A bubble explains it, until he presses one of them.
    void SetupTutorial(bool isActive) const { winStreakTutorial->SetActive(isActive); }

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;

private:
    Engine::Ref<Engine::Text> labelText, levelText, progressText;
    Engine::Ref<PaddingProgressBar> progress;
    Engine::Ref<Engine::SceneObject> progressFill; // a shorter one than this share of the bar is not shown
    float progressStartThreshold = 0.3f;
    Engine::Ref<Engine::Image> icon;
    Engine::Ref<Engine::SceneObject> winStreakTutorial;
    Engine::Ref<Engine::Button> button, winStreakTutorialButton;
};

} // namespace Dodi

#pragma once

#include "base/Curve.h"
#include "engine/app/Application.h"
#include "engine/input/Input.h"
#include "engine/ui/Button.h"
#include "ui/frames/BaseFrame.h"
#include "ui/tutorials/Tips.h"
#include "ui/tutorials/TutorialType.h"

namespace Dodi {

/// Button that slides in when there is something to skip.
class SkipButton final : public Engine::Component {
public:
    Base::Signal<> Clicked;

    bool Shown() const { return shown; }
    void Show();
    /// Hides the button, and removes all subscribers of Clicked.
    void Hide(bool instantly = false);

    void Describe(Base::Fields& f) override { FIELDS(f, skipButton, hidePos, showPos, appearCurve); }

protected:
    void Created() override;
    void Update() override;

private:
    void UpdatePosition();

    Engine::Ref<Engine::Button> skipButton;
    Base::Vector2 hidePos, showPos;
    Base::Curve appearCurve = Base::Curve::EaseInOut();
    bool shown = false;
    float progress = 0; // from 0 (hidden) to 1 (shown)
};

/// Content that designers have made for one tutorial. It is a part of the window, and inactive until it is needed.
class TutorialWindowContent final : public Engine::Component {
public:
    std::int32_t Type = 0; // a TutorialType
    void Describe(Base::Fields& f) override { FIELDS(f, Type); }
};

/// Calls a function for every touch, so that a screen can hide its own tutorial.
class TutorialHidder final : public Engine::Component {
public:
    void Initialize(std::function<void()> newOnHide) { onHide = std::move(newOnHide); }
    void HideTutorial() {
        if (onHide) onHide();
    }

protected:
    void Update() override {
        if (Engine::App().input.WentDown()) HideTutorial();
    }

private:
    std::function<void()> onHide;
};

/// Window above the game that shows the player what to do next, at places of the world. The game goes on below it.
class TutorialWindow final : public BaseFrame {
public:
    /// Shows the content that designers have made for a tutorial. Does nothing if there is none.
    void ShowTutorial(TutorialType tutorialType);
    /// `tutorialCode` is the key of a localized text; empty = none. If `isAdditional`, the hand only appears when the
    /// player hesitates.
    void ShowTapTutorial(Base::Vector3 worldPos, const std::string& tutorialCode, bool isAdditional);
    void ShowDragTutorial(Base::Vector3 fromPos, Base::Vector3 toPos, const std::string& tutorialCode,
                          bool isAdditional);
    void HideTutorial();
    bool HasActiveTutorial() const { return tips->IsShown() || content; }
    void ShowGesture() const { SetGestureVision(true); }
    /// Hides the hand. It returns when the player hesitates.
    void HideGesture() const { SetGestureVision(false); }

    SkipButton& Skip() const { return *skipButton; }

    std::function<void()> OnCloseRequestedByBackButton() override { return nullptr; }
    void Describe(Base::Fields& f) override;

protected:
    void OnInitialize() override;

private:
    void SetGestureVision(bool isVisible) const;
    void Show(TutorialHandAnimationType hand, std::vector<Base::Vector3> positions, const std::string& tutorialCode,
              bool isAdditional);

    Engine::Ref<Tips> tips;
    Engine::Ref<SkipButton> skipButton;
    float touchSize = 240; // size of what is touched, in units of the world
    Engine::Ref<TutorialWindowContent> content;
    TutorialHandAnimationType gesture{}; // shown last
};

} // namespace Dodi

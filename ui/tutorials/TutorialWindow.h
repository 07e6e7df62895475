#pragma once

#include "base/Curve.h"
#include "engine/app/Application.h"
#include "engine/input/Input.h"
#include "engine/ui/Button.h"
#include "ui/frames/BaseFrame.h"
#include "ui/tutorials/Tips.h"
#include "ui/tutorials/TutorialType.h"

namespace Dodi {

/// Slides in when there is something to skip.
class SkipButton final : public Engine::Component {
public:
    Base::Signal<> Clicked;

    bool Shown() const { return shown; }
    void Show();
    /// Nobody is told of clicks any more.
    void Hide(bool instantly = false);

    void Describe(Base::Fields& f) override { FIELDS(f, skipButton, hidePos, showPos, appearCurve); }

protected:
    void Created() override;
    void Update() override;

private:
    void Place();

    Engine::Ref<Engine::Button> skipButton;
    Base::Vector2 hidePos, showPos;
    Base::Curve appearCurve = Base::Curve::EaseInOut();
    bool shown = false;
    float way = 0; // 1: all of it
};

/// Something that designers have made for a tutorial. It lies below the window and rests until its time has come.
class TutorialWindowContent final : public Engine::Component {
public:
    std::int32_t Type = 0; // a TutorialType
    void Describe(Base::Fields& f) override { FIELDS(f, Type); }
};

/// Tells a screen of every touch, so that it can put its own tutorial away.
class TutorialHidder final : public Engine::Component {
public:
    void Initialize(std::function<void()> newOnHide) { onHide = std::move(newOnHide); }
    void HideTutorial() { onHide ? onHide() : void(); }

protected:
    void Update() override {
        if (Engine::App().input.WentDown()) HideTutorial();
    }

private:
    std::function<void()> onHide;
};

/// Lies over the game and shows one thing at a time that the player is to do at places of the world. The game goes on
/// below it.
class TutorialWindow final : public BaseFrame {
public:
    /// Where nothing was made for it, all stays as it is.
    void ShowTutorial(TutorialType tutorialType);
    /// Texts are named by their terms; an empty one says nothing. An additional tutorial only helps those who hesitate.
    void ShowTapTutorial(Base::Vector3 worldPos, const std::string& tutorialCode, bool isAdditional);
    void ShowDragTutorial(Base::Vector3 fromPos, Base::Vector3 toPos, const std::string& tutorialCode,
                          bool isAdditional);
    void HideTutorial();
    bool HasActiveTutorial() const { return tips->IsShown() || content; }
    void ShowGesture() const { SetGestureVision(true); }
    /// It comes back when the player hesitates.
    void HideGesture() const { SetGestureVision(false); }

    SkipButton& Skip() const { return *skipButton; }

    std::function<void()> OnCloseRequestedByBackButton() override { return nullptr; }
    void Describe(Base::Fields& f) override;

protected:
    void OnInitialize() override;

private:
    void SetGestureVision(bool isSeen) const;
    void Show(TutorialHandAnimationType hand, std::vector<Base::Vector3> places, const std::string& tutorialCode,
              bool isAdditional);

    Engine::Ref<Tips> tips;
    Engine::Ref<SkipButton> skipButton;
    float touchSize = 240; // of what is touched, in units of the room
    Engine::Ref<TutorialWindowContent> content;
    TutorialHandAnimationType gesture{}; // shown last
};

} // namespace Dodi

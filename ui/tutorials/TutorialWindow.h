#pragma once

#include "base/Curve.h"
#include "engine/ui/Button.h"
#include "ui/frames/BaseFrame.h"
#include "ui/tutorials/Tips.h"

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

/// Lies over the game and shows one thing at a time that the player is to do at places of the world. The game goes on
/// below it.
class TutorialWindow final : public BaseFrame {
public:
    /// Texts are named by their terms; an empty one says nothing. An additional tutorial only helps those who hesitate.
    void ShowTapTutorial(Base::Vector3 worldPos, const std::string& tutorialCode, bool isAdditional);
    void ShowDragTutorial(Base::Vector3 fromPos, Base::Vector3 toPos, const std::string& tutorialCode,
                          bool isAdditional);
    void HideTutorial() { tips->Hide(); }
    bool HasActiveTutorial() const { return tips->IsShown(); }
    void HideGesture() { tips->HideGesture(); }

    SkipButton& Skip() const { return *skipButton; }

    std::function<void()> OnCloseRequestedByBackButton() override { return nullptr; }
    void Describe(Base::Fields& f) override;

private:
    void Show(TutorialHandAnimationType hand, std::vector<Base::Vector3> places, const std::string& tutorialCode,
              bool isAdditional);

    Engine::Ref<Tips> tips;
    Engine::Ref<SkipButton> skipButton;
    float touchSize = 240; // of what is touched, in units of the room
};

} // namespace Dodi

#pragma once

#include "engine/motion/Tween.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "ui/frames/BaseFrame.h"

namespace Dodi {

/// A hand that shows the player what to touch, and a text that says why.
class TutorialHand final : public Engine::Component {
public:
    /// Taps at a point of the screen, or drags something from there to another one, until it is hidden. One that only
    /// helps those who hesitate waits at first.
    void Point(Base::Vector2 from, Base::Vector2 to, const std::string& message, bool isAdditional);
    /// Hidden, the hand comes back by itself after a while.
    void SetGestureVision(bool isSeen);

    void Describe(Base::Fields& f) override { f("hand", hand)("panel", panel)("text", text); }

protected:
    void Created() override;
    void Update() override;

private:
    void Move();

    Engine::Ref<Engine::SceneObject> hand, panel;
    Base::Vector2 panelPlace;
    Engine::Ref<Engine::Text> text; // on the panel
    Base::Vector3 fromPos, toPos;   // in the world of the UI
    float waitTime = 0;
    Engine::Sequence moving;
};

/// Slides in when there is something to skip.
class SkipButton final : public Engine::Component {
public:
    Base::Signal<> Clicked;

    bool Shown() const { return shown; }
    void Show();
    /// Nobody is told of clicks any more.
    void Hide(bool instantly = false);

    void Describe(Base::Fields& f) override { f("skipButton", skipButton)("hidePos", hidePos)("showPos", showPos); }

protected:
    void Created() override;

private:
    void SlideTo(Base::Vector2 place, float seconds);

    Engine::Ref<Engine::Button> skipButton;
    Base::Vector2 hidePos, showPos;
    Engine::Tween sliding;
    bool shown = false;
};

/// Lies over the game and shows one thing at a time that the player is to do: one that designers have made, or the hand
/// at places of the world.
class TutorialWindow final : public BaseFrame {
public:
    /// By the name of its object. Without such a one nothing changes.
    void ShowTutorial(std::string_view name);
    /// Texts are named by their terms; an empty one says nothing.
    void ShowTapTutorial(Base::Vector3 worldPos, const std::string& tutorialCode, bool isAdditional);
    void ShowDragTutorial(Base::Vector3 fromPos, Base::Vector3 toPos, const std::string& tutorialCode,
                          bool isAdditional);
    void HideTutorial();
    bool HasActiveTutorial() const { return bool(current); }
    void HideGesture();

    SkipButton& Skip() const { return *skipButton; }

    std::function<void()> OnCloseRequestedByBackButton() override { return nullptr; }
    void Describe(Base::Fields& f) override;

protected:
    void OnInitialize() override;

private:
    void Show(Engine::SceneObject& content);
    Base::Vector2 ToScreen(Base::Vector3 worldPos) const;

    Engine::Ref<Engine::SceneObject> tutorialsHolder, current;
    Engine::Ref<TutorialHand> hand;
    Engine::Ref<SkipButton> skipButton;
};

} // namespace Dodi

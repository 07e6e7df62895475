#pragma once

#include "base/Signal.h"
#include "engine/scene/Ref.h"
#include "ui/frames/BaseFrame.h"
#include "widgets/TweenConfig.h"

#include <vector>

namespace Engine {
class Button;
class Image;
class Material;
class Text;
} // namespace Engine

namespace Dodi {

class LiveText;
class PaddingProgressBar;
class PinataConfig;
class PinataStorage;
class RewardListTooltip;
class RewardView;

/// Lets the pinata on the event's button swing now and then, and more often when it can be broken.
class PinataWidgetController final : public Engine::Component {
public:
    void SetStyle(bool isReady);
    /// Called when candies have landed on the button.
    void PlayScoreHit();
    void Describe(Base::Fields& f) override;

protected:
    void Update() override;

private:
    void Swing();

    Engine::Ref<Engine::SceneObject> picture;
    float idleDelay = 7, openDelay = 2; // seconds between two swings
    bool isReady = false;
    float timeSinceSwing = 0;
};

/// Small pinata above the progress bar.
class PinataSmallObject final : public Engine::Component {
public:
    Base::Signal<> Clicked;

    void Show(const std::string& sprite, bool isFull) const;
    void Describe(Base::Fields& f) override;

protected:
    void Created() override;

private:
    Engine::Ref<Engine::Image> icon;
    Engine::Ref<Engine::SceneObject> glow;
    Engine::Ref<Engine::Button> button;
    Base::Connection click;
};

/// Main window of the event: the current pinata, and a progress bar with all others.
class PinataMainWindow final : public BaseFrame {
public:
    std::function<void()> OnCloseRequestedByBackButton() override;
    /// Raised by the main button, which starts a level, breaks the pinata, or goes on after the end of the event.
    Base::Signal<> ActionPressed;

    void Show(const PinataConfig& config, const PinataStorage& save, std::function<std::string()> timeLeft);
    void ShowLocked(const PinataConfig& config, int level);

    void Describe(Base::Fields& f) override;

protected:
    void OnInitialize() override;

private:
    void ShowChain(const PinataConfig& config, const PinataStorage& save);
    /// Turns the progress bar grey, or back to its colours.
    void SetFailed(bool isFailed) const;

    Engine::Ref<Engine::Image> pinata;
    Engine::Ref<Engine::Text> infoText, playButtonText;
    Engine::Ref<LiveText> timer;
    Engine::Ref<PaddingProgressBar> progressBar;
    std::shared_ptr<Engine::Material> grayscaleMaterial;
    TweenConfig progressBarFill{0.55f, "InOutQuad", 0.55f};
    Engine::Ref<Engine::SceneObject> smallPinatasParent, lock;
    Engine::Ref<PinataSmallObject> smallPinata; // a template
    Engine::Ref<RewardListTooltip> rewardListTooltip;
    Engine::Ref<RewardView> rewardSample; // a template
    Engine::Ref<Engine::Button> playButton;
    Base::Connections clicks, smallClicks;
};

} // namespace Dodi

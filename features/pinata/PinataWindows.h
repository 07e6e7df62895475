#pragma once

#include "base/Signal.h"
#include "engine/scene/Ref.h"
#include "engine/time/Routine.h"
#include "ui/frames/BaseFrame.h"

#include <vector>

namespace Engine {
class Button;
class Image;
class Sprite;
class Text;
} // namespace Engine

namespace Dodi {

class LiveText;
class PaddingProgressBar;
class PinataConfig;
class PinataStorage;
class RewardListTooltip;
class RewardView;

/// A pinata on the way to the last one.
class PinataSmallObject final : public Engine::Component {
public:
    Base::Signal<> Clicked;

    void Show(const std::string& sprite, bool isBroken) const;
    void Describe(Base::Fields& f) override;

protected:
    void Created() override;

private:
    Engine::Ref<Engine::Image> icon;
    Engine::Ref<Engine::SceneObject> check;
    Engine::Ref<Engine::Button> button;
    Base::Connection click;
};

/// The pinata that hangs there, and all others on the way of the candies.
class PinataMainWindow final : public BaseFrame {
public:
    /// To play, to break the pinata, or to let it be: as the button says.
    std::function<void()> OnAction;

    void Show(const PinataConfig& config, const PinataStorage& save, std::function<std::string()> timeLeft);
    void ShowLocked(const PinataConfig& config, int level);

    void Describe(Base::Fields& f) override;

protected:
    void OnInitialize() override;

private:
    void ShowChain(const PinataConfig& config, const PinataStorage& save);

    Engine::Ref<Engine::Image> pinata;
    Engine::Ref<Engine::Text> infoText, playButtonText;
    Engine::Ref<LiveText> timer;
    Engine::Ref<PaddingProgressBar> progressBar;
    Engine::Ref<Engine::SceneObject> smallPinatasParent, lock;
    Engine::Ref<PinataSmallObject> smallPinata; // a template
    Engine::Ref<RewardListTooltip> rewardListTooltip;
    Engine::Ref<RewardView> rewardSample; // a template
    Engine::Ref<Engine::Button> playButton;
    Base::Connections clicks, smallClicks;
};

/// The player hits a pinata until it breaks.
class PinataRewardWindow final : public BaseFrame {
public:
    void Show(const std::string& sprite, std::function<void()> onBroken);

    std::function<void()> OnCloseRequestedByBackButton() override { return nullptr; }
    void Describe(Base::Fields& f) override;

protected:
    void OnInitialize() override;

private:
    void Hit();
    Engine::Routine Break();
    void Scatter(int count);

    Engine::Ref<Engine::Button> touchButton, breakButton; // the second one for the impatient
    Engine::Ref<Engine::Image> pinata;
    Engine::Ref<Engine::SceneObject> hand, candy;
    int clickToOpen = 5, clicks = 0;
    std::vector<std::shared_ptr<Engine::Sprite>> candies;
    std::function<void()> broken;
    Base::Connections buttonClicks;
};

} // namespace Dodi

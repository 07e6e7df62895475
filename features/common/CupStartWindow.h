#pragma once

#include "ui/frames/BaseFrame.h"

#include <span>

namespace Engine {
class Button;
class TermText;
class Text;
} // namespace Engine

namespace Dodi {

class LiveText;
class PrizeView;
class RewardListTooltip;
struct FeatureRewardPackConfig;

/// Tells what a cup, a race or any other event is about: before it begins, and whenever the player asks.
class CupStartWindow final : public BaseFrame {
public:
    Base::Signal<> PlayPressed;

    /// With a level it is only announced, and begins there: nothing else is said then. Of the prizes the first ones are
    /// shown. Without a text the template has one.
    void Show(std::function<std::string()> timeLeft, int unlockLevel, std::span<const FeatureRewardPackConfig> prizes,
              const std::string& text = "");

    void Describe(Base::Fields& f) override;

protected:
    void OnInitialize() override;

private:
    Engine::Ref<LiveText> timer;
    Engine::Ref<Engine::Button> playButton;
    Engine::Ref<Engine::Text> lockedText, hint;
    Engine::Ref<Engine::TermText> playText;
    Engine::Ref<Engine::SceneObject> lock; // on the button, before it opens; may be missing
    std::string lockedSound;
    std::string lockedTerm = "eventsannouncer.info"; // with the level from which it runs
    std::string playTerm = "Play", lockedPlayTerm = "Play";
    std::vector<Engine::Ref<PrizeView>> prizeViews;
    Engine::Ref<RewardListTooltip> tooltip;
    Base::Connections clicks;
};

/// The player's place, on the button of a cup or a race.
class CupPlace final : public Engine::Component {
public:
    /// 0: he has none.
    void Show(int place);
    void Describe(Base::Fields& f) override;

private:
    Engine::Ref<Engine::SceneObject> plate;
    Engine::Ref<Engine::Text> text;
    std::vector<Engine::Ref<Engine::SceneObject>> medals; // of the first places, instead of the plate
    Engine::Ref<Engine::SceneObject> nonActiveIcon;       // without a place; may be missing
    int shown = 0;
};

} // namespace Dodi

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

/// Start window of a cup, a race or another event: explains the event before it begins, and whenever the player asks.
class CupStartWindow final : public BaseFrame {
public:
    Base::Signal<> PlayPressed;

    /// Fills the window. `timeLeft` returns the text of the timer. If `unlockLevel` is above 0, the event is only
    /// announced, with the level that unlocks it. Prizes for which the template has no view are left out. `text`
    /// replaces the template's own.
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
    Engine::Ref<Engine::SceneObject> lock; // on the button, while the event is locked; may be missing
    std::string lockedSound;
    std::string lockedTerm = "eventsannouncer.info"; // "{0}" is the level that unlocks the event
    std::string playTerm = "Play", lockedPlayTerm = "Play";
    std::vector<Engine::Ref<PrizeView>> prizeViews;
    Engine::Ref<RewardListTooltip> tooltip;
    Base::Connections clicks;
};

/// Shows the player's place on the button of a cup or a race.
class CupPlace final : public Engine::Component {
public:
    /// 0 = no place
    void Show(int place);
    void Describe(Base::Fields& f) override;

private:
    Engine::Ref<Engine::SceneObject> plate;
    Engine::Ref<Engine::Text> text;
    std::vector<Engine::Ref<Engine::SceneObject>> medals; // for the first places, instead of the plate
    Engine::Ref<Engine::SceneObject> nonActiveIcon;       // shown without a place; may be missing
    int shownPlace = 0;
};

} // namespace Dodi

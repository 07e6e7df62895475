#pragma once

#include "engine/time/OwnRoutine.h"
#include "engine/ui/Button.h"
#include "minigames/framework/ui/HidingPart.h"

#include <optional>

namespace Dodi {
class AnimationBehaviourBase;
class ScreenTitleLocalize;
} // namespace Dodi

namespace QuonMinigames {

/// End of a craft: praise in large letters, then a button with which the player goes on.
class CompleteResultScreen final : public Engine::Component {
public:
    /// Prepares the letters while the craft is still running, as there is less time at its end.
    void PrewarmAnimation() const;
    /// Calls `continuePressed` when the player clicks the button. It can be null.
    void Play(std::function<void()> continuePressed);
    void Hide();
    /// Whether the player can turn the finished work meanwhile.
    bool leavesWork = false;

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;
    void Started() override { PrewarmAnimation(); }

private:
    Engine::Ref<Dodi::ScreenTitleLocalize> wellDone;
    Engine::Ref<HidingPart> ribbon;
    Engine::Ref<Dodi::AnimationBehaviourBase> continueText;
    Engine::Ref<Engine::Button> continueButton;
    /// Seconds until the button appears; empty = when all letters are there.
    std::optional<float> delayContinueText;

    std::function<void()> onContinue;
    Engine::OwnRoutine showing;
};

} // namespace QuonMinigames

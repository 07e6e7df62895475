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

/// The end of a craft in large letters. Whoever has read them is told how to go on, and from then on he can.
class CompleteResultScreen final : public Engine::Component {
public:
    /// While the craft still goes on: there is more time for it than at its end.
    void PrewarmAnimation() const;
    /// `continuePressed` may be none.
    void Play(std::function<void()> continuePressed);
    void Hide();
    /// He can still turn his work while he reads.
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
    /// Seconds until he may go on; none: as long as the letters need to come.
    std::optional<float> delayContinueText;

    std::function<void()> onContinue;
    Engine::OwnRoutine reading;
};

} // namespace QuonMinigames

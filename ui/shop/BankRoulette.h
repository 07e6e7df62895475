#pragma once

#include "engine/text/Text.h"
#include "engine/time/Routine.h"
#include "engine/ui/Button.h"
#include "ui/rewards/RewardView.h"

namespace Dodi {

/// A strip of rewards that turns behind a pin. A film makes it spin, and the player gets what it stops at.
class BankRoulette final : public Engine::Component {
public:
    Base::Signal<> OnWatchPressed;

    void SetRewards(std::span<const RewardInfo> rewards);
    /// Asked for once in a while: how long until the next film, or none when there is one.
    std::function<std::optional<Base::TimeSpan>()> CooldownLeft;
    /// The routine ends when it stands still.
    Engine::Routine SpinRoulette(std::size_t winner);

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;
    void Update() override;

private:
    void Turn(float newOffset);

    Engine::Ref<Engine::SceneObject> strip, pin, timerRoot;
    Engine::Ref<Engine::Text> timer;
    Engine::Ref<Engine::Button> watchButton;
    Engine::Ref<RewardView> rewardSample;     // a template
    float cellWidth = 210, restingSpeed = 60; // in units a second

    std::vector<Engine::Ref<RewardView>> cells;
    float offset = 0;
    int passed = 0; // cells that have gone by the pin
    bool isSpinning = false;
};

} // namespace Dodi

#pragma once

#include "engine/scene/SceneObject.h"
#include "engine/text/Text.h"
#include "engine/time/Routine.h"
#include "engine/ui/Button.h"
#include "ui/frames/BaseFrame.h"
#include "ui/rewards/RewardView.h"
#include "ui/widgets/EndlessLists.h"

namespace Engine {
class Material;
}

namespace Dodi {

class RewardViewConfig;

/// Pin over a strip that moves below it. The faster the strip, the more often and the farther the pin swings.
class RoulettePinControl final : public Engine::Component {
public:
    void Punch(float speed);
    void ResetControl();

    void Describe(Base::Fields& f) override;

protected:
    void Update() override;

private:
    float minRate = 0.05f, punchTime = 0.05f, restoreTime = 0.1f; // seconds
    float angleFactor = -15, maxAngle = -60;                      // degrees: for each unit of speed, and at most
    float rotateTimer = 0;
    Engine::Sequence pinPunch;
};

/// Rest: idle. Play: spins. OnComplete: creeps to the winner. Finish: stands still.
enum class RouletteState : std::uint8_t { Rest, Play, OnComplete, Finish };

/// Strip of rewards that moves behind a pin. SpinRoulette() makes it spin, such as after a rewarded ad, and the player
/// gets the reward at which it stops.
class BankRoulette final : public Engine::Component {
public:
    Base::Signal<> OnWatchPressed;

    struct Prize {
        RewardInfo reward;
        std::string specialViewId = {}; // for main prizes: they have a golden view, or one of their own
    };
    void SetRewards(std::span<const Prize> prizes);
    /// Returns how long the player has to wait for the next ad, or nullopt if there is one now. Called each frame.
    std::function<std::optional<Base::TimeSpan>()> RemainingCooldown;
    /// Spins until the winner is below the pin. The routine ends after the winner's animation; then the strip stands
    /// still until SetRewards(). Ends at once if the strip can't spin now.
    Engine::Routine SpinRoulette(std::size_t winner);
    bool IsAvailableToPlay() const { return state == RouletteState::Rest; }
    /// Returns the place at which the winner stops.
    Base::Vector3 PinPlace() const { return strip->Object().Position(); }

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;
    void Started() override { ShowButtonOrTimer(); } // otherwise both could be drawn once before the first Update()
    void Update() override;

private:
    /// Shows the button that starts an ad, or the time until the next one.
    void ShowButtonOrTimer() const;
    /// Returns the length of the strip without its visible part, in cells.
    float ScrollRange() const;
    /// Moves the strip. `distance`: in cells.
    void Scroll(float distance);
    /// Moves to the cell with this number, more and more slowly.
    Engine::Routine Approach(float goal);
    Engine::Routine PlayReward(Engine::SceneObject& cell) const;

    Engine::Ref<InfiniteScroll> strip;
    Engine::Ref<Engine::SceneObject> timerRoot;
    Engine::Ref<RoulettePinControl> pinControl;
    std::shared_ptr<Engine::Material> blurEffect; // of the pictures on the strip
    Engine::Ref<Engine::Text> timer;
    Engine::Ref<Engine::Button> watchButton, allButton;
    Engine::Ref<RewardView> rewardSample, rewardGoldSample; // templates
    std::shared_ptr<RewardViewConfig> rewardViewConfig;     // templates of certain rewards; may be null
    // Speeds in cells per second: idle, and at most. Then how much it gains and loses in a second.
    float restingScrollSpeed = 0.3f, activeScrollSpeed = 12, accelerationScrollSpeed = 9, slowdownScrollSpeed = 5;
    float roulettePlayTime = 3; // seconds at full speed
    float blurPower = 1;
    std::string rewardFx = "ui/Sparks";

    std::vector<Engine::Ref<RewardView>> cells;
    std::size_t prizeCount = 0;  // they are repeated on the strip
    float offset = 0, speed = 0; // in cells; during a spin `offset` is the number of the cell below the pin
    RouletteState state = RouletteState::Rest;
};

/// Window with a roulette for features. They fill it when it is shown, and let it spin.
class RouletteWindow final : public BaseFrame {
public:
    BankRoulette& Roulette() const { return *bankRoulette; }
    /// Shakes the window, and then spins the roulette.
    Engine::Routine SpinRoulette(std::size_t winner) const;

    std::function<void()> OnCloseRequestedByBackButton() override { return nullptr; }
    void Describe(Base::Fields& f) override;

protected:
    void OnShow() override { bankRoulette->SetRewards({}); }

private:
    Engine::Ref<BankRoulette> bankRoulette;
    Engine::Ref<Engine::SceneObject> mainContainer;
};

} // namespace Dodi

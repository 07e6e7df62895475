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

/// The pin over a strip that runs below it: the faster that is, the more often and the farther the pin swings.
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

enum class RouletteState : std::uint8_t { Rest, Play, OnComplete, Finish }; // it turns, comes to the winner, and stands

/// A strip of rewards that turns behind a pin. A film makes it spin, and the player gets what it stops at.
class BankRoulette final : public Engine::Component {
public:
    Base::Signal<> OnWatchPressed;

    struct Prize {
        RewardInfo reward;
        std::string specialViewId = {}; // everybody hopes for it; it may have a view of its own
    };
    void SetRewards(std::span<const Prize> prizes);
    /// Asked for once in a while: how long until the next film, or none when there is one.
    std::function<std::optional<Base::TimeSpan>()> CooldownLeft;
    /// The routine ends when it stands still, and the winner has had its moment; then it stays there until it has new
    /// rewards. At once while it cannot spin.
    Engine::Routine SpinRoulette(std::size_t winner);
    bool IsAvailableToPlay() const { return state == RouletteState::Rest; }
    /// Where the winner stands.
    Base::Vector3 PinPlace() const { return strip->Object().Position(); }

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;
    void Update() override;

private:
    /// It can spin: now, or after a while.
    void ShowWhen() const;
    /// In cells: the strip less what is seen of it.
    float Way() const;
    /// So many cells on.
    void Scroll(float way);
    Engine::Routine Approach(float goal);
    Engine::Routine PlayReward(Engine::SceneObject& cell) const;

    Engine::Ref<InfiniteScroll> strip;
    Engine::Ref<Engine::SceneObject> timerRoot;
    Engine::Ref<RoulettePinControl> pinControl;
    std::shared_ptr<Engine::Material> blurEffect; // of the pictures on the strip
    Engine::Ref<Engine::Text> timer;
    Engine::Ref<Engine::Button> watchButton, allButton;
    Engine::Ref<RewardView> rewardSample, rewardGoldSample; // templates
    std::shared_ptr<RewardViewConfig> rewardViewConfig;     // what has another one; may be missing
    // Cells a second: at rest, at most, gained and lost in a second.
    float restingScrollSpeed = 0.3f, activeScrollSpeed = 12, accelerationScrollSpeed = 9, slowdownScrollSpeed = 5;
    float roulettePlayTime = 3; // seconds at full speed
    float blurPower = 1;
    std::string rewardFx = "ui/Sparks";

    std::vector<Engine::Ref<RewardView>> cells;
    std::size_t kinds = 0;       // of prizes, which follow one another again and again
    float offset = 0, speed = 0; // in cells; once it spins, the first one is the number of the cell below the pin
    RouletteState state = RouletteState::Rest;
};

/// For a feature that wants a roulette of its own: it fills the window once that is shown, and lets it spin.
class RouletteWindow final : public BaseFrame {
public:
    BankRoulette& Roulette() const { return *bankRoulette; }
    /// The window trembles first.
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

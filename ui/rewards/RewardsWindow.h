#pragma once

#include "engine/motion/Tween.h"
#include "engine/time/Ask.h"
#include "ui/frames/BaseFrame.h"
#include "ui/rewards/PaidRewards.h"
#include "ui/rewards/RewardsArrival.h"
#include "ui/rewards/RewardsChest.h"
#include "ui/rewards/RewardsCounters.h"
#include "ui/rewards/RewardsDark.h"
#include "ui/rewards/RewardsFlight.h"
#include "ui/rewards/RewardsRow.h"
#include "ui/rewards/RewardsTouches.h"
#include "ui/rewards/RewardsWords.h"

namespace Engine {
class Animator;
} // namespace Engine

namespace Dodi {

class Currencies;

/// Shows what the player has got, and lets it fly to its targets. If rewards are shown already, others wait for their
/// turn.
class RewardsWindow final : public BaseFrame {
public:
    /// `done` is called once, after the last reward has landed, or if there is nothing to show.
    static void Open(UiManager& ui, Currencies& currencies, PaidRewards rewards, std::function<void()> done = {});
    /// For a `game` that has `ui` and `currencies`.
    static void Open(auto& game, PaidRewards rewards, std::function<void()> done = {}) {
        Open(game.ui, game.currencies, std::move(rewards), std::move(done));
    }
    /// For routines that have to wait until `done`: `co_await RewardsWindow::Taken(game, {…})`.
    static Engine::Ask<> Taken(auto& game, PaidRewards rewards) {
        return Engine::Ask<>([&game, rewards = std::move(rewards)](auto done) { Open(game, rewards, done); });
    }

    /// Returns true if the player has got a reward of this type that has not arrived on the screen yet.
    static bool HasPendingReward(const UiManager& ui, std::string_view type);

    /// Called by Open(). `coinsBefore`: what the counters show until the rewards arrive.
    void Play(PaidRewards paid, int coinsBefore);
    /// Only a touch takes the rewards. Frames below can handle the back button.
    std::function<void()> OnCloseRequestedByBackButton() override { return nullptr; }
    void Describe(Base::Fields& f) override;

protected:
    void OnInitialize() override;
    void OnHide() override;
    void Update() override;

private:
    /// Timings of the window, in seconds, except for scales and curves.
    struct AnimationsConfig {
        float showPressToOpenDelay = 0.8f;
        float showPressToTakeDelay = 0.7f;        // from the beginning
        float showPressToTakeAfterOpening = 0.5f; // or since the chest was opened
        // From the moment when the player has taken the rewards. The line that asked for it disappears at once.
        float leaveDelay = 0;       // until the rewards and the dimming leave
        float coinsLeaveDelay = -1; // the same if there are coins; negative = leaveDelay
        // Without a chest: from the beginning until the rays appear. Above 0, they disappear with the touch.
        float raysDelay = 0;
        // In templates, the fields of these parts stand directly among the others.
        RewardsWords::Timings words;
        RewardsArrival::Timings arrival;
        RewardsChest::Timings chest;
        RewardsFlight flight;

        float LeaveDelay(const PaidRewards& paid) const;
        void Describe(Base::Fields& f);
    };

    // What the player sees, from the first moment to the last.
    Engine::Routine ShowChest(PaidRewards paid);
    Engine::Routine ShowRow(PaidRewards paid);
    Engine::Routine ShowForAMoment(PaidRewards paid);
    Engine::Routine ShowFlight(PaidRewards paid);

    // Parts of these routines.
    void Prepare(const PaidRewards& paid, int coinsBefore);
    float FadeIn(); // returns seconds
    /// Returns true for a chest or a pile of coins, which have some timings of their own.
    static bool IsHeavy(const PaidRewards& paid);
    void ShowTitle(const PaidRewards& paid);
    Engine::Routine AnimateChest(const PaidRewards& paid);
    Engine::Routine WaitForHits();
    Engine::Routine AnimateRewards(const PaidRewards& paid);
    void PlaceAtStart(const PaidRewards& paid) const;
    Engine::Routine WaitForTouch();
    Engine::Routine Leave(const PaidRewards& paid);
    Engine::Routine FlyToTargets(const PaidRewards& paid);
    Engine::Routine ShowHomeIfNeeded() const;
    void LogStep(const char* what) const;
    Engine::Tween FadeOut(const PaidRewards& paid) const;

    Engine::Ref<Engine::SceneObject> rays;
    Engine::Ref<Engine::Animator> labelAnimator; // played where the last reward has landed; may be missing
    // In templates, the fields of these parts stand directly among the others.
    RewardsDark dark;
    RewardsTouches touches;
    RewardsWords words;
    RewardsRow row;
    RewardsArrival arrival;
    RewardsChest chest;
    RewardsCounters counters;
    // Sounds: when the chest appears, when the rewards are there, and when they leave.
    std::string chestSound = "RewardBox_Appear", appearSound = "UiSuccess", takeSound = "RewardBox_Trails";
    std::string readyEffect;          // at each reward, after all have come out of the chest
    std::string logName;              // name of the window in the log; empty = no messages
    bool countsMoney = true;          // a single sum of coins counts up
    bool praisesAfterOpening = false; // the title appears after the chest was opened
    bool announcesTwice = false;      // plays the title again a moment later
    bool fliesIn = false;             // from the middle of the screen, if there is no other place
    AnimationsConfig animationsConfig;

    std::optional<Base::Vector3> raysPlace;
    Base::Connection clicks;
};

} // namespace Dodi

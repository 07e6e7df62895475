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

/// Shows what the player has got, and lets it fly to where he will find it. Who comes while another reward is shown
/// waits for his turn.
class RewardsWindow final : public BaseFrame {
public:
    /// `done` is called once, after the last one has landed, or when there is nothing to see any more.
    static void Open(UiManager& ui, Currencies& currencies, PaidRewards rewards, std::function<void()> done = {});
    /// In a whole game.
    static void Open(auto& game, PaidRewards rewards, std::function<void()> done = {}) {
        Open(game.ui, game.currencies, std::move(rewards), std::move(done));
    }
    /// For routines, which wait until then: `co_await RewardsWindow::Taken(game, {…})`.
    static Engine::Ask<> Taken(auto& game, PaidRewards rewards) {
        return Engine::Ask<>([&game, rewards = std::move(rewards)](auto answer) { Open(game, rewards, answer); });
    }

    /// One of this type has been paid, and waits to be seen or is on its way.
    static bool IsToCome(const UiManager& ui, std::string_view type);

    /// Over counters that still show as many coins.
    void Play(PaidRewards paid, int coinsBefore);
    /// Only a touch takes it. The back button is for what lies below.
    std::function<void()> OnCloseRequestedByBackButton() override { return nullptr; }
    void Describe(Base::Fields& f) override;

protected:
    void OnInitialize() override;
    void OnHide() override;
    void Update() override;

private:
    /// When all of it comes and goes, and how. Seconds, but for scales and ways.
    struct AnimationsConfig {
        float showPressToOpenDelay = 0.8f;
        float showPressToTakeDelay = 0.7f;        // from the beginning,
        float showPressToTakeAfterOpening = 0.5f; // or since they come out of their chest
        // From when the player has taken them. The line that asked for it goes at once.
        float leaveDelay = 0;       // of the rewards, and the dark with them
        float coinsLeaveDelay = -1; // where there are coins; below 0 the same
        float raysDelay = 0;        // above 0 the rays go at the touch, too; else they are a part of the dark
        // The fields of these stand among the others.
        RewardsWords::Timings words;
        RewardsArrival::Timings arrival;
        RewardsChest::Timings chest;
        RewardsFlight flight;

        float LeaveDelay(const PaidRewards& paid) const;
        void Describe(Base::Fields& f);
    };

    // What the player can see, from the first moment to the last.
    Engine::Routine ShowChest(PaidRewards paid);
    Engine::Routine ShowRow(PaidRewards paid);
    Engine::Routine ShowForAMoment(PaidRewards paid);
    Engine::Routine ShowFlight(PaidRewards paid);

    // What these are made of.
    void Prepare(const PaidRewards& paid, int coinsBefore);
    float FadeIn(); // seconds that it takes
    /// A chest or a sum of coins: it comes and goes in its own way.
    static bool IsHeavy(const PaidRewards& paid);
    void ShowTitle(const PaidRewards& paid);
    Engine::Routine BringChest(const PaidRewards& paid);
    Engine::Routine WaitForHits();
    Engine::Routine BringRewards(const PaidRewards& paid);
    void PlaceAtStart(const PaidRewards& paid) const;
    Engine::Routine WaitForTouch();
    Engine::Routine Leave(const PaidRewards& paid);
    Engine::Routine FlyHome(const PaidRewards& paid);
    Engine::Routine ServeHome() const;
    void Note(const char* what) const;
    Engine::Tween FadeOut(const PaidRewards& paid) const;

    Engine::Ref<Engine::SceneObject> rays;
    Engine::Ref<Engine::Animator> labelAnimator; // comes over the place where they have landed; may be missing
    // The fields of these stand among the others.
    RewardsDark dark;
    RewardsTouches touches;
    RewardsWords words;
    RewardsRow row;
    RewardsArrival arrival;
    RewardsChest chest;
    RewardsCounters counters;
    // When the chest comes, when the rewards are there, and when they leave.
    std::string chestSound = "RewardBox_Appear", appearSound = "UiSuccess", takeSound = "RewardBox_Trails";
    std::string coinsTakeSound; // with the last one, when there are coins
    std::string readyEffect;    // at each, when all that was in a chest has come out
    std::string logName;        // under which its steps stand in the log
    bool countsMoney = true;    // a single sum runs up before the player's eyes
    bool praisesAfterOpening = false;
    bool announcesTwice = false; // the title: also when it flies, or a sum of coins is there
    bool fliesIn = false;        // from the middle of the screen, if nobody says from where
    AnimationsConfig animationsConfig;

    std::optional<Base::Vector3> raysPlace;
    Base::Connection clicks;
};

} // namespace Dodi

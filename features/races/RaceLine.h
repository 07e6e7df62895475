#pragma once

#include "engine/motion/Tween.h"
#include "features/leaderboards/LocalLeaderboard.h"
#include "widgets/TweenConfig.h"

#include <algorithm>
#include <span>

namespace Engine {
class Button;
class CanvasGroup;
class Image;
class Text;
} // namespace Engine

namespace Dodi {

class LeaderboardPlayerInfoControl;
class ObjectCurveTransformAnimation;
class RewardListTooltip;
class RewardView;
struct FeatureRewardPackConfig;

/// Everything that RaceScreen shows of a race.
struct RacePage {
    /// Standings that the player has last seen, and the present ones.
    std::vector<LeaderboardPlayerResultInfo> before, now;
    std::span<const FeatureRewardPackConfig> prizes; // for the first place, the second ...
    int goal = 1;
    bool isOver = false, canClaim = false;
    std::string title, text; // the title may be empty
    std::function<std::string()> timeLeft;
    std::function<bool()> isOnline; // asked when the player wants to take a prize
};

/// Lane of one racer, from the start to the finish line.
class RaceLine final : public Engine::Component {
public:
    /// Raised when the player touches the chest that they have won. With needsInternet also for other chests while
    /// there is no network, so that the player can be told.
    Base::Signal<> ClaimPressed;

    /// Puts the racer where the player has last seen them. PlaySteps() then moves them to their present score.
    void Show(const LeaderboardPlayerResultInfo& newRacer, const RacePage& page, RewardListTooltip* tooltip);
    Engine::Sequence PlaySteps();
    /// Returns how many steps PlaySteps() is going to move the racer; below 0 it moves them back.
    int StepsToPlay() const;
    /// Text that the tooltip shows with the prize for a place.
    static std::string PrizeText(int place);
    /// Plays how the touched chest leaves the lane, without its medal. The rewards window continues from there.
    Engine::Sequence PlayChestLeaving() const;
    Engine::SceneObject& Chest() const;

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;

private:
    /// Duration and easing of a movement: `step` seconds for each step, within the limits.
    struct MovementConfig {
        float step = 0.2f, atLeast = 0, atMost = 60;
        Base::Curve ease = EaseCurve("InOutQuad");
        float Duration(float steps) const { return std::clamp(step * steps, atLeast, std::max(atLeast, atMost)); }
        void Describe(Base::Fields& f) { FIELDS(f, step, atLeast, atMost, ease); }
    };

    Base::Vector3 PositionOf(int score) const;
    void ShowScore(int score);
    void ShowStepCount(int steps) const;
    void SetMoving(bool isNowMoving);
    /// Shows the final state of the lane: the racer in their place, and the chest that they have won.
    void Rest();
    Engine::Sequence Cross();
    /// Shows the chest. Only the player's own can be taken; others list their content when touched.
    void ShowChest() const;
    void ShowPrizeTooltip(const Engine::SceneObject& anchor) const;

    Engine::Ref<Engine::SceneObject> mover, zeroPoint, penultimatePoint, outOfScreenPoint;
    Engine::Ref<Engine::CanvasGroup> scoreTooltip;
    Engine::Ref<Engine::SceneObject> body;                 // leans while the racer moves
    Engine::Ref<Engine::SceneObject> moveTrail, restWaves; // visible while the racer moves, and while they rest
    Engine::Ref<Engine::SceneObject> trail;                // hidden once the racer has won a prize; may be missing
    Engine::Ref<Engine::SceneObject> finishLine, claimOutOfScreenPosition;
    Engine::Ref<Engine::SceneObject> medal; // medal for the racer's place
    Engine::Ref<LeaderboardPlayerInfoControl> playerInfo;
    Engine::Ref<Engine::Text> scoreText;
    Engine::Ref<Engine::Button> claimButton, medalButton;
    Engine::Ref<Engine::Button> moverButton; // may be missing
    Engine::Ref<Engine::Image> claimChest;
    std::vector<Engine::Ref<Engine::SceneObject>> claimCalls;  // highlights of the chest that the player can take
    std::vector<Engine::Ref<Engine::SceneObject>> claimMedals; // for the first place, the second ...
    Engine::Ref<RewardView> listedReward;                      // template of a reward in the tooltip
    Engine::Ref<ObjectCurveTransformAnimation> idle;
    /// winSound is played at the finish line if the racer has won a prize.
    std::string tapSound, movedSound, finishSound, winSound;
    std::string finishEffect, claimEffect; // played at the finish line, and while the chest flies in
    MovementConfig rise{0.2f, 0.7f}, finish{0.2f, 0.7f, 60, Base::Curve::Linear()}, fall{0.6f, 0, 1.8f};
    float lean = 8;             // degrees; the body leans back before it moves, and then forwards
    float preMoveOffset = 0.8f; // start of the movement, as a fraction of the time in which the body leans back
    float startMoveK = 0;       // additional delay, as a fraction of the movement's duration
    /// Seconds for the body to straighten up, and how long before the end it begins to.
    float stopTime = 0.6f, stopOffset = 0.8f;
    /// When the effects of the finish line begin, counted from the start of PlaySteps(). With countsSteps: so many
    /// steps' durations after the last step. Without: so many seconds before the duration of the movement is over.
    float crossFinishOffset = 0.8f;
    float hideMedalTime = 0.2f;
    TweenConfig claimAppear{2, "InOutBack"};
    PunchConfig claimPunch{{-80, 0, 0}, 0.1f, 1}; // when the chest has arrived
    /// True: the shown score goes up step by step. False: it changes at once when the racer starts.
    bool countsSteps = true;
    /// Whether a network is needed even to list the content of chests.
    bool needsInternet = false;

    LeaderboardPlayerResultInfo racer;
    std::span<const FeatureRewardPackConfig> prizes;
    std::function<bool()> isOnline;
    Engine::Ref<RewardListTooltip> prizeTooltip;
    int shownScore = 0, goal = 1;
    bool hasPrize = false, canClaim = false, isMoving = false;
    Base::Vector3 claimPosition;
    float claimSize = 1; // scale of the button with the chest
    Base::Connections clicks;
};

} // namespace Dodi

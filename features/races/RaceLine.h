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

/// What a race shows of itself.
struct RacePage {
    std::vector<LeaderboardPlayerResultInfo> before, now; // they move from there to here
    std::span<const FeatureRewardPackConfig> prizes;      // for the first, the second ...
    int goal = 1;
    bool isOver = false, canClaim = false;
    std::string title, text; // the first one may be empty
    std::function<std::string()> timeLeft;
    std::function<bool()> isOnline; // asked when he wants his prize
};

/// A racer's way from the start to the goal.
class RaceLine final : public Engine::Component {
public:
    /// He takes what he has won, or nobody can be asked now.
    Base::Signal<> ClaimPressed;

    /// Where he was; and then on to where he is.
    void Show(const LeaderboardPlayerResultInfo& newRacer, const RacePage& page, RewardListTooltip* tooltip);
    Engine::Sequence Go();
    /// By so many steps.
    int Way() const;
    /// What is said with the prize of a place.
    static std::string PrizeText(int place);
    /// His chest is touched, and leaves for what follows: nothing else stays with it.
    Engine::Sequence TakeChest() const;
    Engine::SceneObject& Chest() const;

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;

private:
    /// How long a way takes, so much for a step, within limits; and how it runs.
    struct WayConfig {
        float step = 0.2f, atLeast = 0, atMost = 60;
        Base::Curve ease = EaseCurve("InOutQuad");
        float For(float steps) const { return std::clamp(step * steps, atLeast, std::max(atLeast, atMost)); }
        void Describe(Base::Fields& f) { FIELDS(f, step, atLeast, atMost, ease); }
    };

    Base::Vector3 PlaceOf(int score) const;
    void ShowScore(int score);
    void SaySteps(int steps) const;
    void SetMoving(bool isNowMoving);
    /// It stands where he is, and so does what he has won.
    void Rest();
    Engine::Sequence Cross();
    /// The chest of others only tells what is in it.
    void ShowClaim() const;
    void ListPrize(const Engine::SceneObject& place) const;

    Engine::Ref<Engine::SceneObject> mover, zeroPoint, penultimatePoint, outOfScreenPoint;
    Engine::Ref<Engine::CanvasGroup> scoreTooltip;
    Engine::Ref<Engine::SceneObject> body;                 // leans when it moves
    Engine::Ref<Engine::SceneObject> moveTrail, restWaves; // seen while it moves, and while it does not
    Engine::Ref<Engine::SceneObject> trail;                // until he has won something; may be missing
    Engine::Ref<Engine::SceneObject> finishLine, claimOutOfScreenPosition;
    Engine::Ref<Engine::SceneObject> medal; // of his place
    Engine::Ref<LeaderboardPlayerInfoControl> playerInfo;
    Engine::Ref<Engine::Text> scoreText;
    Engine::Ref<Engine::Button> claimButton, medalButton;
    Engine::Ref<Engine::Button> moverButton; // may be missing
    Engine::Ref<Engine::Image> claimChest;
    std::vector<Engine::Ref<Engine::SceneObject>> claimCalls;  // of his own, which he can take
    std::vector<Engine::Ref<Engine::SceneObject>> claimMedals; // of the first place, the second ...
    Engine::Ref<RewardView> listedReward;                      // a template
    Engine::Ref<ObjectCurveTransformAnimation> idle;
    std::string tapSound, movedSound, finishSound, winSound; // the last one when there is something to win
    std::string finishEffect, claimEffect;                   // as he crosses the line, and on his chest's way to him
    WayConfig rise{0.2f, 0.7f}, finish{0.2f, 0.7f, 60, Base::Curve::Linear()}, fall{0.6f, 0, 1.8f};
    float lean = 8;                           // degrees, back before it moves and then forwards
    float preMoveOffset = 0.8f;               // it moves after such a share of the first movement,
    float startMoveK = 0;                     // and of its way
    float stopTime = 0.6f, stopOffset = 0.8f; // it begins to stop so long before it is there
    /// He is over the line so much of a step after the last one; or, where steps are not counted, so long before the
    /// end.
    float crossFinishOffset = 0.8f;
    float hideMedalTime = 0.2f;
    TweenConfig claimAppear{2, "InOutBack"};
    PunchConfig claimPunch{{-80, 0, 0}, 0.1f, 1}; // of the chest, when it is there
    bool countsSteps = true;                      // on the way; else the number is only right again when he is there
    /// Also to see what others have won.
    bool needsInternet = false;

    LeaderboardPlayerResultInfo racer;
    std::span<const FeatureRewardPackConfig> prizes;
    std::function<bool()> isOnline;
    Engine::Ref<RewardListTooltip> list;
    int shownScore = 0, goal = 1;
    bool hasPrize = false, canClaim = false, isMoving = false;
    Base::Vector3 claimPlace;
    Base::Connections clicks;
};

} // namespace Dodi

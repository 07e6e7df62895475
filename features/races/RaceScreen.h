#pragma once

#include "engine/motion/Tween.h"
#include "features/leaderboards/LocalLeaderboard.h"
#include "ui/frames/BaseFrame.h"

#include <span>

namespace Engine {
class Button;
class Image;
class Text;
} // namespace Engine

namespace Dodi {

class LeaderboardPlayerInfoControl;
class LiveText;
class PrizeView;
class RewardListTooltip;
class VariantsSelector;
struct FeatureRewardPackConfig;

/// What a race shows of itself.
struct RacePage {
    std::vector<LeaderboardPlayerResultInfo> before, now; // they move from there to here
    std::span<const FeatureRewardPackConfig> prizes;      // for the first, the second ...
    int goal = 1;
    bool isOver = false, canClaim = false;
    std::string title, text; // the first one may be empty
    std::function<std::string()> timeLeft;
    int look = 0; // which of those that the window has
};

/// A racer's way from the start to the goal.
class RaceLine final : public Engine::Component {
public:
    Base::Signal<> ClaimPressed;

    /// Where he was; and then on to where he is.
    void Show(const LeaderboardPlayerResultInfo& newRacer, const RacePage& page, RewardListTooltip* tooltip);
    Engine::Tween Go();

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;

private:
    void ShowScore(float score);
    void ShowResult();

    Engine::Ref<Engine::SceneObject> mover, zeroPoint, penultimatePoint, outOfScreenPoint, scoreTooltip;
    Engine::Ref<LeaderboardPlayerInfoControl> playerInfo;
    Engine::Ref<Engine::Text> scoreText;
    Engine::Ref<PrizeView> prize;
    Engine::Ref<Engine::Button> claimButton, moverButton;
    Engine::Ref<Engine::Image> claimChest;
    std::string tapSound, finishSound, winSound; // the last one when there is something to win

    LeaderboardPlayerResultInfo racer;
    float shownScore = 0;
    int goal = 1;
    bool hasPrize = false, canClaim = false, isCrossing = false;
    Base::Connections clicks;
};

/// The whole race. Since the player has last seen it the others have got on, and so has he.
class RaceScreen final : public BaseFrame {
public:
    Base::Signal<> ClosePressed, InfoPressed, ClaimPressed;

    void Show(const RacePage& page);

    std::function<void()> OnCloseRequestedByBackButton() override {
        return [this] { ClosePressed.Raise(); };
    }
    void Describe(Base::Fields& f) override;

protected:
    void OnInitialize() override;
    void OnHide() override { motion.Kill(); }

private:
    Engine::Ref<LiveText> timer;
    Engine::Ref<Engine::Text> title, description;
    std::vector<Engine::Ref<RaceLine>> lines; // the player's is in the middle
    std::vector<Engine::Ref<PrizeView>> prizeViews;
    std::vector<Engine::Ref<VariantsSelector>> looks;
    Engine::Ref<RewardListTooltip> tooltip;
    Engine::Ref<Engine::Button> infoButton;
    std::string moveSound, fallSound;
    Engine::Sequence motion;
    Base::Connections clicks;
};

} // namespace Dodi

#pragma once

#include "features/leaderboards/LeaderboardList.h"
#include "ui/frames/BaseFrame.h"

namespace Engine {
class Button;
}

namespace Dodi {

/// The screen at home on which the player sees the best of the week: three on a podium, the others in a list.
class RatingScreen final : public BaseFrame {
public:
    struct Page {
        LeaderboardList::Players players; // none: the server has not answered yet
        std::vector<FeatureRewardPackConfig> prizes;
        bool isOver = false, hasWon = false, isLoggedIn = false;
    };
    Base::Signal<> Shown, ClaimPressed, LogInPressed, InfoPressed, FeedbackPressed;

    void Fill(const Page& page);
    void ShowTime(const std::string& left) const;
    /// From that place to his own one.
    void PlayPositionChange(int previousPlace);
    /// All leave to the left, and the new ones come from the right.
    void PlayNewWeek(std::function<void()> fill);

    std::function<void()> OnCloseRequestedByBackButton() override { return nullptr; }
    void Describe(Base::Fields& f) override;

protected:
    void OnInitialize() override;
    void OnShow() override { Shown.Raise(); }

private:
    std::vector<Engine::Ref<LeaderboardPlayerInfoControl>> podium;
    Engine::Ref<LeaderboardList> list;
    Engine::Ref<Engine::SceneObject> board, waiting;
    Engine::Ref<Engine::Text> time, claimText;
    Engine::Ref<Engine::Button> claimButton, logInButton, infoButton, feedbackButton;
    Engine::Ref<RewardListTooltip> tooltip;
    int playerPlace = 0;
};

} // namespace Dodi

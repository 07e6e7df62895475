#pragma once

#include "features/leaderboards/LeaderboardList.h"
#include "ui/frames/BaseFrame.h"

namespace Engine {
class Button;
}

namespace Dodi {

class LiveText;
class RewardView;
class Tips;

/// Leads newcomers to the rating: its button stands out, and any touch goes there.
class WeeklyRatingTutorial final : public BaseFrame {
public:
    Base::Signal<> Clicked;

    void PointAt(const Engine::SceneObject& button);
    std::function<void()> OnCloseRequestedByBackButton() override {
        return [this] { Clicked.Raise(); };
    }
    void Describe(Base::Fields& f) override;

protected:
    void OnInitialize() override;

private:
    Engine::Ref<Tips> tips;
};

/// Everybody of the week, below the window of a victory. It begins at the player's own place.
class WeeklyRatingVictoryPanelWidget final : public Engine::Component {
public:
    void Setup(const LeaderboardList::Players& players, std::function<std::string()> timeLeft);
    void Describe(Base::Fields& f) override;

private:
    Engine::Ref<Engine::ScrollView> scroll;
    Engine::Ref<Engine::SceneObject> container;
    Engine::Ref<LeaderboardPlayerInfoControl> rowSample; // a template
    Engine::Ref<LiveText> timer;
};

/// The screen at home on which the player sees the best of the week: three on a podium, the others in a list.
class RatingScreen final : public BaseFrame {
public:
    struct Page {
        LeaderboardList::Players players; // none: the server has not answered yet
        std::vector<FeatureRewardPackConfig> prizes;
        bool isOver = false, hasWon = false, isLoggedIn = false;
    };
    Base::Signal<> ClaimPressed, LogInPressed, InfoPressed;

    void Fill(const Page& page);
    void ShowTime(const std::string& left) const;
    /// From that place to his own one.
    void PlayPositionChange(int previousPlace);
    bool IsOnPodium(int place) const { return place > 0 && place <= std::ssize(podium); }
    /// What one of the three best has won rises out of his banner.
    Engine::Tween PlayPrize(int place, std::span<const RewardInfo> rewards);
    /// One after the other they leave to the left, and the new ones come from the right.
    void PlayNewWeek(std::function<void()> fill);

    std::function<void()> OnCloseRequestedByBackButton() override { return nullptr; }
    void Describe(Base::Fields& f) override;

protected:
    void OnInitialize() override;
    /// Lists rest while he drags the whole screen aside.
    void Update() override;
    void OnHide() override { AllowScrolling(true); }

private:
    /// Seconds, and units of the canvas.
    struct AnimationConfig {
        float moveDelay = 0.1f, spawnDelay = 0.1f; // of each, and between two
        float fadeInDuration = 0.2f, fadeOutDuration = 0.2f, animDuration = 0.8f;
        float moveUpDistance = 250, rewardViewScale = 0.75f, scaleUpDuration = 0.5f;
        std::vector<Base::Vector3> spawnSlots{{-70, 0, 0}, {70, 0, 0}}; // on the banner, taken in turn
        float segmentsFlyDuration = 0.45f, segmentsFlyDelay = 0.05f; // when a week ends
        Base::Curve flyOutEaseCurve = EaseCurve("InCubic"), flyInEaseCurve = EaseCurve("OutCubic");
        void Describe(Base::Fields& f);
    };
    void AllowScrolling(bool isAllowed) const;
    /// The best ones, and the lines that are seen.
    std::vector<Engine::SceneObject*> Segments() const;
    Engine::Ref<Engine::SceneObject> titlePanel; // has the podium
    std::vector<Engine::Ref<LeaderboardPlayerInfoControl>> podium;
    Engine::Ref<RewardView> flyingSample; // a template with a CanvasGroup
    AnimationConfig animConfig;
    Engine::Ref<LeaderboardList> list;
    Engine::Ref<Engine::SceneObject> waiting; // in place of the list
    Engine::Ref<Engine::Text> time, claimText;
    Engine::Ref<Engine::Button> claimButton, logInButton, infoButton;
    Engine::Ref<RewardListTooltip> tooltip;
    int playerPlace = 0;
    bool wasDragged = false;
};

} // namespace Dodi

#pragma once

#include "features/leaderboards/LeaderboardList.h"
#include "ui/frames/BaseFrame.h"

namespace Engine {
class Button;
class RectTransform;
} // namespace Engine

namespace Dodi {

class LiveText;
class RewardView;
class Tips;

/// Tutorial that highlights the button of the rating. Any touch leads there.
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

/// Panel below the window of a victory, with all players of the week. At first, the player's own place is in the middle
/// of the list.
class WeeklyRatingVictoryPanelWidget final : public Engine::Component {
public:
    void Setup(const LeaderboardList::Players& players, std::function<std::string()> timeLeft);
    void Describe(Base::Fields& f) override;

private:
    Engine::Ref<Engine::ScrollView> scroll;
    Engine::Ref<Engine::SceneObject> container;
    Engine::Ref<LeaderboardPlayerInfoControl> rowSample; // a template
    Engine::Ref<LiveText> timer;
    bool reverseOrder = false; // the first place comes last
};

/// Screen with the players of the week: the best three on a podium, the others in a list.
class RatingScreen final : public BaseFrame {
public:
    struct Page {
        LeaderboardList::Players players; // empty = the server has not answered yet
        std::vector<FeatureRewardPackConfig> prizes;
        /// `hasWon`: there is a prize for the player's place. `isLoggedIn`: the player is signed in to the social
        /// network.
        bool isOver = false, hasWon = false, isLoggedIn = false;
    };
    Base::Signal<> ClaimPressed, LogInPressed, InfoPressed;

    void Fill(const Page& page);
    void ShowTime(const std::string& text) const;
    /// Enables the button that claims the prize, or greys it out.
    void EnableClaim(bool isEnabled) const;
    /// Animates the change from this place to the player's present one.
    void PlayPositionChange(int previousPlace);
    bool IsOnPodium(int place) const { return place > 0 && place <= std::ssize(podium); }
    /// Opens the chest of a place on the podium, lists the content, and lets the rewards rise. Does nothing for other
    /// places.
    Engine::Tween PlayPrize(int place, const FeatureRewardPackConfig& prize);
    /// Moves podium and rows out to the left, calls `fill`, and moves the new ones in from the right.
    void PlayNewWeek(std::function<void()> fill);

    std::function<void()> OnCloseRequestedByBackButton() override { return nullptr; }
    void Describe(Base::Fields& f) override;

protected:
    void OnInitialize() override;
    /// Stops vertical scrolling while the player drags the whole screen sideways.
    void Update() override;
    void OnHide() override { AllowScrolling(true); }

private:
    /// Durations in seconds, and distances in units of the canvas.
    struct AnimationConfig {
        float moveDelay = 0.1f, spawnDelay = 0.1f; // delay before each reward moves, and between two rewards
        float fadeInDuration = 0.2f, fadeOutDuration = 0.2f, animDuration = 0.8f;
        float moveUpDistance = 250, rewardViewScale = 0.75f, scaleUpDuration = 0.5f;
        std::vector<Base::Vector3> spawnSlots{{-70, 0, 0}, {70, 0, 0}}; // places on the banner, used in turn
        float segmentsFlyDuration = 0.45f, segmentsFlyDelay = 0.05f;    // for PlayNewWeek()
        Base::Curve flyOutEaseCurve = EaseCurve("InCubic"), flyInEaseCurve = EaseCurve("OutCubic");
        void Describe(Base::Fields& f);
    };
    void OpenChest(const LeaderboardPlayerInfoControl& winner, FeatureRewardPackConfig prize) const;
    void AllowScrolling(bool isAllowed) const;
    /// Returns what PlayNewWeek() moves one after the other: the podium as a whole, and each visible row.
    std::vector<Engine::SceneObject*> Segments() const;
    Engine::Ref<Engine::SceneObject> titlePanel; // contains the podium
    std::vector<Engine::Ref<LeaderboardPlayerInfoControl>> podium;
    Engine::Ref<RewardView> flyingSample; // a template with a CanvasGroup
    AnimationConfig animConfig;
    Engine::Ref<Engine::RectTransform> listArea; // contains the list, and ends above the visible button
    Engine::Ref<LeaderboardList> list;
    Engine::Ref<Engine::SceneObject> waiting; // replaces the list until there are players
    Engine::Ref<Engine::Text> time, claimText;
    Engine::Ref<Engine::Button> claimButton, logInButton, infoButton;
    Engine::Ref<RewardListTooltip> tooltip;
    int playerPlace = 0;
    bool wasDragged = false;
};

} // namespace Dodi

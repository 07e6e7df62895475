#pragma once

#include "features/leaderboards/LocalLeaderboard.h"
#include "ui/frames/BaseFrame.h"

#include <span>

namespace Engine {
class Button;
class Image;
class RectTransform;
class ScrollView;
class Text;
} // namespace Engine

namespace Dodi {

class LiveText;
class PrizeView;
class RewardListTooltip;
struct FeatureRewardPackConfig;

/// Somebody's face in its frame.
class PlayerFace final : public Engine::Component {
public:
    void Show(const std::string& avatarId, const std::string& frame);
    void Describe(Base::Fields& f) override;

private:
    Engine::Ref<Engine::Image> avatar;
    Engine::Ref<Engine::SceneObject> decoration; // of those who have a frame
};

/// A player's line in a competition.
class LeaderboardPlayerInfoControl final : public Engine::Component {
public:
    /// Without a prize there is nothing to win on this place.
    void Fill(const LeaderboardPlayerResultInfo& player, const FeatureRewardPackConfig* prize,
              RewardListTooltip* whereToList);
    void ShowPlace(int place) const;
    const std::string& UserId() const { return userId; }

    void Describe(Base::Fields& f) override;

private:
    Engine::Ref<PlayerFace> face;
    Engine::Ref<Engine::Text> playerName, place, score;
    Engine::Ref<PrizeView> prizeView;
    Engine::Ref<Engine::SceneObject> ownPlank, normalPlank;
    std::vector<Engine::Ref<Engine::SceneObject>> medals; // of the first places
    std::string userId;
};

/// What a competition shows of itself.
struct LeaderboardPage {
    std::vector<LeaderboardPlayerResultInfo> players;
    std::span<const FeatureRewardPackConfig> prizes; // for the first, the second ...
    std::function<std::string()> timeLeft;
    bool isOver = false;
    /// The player climbs from there to his place; 0 when he has not moved.
    int previousPlace = 0;
};

/// The standings of any competition. When it is over, the player takes his prize here.
class LeaderboardWindow final : public BaseFrame {
public:
    Base::Signal<> InfoPressed, ClaimPressed;

    void Show(const LeaderboardPage& page);

    /// Nobody leaves a prize behind.
    std::function<void()> OnCloseRequestedByBackButton() override;
    void Describe(Base::Fields& f) override;

protected:
    void OnInitialize() override;
    void Update() override;

private:
    Base::Vector2 RowAt(int place) const;
    void Climb(int from, int to);

    Engine::Ref<LiveText> timer;
    Engine::Ref<Engine::ScrollView> scroll;
    Engine::Ref<LeaderboardPlayerInfoControl> rowSample, ownRow; // the first one is a template
    Engine::Ref<Engine::SceneObject> result;
    Engine::Ref<Engine::Text> resultPlace, claimText;
    Engine::Ref<Engine::Button> closeButton, infoButton, claimButton;
    Engine::Ref<RewardListTooltip> tooltip;
    float rowHeight = 164;

    std::vector<Engine::Ref<LeaderboardPlayerInfoControl>> rows; // from the first place on
    Engine::Ref<LeaderboardPlayerInfoControl> player;
    bool isOver = false;
    Base::Connections clicks;
};

} // namespace Dodi

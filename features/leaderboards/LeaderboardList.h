#pragma once

#include "base/Signal.h"
#include "engine/content/Config.h"
#include "engine/motion/Tween.h"
#include "engine/scene/Component.h"
#include "engine/scene/Ref.h"
#include "features/leaderboards/LocalLeaderboard.h"

#include <optional>
#include <span>

namespace Engine {
class Button;
class Image;
class Material;
class RectTransform;
class ScrollView;
class Text;
} // namespace Engine

namespace Dodi {

class PrizeView;
class RewardListTooltip;
struct FeatureRewardPackConfig;

/// How the names of those are written who have something special: a config "features/leaderboards/<name colour>".
class PlayerNameStyle final : public Engine::Config {
public:
    Base::Color top, bottom;
    std::string material;
    void Describe(Base::Fields& f) override { f("top", top)("bottom", bottom)("material", material); }
};

/// Somebody's face in its frame, or his picture in the social network. Until that comes he is the first letter of his
/// name.
class PlayerFace final : public Engine::Component {
public:
    void Show(const LeaderboardPlayerResultInfo& player);
    /// Without a frame of his own he has the common one, and without an avatar the first one that there is. Gold is for
    /// those with a special name.
    void Show(const std::string& avatarId, const std::string& frameId, bool hasGold = false) const;
    void Describe(Base::Fields& f) override;

private:
    Engine::Ref<Engine::Image> avatar, frame, letterBack;
    Engine::Ref<Engine::Text> letter;
    Engine::Ref<Engine::SceneObject> gold;
    Base::Connection pictures;
};

/// A player's line in a competition.
class LeaderboardPlayerInfoControl final : public Engine::Component {
public:
    /// Any of them was touched: who is it?
    static Base::Signal<const LeaderboardPlayerResultInfo&>& Pressed();

    /// Without a prize there is nothing to win on this place. One without an id has not been found yet.
    void Fill(const LeaderboardPlayerResultInfo& player, const FeatureRewardPackConfig* prize = nullptr,
              RewardListTooltip* whereToList = nullptr);
    void ShowPlace(int place) const;
    void ShowScore(int value) const;
    /// Null where rows have none.
    Engine::SceneObject* PointsIcon() const { return pointsIcon.Get(); }
    const std::string& UserId() const { return player.userId; }
    /// Instead of telling who was pressed.
    std::function<void()> OnPressed;

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;

private:
    void ShowName();

    Engine::Ref<PlayerFace> face;
    Engine::Ref<Engine::Text> playerName, place, score, level;
    Engine::Ref<Engine::Button> button;
    Engine::Ref<PrizeView> prizeView;
    Engine::Ref<Engine::SceneObject> ownPlank, normalPlank, points, pointsIcon;
    std::vector<Engine::Ref<Engine::SceneObject>> medals; // of the first places
    std::optional<Base::Color> nameColor;
    std::shared_ptr<Engine::Material> nameMaterial;
    LeaderboardPlayerResultInfo player;
};

/// The lines of a competition, in a column that the player can move. His own stays at the bottom for as long as its
/// place lies further down.
class LeaderboardList final : public Engine::Component {
public:
    using Players = std::vector<LeaderboardPlayerResultInfo>;
    /// The prizes are those of the first place, the second ... The list may begin with a later one.
    void Fill(const Players& players, std::span<const FeatureRewardPackConfig> prizes, RewardListTooltip* whereToList);

    void ScrollToTop() const;
    void ScrollToPlayer() const;
    /// What he has just won flies into his line. Then he rises out of the table, passes the others, who make room for
    /// him, and settles down. Where nothing has changed, the lines only come in.
    Engine::Sequence Climb(int fromPlace, int newPoints = 0);

    bool KeepsPlayerInSight = true;

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;
    void Update() override;

private:
    Base::Vector2 RowAt(int place) const;
    void SlideIn(Engine::Sequence& way) const;
    /// Answers when the last point has arrived.
    float ReceivePoints(Engine::Sequence& way, int newPoints) const;

    Engine::Ref<Engine::ScrollView> scroll;
    Engine::Ref<LeaderboardPlayerInfoControl> rowSample, ownRow; // the first one is a template
    float rowHeight = 164;

    std::vector<Engine::Ref<LeaderboardPlayerInfoControl>> rows;
    Engine::Ref<LeaderboardPlayerInfoControl> player;
    int firstPlace = 1, playerPlace = 0, playerScore = 0;
};

} // namespace Dodi

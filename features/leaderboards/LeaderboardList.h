#pragma once

#include "app/configs/FeatureRecords.h"
#include "base/Signal.h"
#include "engine/content/Config.h"
#include "engine/motion/Tween.h"
#include "engine/scene/Component.h"
#include "engine/scene/Ref.h"
#include "features/leaderboards/LocalLeaderboard.h"
#include "features/leaderboards/WonPoints.h"
#include "ui/widgets/TextStyle.h"
#include "widgets/TweenConfig.h"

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

class PlayerFace;
class PrizeView;
class RewardListTooltip;

/// How the names of those are written who have something special: a config "features/leaderboards/<name colour>".
class PlayerNameStyle final : public Engine::Config {
public:
    TextStyle style;
    void Describe(Base::Fields& f) override { style.Describe(f); }
};

/// A text with the name of somebody, plain or in a style of his.
class PlayerNameText {
public:
    /// Plain ones look as the template has them.
    void Show(Engine::Text& text, const std::string& name, const std::string& style);

private:
    std::optional<Base::Color> color;
    std::shared_ptr<Engine::Material> material;
};

/// What somebody hears who has reached it.
std::string PlaceText(int place);

/// A player's line in a competition.
class LeaderboardPlayerInfoControl final : public Engine::Component {
public:
    /// Any of them was touched: who is it?
    static Base::Signal<const LeaderboardPlayerResultInfo&>& Pressed();

    /// Without a prize there is nothing to win on this place. One without an id has not been found yet.
    void Fill(const LeaderboardPlayerResultInfo& player, const FeatureRewardPackConfig* prize = nullptr,
              RewardListTooltip* whereToList = nullptr);
    void ShowPlace(int place);
    /// The line looks like that of its old place until it is there.
    void ShowNumber(int place);
    int ShownPlace() const { return shownPlace; }
    /// The text is said with it.
    void ShowPrize(const FeatureRewardPackConfig* prize, RewardListTooltip* whereToList,
                   const std::string& text = {}) const;
    /// Of a goal, if there is one: "3/8".
    void ShowScore(int value, int goal = 0) const;
    /// Out of the table, above the others, or back into it.
    void Lift(bool isUp) const;
    /// Null where rows have none.
    Engine::SceneObject* PointsIcon() const { return pointsIcon.Get(); }
    /// Null while there is none.
    Engine::SceneObject* Prize() const;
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
    Engine::Ref<Engine::Text> firstName, firstScore; // where the first line has letters of its own
    Base::Vector2 firstPlaceSize, normalSize;        // the first one is zero where all lines are alike
    Engine::Ref<Engine::Button> button;
    Engine::Ref<PrizeView> prizeView;
    Engine::Ref<Engine::SceneObject> rewards; // where all of a prize is seen, beside its chest if it has one
    bool keepsChests = false;                 // the chest alone
    bool showsFreePlaces = false;             // with a grey face and 0; else they wait for somebody
    Engine::Ref<Engine::SceneObject> plus;    // a template, between two of them; may be missing
    Engine::Ref<Engine::SceneObject> ownPlank, normalPlank, firstPlank, shadow, points, pointsIcon; // some lack a few
    std::vector<Engine::Ref<Engine::SceneObject>> medals, crowns; // of the first places; some have no crowns
    std::string scoreTerm; // says what the points are, where there is room for it
    bool opensProfile = true;
    int shownPlace = 0;
    bool isFilled = false;
    PlayerNameText nameText;
    LeaderboardPlayerResultInfo player;
};

/// The lines of a competition, in a column that the player can move. His own may stay at the bottom for as long as its
/// place lies further down.
class LeaderboardList final : public Engine::Component {
public:
    using Players = std::vector<LeaderboardPlayerResultInfo>;
    /// The prizes are those of the first place, the second ... The list may begin with a later one. Whoever has changed
    /// his place since then may glide there.
    void Fill(const Players& players, std::span<const FeatureRewardPackConfig> prizes, RewardListTooltip* whereToList,
              bool glides = false);

    /// From here on they are not shown.
    int PrizePlaces() const { return prizePlaces; }

    /// For all lines to be seen at once; below 0 there is room left.
    float MissingHeight() const;

    /// What is said of the first prize.
    std::string FirstPrizeText;

    void ScrollToTop(float seconds = 0) const;
    /// At once his line stands in the middle.
    void ScrollToPlayer(float seconds = 0) const;
    /// Until his line is there, at the lower end.
    void ScrollDownToPlayer() const;
    /// What he has just won flies into his line. Then he rises out of the table, passes the others, who make room for
    /// him, and settles down. Where nothing has changed, the lines only come in.
    Engine::Sequence Climb(int fromPlace, int newPoints = 0);
    /// Up or down from there, while the others close up behind him.
    void SwitchPosition(int fromPlace);
    /// All that the player sees now, from the top down.
    std::vector<Engine::SceneObject*> RowsInside() const;
    /// The prize in the first line; null when it has none.
    Engine::SceneObject* FirstPrize() const { return filled > 0 ? rows.front()->Prize() : nullptr; }

    bool KeepsPlayerInSight = true; // as long as it is not over

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;
    void Update() override;

private:
    /// How a line travels to its new place, and when others answer: so many seconds earlier or later than a landing
    /// that had begun with the way.
    struct ScrollConfig {
        float autoScrollTime = 0.7f;
        float firstPlaceShuffleOffset = -0.4f;   // those around it make way
        float firstPlaceRewardingOffset = -0.8f; // its prize is another one
        Base::Curve autoScrollEase = AnimationCurveFiller::Get(Engine::Ease::OutBack, 20);
        void Describe(Base::Fields& f);
    };
    /// All that moves when the player climbs. Seconds, and shares of the size of a line.
    struct ClimbConfig {
        /// From the top; the others stand there. None: all that can be seen, and the player's own one below them.
        std::optional<std::int32_t> widgetsToAnimate = 9;
        float appearDelay = 0, widgetShowDelay = 0.05f, widgetShowDuration = 0.3f; // the lines come in
        Base::Curve widgetsShowCurve = EaseCurve("OutCubic");
        float startDelay = 0.6f, riseTime = 0.3f;
        float punchLineOnScoreValue = 1.3f, punchLineOnScoreTime = 0.3f;
        float punchVfxOffset = 0.1f, updateScorePunchOffset = 0.1f; // after the punch has begun
        ScrollConfig normal, fast{0.3f, -0.3f, -0.25f};
        int maxDeltaForFastScroll = 2; // so many places are a short way
        Base::Curve downEase = EaseCurve("OutElastic");
        float putDownLineOffsetTop2 = 0.2f; // he comes down on the first place before he stops there
        float playDownOffset_NoChanges = 0.16f, shuffleLines_NoChanges = 0.16f; // after the last point, and after that

        void Describe(Base::Fields& f);
    };

    /// Places between two are on the way from one to the other.
    Base::Vector2 RowAt(float place) const;
    /// How far the upper end of all lines is above the lower edge of what is seen; then the middle of one line.
    float HeightOfAll() const;
    float HeightOf(const LeaderboardPlayerInfoControl& row) const;
    bool IsSeen(const LeaderboardPlayerInfoControl& row) const;
    bool IsPlayerBelow() const;
    const FeatureRewardPackConfig* PrizeOf(int place) const;
    void ShowPrizeOf(int place, const LeaderboardPlayerInfoControl& row) const;

    // --- the climb
    void SlideIn(Engine::Sequence& way, float start) const;
    void ReceivePoints(Engine::Sequence& way, int newPoints) const;
    /// As it was before the player changed his place.
    void GoBackTo(int place);
    /// All lines stand where they belong while he is under way.
    void Arrange();
    /// The others between the two places have their new numbers, or the old ones.
    void RenumberOthers(bool isNew) const;
    void Travel(Engine::Sequence& way, const ScrollConfig& scrolling);
    void Land(Engine::Sequence& way, float start, const ScrollConfig& scrolling);
    void ShuffleLinesAround();
    void ChangePrize() const;
    void BringPrize() const;

    Engine::Ref<Engine::ScrollView> scroll;
    Engine::Ref<LeaderboardPlayerInfoControl> rowSample, ownRow; // a template; the second one may be missing
    Engine::Ref<WonPoints> wonPoints;                            // where levels bring points
    float rowHeight = 164, firstRowExtra = 0;                    // the first line may be higher
    float ownRowRoom = 0;                                        // the others end above his while it is there
    float bottomPaddingFull = 0, bottomPaddingComplete = 0;      // below the last line; the second one when it is over
    bool scrollsByShare = false; // to the player: as far as he is in the table; else his line comes into the middle
    int prizePlaces = 100;                                       // the lines further down show no prize

    ClimbConfig climb;
    float positionSwitchMoveDuration = 0.6f, positionSwitchScaleDuration = 0.2f;

    std::vector<Engine::Ref<LeaderboardPlayerInfoControl>> rows; // the first ones are filled
    std::size_t filled = 0;
    std::vector<FeatureRewardPackConfig> prizes;
    Engine::Ref<RewardListTooltip> tooltip;
    Engine::Ref<LeaderboardPlayerInfoControl> player;
    int firstPlace = 1, playerPlace = 0, playerScore = 0;
    int oldPlace = 0;              // from which he comes
    float wayShare = 1, swing = 0; // how far he is, and how far those around him make way
    Engine::Sequence switching;
    bool isOwnRowShown = false;
    Base::Vector3 ownRowPlace;
};

} // namespace Dodi

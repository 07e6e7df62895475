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

/// Style of a special player's name. Its address is "features/leaderboards/<name colour>".
class PlayerNameStyle final : public Engine::Config {
public:
    TextStyle style;
    void Describe(Base::Fields& f) override { style.Describe(f); }
};

/// Shows a player's name in a text, plain or in a PlayerNameStyle.
class PlayerNameText {
public:
    /// Without `style`, the text looks as in the template.
    void Show(Engine::Text& text, const std::string& name, const std::string& style);

private:
    std::optional<Base::Color> color;
    std::shared_ptr<Engine::Material> material;
};

/// Returns a text about the place that the player has reached.
std::string PlaceText(int place);

/// Row of a player in a competition.
class LeaderboardPlayerInfoControl final : public Engine::Component {
public:
    /// Raised when the player touches any row.
    static Base::Signal<const LeaderboardPlayerResultInfo&>& Pressed();

    /// `prize`: null if there is nothing to win on this place. A `player` without an id has not been found yet.
    /// `chestTooltip`: tooltip that lists the content of a chest when it is touched.
    void Fill(const LeaderboardPlayerResultInfo& player, const FeatureRewardPackConfig* prize = nullptr,
              RewardListTooltip* chestTooltip = nullptr);
    void ShowPlace(int place);
    /// Changes only the number: the row keeps the look of its old place.
    void ShowNumber(int place);
    int ShownPlace() const { return shownPlace; }
    /// `text` is shown with the content of the prize.
    void ShowPrize(const FeatureRewardPackConfig* prize, RewardListTooltip* chestTooltip,
                   const std::string& text = {}) const;
    /// With a goal, the score is shown as "3/8".
    void ShowScore(int value, int goal = 0) const;
    /// Shows the shadow of the row, so that it seems to lie above the table.
    void Lift(bool isUp) const;
    /// May be null.
    Engine::SceneObject* PointsIcon() const { return pointsIcon.Get(); }
    /// Null if no prize is shown.
    Engine::SceneObject* Prize() const;
    const std::string& UserId() const { return player.userId; }
    /// If set, it is called instead of raising Pressed().
    std::function<void()> OnPressed;

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;

private:
    void ShowName();

    Engine::Ref<PlayerFace> face;
    Engine::Ref<Engine::Text> playerName, place, score, level;
    Engine::Ref<Engine::Text> firstName, firstScore; // used on the first place; may be missing
    Base::Vector2 firstPlaceSize, normalSize;        // firstPlaceSize: zero if all rows are equal
    Engine::Ref<Engine::Button> button;
    Engine::Ref<PrizeView> prizeView;
    Engine::Ref<Engine::SceneObject> rewards; // lists the rewards of a prize; may be missing
    bool keepsChests = false;                 // a prize with a chest shows only the chest
    bool showsFreePlaces = false;             // places without a player show a grey face and 0
    Engine::Ref<Engine::SceneObject> plus;    // template of the sign between rewards; may be missing
    Engine::Ref<Engine::SceneObject> ownPlank, normalPlank, firstPlank, shadow, points, pointsIcon; // some may be null
    std::vector<Engine::Ref<Engine::SceneObject>> medals, crowns; // of the first places; may be empty
    std::string scoreTerm;                                        // text around the score; empty = the number alone
    bool opensProfile = true;
    int shownPlace = 0;
    bool isFilled = false;
    PlayerNameText nameText;
    LeaderboardPlayerResultInfo player;
};

/// List of all players in a competition. The player's own row may stay at the bottom while its place is further down.
class LeaderboardList final : public Engine::Component {
public:
    using Players = std::vector<LeaderboardPlayerResultInfo>;
    /// `prizes` begins with that of the first place, even if the list begins with a later one. `glides`: rows whose
    /// place has changed since the last call move there.
    void Fill(const Players& players, std::span<const FeatureRewardPackConfig> prizes, RewardListTooltip* chestTooltip,
              bool glides = false);

    /// Prizes of later places are not shown.
    int PrizePlaces() const { return prizePlaces; }

    /// Height that is missing to show all rows at once; below 0 if there is room left.
    float MissingHeight() const;

    /// Text about the first prize.
    std::string FirstPrizeText;

    void ScrollToTop(float seconds = 0) const;
    /// With 0 seconds, the player's row is in the middle at once.
    void ScrollToPlayer(float seconds = 0) const;
    /// Scrolls at once, so that the player's row is the last visible one.
    void ScrollDownToPlayer() const;
    /// Animates the player's way from `fromPlace` to the current place. First, the player's row rises, and new points
    /// fly into it. Then it passes the others and settles down. If nothing has changed, the rows only slide in, or stay
    /// if the competition is over.
    Engine::Sequence Climb(int fromPlace, int newPoints = 0);
    /// Moves the player's row from `fromPlace` to its place, while the others close up.
    void SwitchPosition(int fromPlace);
    /// Returns the visible rows, from the top down.
    std::vector<Engine::SceneObject*> VisibleRows() const;
    /// Prize in the first row; null if there is none.
    Engine::SceneObject* FirstPrize() const { return filled > 0 ? rows.front()->Prize() : nullptr; }

    bool KeepsPlayerInSight = true; // false when the competition is over

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;
    void Update() override;

private:
    /// How the player's row moves to its new place. The offsets are only used if that is the first place: seconds,
    /// counted from 1.2 seconds after the row has begun to move.
    struct ScrollConfig {
        float autoScrollTime = 0.7f;
        float firstPlaceShuffleOffset = -0.4f;   // neighbours make way
        float firstPlaceRewardingOffset = -0.8f; // the prize changes
        Base::Curve autoScrollEase = AnimationCurveFiller::Get(Engine::Ease::OutBack, 20);
        void Describe(Base::Fields& f);
    };
    /// Animation of the player's climb. Times are in seconds, sizes are factors.
    struct ClimbConfig {
        /// Number of rows that slide in, from the top. None = all visible rows, and the player's own one at the bottom.
        std::optional<std::int32_t> widgetsToAnimate = 9;
        float appearDelay = 0, widgetShowDelay = 0.05f, widgetShowDuration = 0.3f; // the rows slide in
        Base::Curve widgetsShowCurve = EaseCurve("OutCubic");
        float startDelay = 0.6f, riseTime = 0.3f;
        float punchLineOnScoreValue = 1.3f, punchLineOnScoreTime = 0.3f;
        float punchVfxOffset = 0.1f, updateScorePunchOffset = 0.1f; // seconds after the punch has begun
        ScrollConfig normal, fast{0.3f, -0.3f, -0.25f};
        int maxDeltaForFastScroll = 2; // up to this many places, `fast` is used
        Base::Curve downEase = EaseCurve("OutElastic");
        float putDownLineOffsetTop2 = 0.2f; // on the first place, the row lands this much earlier
        float playDownOffset_NoChanges = 0.16f, shuffleLines_NoChanges = 0.16f; // if the place is the same

        void Describe(Base::Fields& f);
    };

    /// Position of a row. Fractions lie between two places.
    Base::Vector2 RowPosition(float place) const;
    /// Heights above the lower edge of the visible part: of the upper end of the list; of the middle of a row.
    float ListTop() const;
    float RowCenter(const LeaderboardPlayerInfoControl& row) const;
    bool IsVisible(const LeaderboardPlayerInfoControl& row) const;
    bool IsPlayerBelow() const;
    const FeatureRewardPackConfig* PrizeOf(int place) const;
    void ShowPrizeOf(int place, const LeaderboardPlayerInfoControl& row) const;

    // --- the climb: functions that begin with "Add" append a part of the animation to `sequence`
    void AddSlideIn(Engine::Sequence& sequence, float start) const;
    void AddPointsFlight(Engine::Sequence& sequence, int newPoints) const;
    /// Restores the state in which the player had this place.
    void RestorePlace(int place);
    /// Moves all rows between the old and the new place, as `climbProgress` says.
    void Arrange();
    /// Shows the new or the old numbers in the rows that the player passes.
    void RenumberOthers(bool isNew) const;
    void AddMovement(Engine::Sequence& sequence, const ScrollConfig& scrolling);
    void AddLanding(Engine::Sequence& sequence, float start, const ScrollConfig& scrolling);
    void ShuffleLinesAround();
    void ChangePrize() const;
    void ShowNewPrize() const;

    Engine::Ref<Engine::ScrollView> scroll;
    Engine::Ref<LeaderboardPlayerInfoControl> rowSample, ownRow; // template; may be missing
    Engine::Ref<WonPoints> wonPoints;                            // null if levels bring no points
    float rowHeight = 164, firstRowExtra = 0;                    // additional height of the first row
    float ownRowRoom = 0;                                        // the list is shorter by this while ownRow is shown
    float bottomPaddingFull = 0, bottomPaddingComplete = 0;      // below the last row; 2nd: after the end
    bool reverseOrder = false;                                   // the first place is at the bottom
    bool scrollsByShare = false; // ScrollToPlayer() goes by the place in the list, not to the row itself
    int prizePlaces = 100;       // rows further down show no prize

    ClimbConfig climb;
    float positionSwitchMoveDuration = 0.6f, positionSwitchScaleDuration = 0.2f;

    std::vector<Engine::Ref<LeaderboardPlayerInfoControl>> rows; // only `filled` of them are used
    std::size_t filled = 0;
    std::vector<FeatureRewardPackConfig> prizes;
    Engine::Ref<RewardListTooltip> tooltip;
    Engine::Ref<LeaderboardPlayerInfoControl> player;
    int firstPlace = 1, playerPlace = 0, playerScore = 0;
    int oldPlace = 0;                           // where the climb begins
    float climbProgress = 1, shuffleAmount = 0; // progress of the climb; how far neighbours make way
    Engine::Sequence switching;
    bool isOwnRowShown = false;
    Base::Vector3 ownRowPosition;
};

} // namespace Dodi

#pragma once

#include "features/leaderboards/LeaderboardList.h"
#include "ui/frames/BaseFrame.h"
#include "widgets/TweenConfig.h"

namespace Engine {
class Button;
class Material;
} // namespace Engine

namespace Dodi {

class LiveText;
class MetaScreenStatisticsContainer;
class PrizeView;
struct PaidRewards;

/// Content of a LeaderboardWindow.
struct LeaderboardPage {
    std::string competition; // different for each one: the window announces its result only once
    std::vector<LeaderboardPlayerResultInfo> players;
    std::vector<FeatureRewardPackConfig> prizes; // for the first place, the second and so on
    std::string firstPrizeText = {};             // about the first prize; empty = none
    std::function<std::string()> timeLeft;
    bool isOver = false;
    bool isPrizeOpen = false; // shows the first reward in place of the chest
    /// Part of the table that is visible at first. When the competition is over, the table then scrolls to the player,
    /// except for WithThePlayerLast.
    enum class Begins { AtTheTop, AtThePlayer, WithThePlayerLast } begins = Begins::AtTheTop;
    /// The player climbs from this place; 0 = no change.
    int previousPlace = 0;
    int newPoints = 0; // won in the last level; the player sees them arrive

    /// Large button. With `Claim` the player's prize is shown above the table; `Finish` is for players without a prize.
    enum class Button { None, Leave, Play, Claim, Finish } button = Button::None;
    /// Another way to close the window: the cross, or only the back button of the device.
    enum class WayOut { None, BackButton, Cross } wayOut = WayOut::Cross;
    bool hasRules = true;      // shows the button "i"
    bool closesItself = false; // after all animations, or at any touch
};

/// Standings of any competition. After its end, the player claims the prize here.
class LeaderboardWindow final : public BaseFrame {
public:
    Base::Signal<> InfoPressed, PlayPressed, CoinsPressed;
    Base::Signal<> ClaimPressed; // also raised if the player has no prize

    void Show(const LeaderboardPage& page);
    /// Updates the window while the player looks at it. Does nothing during the player's climb.
    void Refresh(const LeaderboardPage& page);

    /// Counter of coins; null in some templates.
    MetaScreenStatisticsContainer* HardCurrencyContainer() const { return coins.Get(); }
    /// Highlights timer and button, because the player can begin now.
    void ShowStart() const;
    /// Sets where the claimed prize flies from.
    void SetPrizeSource(PaidRewards& paid) const;

    std::function<void()> OnCloseRequestedByBackButton() override;
    void Describe(Base::Fields& f) override;

protected:
    void OnInitialize() override;
    void OnHide() override { climbing.Kill(); }

private:
    using Button = LeaderboardPage::Button;
    void Fill(const LeaderboardPage& page, bool glides);
    void PlayEntranceAfterLevel() const;
    void Press();

    Engine::Ref<LiveText> timer, ending; // shown while the competition runs; after its end
    Engine::Ref<LeaderboardList> list;
    Engine::Ref<Engine::RectTransform> panel; // its height follows the number of rows; may be missing
    float fullHeight = 0;
    Engine::Ref<Engine::SceneObject> result, picture, header;
    Engine::Ref<PrizeView> resultPrize; // replaces the picture
    Engine::Ref<Engine::Text> resultPlace, claimText;
    Engine::Ref<Engine::Button> infoButton, claimButton, skipArea; // skipArea: see LeaderboardPage::closesItself
    /// Leaves the prize for later; may be missing.
    Engine::Ref<Engine::Button> leaveButton;
    Engine::Ref<RewardListTooltip> tooltip;
    Engine::Ref<MetaScreenStatisticsContainer> coins; // may be missing
    PunchConfig headerPunch{{}, 0.3f, 1};
    float punchPower = 0.1f, punchDuration = 0.2f; // see ShowStart()
    Base::Curve punchDEase = EaseCurve("InBounce");
    Base::Vector3 footerOutOffset;
    Base::Vector2 footerPosition;
    float appearDelay = 0.25f, endDelay = 1;
    std::string prizeSound, endSound; // after the end: with a prize for the player; without one
    std::string announcedCompetition; // whose result was the last to be heard
    /// Pictures of the large button, and materials of its text: to play or claim; to leave. May be missing.
    std::shared_ptr<Engine::Sprite> claimSprite, closeSprite;
    std::shared_ptr<Engine::Material> claimMaterial, closeMaterial;
    bool prizesStayInTable = false; // the prize is not shown above the table; it flies from the first row
    Button button = Button::None;
    LeaderboardPage::WayOut wayOut = LeaderboardPage::WayOut::Cross; // valid even before Show()
    bool closesItself = false;
    Engine::Sequence climbing;
    Base::Connections clicks;
};

} // namespace Dodi

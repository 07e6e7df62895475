#pragma once

#include "features/leaderboards/LeaderboardList.h"
#include "ui/frames/BaseFrame.h"
#include "widgets/TweenConfig.h"

namespace Engine {
class Button;
} // namespace Engine

namespace Dodi {

class LiveText;
class MetaScreenStatisticsContainer;
class PrizeView;
struct PaidRewards;

/// What a competition shows of itself, and what the player can press.
struct LeaderboardPage {
    std::vector<LeaderboardPlayerResultInfo> players;
    std::vector<FeatureRewardPackConfig> prizes; // for the first, the second ...
    std::string firstPrizeText = {};             // said with the first one, if it is special
    std::function<std::string()> timeLeft;
    bool isOver = false;
    bool isPrizeOpen = false; // what lies on top in his chest stands there in place of it
    /// What is seen of the table at first. When it is over, that moves on to the player.
    enum class Begins { AtTheTop, AtThePlayer, WithThePlayerLast } begins = Begins::AtTheTop;
    /// The player climbs from there to his place; 0 when he has not moved.
    int previousPlace = 0;
    int newPoints = 0; // of the level that he comes from: he sees them arrive

    /// The large one. With `Claim` his prize stands above the table, `Finish` is for those who have none.
    enum class Button { None, Leave, Play, Claim, Finish } button = Button::None;
    /// Beside the large button: the cross, or only the back button of the device.
    enum class WayOut { None, BackButton, Cross } wayOut = WayOut::Cross;
    bool hasRules = true;      // the "i" is there
    bool closesItself = false; // when all has arrived; any touch ends it
};

/// The standings of any competition. When it is over, the player takes his prize here.
class LeaderboardWindow final : public BaseFrame {
public:
    Base::Signal<> InfoPressed, PlayPressed, CoinsPressed;
    Base::Signal<> ClaimPressed; // also by who has won nothing

    void Show(const LeaderboardPage& page);
    /// The same while the player looks at it.
    void Refresh(const LeaderboardPage& page);

    /// Where it matters how many there are; else null.
    MetaScreenStatisticsContainer* HardCurrencyContainer() const { return coins.Get(); }
    /// Now he can play.
    void ShowStart() const;
    /// That is what leaves from here.
    void TakePrize(PaidRewards& paid) const;

    std::function<void()> OnCloseRequestedByBackButton() override;
    void Describe(Base::Fields& f) override;

protected:
    void OnInitialize() override;
    void OnHide() override { climbing.Kill(); }

private:
    using Button = LeaderboardPage::Button;
    void Fill(const LeaderboardPage& page, bool glides);
    void ComeInAfterLevel() const;
    void Press();

    Engine::Ref<LiveText> timer, ending; // the time that is left, and that none is
    Engine::Ref<LeaderboardList> list;
    Engine::Ref<Engine::RectTransform> panel; // where it is no higher than its lines need
    float fullHeight = 0;
    Engine::Ref<Engine::SceneObject> result, picture, header;
    Engine::Ref<PrizeView> resultPrize; // in place of the picture
    Engine::Ref<Engine::Text> resultPlace, claimText;
    Engine::Ref<Engine::Button> infoButton, claimButton, skipArea; // the last one ends what closes itself
    /// Where a prize can wait for later; may be missing.
    Engine::Ref<Engine::Button> leaveButton;
    Engine::Ref<RewardListTooltip> tooltip;
    Engine::Ref<MetaScreenStatisticsContainer> coins; // some have it
    PunchConfig headerPunch{{}, 0.3f, 1};
    float punchPower = 0.1f, punchDuration = 0.2f; // of timer and button, when he can play
    Base::Curve punchDEase = EaseCurve("InBounce");
    Base::Vector3 footerOutOffset;
    Base::Vector2 footerPlace;
    float appearDelay = 0.25f, endDelay = 1;
    std::string prizeSound, endSound; // when it is over, with a prize for the player or without
    /// Of the large button: to win something or to take it, and to leave. May be missing.
    std::shared_ptr<Engine::Sprite> claimSprite, closeSprite;
    bool prizesStayInTable = false; // none stands above it, and the player's one comes out of the first line
    Button button = Button::None;
    LeaderboardPage::WayOut wayOut = LeaderboardPage::WayOut::Cross; // also where nobody has filled it
    bool closesItself = false;
    Engine::Sequence climbing;
    Base::Connections clicks;
};

} // namespace Dodi

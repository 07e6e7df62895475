#pragma once

#include "engine/time/OwnRoutine.h"
#include "features/duel/PvpDuelWindow.h"
#include "ui/widgets/Tooltips.h"
#include "widgets/TweenConfig.h"

namespace Engine {
class CanvasGroup;
}

/// What the player sees around the duels.
namespace Dodi {

class DuelScoreWidget;
class IPlayer;
class ScreenTitleLocalize;

/// Presents the event: he may play, or sees from which level on he can.
class PvpAnnounceWindow final : public BaseFrame {
public:
    Base::Signal<> PlayPressed, InfoPressed;

    /// 0 for somebody who may play.
    void SetInfo(std::vector<PvpMilestone> rewards, int unlockLevel, std::optional<int> onlineCount);
    void SetOnlineCount(std::optional<int> count) const { ShowOnlineCount(*onlinePlayersAmountText, count); }

    void Describe(Base::Fields& f) override;

protected:
    void OnInitialize() override;

private:
    Engine::Ref<Engine::Button> infoButton, playButton;
    Engine::Ref<PvpProgressRewardsController> progressRewards;
    Engine::Ref<Engine::Text> onlinePlayersAmountText, messageText;
    Engine::Ref<Engine::SceneObject> lock;
    Base::Connections clicks;
};

/// Tells why the event is over. Who has won all duels gets a medal, which flies to the button of the next level.
class PvpFinishWindow final : public BaseFrame {
public:
    void SetInfo(const IPlayer& localPlayer, const std::string& messageTerm, bool hasWon);

    std::function<void()> OnCloseRequestedByBackButton() override;
    void Describe(Base::Fields& f) override;

protected:
    void OnInitialize() override;

private:
    void Close();
    Engine::Routine FlyToButton();

    Engine::Ref<PvpPlayerWidget> playerWidget;
    Engine::Ref<Engine::Text> messageText;
    Engine::Ref<Engine::CanvasGroup> panel, dim;
    Engine::Ref<Engine::SceneObject> medal, iconTrail; // behind it while it flies
    Engine::Ref<Engine::Button> continueButton;
    Base::Vector3 medalPlace;
    Engine::OwnRoutine flight;
    Base::Connections clicks;
};

/// The rules, one after the other. Nobody leaves before the last one has come.
class PvpInfoWindow final : public BaseFrame {
public:
    void SetInfo(const std::string& lastStep) const;

    std::function<void()> OnCloseRequestedByBackButton() override;
    void Describe(Base::Fields& f) override;

protected:
    void OnInitialize() override;
    void OnShow() override;

private:
    void Close();

    Engine::Ref<Engine::Button> fade;
    std::vector<Engine::Ref<Engine::SceneObject>> showingElements;
    float showingElementStartTime = 0.35f, showingElementDuration = 0.45f; // seconds
    Engine::Ease::Kind showingElementEase = Engine::Ease::OutBack;
    Engine::Ref<Engine::SceneObject> title;
    TweenConfig fadeIn{0.3f, "OutQuad"}; // of the dark behind them; all wait as long as it does
    Engine::Ref<Engine::Text> stepFourText;
    bool isReadyToSkip = false;
    Base::Connection click;
};

/// Both sides, before a level of their duel.
class PvpVersusWindow final : public BaseFrame {
public:
    Engine::Ref<PvpPlayerWidget> localPlayerWidget, opponentWidget;

    /// Answers when both have left again.
    void Showup(std::function<void()> onShown);

    std::function<void()> OnCloseRequestedByBackButton() override { return nullptr; }
    void Describe(Base::Fields& f) override;

protected:
    void OnInitialize() override;

private:
    Engine::Routine Play(std::function<void()> onShown);
    /// So far from where they meet.
    void StandApart(float way) const;

    Engine::Ref<Engine::SceneObject> versus;
    Engine::Ref<Engine::CanvasGroup> dim;
    TweenConfig move{0.35f}, versusAppear{0.3f, "OutBack", 0.3f};
    Base::Vector3 playerPlace, opponentPlace;
};

/// Slides in when the opponent has scored, and shows what it costs.
class PvpProgressWidget final : public BaseFrame {
public:
    Engine::Ref<PvpPlayerWidget> playerWidget, opponentWidget;

    /// Both show the health from before.
    void Play(const FeatureRewardPackConfig& prize, int newPlayerHp, int maxHp);

    std::function<void()> OnCloseRequestedByBackButton() override { return nullptr; }
    void Describe(Base::Fields& f) override;

private:
    Engine::Routine Run(int newPlayerHp, int maxHp);

    Engine::Ref<PrizeView> reward;
    Engine::Ref<Engine::SceneObject> moveRoot;
    Engine::Ref<Engine::Image> fade;
    float showDuration = 1.4f, targetAlpha = 0.7f; // the second one of the fade
    TweenConfig showMoveTweenConfig{0.4f}, hideMoveTweenConfig{0.3f, "InBack"};
    TweenConfig fadeInTweenConfig{0.4f, "OutQuad"}, fadeOutTweenConfig{0.3f, "OutQuad"};
};

/// Who is ahead, above the window of a won level. Its words have to be true at a tie and after the end, too.
class PvpDuelTopWidget final : public Engine::Component {
public:
    Engine::Ref<PvpPlayerWidget> localPlayerWidget, opponentWidget;

    /// The bar shows what each has of all points, or the given share of the player.
    void Display(int playerValue, int opponentValue, std::optional<float> share = {});
    void Describe(Base::Fields& f) override;

private:
    Engine::Ref<DuelScoreWidget> score;
    Engine::Ref<Engine::SceneObject> leading, losing;
};

/// Hands over what a won duel has brought, with a medal, over its window. It only shows it: it was paid before.
class PvpDuelRewardWindow final : public BaseFrame {
public:
    void Show(const RewardInfo& won, Base::Vector3 from, PvpDuelWindow& window, const IPlayer& winner);

    std::function<void()> OnCloseRequestedByBackButton() override { return nullptr; }
    void Describe(Base::Fields& f) override;

protected:
    void OnInitialize() override;

private:
    Engine::Routine Play(Engine::Ref<PvpDuelWindow> window);
    void ShowAround();
    void HideAround();

    Engine::Ref<Engine::Button> continueButton;
    Engine::Ref<Engine::Image> fade;
    Engine::Ref<RewardView> reward;
    Engine::Ref<Engine::SceneObject> mainReward;         // with all that shines around it
    Engine::Ref<Engine::SceneObject> mainDuelRewardRoot; // where it stands until it is taken
    Engine::Ref<Engine::SceneObject> medalRewardRoot, winRewardsLabelRoot, mainRewardTakeLabel;
    std::vector<Engine::Ref<Engine::SceneObject>> rays; // behind both
    Engine::Ref<ScreenTitleLocalize> screenTitleLocalize;
    Engine::Ref<PvpPlayerWidget> playerWidget;

    float originalFade = 0.92f;
    TweenConfig fadeIn{0.65f, "OutQuad", 0.1f}, fadeOutMainRewardTweenConfig{0.4f, "InQuad"};
    float showTitleDelay = 0.3f;
    TweenConfig showPlayerWidgetTweenConfig{0.35f, "OutBack", 0.45f}, hidePlayerWidgetTweenConfig{0.25f, "InBack"};
    TweenConfig showWinRewardsLabelTweenConfig{0.35f, "OutBack", 0.6f}, hideWinRewardsLabelTweenConfig{0.25f, "InBack"};
    TweenConfig hideTitleTweenConfig{0.3f, "InBack"}, medalAppear{0.3f, "OutBack", 0.8f};
    TweenConfig hideRays{0.19f, "InQuad"};          // from the touch on
    float flightRewardsAndFadeDelay = 0.15f;        // from the touch until they leave
    std::string iconParticleFxAppear = "ui/Sparks"; // when one of them is there
    std::string appearSound = "CascadeEventMultipleRewardShow", takeSound = "CascadeEventMultipleRewardHide";

    bool isTapped = false;
    Base::Vector3 medalPlace;
    Base::Connection click;
};

} // namespace Dodi

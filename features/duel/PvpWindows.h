#pragma once

#include "engine/time/OwnRoutine.h"
#include "features/duel/PvpDuelWindow.h"
#include "ui/widgets/Tooltips.h"
#include "widgets/TweenConfig.h"

namespace Engine {
class CanvasGroup;
class TermText;
} // namespace Engine

// Windows and widgets around the duels.
namespace Dodi {

class DuelScoreWidget;
class IPlayer;
class ScreenTitleLocalize;

/// Presents the event: the player can join, or sees which level unlocks it.
class PvpAnnounceWindow final : public BaseFrame {
public:
    Base::Signal<> PlayPressed, InfoPressed;

    /// `unlockLevel`: 0 if the player can join.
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

/// Says why the event is over. Players who have won all duels get a medal, which flies to the button of the next level.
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
    Engine::Ref<Engine::SceneObject> medal, iconTrail; // iconTrail: behind the flying medal
    Engine::Ref<Engine::Button> continueButton;
    Base::Vector3 medalPosition;
    Engine::OwnRoutine flight;
    Base::Connections clicks;
};

/// Rules of the duels, shown one after the other. The window can be closed when the last one is visible.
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
    TweenConfig fadeIn{0.3f, "OutQuad"}; // of the dimming; its delay counts for all
    Engine::Ref<Engine::Text> stepFourText;
    Base::Connection click;
};

/// Shows both sides before a level of their duel.
class PvpVersusWindow final : public BaseFrame {
public:
    Engine::Ref<PvpPlayerWidget> localPlayerWidget, opponentWidget;

    /// Shows both sides for a moment, closes the window, and calls `onComplete`.
    void Showup(std::function<void()> onComplete);

    std::function<void()> OnCloseRequestedByBackButton() override { return nullptr; }
    void Describe(Base::Fields& f) override;

protected:
    void OnInitialize() override;

private:
    Engine::Routine Play(std::function<void()> onComplete);
    /// Moves both sides outwards, `distance` units away from their places.
    void MoveApart(float distance) const;

    Engine::Ref<Engine::SceneObject> versus;
    Engine::Ref<Engine::CanvasGroup> dim;
    TweenConfig move{0.35f}, versusAppear{0.3f, "OutBack", 0.3f};
    Base::Vector3 playerPosition, opponentPosition;
};

/// Popup for a hit by the opponent: slides in, and shows the loss of health.
class PvpProgressWidget final : public BaseFrame {
public:
    Engine::Ref<PvpPlayerWidget> playerWidget, opponentWidget;

    /// Both sides must show their old health before.
    void Play(const FeatureRewardPackConfig& prize, int newPlayerHp, int maxHp);

    std::function<void()> OnCloseRequestedByBackButton() override { return nullptr; }
    void Describe(Base::Fields& f) override;

private:
    Engine::Routine Run(int newPlayerHp, int maxHp);

    Engine::Ref<PrizeView> reward;
    Engine::Ref<Engine::SceneObject> moveRoot;
    Engine::Ref<Engine::Image> fade;
    float showDuration = 1.4f, targetAlpha = 0.7f; // targetAlpha: of the dimming
    TweenConfig showMoveTweenConfig{0.4f}, hideMoveTweenConfig{0.3f, "InBack"};
    TweenConfig fadeInTweenConfig{0.4f, "OutQuad"}, fadeOutTweenConfig{0.3f, "OutQuad"};
};

/// Shows who is ahead or has won, above the window of a won level. A tie counts for the player.
class PvpDuelTopWidget final : public Engine::Component {
public:
    Engine::Ref<PvpPlayerWidget> localPlayerWidget, opponentWidget;

    /// `fraction`: the player's side of the bar. By default it is the player's fraction of all points.
    void Display(int playerValue, int opponentValue, bool isOver, std::optional<float> fraction = {});
    void Describe(Base::Fields& f) override;

private:
    Engine::Ref<DuelScoreWidget> score;
    Engine::Ref<Engine::TermText> leading, losing;
};

/// Shows the prize of a won duel, with a medal, over the window of the duel. The prize was paid before.
class PvpDuelRewardWindow final : public BaseFrame {
public:
    void Show(const RewardInfo& won, Base::Vector3 from, PvpDuelWindow& window, const IPlayer& winner);

    std::function<void()> OnCloseRequestedByBackButton() override { return nullptr; }
    void Describe(Base::Fields& f) override;

protected:
    void OnInitialize() override;

private:
    Engine::Routine Play(Engine::Ref<PvpDuelWindow> window);
    void ShowSurroundings();
    void HideSurroundings();

    Engine::Ref<Engine::Button> continueButton;
    Engine::Ref<Engine::Image> fade;
    Engine::Ref<RewardView> reward;
    Engine::Ref<Engine::SceneObject> mainReward;         // with the effects around it
    Engine::Ref<Engine::SceneObject> mainDuelRewardRoot; // place of the prize until it is taken
    Engine::Ref<Engine::SceneObject> medalRewardRoot, winRewardsLabelRoot, mainRewardTakeLabel;
    std::vector<Engine::Ref<Engine::SceneObject>> rays; // behind the prize and the medal
    Engine::Ref<ScreenTitleLocalize> screenTitleLocalize;
    Engine::Ref<PvpPlayerWidget> playerWidget;

    float originalFade = 0.92f;
    TweenConfig fadeIn{0.65f, "OutQuad", 0.1f}, fadeOutMainRewardTweenConfig{0.4f, "InQuad"};
    float showTitleDelay = 0.3f;
    TweenConfig showPlayerWidgetTweenConfig{0.35f, "OutBack", 0.45f}, hidePlayerWidgetTweenConfig{0.25f, "InBack"};
    TweenConfig showWinRewardsLabelTweenConfig{0.35f, "OutBack", 0.6f}, hideWinRewardsLabelTweenConfig{0.25f, "InBack"};
    TweenConfig hideTitleTweenConfig{0.3f, "InBack"}, medalAppear{0.3f, "OutBack", 0.8f};
    TweenConfig hideRays{0.19f, "InQuad"};          // after the touch
    float flightRewardsAndFadeDelay = 0.15f;        // seconds between the touch and the flight
    std::string iconParticleFxAppear = "ui/Sparks"; // when the prize or the medal appears
    std::string appearSound = "CascadeEventMultipleRewardShow", takeSound = "CascadeEventMultipleRewardHide";

    bool isTapped = false;
    Base::Vector3 medalPosition;
    Base::Connection click;
};

} // namespace Dodi

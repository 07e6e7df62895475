#pragma once

#include "engine/motion/Tween.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "match3/screen/host/LevelBriefing.h"
#include "ui/frames/BaseFrame.h"

#include <optional>
#include <span>

namespace Engine {
class Sprite;
}

namespace Dodi {

enum class Match3LevelLabelsType : std::int32_t;
class RewardListTooltip;
class RewardView;
class StaticTooltip;

/// The next level: its goals, and the boosters that the player takes along.
class LevelBriefingWindow final : public BaseFrame {
public:
    Base::Signal<> OnPlayPressed, OnClosePressed;
    /// The player wants to know what counts double.
    Base::Signal<> OnLabelX2Pressed;
    Base::Signal<> OnBoosterTutorialFinish;

    void Show(const Puzzle::Match3::LevelPlayer& player, Puzzle::Match3::IBrixMetaGame& host);
    /// What stands below it goes with the window.
    Engine::SceneObject& BottomContent() const { return *bottomContent; }
    Engine::SceneObject& TopContent() const { return *topContent; }
    /// What the level pays; 0 is not said.
    void SetCoinReward(int coins) const;
    /// So many times as much do events get from this level; `isDouble`: some of it only for a while, or without a time
    /// in this level.
    void SetMultiplier(int newFactor, bool isDouble, const std::string& timeLeft);
    /// One of both is told; the moves that it begins with are its own or these.
    void SetLevelLabel(Match3LevelLabelsType label, int moves) const;
    /// What events collect, and how much each piece of it counts.
    void ShowMultiplierTooltip(std::span<const std::shared_ptr<Engine::Sprite>> icons, int factor) const;
    /// Shows the player once where he chooses boosters, until he touches something. Answers whether it does.
    bool ShowBoosterTutorial();
    std::function<void()> OnCloseRequestedByBackButton() override;
    void Describe(Base::Fields& f) override;

protected:
    void OnInitialize() override;
    void Update() override;
    void OnHide() override;

private:
    void Clear();

    Engine::Ref<Engine::SceneObject> bottomContent, topContent, coinReward, extraMoves, labelIcons;
    Engine::Ref<Engine::SceneObject> special; // what is unusual about the level, if anything
    Engine::Ref<Engine::Button> multiplier;
    Engine::Ref<Engine::Text> coinRewardText, factorText, multiplierText, extraMovesText;
    int factor = 1;
    Engine::Ref<RewardListTooltip> multiplierTooltip;
    Engine::Ref<RewardView> multipliedItem;
    Engine::Ref<StaticTooltip> tutorial;
    bool wasTutorialShown = false, isTutorialShown = false;
    Base::Connections clicks;
    std::optional<Puzzle::Match3::LevelBriefing> briefing;
};

/// How many lives there are, and what all of them cost.
class LivesWindow final : public BaseFrame {
public:
    Base::Signal<> OnPlayPressed, OnRefillPressed;

    /// Full lives cannot be bought.
    void SetWindowData(bool isRefilled, int price);
    void SetLivesData(int lives, bool isInfinity);
    /// It is asked for again and again.
    void SetTimer(std::function<std::string()> newTime);
    /// The player has them: a heart flies to their counter, and the window closes. A touch ends it at once.
    void PlayRefill();
    /// Below it.
    Engine::SceneObject& Offers() const { return *offers; }

    void Describe(Base::Fields& f) override;

protected:
    void OnInitialize() override;
    void OnShow() override { ShowPanel(true); }
    void OnHide() override { flight.Kill(); }
    void Update() override;

private:
    void ShowPanel(bool isShown) const;

    std::function<std::string()> time;
    Engine::Sequence flight;
    Engine::Ref<Engine::SceneObject> backdrop, panel, heart;
    Engine::Ref<Engine::SceneObject> refilledContainer, emptyContainer, infinityIcon, offers;
    Engine::Ref<Engine::Text> headerText, livesAmount, timerText, priceText;
    Engine::Ref<Engine::Button> refillButton, playButton;
    Base::Connections clicks;
};

} // namespace Dodi

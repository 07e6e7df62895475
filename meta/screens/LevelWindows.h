#pragma once

#include "engine/motion/Tween.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "match3/screen/host/LevelBriefing.h"
#include "ui/frames/BaseFrame.h"

#include <optional>

namespace Dodi {

class ExtraMovesLabel;
class LabelX2Control;
class MetaScreenStatisticsContainer;
class StaticTooltip;
class WinStreakInfoView;

/// Window before a level: its goals, and the boosters that the player can choose.
class LevelBriefingWindow final : public BaseFrame {
public:
    Base::Signal<> OnPlayPressed, OnClosePressed;
    Base::Signal<> OnBoosterTutorialFinish;

    /// Fills the window. If the player comes back from the shop, buying a booster continues where it was interrupted.
    void Show(const Puzzle::Match3::LevelPlayer& player, Puzzle::Match3::IBrixMetaGame& host);
    bool IsBuying() const { return briefing && briefing->IsBuying(); }
    /// Must be called when the player won't return to the window.
    void Clear();
    /// Place below the window for content of features. It is cleared with the window.
    Engine::SceneObject& BottomContent() const { return *bottomContent; }
    Engine::SceneObject& Offer() const { return *offer; }
    LabelX2Control& Reward() const { return *reward; }
    const ExtraMovesLabel& ExtraMoves() const { return *extraMoves; }
    /// Points at the boosters until the player touches something.
    void ShowBoosterTutorial();
    /// Shows the tooltip that explains the win streak, but only once, or hides it.
    void SetupWinStreakTutorial(bool isActive);
    std::function<void()> OnCloseRequestedByBackButton() override;
    void Describe(Base::Fields& f) override;

protected:
    void Update() override;
    void OnHide() override;

private:
    void ShowParts(bool areVisible) const;
    void ClearSurroundings() const;

    Engine::Ref<Engine::SceneObject> bottomContent, offer;
    Engine::Ref<Engine::SceneObject> special;    // shows what is unusual about the level; may be null
    Engine::Ref<Engine::SceneObject> offerSpace; // space for an offer in the level's part of the window
    Engine::Ref<LabelX2Control> reward;
    Engine::Ref<ExtraMovesLabel> extraMoves;
    Engine::Ref<StaticTooltip> tutorial;
    Engine::Ref<WinStreakInfoView> winStreakInfoView; // null in windows that have a WinStreakPanel instead
    bool isTutorialShown = false, wasWinStreakTutorialShown = false;
    std::optional<Puzzle::Match3::LevelBriefing> briefing;
};

/// Window with the number of lives, the price of a refill, and offers.
class LivesWindow final : public BaseFrame {
public:
    Base::Signal<> OnPlayPressed, OnRefillPressed, OnFilmPressed, OnCoinsPressed;
    /// Raised when the heart has landed after a refill, or when the window closes before.
    Base::Signal<> OnRefilledCompleted;

    /// With `isRefilled` the window offers no refill.
    void SetWindowData(bool isRefilled, int price);
    void SetLivesData(int lives, bool isInfinity);
    /// Shows the player's coins above the window, or hides that counter.
    void SetCoins(std::optional<int> count) const;
    /// `timeSource` returns the remaining time as text. It is called in each frame.
    void SetTimer(std::function<std::string()> timeSource);
    /// Shows the button for a video ad that brings one life. After the ad its place stays empty, because the price
    /// beside it would otherwise move below the player's finger.
    void SetFilm(bool isOffered) const;
    /// Animates the heart when a video ad has brought a life.
    void PlayFilmReward() const;
    /// Lets a heart fly to the counter of lives, and then closes the window. A touch completes the animation.
    void PlayRefill();
    /// Place for offers below the window.
    Engine::SceneObject& Offers() const { return *offers; }

    void Describe(Base::Fields& f) override;

protected:
    void OnInitialize() override;
    void OnShow() override;
    void OnHide() override;
    void Update() override;

private:
    void ShowTime() const;
    void ShowPanel(bool isShown) const;

    std::function<std::string()> getTime;
    Engine::Sequence flight;
    bool isRefilling = false;
    Engine::Ref<Engine::SceneObject> backdrop, panel, heart;
    Engine::Ref<Engine::SceneObject> refilledContainer, emptyContainer, infinityIcon, offers, filmPlace;
    Engine::Ref<Engine::Text> headerText, livesAmount, priceText;
    Engine::Ref<Engine::Text> timerText, refilledText; // for emptyContainer and refilledContainer
    Engine::Ref<Engine::Button> refillButton, playButton, filmButton;
    Engine::Ref<MetaScreenStatisticsContainer> coins;
    Base::Connections clicks;
};

} // namespace Dodi

#pragma once

#include "engine/motion/Tween.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "match3/screen/host/LevelBriefing.h"
#include "ui/frames/BaseFrame.h"

#include <optional>

namespace Dodi {

class LabelX2Control;
enum class Match3LevelLabelsType : std::int32_t;
class StaticTooltip;
class WinStreakInfoView;

/// The next level: its goals, and the boosters that the player takes along.
class LevelBriefingWindow final : public BaseFrame {
public:
    Base::Signal<> OnPlayPressed, OnClosePressed;
    Base::Signal<> OnBoosterTutorialFinish;

    /// Who comes back from the bank goes on buying what he lacked the coins for.
    void Show(const Puzzle::Match3::LevelPlayer& player, Puzzle::Match3::IBrixMetaGame& host);
    bool IsBuying() const { return briefing && briefing->IsBuying(); }
    /// Nobody comes back to it.
    void Clear();
    /// What stands below it goes with the window.
    Engine::SceneObject& BottomContent() const { return *bottomContent; }
    Engine::SceneObject& Offer() const { return *offer; }
    LabelX2Control& Reward() const { return *reward; }
    /// A template that a feature has for that. Without one the usual picture stays.
    void AddLabel(Match3LevelLabelsType label, const std::string& view);
    /// One of them is told, with the moves that the level begins with.
    void SetLevelLabel(Match3LevelLabelsType label, int moves) const;
    /// Shows the player where he chooses boosters, until he touches something.
    void ShowBoosterTutorial();
    /// Lets the bubble beside the win streak explain it, if it has not yet, or puts it away.
    void SetupWinStreakTutorial(bool isActive);
    std::function<void()> OnCloseRequestedByBackButton() override;
    void Describe(Base::Fields& f) override;

protected:
    void Update() override;
    void OnHide() override;

private:
    void ShowParts(bool areSeen) const;
    void ClearBeside() const;

    Engine::Ref<Engine::SceneObject> bottomContent, offer, extraMoves, labelIcons;
    Engine::Ref<Engine::SceneObject> special;      // what is unusual about the level, if anything
    Engine::Ref<Engine::SceneObject> roomForOffer; // in the window of the level
    Engine::Ref<LabelX2Control> reward;
    Engine::Ref<Engine::Text> extraMovesText;
    Engine::Ref<StaticTooltip> tutorial;
    Engine::Ref<WinStreakInfoView> winStreakInfoView; // most have the streak below them instead
    bool isTutorialShown = false, wasWinStreakTutorialShown = false;
    std::optional<Puzzle::Match3::LevelBriefing> briefing;
};

/// How many lives there are, and what all of them cost.
class LivesWindow final : public BaseFrame {
public:
    Base::Signal<> OnPlayPressed, OnRefillPressed, OnFilmPressed;
    /// The heart has landed, or nobody sees it any more.
    Base::Signal<> OnRefilledCompleted;

    /// Full lives cannot be bought.
    void SetWindowData(bool isRefilled, int price);
    void SetLivesData(int lives, bool isInfinity);
    /// It is asked for again and again.
    void SetTimer(std::function<std::string()> newTime);
    /// One for a film.
    void SetFilm(bool isOffered) const;
    /// A life has come for it.
    void PlayFilmReward() const;
    /// The player has them: a heart flies to their counter, and the window closes. A touch ends it at once.
    void PlayRefill();
    /// Below it.
    Engine::SceneObject& Offers() const { return *offers; }

    void Describe(Base::Fields& f) override;

protected:
    void OnInitialize() override;
    void OnShow() override { ShowPanel(true); }
    void OnHide() override;
    void Update() override;

private:
    void ShowTime() const;
    void ShowPanel(bool isShown) const;

    std::function<std::string()> time;
    Engine::Sequence flight;
    bool isRefilling = false;
    Engine::Ref<Engine::SceneObject> backdrop, panel, heart;
    Engine::Ref<Engine::SceneObject> refilledContainer, emptyContainer, infinityIcon, offers;
    Engine::Ref<Engine::Text> headerText, livesAmount, priceText;
    Engine::Ref<Engine::Text> timerText, refilledText; // one for each of both containers
    Engine::Ref<Engine::Button> refillButton, playButton, filmButton;
    Base::Connections clicks;
};

} // namespace Dodi

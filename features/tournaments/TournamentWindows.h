#pragma once

#include "app/economy/RewardEnroller.h"
#include "engine/motion/Tween.h"
#include "engine/scene/SceneObject.h"
#include "ui/frames/BaseFrame.h"

#include <vector>

namespace Engine {
class Button;
class ScrollView;
class Text;
class Toggle;
} // namespace Engine

namespace Dodi {

class MetaScreenStatisticsContainer;
class PrizeView;
class RatingPositionVariantSelector;
class RewardView;
struct FeatureRewardPackConfig;

/// Content of a card: a tournament that the player can join, takes part in, or has taken part in.
struct TournamentCardData {
    int Id = 0;
    std::string name, details;
    int place = 0;            // place of the player; 0 = not in it
    std::string heading = {}; // above this card and those that follow; may be empty
    int prize = 0;            // coins; 0 = none
    std::string button;       // text; empty = no button
    bool hasFee = false;      // the button shows a fee
    int unlockLevel = 0;      // 0 = unlocked
    bool needTutorial = false;
};

class TournamentCard final : public Engine::Component {
public:
    Base::Signal<> Clicked, ButtonClicked;

    void Fill(const TournamentCardData& newData);
    const TournamentCardData& Data() const { return data; }
    Engine::SceneObject& ActionButton() const;
    void HideTutorial() const { tutorial->SetActive(false); }

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;

private:
    Engine::Ref<Engine::Text> nameText, details, buttonText, lockText, prizeText;
    Engine::Ref<RewardView> prize;
    Engine::Ref<Engine::Button> cardButton, actionButton; // cardButton covers the whole card
    /// Only for tournaments that can be joined.
    Engine::Ref<Engine::Button> infoButton;
    Engine::Ref<Engine::SceneObject> emblem, coin, lock, tutorial;
    Engine::Tween shaking; // of the lock; further touches are ignored meanwhile
    Engine::Ref<RatingPositionVariantSelector> placeBadge;
    TournamentCardData data;
};

/// Screen with two tabs: tournaments that the player can join, and those that the player has joined in this week.
class TournamentScreen final : public BaseFrame {
public:
    Base::Signal<> TabChanged, InfoPressed, CoinsPressed;
    Base::Signal<int> CardClicked, ActionClicked; // id on the card

    bool CurrentTabIsHistory() const;
    void Show(const std::vector<TournamentCardData>& cards);
    void SetNotify(bool hasRewards) const;
    MetaScreenStatisticsContainer& GoldWidget() const { return *coins; }
    /// Returns the button that takes the fee, or null if there is no such card.
    Engine::SceneObject* EnterButton(int cardId) const;

    void Describe(Base::Fields& f) override;

protected:
    void OnInitialize() override;
    void OnShow() override;

private:
    Engine::Ref<Engine::Toggle> historyTab;
    Engine::Ref<Engine::SceneObject> notifyIcon, list, emptyHint;
    Engine::Ref<Engine::ScrollView> scroll;
    Engine::Ref<MetaScreenStatisticsContainer> coins;
    Engine::Ref<Engine::Button> infoButton;
    Engine::Ref<TournamentCard> cardSample; // templates
    Engine::Ref<Engine::Text> headingSample;
    std::vector<Engine::Ref<TournamentCard>> cards;
    std::vector<Engine::Ref<Engine::SceneObject>> headings;
    std::optional<Base::Vector2> historyPosition; // scroll position of the history
};

/// Flies coins between a counter in another window and a tournament, and then closes and calls `done`. Takes all
/// touches meanwhile. A touch skips the flight, and so does closing the window with the counter; the back button is
/// left to that window.
class TournamentRewardsWindow final : public BaseFrame {
public:
    static constexpr const char* Name = "TournamentRewardWindow";

    void PlayIncreaseCoinsAnimation(MetaScreenStatisticsContainer& counter, int amount, std::function<void()> done,
                                    bool blockInput = true, bool canSkip = true);
    void PlayDecreaseCoinsAnimation(MetaScreenStatisticsContainer& counter, Engine::SceneObject& target, int amount,
                                    std::function<void()> done, bool blockInput = true, bool canSkip = true);

    std::function<void()> OnCloseRequestedByBackButton() override { return nullptr; }
    void Describe(Base::Fields& f) override;

protected:
    void OnInitialize() override;

private:
    void Play(const MetaScreenStatisticsContainer& counter, Engine::Sequence coins, std::function<void()> done,
              bool blockInput, bool canSkip);
    void Skip() { currentSequence.Complete(); }

    Engine::Sequence currentSequence;
    Base::Connection leaving;
    Engine::Ref<Engine::Button> clickBlocker;
    float targetBounce = 0.1f, bounceTargetSpeed = 0.07f; // bounce of the button that takes the fee: strength, seconds
};

/// Details of a tournament that the player can join.
class PlayTournamentPopup final : public BaseFrame {
public:
    Base::Signal<> PlayPressed;

    void Fill(const std::string& name, const std::string& details, int fee,
              std::span<const FeatureRewardPackConfig> prizes) const;

    void Describe(Base::Fields& f) override;

protected:
    void OnInitialize() override;

private:
    Engine::Ref<Engine::Text> title, detailsText, feeText;
    Engine::Ref<Engine::Button> playButton;
    std::vector<Engine::Ref<PrizeView>> prizeViews;
};

/// Counts down from three to one. Takes all touches meanwhile, and leaves the back button to the window below.
class TournamentCountdown final : public BaseFrame {
public:
    void Play(std::function<void()> done);

    std::function<void()> OnCloseRequestedByBackButton() override { return nullptr; }
    void Describe(Base::Fields& f) override {
        BaseFrame::Describe(f);
        FIELDS(f, number, sfx);
    }

private:
    Engine::Routine Count(std::function<void()> done);

    Engine::Ref<Engine::Text> number;
    std::string sfx = "tournament_countdown"; // sound for the whole countdown
};

} // namespace Dodi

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

/// What a card says of a tournament that the player can join, is in, or was in.
struct TournamentCardData {
    int Id = 0;
    std::string name, details;
    int place = 0;            // of the player; 0: he is not in it
    std::string heading = {}; // above it, for it and those that follow
    int prize = 0;            // coins; 0 is none
    std::string button;       // none: there is nothing to do
    bool hasFee = false;      // the button says what it costs
    int unlockLevel = 0;      // 0: it is open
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
    Engine::Ref<Engine::Button> cardButton, actionButton; // the first one is the whole card
    Engine::Ref<Engine::Button> infoButton;               // of one that can be joined
    Engine::Ref<Engine::SceneObject> emblem, coin, lock, tutorial;
    Engine::Tween shaking; // the lock: further touches wait until it rests
    Engine::Ref<RatingPositionVariantSelector> placeBadge;
    TournamentCardData data;
};

/// All tournaments: those for now, and those of the player.
class TournamentScreen final : public BaseFrame {
public:
    Base::Signal<> TabChanged, InfoPressed, CoinsPressed;
    Base::Signal<int> CardClicked, ActionClicked; // the id on the card

    bool CurrentTabIsHistory() const;
    void Show(const std::vector<TournamentCardData>& cards);
    void SetNotify(bool hasRewards) const;
    MetaScreenStatisticsContainer& GoldWidget() const { return *coins; }
    /// Where the fee of a tournament goes; null when it is not offered.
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
    std::optional<Base::Vector2> historyPlace; // how far the player has looked back
};

/// Coins on their way between a counter below and a tournament. Touches are for them meanwhile: one is enough for all
/// of them to be there. So is leaving the window with the counter; the back button is for that one. Then it goes, and
/// answers.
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
    float targetBounce = 0.1f, bounceTargetSpeed = 0.07f; // of what takes a coin of the fee
};

/// More about a tournament, before the player joins it.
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

/// Three, two, one! It takes all touches meanwhile, and leaves the back button to what lies below.
class TournamentCountdown final : public BaseFrame {
public:
    void Play(std::function<void()> done);

    std::function<void()> OnCloseRequestedByBackButton() override { return nullptr; }
    void Describe(Base::Fields& f) override { BaseFrame::Describe(f), FIELDS(f, number, sfx); }

private:
    Engine::Routine Count(std::function<void()> done);

    Engine::Ref<Engine::Text> number;
    std::string sfx = "tournament_countdown"; // of all of it
};

} // namespace Dodi

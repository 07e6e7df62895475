#pragma once

#include "engine/motion/Tween.h"
#include "engine/time/Routine.h"
#include "features/merge/MergeEvent.h"
#include "ui/frames/BaseFrame.h"

#include <span>

namespace Engine {
class Button;
class CanvasGroup;
class Image;
class ScrollView;
class Text;
} // namespace Engine

namespace Dodi {

class LiveText;
class PrizeView;
class RewardListTooltip;
class UnlockIcon;
class TextTooltip;
class Tips;
class VibrationSequenceConfig;

/// A card of the album: its back until the player has it.
class MergeCollectionCard final : public Engine::Component {
public:
    Base::Signal<> Pressed;

    void Show(const CardConfig& card, bool isCollected);
    const CardConfig* Card() const { return shown; }
    /// From its back to its face.
    Engine::Sequence Flip(const CardConfig& card);

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;

private:
    const CardConfig* shown = nullptr;
    Engine::Ref<Engine::Image> cardImage;
    Engine::Ref<Engine::SceneObject> face, rareBorder, question;
    Engine::Ref<Engine::Text> nameText;
    Engine::Ref<Engine::Button> button;
};

/// A stage of the rewards for quest points, with its piece of the bar.
class MergeEventScreenRewardItem final : public Engine::Component {
public:
    Base::Signal<> Claimed;
    /// The player asks why there is nothing to take.
    Base::Signal<const std::string&> Explained;

    /// With as many points as the bar shows at the moment.
    void Show(const EventInstance& event, int stage, float points, RewardListTooltip* tooltip);
    /// The stage has been reached before the player's eyes.
    void PlayUnlock();
    /// What it has brought rises over it and fades.
    void LetRise(std::span<const RewardInfo> rewards) const;
    Base::Vector3 CardPlace() const { return card->Position(); }
    /// The share of its piece of the bar.
    float Filled() const;

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;

private:
    Engine::Ref<PrizeView> prize;
    void Explain();

    Engine::Ref<Engine::Button> claimButton, row;
    Engine::Ref<Engine::Image> way;
    Engine::Ref<Engine::SceneObject> card, glow, check, flight;
    Engine::Ref<UnlockIcon> lock;
    Engine::Ref<Engine::CanvasGroup> content;
    Engine::Ref<Engine::Text> pointsNumber;
    Base::Color cardBackground{1, 0.9f, 0.62f};
    float collectedItemAlpha = 0.6f;
    std::shared_ptr<VibrationSequenceConfig> treasureAnnouncerVibrationSequence; // when it opens
    int shown = -1;
};

/// What quest points bring, and the album of the event.
class MergeEventScreen final : public BaseFrame {
public:
    std::function<void(int stage)> OnClaim;

    void Show(EventInstance& newEvent);
    /// The stage was paid, perhaps with a card. `done` is called when the player has seen all of it.
    void Claimed(int stage, std::span<const RewardInfo> rewards, bool hasNewCard, std::function<void()> done);

    void Describe(Base::Fields& f) override;

protected:
    void OnInitialize() override;
    void OnHide() override;

private:
    void ShowStages(float points);
    void FillBar();
    /// The end of the bar stays in the middle of the list.
    void FollowBar();
    void ShowGroup(int index);
    void PresentCard(const CardConfig& card, const CardsGroupConfig& owner, Base::Vector3 from,
                     std::function<void()> done);
    /// Two things to know, one after the other.
    Engine::Routine ShowTutorial();

    EventInstance* event = nullptr; // while the screen is shown
    int group = 0;
    float shownPoints = 0;
    /// Of the bar that fills: seconds, and from how many points on it takes longer.
    float animationDelay = 0.8f, progressDurationForPoints = 2.5f, progressDurationForMaxPoints = 5;
    float maxPointsThresholdForDuration = 200;
    std::vector<Engine::Ref<MergeEventScreenRewardItem>> stages;
    Engine::Tween filling;
    Base::Connections clicks, cardClicks;
    Engine::Ref<Engine::Text> title, pointsText, groupName, groupProgress;
    Engine::Ref<Engine::ScrollView> list;
    Engine::Ref<Engine::SceneObject> stagesRoot, cardsRoot;
    Engine::Ref<MergeEventScreenRewardItem> stageSample; // templates
    Engine::Ref<MergeCollectionCard> cardSample;
    Engine::Ref<RewardListTooltip> tooltip;
    Engine::Ref<TextTooltip> explanation;
    Engine::Ref<Engine::Button> previousButton, nextButton;
    Engine::Ref<Tips> tutorial;
};

/// Shows cards large: one that is new or looked at, or a whole collection that is complete.
class MergeCardsWindow final : public BaseFrame {
public:
    struct Content {
        std::string titleTerm;
        std::vector<const CardConfig*> cards;
        /// A new one comes from here, turns round, and goes to its place in the album by itself.
        std::optional<Base::Vector3> from;
        std::function<Base::Vector3()> to;
        std::function<void()> closed;
    };
    static void Open(UiManager& ui, Content content);

    std::function<void()> OnCloseRequestedByBackButton() override {
        return [this] { Close(); };
    }
    void Describe(Base::Fields& f) override;

protected:
    void OnInitialize() override;

private:
    void Show(Content newContent);
    void PresentNewCard(MergeCollectionCard& card);
    void Close();

    Content content;
    Engine::Ref<Engine::Text> title;
    Engine::Ref<Engine::SceneObject> cardsRoot;
    Engine::Ref<MergeCollectionCard> cardSample;
    Engine::Ref<Engine::Button> touchButton;
};

} // namespace Dodi

#pragma once

#include "engine/motion/Tween.h"
#include "engine/time/Routine.h"
#include "features/merge/MergeEvent.h"
#include "ui/frames/BaseFrame.h"

namespace Engine {
class Button;
class Image;
class ScrollView;
class Text;
} // namespace Engine

namespace Dodi {

class LiveText;
class PrizeView;
class RewardListTooltip;
class TextTooltip;
class Tips;

/// A card of the album: its back until the player has it.
class MergeCollectionCard final : public Engine::Component {
public:
    Base::Signal<> Pressed;

    void Show(const CardConfig& card, bool isCollected);
    /// From its back to its face.
    Engine::Tween Flip(const CardConfig& card);

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;

private:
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

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;

private:
    Engine::Ref<PrizeView> prize;
    void Explain();

    Engine::Ref<Engine::Button> claimButton, row;
    Engine::Ref<Engine::Image> way;
    Engine::Ref<Engine::SceneObject> card, glow, check, lock;
    Engine::Ref<Engine::Text> pointsNumber;
    int shown = -1;
};

/// What quest points bring, and the album of the event.
class MergeEventScreen final : public BaseFrame {
public:
    std::function<void(int stage)> OnClaim;

    void Show(EventInstance& newEvent);
    /// Something was paid, perhaps with a card.
    void Claimed(bool hasNewCard);

    void Describe(Base::Fields& f) override;

protected:
    void OnInitialize() override;
    void OnHide() override;

private:
    void ShowStages(float points);
    void FillBar();
    void ShowGroup(int index);
    /// Two things to know, one after the other.
    Engine::Routine ShowTutorial();

    EventInstance* event = nullptr; // while the screen is shown
    int group = 0;
    float shownPoints = 0;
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
        bool isNew = false; // it turns round first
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
    void Close();

    Content content;
    Engine::Ref<Engine::Text> title;
    Engine::Ref<Engine::SceneObject> cardsRoot;
    Engine::Ref<MergeCollectionCard> cardSample;
    Engine::Ref<Engine::Button> touchButton;
};

} // namespace Dodi

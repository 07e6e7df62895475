#pragma once

#include "engine/motion/Clip.h"
#include "engine/time/Routine.h"
#include "features/merge/MergeEvent.h"
#include "ui/frames/BaseFrame.h"
#include "widgets/TweenConfig.h"

namespace Engine {
class Button;
class CanvasGroup;
class Image;
class ParticleEffect;
class Sprite;
class Text;
} // namespace Engine

// The album of a merge event, with cards that the player wins with quest points.
namespace Dodi {

class ScreenTitleLocalize;

/// Card of the album. Shows its back until the player has won the card.
class MergeCollectionCard final : public Engine::Component {
public:
    Base::Signal<> Pressed;

    /// Creates a card from a template of its collection. Returns null if the template is missing.
    static MergeCollectionCard* Make(const CardsGroupConfig& group, const CardConfig& card,
                                     Engine::SceneObject& parent);
    void SetStatus(bool isCollected) const;
    /// Column of the card: 0 = left, 1 = middle, 2 = right.
    int Column() const;
    /// Hides the shadow and reflection of the card while it is away from its place.
    void SetAway(bool isAway) const;
    /// Shows or hides the effect that marks the collection which the player is filling.
    void SetCurrentGroupActive(bool isActive) const;
    void SetPressable(bool isPressable) const;
    const CardConfig* Card() const { return config; }
    const CardsGroupConfig* Group() const { return group; }
    bool IsCollected() const;

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;

private:
    const CardsGroupConfig* group = nullptr;
    const CardConfig* config = nullptr;
    Engine::Ref<Engine::Image> cardImage;
    Engine::Ref<Engine::SceneObject> collectedBorder, background; // front with the picture; back
    Engine::Ref<Engine::SceneObject> groupActiveOverlay;
    Engine::Ref<Engine::CanvasGroup> ground;               // shadow and reflection
    std::vector<Engine::Ref<Engine::SceneObject>> shadows; // one per column
    Engine::Ref<Engine::Text> nameText;
    Engine::Ref<Engine::Button> button;
};

/// Background of a collection, with its name.
class MergeCardsGroupBackground final : public Engine::Component {
public:
    void Initialize(const CardsGroupConfig& group) const;
    void Describe(Base::Fields& f) override { FIELDS(f, collectionName); }

private:
    std::vector<Engine::Ref<Engine::Text>> collectionName;
};

/// Collection of cards, in two rows. The lower row is the one that the player fills: first half of the cards, and after
/// that is complete, the second half.
class MergeCollectionCardsGroup final : public Engine::Component {
public:
    Base::Signal<MergeCollectionCard&> Pressed;

    void Initialize(const EventInstance& newEvent, const CardsGroupConfig& newGroup);
    /// Updates cards and rows. A closed album shows only the lower row of the current collection.
    void UpdateStatus(bool isExpanded);
    const CardsGroupConfig& Group() const { return *group; }
    /// True until the first half of the cards is complete.
    bool IsFirstRow() const;
    /// Height of the upper row with its spacing. In the open album, the lower row is further down by this.
    float UpperRowHeight() const;
    /// Returns null if the card belongs to another collection.
    MergeCollectionCard* Find(const CardConfig& card) const;
    /// Lets the second half of the cards replace the first one in the lower row.
    Engine::Routine PlayChangeCardsRowAnimation();
    /// Plays the landing of a new card in this column of the lower row.
    void PlayCardFlyFinishAnimation(int column);

    void Describe(Base::Fields& f) override;

private:
    const EventInstance* event = nullptr;
    const CardsGroupConfig* group = nullptr;
    std::vector<Engine::Ref<MergeCollectionCard>> cards;
    Engine::Ref<Engine::SceneObject> backgroundContainer, upperRow, lowerRow;
    std::vector<Engine::Ref<Engine::ParticleEffect>> activeCollectionOverlay; // in the open album only
    std::vector<Engine::Ref<Engine::SceneObject>> newCardSlots;               // for copies of the second half
    std::shared_ptr<const Engine::Clip> changeCardsRowAnimation;
    float changeCardsRowAnimationDuration = 0.5f;
    std::vector<std::shared_ptr<const Engine::Clip>> cardFlyFinishAnimations; // one per column
};

/// Moves a new card in front of the player, and then into the album. Both ways are clips, one for each column, which
/// call OnAnimationFlipped(), OnFlyFinish() and OnAnimationCompleted().
class MergeRewardAnimatedCard final : public Engine::Component {
public:
    /// Moves a card from `from` (in the world) to this object, and turns it over.
    void PlayFlipAnimation(MergeCollectionCard& newCard, Base::Vector3 from, std::function<void()> onCompleted);
    /// Moves the card to `to` (in the world). `onArrived` is called when it arrives, `onCompleted` at the end of the
    /// clip.
    void PlayReturnAnimation(Base::Vector3 to, std::function<void()> onCompleted, std::function<void()> onArrived);
    Engine::SceneObject& CardContainer() const { return *cardContainer; }

    void Describe(Base::Fields& f) override;

private:
    using Clips = std::vector<std::shared_ptr<const Engine::Clip>>;
    void Play(const Clips& clips, const char* name, std::function<void()> onCompleted);
    void OnAnimationFlipped();
    void OnFlyFinish();
    void OnAnimationCompleted();

    Clips flipAnimations, returnAnimations;
    Engine::Ref<Engine::SceneObject> cardContainer, moveBeginPoint, moveEndPoint;
    Engine::Ref<MergeCollectionCard> card;
    std::function<void()> completedCallback, arrivedCallback;
};

/// Shows cards large: a new one, one that the player looks at, or a complete collection. The cards come from their
/// places in the album and return there.
class MergeCardsWindow final : public BaseFrame {
public:
    struct Content {
        std::string titleTerm;
        const CardsGroupConfig* group;
        std::vector<const CardConfig*> cards;
        std::function<Base::Vector3(const CardConfig&)> positionOf; // position of a card in the album, in the world
        /// Start of a new card, in the world. A new card turns over and flies to the album without a touch.
        std::optional<Base::Vector3> from = {};
        std::function<void()> onCardsLeft = {}; // the cards begin to leave the album
        std::function<void()> onLanded = {};    // a new card has arrived in the album
        std::function<void()> onClosing = {};   // the player closes the window
        std::function<void()> onClosed = {};
    };
    static void Open(UiManager& ui, Content content);

    std::function<void()> OnCloseRequestedByBackButton() override { return nullptr; }
    void Describe(Base::Fields& f) override;

protected:
    void OnInitialize() override;

private:
    void Show(Content newContent);
    Engine::Routine PresentNewCard();
    Engine::Routine ShowCards();
    /// Moves a card of the upper row along the clip of its column. Returns false if there is no clip.
    bool PlayShowClip(MergeCollectionCard& card, Base::Vector3 from);
    Engine::Routine ReturnCards();
    /// Whether the window can be closed, by a touch of the cards, too.
    void SetReady(bool newIsReady);
    void Close();
    void Finish();

    Content content;
    std::vector<Engine::Ref<MergeCollectionCard>> views;
    bool isReady = false;
    Engine::Tween appearance;
    float cardScale = 1.2f; // if a single card is shown
    float cardMoveDuration = 0.3f, cardShowDuration = 0.5f, rowFallDelayPerCard = 0.1f, rowFallDurationPerCard = 0.3f;
    Base::Curve moveCurve = EaseCurve("InOutCubic"), scaleCurve = EaseCurve("OutBack"),
                rowFallEase = EaseCurve("InCubic");
    std::vector<std::shared_ptr<const Engine::Clip>> showCardsAnimations; // upper row, one per column
    // Clips of the whole window, in addition to the fades. All may be null.
    std::shared_ptr<const Engine::Clip> hideCardsAnim;                  // a complete collection disappears
    std::shared_ptr<const Engine::Clip> showWindowAnim, hideWindowAnim; // a new card appears, and flies to the album
    float fadeInFadeOutDuration = 1;                                    // seconds; of the dimming behind the cards
    Engine::Ref<ScreenTitleLocalize> title;
    Engine::Ref<Engine::Text> collectionName;
    Engine::Ref<Engine::SceneObject> cardsRoot;
    Engine::Ref<MergeRewardAnimatedCard> animatedCard;
    Engine::Ref<Engine::CanvasGroup> backdrop;
    Engine::Ref<Engine::Button> touchButton;
    Engine::Ref<Engine::SceneObject> tapToContinue; // appears when all cards have arrived; may be null
};

} // namespace Dodi

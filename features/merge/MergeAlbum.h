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

/// The cards that quest points bring.
namespace Dodi {

class ScreenTitleLocalize;

/// A card of the album: its back until the player has it.
class MergeCollectionCard final : public Engine::Component {
public:
    Base::Signal<> Pressed;

    /// Each collection has its own templates. Null when they are not there.
    static MergeCollectionCard* Make(const CardsGroupConfig& group, const CardConfig& card, Engine::SceneObject& place);
    void SetStatus(bool isCollected) const;
    /// From 0 to 2: at the left, in the middle or at the right.
    int PlaceInRow() const;
    /// It leaves its place for a moment, and takes neither its shadow nor its reflection along.
    void SetAway(bool isAway) const;
    /// It belongs to the collection that is being filled.
    void SetCurrentGroupActive(bool isActive) const;
    void SetPressable(bool isPressable) const;
    const CardConfig* Card() const { return shown; }
    const CardsGroupConfig* Group() const { return group; }
    bool IsCollected() const;

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;

private:
    const CardsGroupConfig* group = nullptr;
    const CardConfig* shown = nullptr;
    Engine::Ref<Engine::Image> cardImage;
    Engine::Ref<Engine::SceneObject> collectedBorder, background; // its face, with the picture, and its back
    Engine::Ref<Engine::SceneObject> groupActiveOverlay;
    Engine::Ref<Engine::CanvasGroup> ground;               // shadow and reflection
    std::vector<Engine::Ref<Engine::SceneObject>> shadows; // one for each place in a row
    Engine::Ref<Engine::Text> nameText;
    Engine::Ref<Engine::Button> button;
};

/// What lies below the cards of a collection, with its name.
class MergeCardsGroupBackground final : public Engine::Component {
public:
    void Initialize(const CardsGroupConfig& group) const;
    void Describe(Base::Fields& f) override { FIELDS(f, collectionName); }

private:
    std::vector<Engine::Ref<Engine::Text>> collectionName;
};

/// A collection, in two rows. The player fills the lower one; when the first half is complete it goes up, and the other
/// half comes down.
class MergeCollectionCardsGroup final : public Engine::Component {
public:
    Base::Signal<MergeCollectionCard&> Pressed;

    void Initialize(const EventInstance& newEvent, const CardsGroupConfig& newGroup);
    /// A closed album has only the lower row of the present collection.
    void UpdateStatus(bool isExpanded);
    const CardsGroupConfig& Group() const { return *group; }
    /// The first half is still to be completed.
    bool IsFirstRow() const;
    /// So much lower is its lower row in the open album.
    float UpperRowHeight() const;
    /// Null for a card of another collection.
    MergeCollectionCard* Find(const CardConfig& card) const;
    Engine::Routine PlayChangeCardsRowAnimation();
    /// A card has come to this place of the lower row.
    void PlayCardFlyFinishAnimation(int placeInRow);

    void Describe(Base::Fields& f) override;

private:
    const EventInstance* event = nullptr;
    const CardsGroupConfig* group = nullptr;
    std::vector<Engine::Ref<MergeCollectionCard>> cards;
    Engine::Ref<Engine::SceneObject> backgroundContainer, upperRow, lowerRow;
    std::vector<Engine::Ref<Engine::ParticleEffect>> activeCollectionOverlay; // of the present one, in the open album
    std::vector<Engine::Ref<Engine::SceneObject>> newCardSlots;               // for the other row, while it comes
    std::shared_ptr<const Engine::Clip> changeCardsRowAnimation;
    float changeCardsRowAnimationDuration = 0.5f;
    std::vector<std::shared_ptr<const Engine::Clip>> cardFlyFinishAnimations; // one for each place in a row
};

/// Brings a card that the player has won before his eyes, and then into the album. Clips lead it, for either way one
/// for each place in a row: they move it along and beside the way, and call the actions below.
class MergeRewardAnimatedCard final : public Engine::Component {
public:
    /// From a place in the world to where this is.
    void PlayFlipAnimation(MergeCollectionCard& newCard, Base::Vector3 from, std::function<void()> onCompleted);
    /// On to a place in the world. `whenThere` is told when it arrives, maybe before all is over.
    void PlayReturnAnimation(Base::Vector3 to, std::function<void()> onCompleted, std::function<void()> whenThere);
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
    std::function<void()> completed, flyFinished;
};

/// Shows cards large: one that is new or looked at, or a whole collection that is complete. They come out of their
/// places in the album, and go back there.
class MergeCardsWindow final : public BaseFrame {
public:
    struct Content {
        std::string titleTerm;
        const CardsGroupConfig* group;
        std::vector<const CardConfig*> cards;
        std::function<Base::Vector3(const CardConfig&)> place; // in the world
        /// A new one comes from here, turns round, and goes to its place by itself.
        std::optional<Base::Vector3> from = {};
        std::function<void()> left = {};    // they are out of their places
        std::function<void()> landed = {};  // a new one has got there
        std::function<void()> leaving = {}; // the player has seen enough
        std::function<void()> closed = {};
    };
    static void Open(UiManager& ui, Content content);

    std::function<void()> OnCloseRequestedByBackButton() override { return nullptr; }
    void Describe(Base::Fields& f) override;

protected:
    void OnInitialize() override;

private:
    void Show(Content newContent);
    Engine::Routine PresentNewCard();
    Engine::Routine BringCards();
    /// Along a clip for its place in the row. False when there is none.
    bool Raise(MergeCollectionCard& card, Base::Vector3 from);
    Engine::Routine ReturnCards();
    /// To be closed, by a touch of a card, too.
    void SetReady(bool newIsReady);
    void Close();
    void Finish();

    Content content;
    std::vector<Engine::Ref<MergeCollectionCard>> views;
    bool isReady = false;
    Engine::Tween coming;
    float cardScale = 1.2f; // of one that is looked at
    float cardMoveDuration = 0.3f, cardShowDuration = 0.5f, rowFallDelayPerCard = 0.1f, rowFallDurationPerCard = 0.3f;
    Base::Curve moveCurve = EaseCurve("InOutCubic"), scaleCurve = EaseCurve("OutBack"),
                rowFallEase = EaseCurve("InCubic");
    std::vector<std::shared_ptr<const Engine::Clip>> showCardsAnimations; // the upper row of a whole collection
    // Beside the fades, of the whole window; each may be none.
    std::shared_ptr<const Engine::Clip> hideCardsAnim;                  // a whole collection leaves
    std::shared_ptr<const Engine::Clip> showWindowAnim, hideWindowAnim; // a new card comes, and goes to its place
    float fadeInFadeOutDuration = 1;                                    // of the dark behind what is looked at
    Engine::Ref<ScreenTitleLocalize> title;
    Engine::Ref<Engine::Text> collectionName;
    Engine::Ref<Engine::SceneObject> cardsRoot;
    Engine::Ref<MergeRewardAnimatedCard> animatedCard;
    Engine::Ref<Engine::CanvasGroup> backdrop;
    Engine::Ref<Engine::Button> touchButton;
    Engine::Ref<Engine::SceneObject> tapToContinue; // says so when all cards are there; may be none
};

} // namespace Dodi

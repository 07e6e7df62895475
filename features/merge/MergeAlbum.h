#pragma once

#include "engine/motion/Tween.h"
#include "engine/time/Routine.h"
#include "features/merge/MergeEvent.h"
#include "ui/frames/BaseFrame.h"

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

/// A card of the album: its back until the player has it.
class MergeCollectionCard final : public Engine::Component {
public:
    Base::Signal<> Pressed;

    /// Its collection may have a back of its own.
    void Show(const CardsGroupConfig& newGroup, const CardConfig& card, bool isCollected);
    /// It leaves its place for a moment, and takes neither its shadow nor its reflection along.
    void SetAway(bool isAway) const;
    /// It belongs to the collection that is being filled.
    void SetCurrentGroupActive(bool isActive) const;
    void SetPressable(bool isPressable) const;
    const CardConfig* Card() const { return shown; }
    const CardsGroupConfig* Group() const { return group; }
    bool IsCollected() const;
    /// From its back to its face.
    Engine::Sequence Flip();

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;

private:
    const CardsGroupConfig* group = nullptr;
    const CardConfig* shown = nullptr;
    Engine::Ref<Engine::Image> cardImage;
    Engine::Ref<Engine::SceneObject> face, rareBorder, rareBackBorder, question, groupActiveOverlay;
    Engine::Ref<Engine::Image> back;
    Engine::Ref<Engine::CanvasGroup> ground; // shadow and reflection
    std::shared_ptr<Engine::Sprite> normalBack, rareBack;
    Engine::Ref<Engine::Text> nameText;
    Engine::Ref<Engine::Button> button;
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
    /// Null for a card of another collection.
    MergeCollectionCard* Find(const CardConfig& card) const;
    Engine::Routine PlayChangeCardsRowAnimation();

    void Describe(Base::Fields& f) override;

private:
    const EventInstance* event = nullptr;
    const CardsGroupConfig* group = nullptr;
    std::vector<Engine::Ref<MergeCollectionCard>> cards;
    Engine::Ref<MergeCollectionCard> cardSample; // a template
    Engine::Ref<Engine::Text> nameText, progressText;
    Engine::Ref<Engine::SceneObject> upperRow, lowerRow;
    Engine::Ref<Engine::Image> background;
    std::vector<Engine::Ref<Engine::ParticleEffect>> activeCollectionOverlay; // of the present one, in the open album
    float changeCardsRowAnimationDuration = 0.5f;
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
        std::function<void()> closed = {};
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
    Engine::Routine BringCards();
    Engine::Routine ReturnCards();
    void Close();
    void Finish();

    Content content;
    std::vector<Engine::Ref<MergeCollectionCard>> views;
    bool isReady = false; // to be closed
    float cardMoveDuration = 0.3f, cardShowDuration = 0.5f, rowFallDelayPerCard = 0.1f;
    /// Of the dark behind what is looked at, and until a whole collection has left.
    float fadeInFadeOutDuration = 1, collectionHideDuration = 1.4f;
    Engine::Ref<Engine::Text> title, collectionName;
    Engine::Ref<Engine::SceneObject> cardsRoot;
    Engine::Ref<Engine::CanvasGroup> backdrop;
    Engine::Ref<MergeCollectionCard> cardSample;
    Engine::Ref<Engine::Button> touchButton;
};

} // namespace Dodi

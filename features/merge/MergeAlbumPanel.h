#pragma once

#include "features/merge/MergeAlbum.h"

namespace Engine {
class ScrollView;
}

namespace Dodi {

/// Album at the bottom of the merge event's screen. It opens over the list of stages. The screen's Describe() includes
/// its fields.
class MergeAlbumPanel {
public:
    void Describe(Base::Fields& f);

    /// `newListBlocker` covers the list of stages. While it is active, the album ignores touches. The album activates
    /// it itself while it opens or closes.
    void Initialize(UiManager& newUi, Engine::SceneObject& newListBlocker);
    /// Shows the album of an event, closed.
    void Show(EventInstance& newEvent);
    void SetExpanded(bool isExpanded, bool isAtOnce = false);
    bool IsEmpty() const { return groups.empty(); }
    /// Returns the object of the album on the screen, at which a tutorial can point.
    Engine::SceneObject& Root() const;

    /// Finds a card by its id in the save (CardsGroupConfig::FullId). Returns null if there is no such card.
    MergeCollectionCard* Find(const std::string& fullId) const;
    /// Lets a new card fly to its place. If the card completes its collection, all cards of the collection are shown.
    Engine::Routine Present(MergeCollectionCard& card, Base::Vector3 from);

private:
    void MakeGroups();
    void UpdateStatuses();
    void OnCardPressed(const MergeCollectionCard& card);
    /// Returns a function for the positions of cards in the world, which works for the open and the closed album.
    std::function<Base::Vector3(const CardConfig&)> CardPositions() const;

    UiManager* ui = nullptr;
    EventInstance* event = nullptr;
    Engine::Ref<Engine::SceneObject> listBlocker;
    Base::Connection toggling;
    bool isExpanded = false;
    std::vector<Engine::Ref<MergeCollectionCardsGroup>> groups;
    float collectionsCollapsedSize = 820, collectionsExpandedSize = 1740; // heights of the closed and of the open album
    float collectionExpandDuration = 0.7f;                                // seconds
    Base::Curve collectionExpandEase = EaseCurve("InCubic");
    Engine::Ref<Engine::RectTransform> cardsContainer;
    Engine::Ref<Engine::ScrollView> collectionScroll;
    Engine::Ref<Engine::SceneObject> cardGroupsContainer, collectionsArrow, collectionCompletedMark;
    Engine::Ref<Engine::SceneObject> galleryLabel, collectionsLabel; // labels of the closed and of the open album
    Engine::Ref<Engine::Button> cardsCollectionsButton;
    Engine::Ref<MergeCollectionCardsGroup> cardGroupPrefab;
};

} // namespace Dodi

#pragma once

#include "features/merge/MergeAlbum.h"

namespace Engine {
class ScrollView;
}

namespace Dodi {

/// The album below the stages of an event's screen, over which it opens. Its fields stand among those of the screen.
class MergeAlbumPanel {
public:
    void Describe(Base::Fields& f);

    /// While the blocker lies over the list of stages nobody can touch the album, which also uses it when it opens.
    void Initialize(UiManager& newUi, Engine::SceneObject& newListBlocker);
    /// Closed.
    void Show(EventInstance& newEvent);
    void SetExpanded(bool isExpanded, bool isAtOnce = false);
    bool IsEmpty() const { return groups.empty(); }
    Engine::SceneObject& Place() const;

    /// By the id that saves have. Null when there is no such card.
    MergeCollectionCard* Find(const std::string& fullId) const;
    /// A card that the player has just won flies to its place. When that has completed the collection, all cards of it
    /// are shown.
    Engine::Routine Present(MergeCollectionCard& card, Base::Vector3 from);

private:
    void MakeGroups();
    void UpdateStatuses();
    void Touched(const MergeCollectionCard& card);
    /// Of the cards, wherever the album is at the moment.
    std::function<Base::Vector3(const CardConfig&)> Places() const;

    UiManager* ui = nullptr;
    EventInstance* event = nullptr;
    Engine::Ref<Engine::SceneObject> listBlocker;
    Base::Connection toggling;
    bool isExpanded = false;
    std::vector<Engine::Ref<MergeCollectionCardsGroup>> groups;
    float collectionsCollapsedSize = 820, collectionExpandDuration = 0.7f;
    Base::Curve collectionExpandEase = EaseCurve("InCubic");
    Engine::Ref<Engine::RectTransform> cardsContainer;
    Engine::Ref<Engine::ScrollView> collectionScroll;
    Engine::Ref<Engine::SceneObject> cardGroupsContainer, collectionsArrow, collectionCompletedMark;
    Engine::Ref<Engine::SceneObject> galleryLabel, collectionsLabel; // while it is closed, and while it is open
    Engine::Ref<Engine::Button> cardsCollectionsButton;
    Engine::Ref<MergeCollectionCardsGroup> cardGroupPrefab;
};

} // namespace Dodi

/*
 * Keeps a list of card collections that is either closed and small or open and tall, with one
 * group view for each collection of the event. Show() builds the views and closes the list at
 * once; later changes go through SetExpanded(), which animates the height and keeps the blocker
 * active until the animation completes. UpdateStatuses() orders the views as siblings in the
 * scene, while `groups` keeps the order of the config. Present() is a routine that shows a new
 * card large, then its whole collection if that is complete. Initialize() and Show() must come
 * first, because the other steps rely on `ui`, `listBlocker` and `event`.
 */
#include "features/merge/MergeAlbumPanel.h"

#include "engine/app/Application.h"
#include "engine/motion/Moves.h"
#include "engine/scene/Copy.h"
#include "engine/sound/Haptics.h"
#include "engine/text/Text.h"
#include "engine/time/Ask.h"
#include "engine/ui/Button.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/UiMoves.h"
#include "widgets/Effects.h"

namespace Dodi {

using Base::Vector3;
using Engine::App;

void MergeAlbumPanel::Describe(Base::Fields& f) {
    FIELDS(f, cardsContainer, collectionScroll, cardGroupsContainer, cardGroupPrefab, cardsCollectionsButton,
           collectionsArrow, collectionCompletedMark, galleryLabel, collectionsLabel, collectionsCollapsedSize,
           collectionsExpandedSize, collectionExpandDuration, collectionExpandEase);
}

void MergeAlbumPanel::Initialize(UiManager& newUi, Engine::SceneObject& newListBlocker) {
    ui = &newUi;
    listBlocker = &newListBlocker;
    toggling = cardsCollectionsButton->Clicked.Subscribe([this] {
        // Since the blocker is active during the animation, a second press can't turn the album
        // round halfway.
        if (!listBlocker->IsActive()) SetExpanded(!isExpanded);
    });
}

void MergeAlbumPanel::Show(EventInstance& newEvent) {
    event = &newEvent;
    MakeGroups();
    // Comes after MakeGroups(), because it sorts the views and measures the first of them.
    SetExpanded(false, true);
    // Comes after SetExpanded(), which hides the mark. The flag in the save survives that call,
    // because the change is immediate.
    collectionCompletedMark->SetActive(event->Save.HasUnclaimedCollection);
}

Engine::SceneObject& MergeAlbumPanel::Root() const { return cardsContainer->Object(); }

void MergeAlbumPanel::MakeGroups() {
    groups.clear();
    while (cardGroupsContainer->ChildCount() > 0) cardGroupsContainer->Child(0).DestroyNow();
    // An event without collections hides the whole album, and `groups` stays empty.
    Root().SetActive(!event->Config.CardsGroups.empty());
    for (const CardsGroupConfig& config : event->Config.CardsGroups) {
        auto& group = Engine::Copy(*cardGroupPrefab, cardGroupsContainer.Get());
        group.Initialize(*event, config);
        // No connection is kept here, unlike `toggling`: a group is the source of its own event,
        // and MakeGroups() destroys the old groups before it makes new ones.
        group.Pressed.Subscribe([this](MergeCollectionCard& card) { OnCardPressed(card); }).Release();
        groups.emplace_back(&group);
    }
}

/// Sorts the collections: the current one, incomplete ones, complete ones.
void MergeAlbumPanel::UpdateStatuses() {
    // Each move puts a group before all others, so the last one moved ends up first. With A and B
    // complete and C and D incomplete, the two passes give D, C, B, A. If C is the current one,
    // the loop below makes that C, D, B, A. Every group is moved, so the order from before doesn't
    // matter.
    for (const bool isComplete : {true, false})
        for (const auto& group : groups)
            if (event->IsComplete(group->Group()) == isComplete) group->Object().SetAsFirstSibling();
    for (const auto& group : groups) {
        // Compares addresses, so a group must refer to the config inside the event and not to a
        // copy of it.
        if (&group->Group() == event->CurrentCardsGroup()) group->Object().SetAsFirstSibling();
        group->UpdateStatus(isExpanded);
    }
}

void MergeAlbumPanel::SetExpanded(bool newIsExpanded, bool isAtOnce) {
    isExpanded = newIsExpanded;
    const bool isClosing = !isExpanded && !isAtOnce;
    if (!isClosing) UpdateStatuses(); // a closing album keeps its rows until it is small
    // Opening or closing with animation clears the flag; an immediate change leaves it as it is.
    event->Save.HasUnclaimedCollection &= isAtOnce;
    collectionCompletedMark->SetActive(false);
    collectionScroll->SetEnabled(false);
    listBlocker->SetActive(!isAtOnce); // until the animation ends
    collectionsArrow->SetLocalEuler({0, 0, isExpanded ? -90.0f : 90.0f});
    galleryLabel->SetActive(!isExpanded);
    collectionsLabel->SetActive(isExpanded);
    const Base::Vector2 size(cardsContainer->Width(), isExpanded ? collectionsExpandedSize : collectionsCollapsedSize);
    // Present() may close the album in the middle of an animation. The tweens below carry Root()
    // as their tag, by which this call finds them.
    App().tweens.KillAll(Root());
    // The current row stays in sight: it is the first one in the closed album, and below another one in the open album.
    Engine::RectTransform& content = *collectionScroll->Content();
    const float rowHeight = groups.empty() ? 0 : groups.front()->UpperRowHeight();
    // With a row height of 300, opening puts the content at 300 and moves it to 0. Closing moves
    // it from wherever the player has scrolled to 300, and OnComplete sets it back to 0 when the
    // rows have been sorted again.
    if (!isClosing) content.SetAnchoredPosition({0, isAtOnce ? 0 : rowHeight});
    if (isAtOnce) return cardsContainer->SetSize(size);
    PlaySound(isExpanded ? "UI_journal_tap_picture" : "UI_journal_tap");
    const auto start = [this](Engine::Tween tween) {
        tween.SetEase(collectionExpandEase).SetTag(Root()).TieTo(Root());
    };
    start(Engine::MoveAnchoredTo(content, Engine::Axis::Vertical, isClosing ? rowHeight : 0, collectionExpandDuration));
    start(Engine::SizeTo(*cardsContainer, size, collectionExpandDuration).OnComplete([this, &content] {
        collectionScroll->SetEnabled(isExpanded);
        listBlocker->SetActive(false);
        if (isExpanded) return;
        UpdateStatuses();
        content.SetAnchoredPosition({});
    }));
}

/// Opens the album if it is closed, else shows the card large.
void MergeAlbumPanel::OnCardPressed(const MergeCollectionCard& card) {
    if (listBlocker->IsActive()) return;
    if (!isExpanded) return SetExpanded(true);
    if (!card.IsCollected()) return;
    // The card's place in the album is empty meanwhile.
    const auto setAlpha = [cardInAlbum = Engine::Ref(&card.Object().GetOrAdd<Engine::CanvasGroup>())](float alpha) {
        // The window may call this when the card's view has already been destroyed; the reference
        // is empty then.
        if (cardInAlbum) cardInAlbum->SetAlpha(alpha);
    };
    MergeCardsWindow::Open(*ui, {.titleTerm = "",
                                 .group = card.Group(),
                                 .cards = {card.Card()},
                                 .positionOf = CardPositions(),
                                 .onCardsLeft = [setAlpha] { setAlpha(0); },
                                 .onClosed = [setAlpha] { setAlpha(1); }});
}

std::function<Vector3(const CardConfig&)> MergeAlbumPanel::CardPositions() const {
    // Captures copies of the references instead of `this`, so a later MakeGroups() doesn't change
    // the list under the function. Groups that are gone by then are skipped.
    return [groups = groups, button = cardsCollectionsButton](const CardConfig& card) {
        for (const auto& group : groups)
            if (const auto* view = group ? group->Find(card) : nullptr; view && view->IsLive())
                return view->Object().Position();
        // A card without a live view is placed at the album's button.
        return button ? button->Object().Position() : Vector3();
    };
}

// Builds the full id of each card and compares it. The result belongs to its group, so it is valid
// only until the next MakeGroups().
MergeCollectionCard* MergeAlbumPanel::Find(const std::string& fullId) const {
    for (const auto& group : groups)
        for (const CardConfig& card : group->Group().Cards)
            if (group->Group().FullId(card) == fullId) return group->Find(card);
    return nullptr;
}

static Engine::Ask<> ShowLarge(UiManager& ui, MergeCardsWindow::Content content) {
    return Engine::Ask<>([&ui, content = std::move(content)](auto done) mutable {
        // Replaces any `onClosed` of the caller, because the routine goes on when the window calls
        // this one.
        content.onClosed = done;
        MergeCardsWindow::Open(ui, std::move(content));
    });
}

Engine::Routine MergeAlbumPanel::Present(MergeCollectionCard& card, Vector3 from) {
    if (isExpanded) SetExpanded(false, true);
    const CardsGroupConfig& config = *card.Group();
    // Finds the view by the address of the card's config. The result is dereferenced at once, so
    // the card must belong to a group of this album.
    MergeCollectionCardsGroup& group =
        **std::ranges::find(groups, &config, [](const auto& view) { return &view->Group(); });
    card.SetStatus(false); // shows the back until the card arrives
    co_await ShowLarge(*ui, {.titleTerm = "merge.card.new",
                             .group = &config,
                             .cards = {card.Card()},
                             .positionOf = CardPositions(),
                             .from = from,
                             .onLanded = [group = Engine::Ref(&group), card = Engine::Ref(&card)] {
                                 if (!group || !card) return;
                                 card->SetStatus(true); // still covered by the card that has landed
                                 group->PlayCardFlyFinishAnimation(card->Column());
                             }});
    // Turns the card over even if the window has closed without calling `onLanded`.
    card.SetStatus(true);
    App().haptics.Play(Engine::Haptic::Selection);
    const CardConfig* const next = event->NextGivingCard();
    if (event->IsComplete(config)) {
        MergeCardsWindow::Content collection{
            .titleTerm = "merge.collection.complete", .group = &config, .cards = {}, .positionOf = CardPositions()};
        for (const CardConfig& member : config.Cards) collection.cards.push_back(&member);
        // ShowLarge() fills only `onClosed`, so this callback is kept.
        collection.onClosing =
            [this, panel = Engine::Ref(&Root())] { // the next collection appears while the window fades out
                if (!panel || !panel->IsLive()) return;
                // Stays set until the album is next opened or closed with animation, so Show() can
                // bring the mark back on a later visit.
                event->Save.HasUnclaimedCollection = true;
                collectionCompletedMark->SetActive(true);
                UpdateStatuses();
            };
        co_await ShowLarge(*ui, std::move(collection));
    } else if (const auto* view = next ? group.Find(*next) : nullptr; view && !view->IsLive()) {
        co_await group.PlayChangeCardsRowAnimation(); // the next card belongs to the other row
    }
    UpdateStatuses();
}

} // namespace Dodi

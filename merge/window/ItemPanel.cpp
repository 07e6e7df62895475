/*
 * Shows the player what can be done with items: a panel for the dragged or selected item, a bubble
 * with an offer beside an item, and speech bubbles with the wishes of piggies. Prices, end times
 * and purchases come from ItemOffer, which is built anew from the state of the item whenever it is
 * needed. BottomPanel redraws itself in Refresh() when the board or the selection signals a
 * change; its update in each frame handles just time and price, and falls back to Refresh() when
 * an offer has come or gone. Between calls, items are remembered by RuntimeId, not by pointer.
 */
#include "merge/window/ItemPanel.h"

#include "base/Numbers.h"
#include "engine/motion/Moves.h"
#include "engine/scene/Copy.h"
#include "engine/text/Languages.h"
#include "engine/text/Text.h"
#include "engine/ui/Image.h"
#include "merge/rules/Generators.h"
#include "ui/widgets/TimeStringBuilder.h"

namespace MergeGame {

static std::string TimeUntil(Base::DateTime end, const BoardLogic& board) {
    const Base::TimeSpan remaining = std::max(end - board.Now(), Base::TimeSpan()); // a held bubble bursts later
    return Dodi::GetTimeString(remaining, {.forceShowMinutes = true});
}

/// Returns the remaining time in the form "00:01:58".
static std::string ClockUntil(Base::DateTime end, const BoardLogic& board) {
    // Cut to whole seconds and never below zero. For example, 118 seconds give 118 / 60 % 60 = 1
    // minute and 118 % 60 = 58 seconds.
    const int remaining = std::max(0, static_cast<int>((end - board.Now()).TotalSeconds()));
    const auto twoDigits = [](int number) { return (number < 10 ? "0" : "") + std::to_string(number); };
    return twoDigits(remaining / 3600 % 24) + ":" + twoDigits(remaining / 60 % 60) + ":" + twoDigits(remaining % 60);
}

// --- offers

static std::optional<ItemOffer> OfferFor(const ObjectLogic& item, TimedGeneratorAddon* timed) {
    using enum ItemOffer::Kind;
    // An item that has no cell, or whose cell is still blocked, has nothing for sale here.
    if (!item.Cell || item.Cell->ChildBlocker) return {};
    // The bubble comes before the recharge, so an item with both is offered for popping. The
    // callbacks keep plain pointers to the addons, so an offer must not outlive its item.
    if (auto* bubble = item.Get<BubbleAddon>(); bubble && bubble->IsBubbled())
        return ItemOffer{Bubble, bubble->GetBubblePoppingPrice(), [bubble] { return bubble->PopBubble(); },
                         bubble->BubbleFinishTime()};
    if (timed && timed->CooldownActive())
        return ItemOffer{Recharge, timed->GetCurrentRechargeCost(), [timed] { return timed->Recharge(); },
                         timed->CooldownFinishTime()};
    return {};
}

// Looks at the TimedGeneratorAddon of the item itself, while BesideItem() takes the one that
// FindRecharging() returns.
std::optional<ItemOffer> ItemOffer::For(const ObjectLogic* item) {
    return item ? OfferFor(*item, item->Get<TimedGeneratorAddon>()) : std::nullopt;
}

std::optional<ItemOffer> ItemOffer::BesideItem(const ObjectLogic* item) {
    if (!item) return {};
    // Webs are handled before OfferFor(), which returns nothing for a blocked cell. Their offer
    // has no end, so no timer is shown for it.
    if (item->IsWebbed())
        return ItemOffer{Kind::Web, item->WebRemovePrice(), [item] { return item->Board.TryBuyWeb(*item); }, {}};
    return OfferFor(*item, item->FindRecharging());
}

const char* ItemOffer::Term() const {
    // Indexed by Kind, so the keys must stay in the order Web, Bubble, Recharge.
    static constexpr const char* Terms[] = {"merge_game_remove_web", "merge_game_remove_bubble",
                                            "merge_game_accelerate_spawner"};
    return Terms[static_cast<int>(kind)];
}

// --- the panel

void BottomPanel::Describe(Base::Fields& f) {
    FIELDS(f, itemName, description, timer, icon, buyButton, buyText, price, infoButton, deleteButton, restoreButton,
           targetsRoot, targetTemplate);
}

void BottomPanel::Created() {
    // Both buttons share this handler, as the same call to the control serves deleting and
    // restoring.
    for (const auto& button : {deleteButton, restoreButton})
        connections += button->Clicked.Subscribe([this, isRestoring = button == restoreButton] {
            if (!IsPlaying()) return;
            // Must be stored before the call below, which may remove the item. Without a
            // selection, `deleted` keeps its earlier value, which Refresh() shows as long as the
            // removal can be undone.
            if (const ObjectLogic* item = game->Control().SelectedObject()) deleted = {item->Type, item->Stage()};
            game->Control().OnRemoveButtonPressed();
            if (isRestoring) game->PlaySound("object_delete"); // for deleteButton, the board does it
            Refresh();
        });
    connections += buyButton->Clicked.Subscribe([this] {
        if (!IsPlaying()) return;
        game->Board().Happened.Raise(EventType::BuyBubbleTap, nullptr);
        // The offer is built at the click, so its price and state are current. If there is none
        // any more, nothing is bought and the bank stays closed.
        if (const auto offer = ItemOffer::For(game->Control().SelectedObject()); offer && !offer->buy())
            BankRequested.Raise();
        Refresh();
    });
    connections += infoButton->Clicked.Subscribe([this] {
        if (!IsPlaying()) return;
        const ObjectLogic* const item = game->Control().SelectedObject();
        // Without a selection, the button explains the deleted item, as long as it can be
        // restored.
        if (item || game->Control().CanUndo())
            InfoRequested.Raise(item ? KnownObjectInfo{item->Type, item->Stage()} : deleted);
    });
}

void BottomPanel::Show(MergeController& newGame) {
    game = &newGame;
    // Stops signals of an earlier game from redrawing the panel when Show() is called again.
    gameConnections.Clear();
    gameConnections += game->Control().SelectionChanged.Subscribe([this](const ObjectLogic*) { Refresh(); });
    gameConnections += game->Control().PickedUp.Subscribe([this](const ObjectLogic&) { Refresh(); });
    gameConnections += game->Board().ObjectsStateChanged.Subscribe([this] { Refresh(); });
    gameConnections += game->Board().Changed.Subscribe([this](ObjectLogic&, ItemChange) { Refresh(); });
    // Must come before Refresh(), which calls Appear() if there is something to show. Appear()
    // does nothing while the panel is active.
    Object().SetActive(false);
    Refresh();
}

void BottomPanel::Appear() {
    if (Object().IsActive()) return;
    Object().SetActive(true);
    // It is nearly as wide as the screen, and must not become larger on the way.
    Engine::PopIn(Object(), 0.3f, Object().LocalScale().x).SetEase(Engine::Ease::OutCubic);
}

void BottomPanel::SetButtonsEnabling(const BottomPanelButtonsEnableInfo& info) {
    // Stored for TargetInfo, which the targets read when they are pressed. The four buttons take
    // their flags at once.
    enabled = info;
    deleteButton->SetInteractable(info.Delete);
    restoreButton->SetInteractable(info.Restore);
    infoButton->SetInteractable(info.Info);
    buyButton->SetInteractable(info.Buy);
}

void BottomPanel::ShowTargets(const ObjectLogic* item) {
    const auto* piggy = item ? item->Get<MultiMergeAddon>() : nullptr;
    // Targets in the panel are reused, and just the difference in number is destroyed or copied.
    // Destruction has to be immediate, because the loop below waits for ChildCount() to fall.
    const auto targets = piggy ? piggy->ShownTargets() : std::vector<MultiMergeAddon::MergeTargetStatus>();
    while (targetsRoot->ChildCount() > targets.size()) targetsRoot->Child(0).DestroyNow();
    // Targets that remain still need their connections, so these are cleared only when none is
    // left, and before the next loop adds new ones.
    if (targetsRoot->ChildCount() == 0) clicks.Clear();
    while (targetsRoot->ChildCount() < targets.size())
        clicks +=
            Engine::Copy(*targetTemplate, targetsRoot.Get()).Pressed.Subscribe([this](const KnownObjectInfo& info) {
                if (enabled.TargetInfo) InfoRequested.Raise(info);
            });
    std::size_t i = 0;
    for (TargetItem* target : targetsRoot->GetAllBelow<TargetItem>()) {
        // The loops above have made both numbers equal, so the index stays in range as long as
        // targetsRoot holds nothing but copies of the template.
        const auto& wanted = targets[i++];
        target->Show(game->Board().Config, {wanted.Type, wanted.Stage, wanted.TargetCount}, wanted.MergedCount);
    }
}

const ObjectLogic* BottomPanel::ShownItem() const {
    if (!game->Board().IsMainTutorialCompleted) return nullptr; // hidden during the main tutorial
    // A dragged item takes precedence over the selected one.
    const ObjectLogic* const draggedItem = game->Control().MovingObject();
    return draggedItem ? draggedItem : game->Control().SelectedObject();
}

void BottomPanel::Refresh() {
    if (!IsPlaying()) return;
    const ObjectLogic* const item = ShownItem();
    const auto offer = ItemOffer::For(item);
    const bool isDeleted = game->Control().CanUndo();
    // Without an item, the panel describes the one deleted last. That value counts only while
    // isDeleted is true.
    const KnownObjectInfo info = item ? KnownObjectInfo{item->Type, item->Stage()} : deleted;
    icon->Object().SetActive(item || isDeleted);
    if (item || isDeleted) icon->Show(game->Board().Config, info.type, info.stage);
    // The new id is stored and compared with the old one in one step, so the icon pulses for a
    // different item but not when the same one is redrawn.
    if (const int id = item ? item->RuntimeId : -1; std::exchange(shownItem, id) != id) Engine::Pulse(icon->Object());
    if (item) {
        itemName->SetText(Engine::Translate(item->Skin().itemNameKey));
        const auto* timed = item->Get<TimedGeneratorAddon>();
        // A Recharge offer exists only for an item with a TimedGeneratorAddon, so `timed` is not
        // null where isResting is true.
        const bool isResting = offer && offer->kind == ItemOffer::Kind::Recharge;
        const std::string descriptionKey =
            isResting ? timed->CooldownDescriptionKey() : item->Skin().itemDefaultDescriptionKey;
        // A key of the item's own wins. The general texts follow in order of precedence: a bubbled
        // item of the final stage is described as bubbled.
        description->SetText(Engine::Translate(!descriptionKey.empty()   ? descriptionKey
                                               : item->IsBubbled()       ? "merge_game_bubbled_item"
                                               : item->IsFinalStage()    ? "merge_item_is_last"
                                               : item->Get<MergeAddon>() ? "merge_item_merges"
                                                                         : "merge_game_generator_description"));
    } else {
        // If the chain can't be found, the name falls back to the prompt to tap an item.
        const ObjectStagesConfig* const chain = game->Board().Config.Find(deleted.type);
        itemName->SetText(Engine::Translate(
            isDeleted && chain ? chain->GetSkinsData(deleted.stage, game->Board().Config.SkinType).itemNameKey
                               : "merge_game_tap_an_item"));
        description->SetText(
            Engine::Translate(isDeleted ? "merge_game_removed_item_title_undo" : "merge_game_tap_an_item_tip"));
    }
    // Refresh() never hides the panel. When nothing is selected later, it stays open with the
    // prompt to tap an item.
    if (item || isDeleted) Appear();
    ShowTargets(item);
    buyButton->Object().SetActive(offer.has_value());
    if (offer) buyText->SetText(Engine::Translate(offer->Term()));
    // The contents of boxes are still a secret.
    const bool isOpen = item && (!item->Cell->ChildBlocker || item->IsWebbed());
    // Stays null if there is neither an open item nor a deleted one, which also hides the info
    // button.
    const ObjectStagesConfig* const chain = isOpen || isDeleted ? game->Board().Config.Find(info.type) : nullptr;
    infoButton->Object().SetActive(chain && chain->Stages[std::size_t(info.stage)].showInChainsPopup);
    const bool canBeDeleted = item && item->CanBeDeleted();
    deleteButton->Object().SetActive(canBeDeleted);
    // While an item is shown, its own buttons take precedence and restoring is not offered.
    restoreButton->Object().SetActive(isDeleted && !item);
    // An item for sale already has a place for the bin, which must not appear below the finger that has paid.
    deleteButton->Object().Parent()->SetActive(canBeDeleted || isDeleted || offer);
    // Must come after buyButton has been switched: ShowTimeAndPrice() calls Refresh() if button
    // and offer disagree, and the two would call each other without end.
    ShowTimeAndPrice();
}

void BottomPanel::ShowTimeAndPrice() {
    if (!IsPlaying()) return;
    const auto offer = ItemOffer::For(ShownItem());
    if (buyButton->Object().IsActive() != offer.has_value()) return Refresh(); // a recharge has ended
    if (offer) ShowCost(*price, offer->price, offer->kind == ItemOffer::Kind::Bubble);
    timer->Object().SetActive(offer && offer->end);
    if (offer && offer->end) timer->SetText(TimeUntil(*offer->end, game->Board()));
}

// --- the bubble

void ItemBubble::Describe(Base::Fields& f) { FIELDS(f, body, pointer, header, skipText, price, timer, buyButton); }

void ItemBubble::Created() {
    body->SetActive(false);
    // FitIntoWindow() moves the body, so its original place has to be saved before that.
    restPosition = body->LocalPosition();
    connections += buyButton->Clicked.Subscribe([this] {
        // Looked up again by its id, because the item may have gone since the bubble was last
        // placed. BesideItem() accepts null and then returns no offer.
        const ObjectLogic* const item = FindShownItem();
        const auto offer = ItemOffer::BesideItem(item);
        if (!offer) return;
        if (offer->kind == ItemOffer::Kind::Bubble) item->Board.Happened.Raise(EventType::BuyBubbleTap, nullptr);
        if (!offer->buy()) BankRequested.Raise();
    });
}

const ObjectLogic* ItemBubble::FindShownItem() const {
    return game && game->GameStarted() ? game->Board().GetObjectById(shownItem) : nullptr;
}

void ItemBubble::FitIntoWindow() {
    constexpr float Corner = 60, MinTextWidth = 267, TextMargins = 52, ButtonMargins = 48, Margin = 15;
    // A text 200 wide is raised to 267, which makes the button 319 and the body 367 wide.
    const float textWidth = std::max(skipText->PreferredSize().x, MinTextWidth);
    skipText->Object().Rectangle()->SetWidth(textWidth);
    buyButton->Object().Rectangle()->SetWidth(textWidth + TextMargins);
    body->Rectangle()->SetWidth(textWidth + TextMargins + ButtonMargins);
    // Read after the new widths are set, as the limits below depend on the size of the body.
    const Base::Rect windowRect = Object().Parent()->Rectangle()->OwnRect(), bubbleRect = body->Rectangle()->OwnRect();
    const Base::Vector3 position = Object().LocalPosition();
    const float halfWidth = bubbleRect.width / 2 + Margin;
    // In a window from -500 to 500, a body 400 wide has halfWidth 215. An item at x = 400 is
    // clamped to 285, so offsetX is -115. The inner max keeps the limits in order when the window
    // is narrower than the bubble, as std::clamp requires.
    const float offsetX = std::clamp(position.x, windowRect.x + halfWidth,
                                     std::max(windowRect.x + halfWidth, windowRect.Max().x - halfWidth)) -
                          position.x;
    // Never positive: the body is lowered if it would pass the upper edge, and otherwise keeps its
    // height.
    const float offsetY = std::min(0.0f, windowRect.Max().y - bubbleRect.height / 2 - (position.y + restPosition.y));
    body->SetLocalPosition({offsetX, restPosition.y + offsetY, 0});
    const Base::Vector3 pointerPosition = pointer->LocalPosition();
    // The pointer moves against the body to stay at the item. In the example above it moves by
    // +115, within the limit of 400 / 2 - 60 = 140, which keeps it off the corners.
    const float maxPointerOffset = bubbleRect.width / 2 - Corner;
    pointer->SetLocalPosition(
        {std::clamp(-offsetX, -maxPointerOffset, maxPointerOffset), pointerPosition.y, pointerPosition.z});
}

void ItemBubble::Hide() {
    // An old id below zero means that the bubble is hidden already, so repeated calls change
    // nothing.
    if (std::exchange(shownItem, -1) >= 0) SetVisible(*body, false);
}

void ItemBubble::Follow(MergeController& newGame, const ObjectLogic* item, Base::Vector3 position) {
    game = &newGame;
    const auto offer = ItemOffer::BesideItem(item);
    if (!offer) return Hide();
    // Repeated calls for the same item just update texts and position, without showing the body
    // again.
    if (std::exchange(shownItem, item->RuntimeId) != item->RuntimeId) SetVisible(*body, true);
    Object().SetPosition(position);
    const bool isWeb = offer->kind == ItemOffer::Kind::Web;
    header->Object().SetActive(isWeb);
    if (isWeb) header->SetText(Engine::Translate("merge_tooltip_web"));
    skipText->SetText(Engine::Translate(offer->Term()));
    ShowCost(*price, offer->price);
    timer->Object().SetActive(offer->end.has_value());
    if (offer->end) timer->SetText(ClockUntil(*offer->end, item->Board));
    // Comes last, because it reads the position and the width of the text that were set above.
    FitIntoWindow();
}

// --- piggies

void PiggyBubble::Describe(Base::Fields& f) { FIELDS(f, firstWish, secondWish); }

void PiggyBubble::Show(const ObjectLogic& piggy, PiggySpeech speech) {
    // A tween starts only when the speech changes, so calling this repeatedly doesn't restart it.
    // The old one is killed first, as both would scale the same object.
    if (std::exchange(shownSpeech, speech) != speech) {
        speechTween.Kill();
        speechTween = speech.isEnding ? Engine::ScaleTo(Object(), {0, 0, 1}, PiggySpeech::EndingSeconds)
                                            .SetEase(Engine::Ease::InBack)
                                            .TieTo(Object())
                                      : Engine::PopIn(Object()).TieTo(Object());
    }
    std::vector<std::shared_ptr<Engine::Sprite>> icons;
    // A full target leaves a null in its place, so the other wish keeps its own image.
    for (const auto& target : piggy.Get<MultiMergeAddon>()->ShownTargets())
        icons.push_back(target.IsFull() ? nullptr : IconOf(piggy.Board.Config, target.Type, target.Stage));
    // Missing wishes become null, which hides their images, and anything beyond two is dropped.
    icons.resize(2);
    for (const auto& image : {firstWish, secondWish}) {
        // The comparison gives index 0 for firstWish and 1 for secondWish.
        const auto& icon = icons[image == secondWish];
        image->Object().SetActive(icon != nullptr);
        image->SetSprite(icon);
    }
}

void PiggyBubbles::Follow(const MergeController& game) {
    constexpr float Ears = 0.5f; // distance from the middle of the piggy
    // Bubbles that are still needed move from the old map to the new one. What remains in the old
    // map belongs to piggies that are gone, busy, silent or without a view, and is destroyed at
    // the end.
    auto oldBubbles = std::exchange(bubbles, {});
    for (auto& piggy : game.Board().ObjectsList()) {
        const PiggySpeech speech = piggy->Busy ? PiggySpeech() : game.Pigs().SpeechOf(*piggy);
        const ObjectView* const view = speech ? game.View().ViewOf(*piggy) : nullptr;
        if (!view) continue;
        // extract() removes the entry from the old map, so the last loop doesn't destroy a bubble
        // that is in use again.
        const auto existing = oldBubbles.extract(piggy->RuntimeId);
        auto& bubble = bubbles[piggy->RuntimeId];
        bubble = existing ? existing.mapped() : Engine::Ref(&Engine::Copy(*bubbleTemplate, &Object()));
        bubble->Show(*piggy, speech);
        bubble->Object().SetPosition(ToWindowPosition(game, *this, view->Object().LocalToWorld({0, Ears, 0})));
    }
    for (const auto& [id, bubble] : oldBubbles) bubble->Object().Destroy();
}

void PiggyBubbles::Hide() {
    // The exchange leaves an empty map, so the next Follow() makes new copies instead of reusing
    // destroyed bubbles.
    for (const auto& [id, bubble] : std::exchange(bubbles, {})) bubble->Object().Destroy();
}

} // namespace MergeGame

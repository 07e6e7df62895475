/*
 * Runs the card album of a merge event and the windows that show its cards large. Each collection
 * makes its card views from the config and sorts them into an upper and a lower row whenever
 * UpdateStatus() runs; the event holds what is collected, and the views only display it.
 * MergeCardsWindow makes its own copies of the cards, moves them from album positions that the
 * caller supplies, and brings them back or fades them out. Its routines wait for clips and tweens,
 * and missing clips are replaced or skipped so that the flow still reaches Finish(). Cards and
 * collections are identified by the address of their config, so these objects must stay in place
 * while views exist.
 */
#include "features/merge/MergeAlbum.h"

#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/drawing/Sprite.h"
#include "engine/motion/Animations.h"
#include "engine/motion/Moves.h"
#include "engine/particles/ParticleEffect.h"
#include "engine/scene/Copy.h"
#include "engine/sound/Haptics.h"
#include "engine/text/Languages.h"
#include "engine/text/Text.h"
#include "engine/time/Ask.h"
#include "engine/ui/Button.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"
#include "engine/ui/LayoutGroup.h"
#include "engine/ui/LayoutPart.h"
#include "engine/ui/UiMoves.h"
#include "sdk/effects/DynamicObjectMovement.h"
#include "ui/frames/UiManager.h"
#include "widgets/Effects.h"
#include "widgets/ScreenTitle.h"

#include <algorithm>
#include <span>

namespace Dodi {

using Base::Vector3;
using Engine::App;
using Engine::Ease;

// --- a card

void MergeCollectionCard::Describe(Base::Fields& f) {
    FIELDS(f, cardImage, collectedBorder, background, ground, shadows, nameText, button, groupActiveOverlay);
}

void MergeCollectionCard::Created() {
    connections += button->Clicked.Subscribe([this] { Pressed.Raise(); });
}

// The index is the distance of `config` from the start of the group's cards, so `config` must
// point into that very array, not to a copy. The fifth card has index 4, and 4 % 3 gives column 1,
// the middle.
int MergeCollectionCard::Column() const {
    constexpr int CardsPerRow = 3;
    return static_cast<int>(config - group->Cards.data()) % CardsPerRow;
}

void MergeCollectionCard::SetAway(bool isAway) const { Engine::FadeTo(*ground, isAway ? 0 : 1, 0.1f); }

MergeCollectionCard* MergeCollectionCard::Make(const CardsGroupConfig& group, const CardConfig& card,
                                               Engine::SceneObject& parent) {
    const auto shirt = App().content.Load<MergeCollectionCard>(group.GetCardShirt(card.Rarity));
    if (!shirt) return nullptr;
    MergeCollectionCard& view = Engine::Copy(*shirt, &parent);
    // Both pointers must be set before the loop over the shadows below, because Column() reads
    // them.
    view.group = &group;
    view.config = &card;
    view.cardImage->SetSprite(App().content.Load<Engine::Sprite>(card.Image));
    view.nameText->SetText(Engine::Translate(card.NameKey));
    for (std::size_t i = 0; i < view.shadows.size(); ++i)
        view.shadows[i]->SetActive(static_cast<int>(i) == view.Column());
    return &view;
}

void MergeCollectionCard::SetStatus(bool isCollected) const {
    collectedBorder->SetActive(isCollected);
    background->SetActive(!isCollected);
}

// Effects below inactive objects are included, so that a hidden overlay can be stopped, too.
void MergeCollectionCard::SetCurrentGroupActive(bool isActive) const {
    for (auto* effect : groupActiveOverlay->GetAllBelow<Engine::ParticleEffect>(Engine::Inactive::Too)) {
        if (isActive)
            effect->Play(false);
        else
            effect->Stop();
    }
}
void MergeCollectionCard::SetPressable(bool isPressable) const { button->SetEnabled(isPressable); }
// The active front is the only record of the status in the view, so the answer is that of the last
// SetStatus() and not a fresh look at the event.
bool MergeCollectionCard::IsCollected() const { return collectedBorder->IsActive(); }

// --- a collection

void MergeCardsGroupBackground::Initialize(const CardsGroupConfig& group) const {
    for (const auto& label : collectionName) label->SetText(Engine::Translate(group.NameKey));
}

void MergeCollectionCardsGroup::Describe(Base::Fields& f) {
    FIELDS(f, backgroundContainer, upperRow, lowerRow, activeCollectionOverlay, newCardSlots, changeCardsRowAnimation,
           changeCardsRowAnimationDuration, cardFlyFinishAnimations);
}

void MergeCollectionCardsGroup::Initialize(const EventInstance& newEvent, const CardsGroupConfig& newGroup) {
    event = &newEvent;
    group = &newGroup;
    if (const auto original = App().content.Load<Engine::SceneObject>(group->Background))
        if (const auto* background =
                Engine::Copy(*original, backgroundContainer.Get()).Get<MergeCardsGroupBackground>())
            background->Initialize(*group);
    // All cards start in the lower row; UpdateStatus() distributes them. A card without a template
    // is left out, so `cards` can be shorter than the list in the config.
    for (const CardConfig& card : group->Cards) {
        auto* const view = MergeCollectionCard::Make(*group, card, *lowerRow);
        if (!view) continue;
        view->SetStatus(event->IsCardCollected(*group, card));
        view->Pressed.Subscribe([this, view] { Pressed.Raise(*view); }).Release();
        cards.emplace_back(view);
    }
}

// With six cards, the first three decide. With fewer than two cards the first half is empty, which
// counts as complete, so the result is false.
bool MergeCollectionCardsGroup::IsFirstRow() const {
    const auto half = group->Cards.begin() + std::ssize(group->Cards) / 2;
    return !std::all_of(group->Cards.begin(), half,
                        [this](const CardConfig& card) { return event->IsCardCollected(*group, card); });
}

void MergeCollectionCardsGroup::UpdateStatus(bool isExpanded) {
    const bool isFirstRow = IsFirstRow(), isCurrent = group == event->CurrentCardsGroup();
    upperRow->SetActive(isExpanded); // effects start only if they are visible
    for (std::size_t i = 0; i < cards.size(); ++i) {
        const bool isCollected = event->IsCardCollected(*group, *cards[i]->Card());
        cards[i]->SetStatus(isCollected);
        cards[i]->SetCurrentGroupActive(isExpanded && isCurrent);
        cards[i]->SetPressable(isCollected || !isExpanded); // a touch of any card opens the closed album
        // With six cards, card 1 is in the lower row while the first half is being filled: (1 < 3)
        // == true. Card 4 is then in the upper row. When the first half is complete, `isFirstRow`
        // is false and the two change places.
        const bool isLower = (i < cards.size() / 2) == isFirstRow;
        cards[i]->Object().SetParent((isLower ? lowerRow : upperRow).Get(), Engine::Keep::Local);
        // Cards are visited in the order of the config, and each goes to the end of its row. So
        // both rows stay sorted even after cards have changed rows.
        cards[i]->Object().SetAsLastSibling();
    }
    const bool glows = isExpanded && isCurrent;
    for (const auto& effect : activeCollectionOverlay)
        if (effect) {
            if (glows)
                effect->Play(false);
            else
                effect->Stop();
        }
    // The closed album keeps just the current collection visible, the open one shows them all.
    Object().SetActive(isExpanded || isCurrent);
}

float MergeCollectionCardsGroup::UpperRowHeight() const {
    return upperRow->Rectangle()->Height() + Object().Get<Engine::ColumnLayout>()->Spacing();
}

MergeCollectionCard* MergeCollectionCardsGroup::Find(const CardConfig& card) const {
    // Compares addresses, so a copy of a card's config is not found.
    const auto found = std::ranges::find(cards, &card, [](auto& view) { return view->Card(); });
    return found == cards.end() ? nullptr : found->Get();
}

/// Plays the clip for a column. Returns false if it is missing.
static bool PlayColumnClip(Engine::SceneObject& object, std::span<const std::shared_ptr<const Engine::Clip>> clips,
                           std::string_view name, int column) {
    // A negative column turns into a huge index here, so the range check below rejects it as well.
    const auto index = static_cast<std::size_t>(column);
    if (index >= clips.size() || !clips[index]) return false;
    auto& player = object.GetOrAdd<Engine::ClipPlayer>();
    const std::string clipName = Base::Format("{0} {1}", name, column);
    // The name contains the column, such as "show 2", so one player can hold the clips of several
    // columns. Each is added once and found again on later calls.
    if (!player.Has(clipName)) player.Add(clipName, clips[index]);
    player.Play(clipName);
    player.ApplyFields();
    return true;
}

/// Restores the state before the last clip.
static void Rewind(Engine::SceneObject& object) {
    if (auto* const player = object.Get<Engine::ClipPlayer>()) player->Rewind();
}

/// The clip moves copies of the new cards; UpdateStatus() then puts the real ones in their place.
Engine::Routine MergeCollectionCardsGroup::PlayChangeCardsRowAnimation() {
    const Engine::Ref<Engine::ClipPlayer> arrival = Object().Get<Engine::ClipPlayer>(); // of the last card
    // The landing clip plays on this same object. Starting the row clip earlier would cut the
    // landing short.
    co_await Engine::Until([arrival] { return !arrival || !arrival->IsPlaying(); });
    const std::size_t secondHalf = group->Cards.size() / 2;
    for (std::size_t i = 0; i < newCardSlots.size(); ++i) {
        while (newCardSlots[i]->ChildCount() > 0) newCardSlots[i]->Child(0).DestroyNow();
        // With six cards, slot 0 gets card 3, slot 1 card 4 and slot 2 card 5. Slots beyond the
        // last card stay empty.
        if (secondHalf + i >= group->Cards.size()) continue;
        const auto* const card = MergeCollectionCard::Make(*group, group->Cards[secondHalf + i], *newCardSlots[i]);
        if (card) card->SetStatus(false);
    }
    PlaySound("UI_journal_open");
    App().haptics.Play(Engine::Haptic::Selection);
    const bool isShown = PlayColumnClip(Object(), {&changeCardsRowAnimation, 1}, "row", 0);
    // The wait follows the configured time, not the clip, so the two should be kept in step. It
    // also takes place if the clip is missing.
    co_await Engine::Seconds(changeCardsRowAnimationDuration);
    // Undoes what the clip has moved before the real cards change rows; otherwise they would
    // appear in the shifted layout.
    if (isShown) Rewind(Object());
    UpdateStatus(false);
}

void MergeCollectionCardsGroup::PlayCardFlyFinishAnimation(int column) {
    PlayColumnClip(Object(), cardFlyFinishAnimations, "arrival", column);
}

// --- a card that is new

void MergeRewardAnimatedCard::Describe(Base::Fields& f) {
    FIELDS(f, flipAnimations, returnAnimations, cardContainer, moveBeginPoint, moveEndPoint);
    // The clips call these methods by name, so the strings must match the events in the clips.
    f.Action<&MergeRewardAnimatedCard::OnAnimationFlipped>("OnAnimationFlipped", this);
    f.Action<&MergeRewardAnimatedCard::OnFlyFinish>("OnFlyFinish", this);
    f.Action<&MergeRewardAnimatedCard::OnAnimationCompleted>("OnAnimationCompleted", this);
}

void MergeRewardAnimatedCard::PlayFlipAnimation(MergeCollectionCard& newCard, Vector3 from,
                                                std::function<void()> onCompleted) {
    card = &newCard;
    // Drops the callback of an earlier return, so that an arrival event in the flip clip can't
    // report a landing.
    arrivedCallback = {};
    moveBeginPoint->SetPosition(from);
    moveEndPoint->SetLocalPosition({});
    Play(flipAnimations, "flip", std::move(onCompleted));
}

void MergeRewardAnimatedCard::PlayReturnAnimation(Vector3 to, std::function<void()> onCompleted,
                                                  std::function<void()> onArrived) {
    // Works on the card that PlayFlipAnimation() has stored, so that must have been called first.
    // The end points swap roles: the start is now this object's own place, the end a position in
    // the world.
    arrivedCallback = std::move(onArrived);
    moveBeginPoint->SetLocalPosition({});
    moveEndPoint->SetPosition(to);
    Play(returnAnimations, "return", std::move(onCompleted));
}

void MergeRewardAnimatedCard::Play(const Clips& clips, const char* name, std::function<void()> onCompleted) {
    // Stored before the clip is tried, because without a clip all three events run at once, in the
    // order flip, arrival, completion. The window waits for the completion and would otherwise
    // never go on.
    completedCallback = std::move(onCompleted);
    if (PlayColumnClip(Object(), clips, name, card->Column())) return;
    OnAnimationFlipped();
    OnFlyFinish();
    OnAnimationCompleted();
}

void MergeRewardAnimatedCard::OnAnimationFlipped() {
    if (card) card->SetStatus(true);
}

void MergeRewardAnimatedCard::OnFlyFinish() {
    // The callback is taken out before the call. A repeated event then does nothing, and a
    // callback that starts another animation can store a new one without losing it.
    if (const auto callback = std::exchange(arrivedCallback, {})) callback();
}

void MergeRewardAnimatedCard::OnAnimationCompleted() {
    if (const auto callback = std::exchange(completedCallback, {})) callback();
}

// --- cards, large

void MergeCardsWindow::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    FIELDS(f, title, collectionName, cardsRoot, animatedCard, touchButton, tapToContinue, backdrop, cardScale,
           cardMoveDuration, cardShowDuration, rowFallDelayPerCard, rowFallDurationPerCard, moveCurve, scaleCurve,
           rowFallEase, showCardsAnimations, hideCardsAnim, showWindowAnim, hideWindowAnim, fadeInFadeOutDuration);
}

void MergeCardsWindow::Open(UiManager& ui, Content content) {
    // A start position decides first, the number of cards only after that. So a new card gets the
    // reward window in any case.
    const char* const name = content.from               ? "MergeCardRewardWindow"
                             : content.cards.size() > 1 ? "MergeCollectionCompletedScreen"
                                                        : "MergeCardPreviewWindow";
    ui.Popups->Show(name, [content = std::move(content)](BaseFrame* frame) {
        if (auto* window = dynamic_cast<MergeCardsWindow*>(frame))
            window->Show(content);
        else if (content.onClosed)
            content.onClosed();
    });
}

void MergeCardsWindow::OnInitialize() {
    connections += touchButton->Clicked.Subscribe([this] { Close(); });
}

void MergeCardsWindow::Show(Content newContent) {
    content = std::move(newContent);
    // Needs a group and at least one card. Only the counts are compared: as many cards as the
    // group has are treated as the whole collection.
    const bool isCollection = content.cards.size() == content.group->Cards.size();
    title->Localize(content.titleTerm.empty() ? content.cards.front()->NameKey : content.titleTerm);
    title->PlayAppearAnimation();
    collectionName->SetText(isCollection ? Engine::Translate(content.group->NameKey) : "");
    views.clear();
    Engine::SceneObject& parent = content.from ? animatedCard->CardContainer() : *cardsRoot;
    // Both containers are emptied, whichever is used now, since the window may still hold the
    // cards and markers of an earlier use.
    for (Engine::SceneObject* container : {cardsRoot.Get(), &animatedCard->CardContainer()})
        while (container->ChildCount() > 0) container->Child(0).DestroyNow();
    backdrop->SetAlpha(0);
    if (tapToContinue) tapToContinue->SetLocalScale(Vector3::Zero);
    if (content.from) Engine::FadeTo(*backdrop, 1, cardMoveDuration).TieTo(Object());
    for (const CardConfig* card : content.cards) {
        auto* const view = MergeCollectionCard::Make(*content.group, *card, parent);
        if (!view) return Finish();
        // A new card starts with its back up, and the flip clip turns it over. Other cards show
        // their front from the beginning.
        view->SetStatus(!content.from);
        view->SetCurrentGroupActive(false);
        view->SetAway(true);
        // Invisible until ShowCards() has waited a frame for the layout and knows the final
        // places.
        if (!content.from) view->Object().SetLocalScale(Vector3::Zero);
        view->Pressed.Subscribe([this] { Close(); }).Release();
        views.emplace_back(view);
    }
    // A complete collection can be closed while its cards are still arriving.
    SetReady(isCollection); // a single card must arrive first
    PlaySound(content.from ? "ui_meta_roulette_reward" : views.size() > 1 ? "Ticket_appear" : "ui_meta_tab_switch");
    StartRoutine(content.from ? PresentNewCard() : ShowCards());
}

bool MergeCardsWindow::PlayShowClip(MergeCollectionCard& card, Vector3 from) {
    auto& movement = card.Object().GetOrAdd<Modules::General::DynamicObjectMovement>();
    const auto addMarker = [this](Vector3 position) {
        Engine::SceneObject& marker = cardsRoot->AddChild("Mark");
        // The marker shares the container with the cards; if the layout counted it, the cards
        // would shift.
        marker.GetOrAdd<Engine::LayoutElement>().SetIgnored(true);
        marker.SetPosition(position);
        return &marker;
    };
    movement.moveBeginPoint = addMarker(from);
    // The card's present place becomes the end of its path, so this must run before the card is
    // moved to its start.
    movement.moveEndPoint = addMarker(card.Object().Position());
    movement.needUpdate = PlayColumnClip(card.Object(), showCardsAnimations, "show", card.Column());
    return movement.needUpdate;
}

/// Lets the cards appear. The lower row of a collection falls in, one card after the other.
Engine::Routine MergeCardsWindow::ShowCards() {
    co_await Engine::NextFrame(); // the layout has placed the cards by now
    // Cancels the scale of the container: at 1.25, cards start with 0.8 and so have the size 1 in
    // its parent. A single card ends at `cardScale`, cards of a collection at 1.
    const float startScale = 1 / cardsRoot->LocalScale().x, endScale = views.size() == 1 ? cardScale : 1;
    Engine::Sequence sequence = Engine::NewSequence();
    sequence.Insert(0, Engine::FadeTo(*backdrop, 1, fadeInFadeOutDuration));
    for (std::size_t i = 0; i < views.size(); ++i) {
        Engine::SceneObject& card = views[i]->Object();
        // Read before the card is moved. The layout must then ignore the card, or it would pull it
        // back to its place during the flight.
        const Vector3 target = card.LocalPosition();
        const Vector3 from = content.positionOf(*content.cards[i]);
        card.GetOrAdd<Engine::LayoutElement>().SetIgnored(true);
        card.SetLocalScale(Vector3::One * startScale);
        const bool isFalling = i >= 3;
        // With the default delay of 0.1 s, card 3 falls at 0, card 4 at 0.1 and card 5 at 0.2 s.
        // The upper row starts at 0, too.
        const float delay = isFalling ? rowFallDelayPerCard * static_cast<float>(i - 3) : 0,
                    seconds = isFalling ? rowFallDurationPerCard : cardMoveDuration;
        sequence.Insert(delay, Engine::ScaleTo(card, Vector3::One * endScale, seconds).SetEase(scaleCurve));
        // The clip replaces only the movement; the scaling above applies in both cases. Without a
        // clip, the card takes the simple move below.
        if (views.size() > 1 && !isFalling && PlayShowClip(*views[i], from)) continue;
        card.SetPosition(from);
        sequence.Insert(delay, Engine::MoveLocalTo(card, target, seconds).SetEase(isFalling ? rowFallEase : moveCurve));
    }
    // Kept so that Close() can stop the arrival halfway.
    appearance = sequence.TieTo(Object());
    if (content.onCardsLeft) content.onCardsLeft();
    co_await appearance;
    SetReady(true);
    if (tapToContinue) Engine::PopIn(*tapToContinue);
}

/// Shows a new card without waiting for a touch: it appears, turns over, stays for a moment and flies to the album.
Engine::Routine MergeCardsWindow::PresentNewCard() {
    MergeCollectionCard& card = *views.front();
    PlayColumnClip(Object(), {&showWindowAnim, 1}, "come", 0);
    // Resumes when the animation calls `done`, which also happens if its clip is missing.
    co_await Engine::Ask<>([&](auto done) { animatedCard->PlayFlipAnimation(card, *content.from, done); });
    App().haptics.Play(Engine::Haptic::Selection);
    co_await Engine::Seconds(cardShowDuration);
    PlaySound("ui_meta_shop_items_appear_slide");
    Engine::FadeTo(*backdrop, 0, cardMoveDuration).TieTo(Object());
    PlayColumnClip(Object(), {&hideWindowAnim, 1}, "leave", 0);
    co_await Engine::Ask<>([&](auto done) {
        // The position is asked for only now, so the card flies to where its place in the album is
        // at this moment.
        animatedCard->PlayReturnAnimation(content.positionOf(*content.cards.front()), done, content.onLanded);
    });
    Finish();
}

Engine::Routine MergeCardsWindow::ReturnCards() {
    constexpr float CollectionSeconds = 1.4f;
    // The same scale with which ShowCards() starts the cards, so a single card returns at its
    // album size.
    const float albumScale = 1 / cardsRoot->LocalScale().x;
    const bool isCollection = views.size() > 1;
    if (isCollection) PlayColumnClip(Object(), {&hideCardsAnim, 1}, "leave", 0);
    Engine::Sequence sequence = Engine::NewSequence();
    sequence.Insert(0, Engine::FadeTo(*backdrop, 0, isCollection ? CollectionSeconds : fadeInFadeOutDuration));
    for (std::size_t i = 0; i < views.size(); ++i) {
        Engine::SceneObject& card = views[i]->Object();
        views[i]->SetAway(false);
        if (isCollection) { // the album still has these cards in place
            sequence.Insert(0, Engine::FadeTo(card.GetOrAdd<Engine::CanvasGroup>(), 0, CollectionSeconds));
            continue;
        }
        // The album position is in the world, hence MoveTo() and not the local move of
        // ShowCards(). With the default times the card lands after 0.3 s, but the window closes
        // only when the backdrop has faded after 1 s.
        sequence.Insert(
            0, Engine::MoveTo(card, content.positionOf(*content.cards[i]), cardMoveDuration).SetEase(moveCurve));
        sequence.Insert(0, Engine::ScaleTo(card, {albumScale, albumScale, 1}, cardMoveDuration).SetEase(scaleCurve));
    }
    co_await sequence.TieTo(Object());
    Finish();
}

void MergeCardsWindow::SetReady(bool newIsReady) {
    isReady = newIsReady;
    for (const auto& view : views) view->SetPressable(isReady);
}

void MergeCardsWindow::Close() {
    if (!isReady) return;
    // Blocks further touches, which would start a second return.
    SetReady(false);
    PlaySound(views.size() > 1 ? "ui_winScreen_cashFlow" : "ui_meta_click_close");
    // Must come before the new routine is started, or that would be stopped as well. If
    // ShowCards() went on, it would make the window ready again during the return.
    StopRoutines(); // the cards may still be arriving
    appearance.Kill();
    StartRoutine(ReturnCards());
    if (content.onClosing) content.onClosing();
}

void MergeCardsWindow::Finish() {
    // Taken out first, so it is called once at most and survives if the content is replaced. It
    // runs last, when the frame is hidden and the window's clip is undone, so it may open the next
    // window.
    const auto onClosed = std::exchange(content.onClosed, {});
    Ui().HideActiveFrame(*this);
    Rewind(Object());
    if (onClosed) onClosed();
}

} // namespace Dodi

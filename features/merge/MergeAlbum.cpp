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

int MergeCollectionCard::PlaceInRow() const {
    constexpr int InRow = 3;
    return static_cast<int>(shown - group->Cards.data()) % InRow;
}

void MergeCollectionCard::SetAway(bool isAway) const { Engine::FadeTo(*ground, isAway ? 0 : 1, 0.1f); }

MergeCollectionCard* MergeCollectionCard::Make(const CardsGroupConfig& group, const CardConfig& card,
                                               Engine::SceneObject& place) {
    const auto shirt = App().content.Load<MergeCollectionCard>(group.GetCardShirt(card.Rarity));
    if (!shirt) return nullptr;
    MergeCollectionCard& made = Engine::Copy(*shirt, &place);
    made.group = &group;
    made.shown = &card;
    made.cardImage->SetSprite(App().content.Load<Engine::Sprite>(card.Image));
    made.nameText->SetText(Engine::Translate(card.NameKey));
    for (std::size_t i = 0; i < made.shadows.size(); ++i)
        made.shadows[i]->SetActive(static_cast<int>(i) == made.PlaceInRow());
    return &made;
}

void MergeCollectionCard::SetStatus(bool isCollected) const {
    collectedBorder->SetActive(isCollected);
    background->SetActive(!isCollected);
}

void MergeCollectionCard::SetCurrentGroupActive(bool isActive) const {
    for (auto* effect : groupActiveOverlay->GetAllBelow<Engine::ParticleEffect>(Engine::Inactive::Too))
        isActive ? effect->Play(false) : effect->Stop();
}
void MergeCollectionCard::SetPressable(bool isPressable) const { button->SetEnabled(isPressable); }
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
    if (const auto own = App().content.Load<Engine::SceneObject>(group->Background))
        if (const auto* named = Engine::Copy(*own, backgroundContainer.Get()).Get<MergeCardsGroupBackground>())
            named->Initialize(*group);
    for (const CardConfig& card : group->Cards) {
        auto* const view = MergeCollectionCard::Make(*group, card, *lowerRow);
        if (!view) continue;
        view->SetStatus(event->IsCardCollected(*group, card));
        view->Pressed.Subscribe([this, view] { Pressed.Raise(*view); }).Release();
        cards.emplace_back(view);
    }
}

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
        const bool isLower = (i < cards.size() / 2) == isFirstRow;
        cards[i]->Object().SetParent((isLower ? lowerRow : upperRow).Get(), Engine::Keep::Local);
        cards[i]->Object().SetAsLastSibling();
    }
    const bool glows = isExpanded && isCurrent;
    for (const auto& effect : activeCollectionOverlay)
        if (effect) glows ? effect->Play(false) : effect->Stop();
    Object().SetActive(isExpanded || isCurrent);
}

float MergeCollectionCardsGroup::UpperRowHeight() const {
    return upperRow->Rectangle()->Height() + Object().Get<Engine::ColumnLayout>()->Spacing();
}

MergeCollectionCard* MergeCollectionCardsGroup::Find(const CardConfig& card) const {
    const auto own = std::ranges::find(cards, &card, [](auto& view) { return view->Card(); });
    return own == cards.end() ? nullptr : own->Get();
}

/// Plays the clip for a column. Returns false if it is missing.
static bool PlayFor(Engine::SceneObject& object, std::span<const std::shared_ptr<const Engine::Clip>> clips,
                    std::string_view name, int placeInRow) {
    const auto index = static_cast<std::size_t>(placeInRow);
    if (index >= clips.size() || !clips[index]) return false;
    auto& player = object.GetOrAdd<Engine::ClipPlayer>();
    const std::string own = Base::Format("{0} {1}", name, placeInRow);
    if (!player.Has(own)) player.Add(own, clips[index]);
    player.Play(own);
    player.Show();
    return true;
}

/// Restores the state before the last clip.
static void Rewind(Engine::SceneObject& object) {
    auto* const player = object.Get<Engine::ClipPlayer>();
    if (!player) return;
    player->Rewind();
    player->Show();
    player->Stop();
}

/// The clip moves copies of the new cards; UpdateStatus() then puts the real ones in their place.
Engine::Routine MergeCollectionCardsGroup::PlayChangeCardsRowAnimation() {
    const Engine::Ref<Engine::ClipPlayer> arrival = Object().Get<Engine::ClipPlayer>(); // of the last card
    co_await Engine::Until([arrival] { return !arrival || !arrival->IsPlaying(); });
    const std::size_t second = group->Cards.size() / 2;
    for (std::size_t i = 0; i < newCardSlots.size(); ++i) {
        while (newCardSlots[i]->ChildCount() > 0) newCardSlots[i]->Child(0).DestroyNow();
        if (second + i >= group->Cards.size()) continue;
        const auto* const card = MergeCollectionCard::Make(*group, group->Cards[second + i], *newCardSlots[i]);
        if (card) card->SetStatus(false);
    }
    PlaySound("UI_journal_open");
    App().haptics.Play(Engine::Haptic::Selection);
    const bool isShown = PlayFor(Object(), {&changeCardsRowAnimation, 1}, "row", 0);
    co_await Engine::Seconds(changeCardsRowAnimationDuration);
    if (isShown) Rewind(Object());
    UpdateStatus(false);
}

void MergeCollectionCardsGroup::PlayCardFlyFinishAnimation(int placeInRow) {
    PlayFor(Object(), cardFlyFinishAnimations, "arrival", placeInRow);
}

// --- a card that is new

void MergeRewardAnimatedCard::Describe(Base::Fields& f) {
    FIELDS(f, flipAnimations, returnAnimations, cardContainer, moveBeginPoint, moveEndPoint);
    f.Action<&MergeRewardAnimatedCard::OnAnimationFlipped>("OnAnimationFlipped", this);
    f.Action<&MergeRewardAnimatedCard::OnFlyFinish>("OnFlyFinish", this);
    f.Action<&MergeRewardAnimatedCard::OnAnimationCompleted>("OnAnimationCompleted", this);
}

void MergeRewardAnimatedCard::PlayFlipAnimation(MergeCollectionCard& newCard, Vector3 from,
                                                std::function<void()> onCompleted) {
    card = &newCard;
    flyFinished = {};
    moveBeginPoint->SetPosition(from);
    moveEndPoint->SetLocalPosition({});
    Play(flipAnimations, "flip", std::move(onCompleted));
}

void MergeRewardAnimatedCard::PlayReturnAnimation(Vector3 to, std::function<void()> onCompleted,
                                                  std::function<void()> whenThere) {
    flyFinished = std::move(whenThere);
    moveBeginPoint->SetLocalPosition({});
    moveEndPoint->SetPosition(to);
    Play(returnAnimations, "return", std::move(onCompleted));
}

void MergeRewardAnimatedCard::Play(const Clips& clips, const char* name, std::function<void()> onCompleted) {
    completed = std::move(onCompleted);
    if (PlayFor(Object(), clips, name, card->PlaceInRow())) return;
    OnAnimationFlipped();
    OnFlyFinish();
    OnAnimationCompleted();
}

void MergeRewardAnimatedCard::OnAnimationFlipped() {
    if (card) card->SetStatus(true);
}

void MergeRewardAnimatedCard::OnFlyFinish() {
    if (const auto tell = std::exchange(flyFinished, {})) tell();
}

void MergeRewardAnimatedCard::OnAnimationCompleted() {
    if (const auto tell = std::exchange(completed, {})) tell();
}

// --- cards, large

void MergeCardsWindow::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    FIELDS(f, title, collectionName, cardsRoot, animatedCard, touchButton, tapToContinue, backdrop, cardScale,
           cardMoveDuration, cardShowDuration, rowFallDelayPerCard, rowFallDurationPerCard, moveCurve, scaleCurve,
           rowFallEase, showCardsAnimations, hideCardsAnim, showWindowAnim, hideWindowAnim, fadeInFadeOutDuration);
}

void MergeCardsWindow::Open(UiManager& ui, Content content) {
    const char* const name = content.from               ? "MergeCardRewardWindow"
                             : content.cards.size() > 1 ? "MergeCollectionCompletedScreen"
                                                        : "MergeCardPreviewWindow";
    ui.Popups->Show(name, [content = std::move(content)](BaseFrame* frame) {
        if (auto* window = dynamic_cast<MergeCardsWindow*>(frame))
            window->Show(content);
        else if (content.closed)
            content.closed();
    });
}

void MergeCardsWindow::OnInitialize() {
    connections += touchButton->Clicked.Subscribe([this] { Close(); });
}

void MergeCardsWindow::Show(Content newContent) {
    content = std::move(newContent);
    const bool isWhole = content.cards.size() == content.group->Cards.size();
    title->Localize(content.titleTerm.empty() ? content.cards.front()->NameKey : content.titleTerm);
    title->PlayAppearAnimation();
    collectionName->SetText(isWhole ? Engine::Translate(content.group->NameKey) : "");
    views.clear();
    Engine::SceneObject& place = content.from ? animatedCard->CardContainer() : *cardsRoot;
    for (Engine::SceneObject* old : {cardsRoot.Get(), &animatedCard->CardContainer()})
        while (old->ChildCount() > 0) old->Child(0).DestroyNow();
    backdrop->SetAlpha(0);
    if (tapToContinue) tapToContinue->SetLocalScale(Vector3::Zero);
    if (content.from) Engine::FadeTo(*backdrop, 1, cardMoveDuration).TieTo(Object());
    for (const CardConfig* card : content.cards) {
        auto* const view = MergeCollectionCard::Make(*content.group, *card, place);
        if (!view) return Finish();
        view->SetStatus(!content.from);
        view->SetCurrentGroupActive(false);
        view->SetAway(true);
        if (!content.from) view->Object().SetLocalScale(Vector3::Zero);
        view->Pressed.Subscribe([this] { Close(); }).Release();
        views.emplace_back(view);
    }
    SetReady(isWhole); // a single card must arrive first
    PlaySound(content.from ? "ui_meta_roulette_reward" : views.size() > 1 ? "Ticket_appear" : "ui_meta_tab_switch");
    StartRoutine(content.from ? PresentNewCard() : BringCards());
}

bool MergeCardsWindow::Raise(MergeCollectionCard& card, Vector3 from) {
    auto& way = card.Object().GetOrAdd<Modules::General::DynamicObjectMovement>();
    const auto mark = [this](Vector3 place) {
        Engine::SceneObject& made = cardsRoot->AddChild("Mark");
        made.GetOrAdd<Engine::LayoutElement>().SetIgnored(true);
        made.SetPosition(place);
        return &made;
    };
    way.moveBeginPoint = mark(from);
    way.moveEndPoint = mark(card.Object().Position());
    way.needUpdate = PlayFor(card.Object(), showCardsAnimations, "show", card.PlaceInRow());
    return way.needUpdate;
}

/// Lets the cards appear. The lower row of a collection falls in, one card after the other.
Engine::Routine MergeCardsWindow::BringCards() {
    co_await Engine::NextFrame(); // the layout has placed the cards by now
    const float small = 1 / cardsRoot->LocalScale().x, large = views.size() == 1 ? cardScale : 1;
    Engine::Sequence way = Engine::NewSequence();
    way.Insert(0, Engine::FadeTo(*backdrop, 1, fadeInFadeOutDuration));
    for (std::size_t i = 0; i < views.size(); ++i) {
        Engine::SceneObject& card = views[i]->Object();
        const Vector3 place = card.LocalPosition();
        const Vector3 from = content.place(*content.cards[i]);
        card.GetOrAdd<Engine::LayoutElement>().SetIgnored(true);
        card.SetLocalScale(Vector3::One * small);
        const bool isFalling = i >= 3;
        const float at = isFalling ? rowFallDelayPerCard * static_cast<float>(i - 3) : 0,
                    seconds = isFalling ? rowFallDurationPerCard : cardMoveDuration;
        way.Insert(at, Engine::ScaleTo(card, Vector3::One * large, seconds).SetEase(scaleCurve));
        if (views.size() > 1 && !isFalling && Raise(*views[i], from)) continue;
        card.SetPosition(from);
        way.Insert(at, Engine::MoveLocalTo(card, place, seconds).SetEase(isFalling ? rowFallEase : moveCurve));
    }
    coming = way.TieTo(Object());
    if (content.left) content.left();
    co_await coming;
    SetReady(true);
    if (tapToContinue) Engine::PopIn(*tapToContinue);
}

/// Shows a new card without waiting for a touch: it appears, turns over, stays for a moment and flies to the album.
Engine::Routine MergeCardsWindow::PresentNewCard() {
    MergeCollectionCard& card = *views.front();
    PlayFor(Object(), {&showWindowAnim, 1}, "come", 0);
    co_await Engine::Ask<>([&](auto answer) { animatedCard->PlayFlipAnimation(card, *content.from, answer); });
    App().haptics.Play(Engine::Haptic::Selection);
    co_await Engine::Seconds(cardShowDuration);
    PlaySound("ui_meta_shop_items_appear_slide");
    Engine::FadeTo(*backdrop, 0, cardMoveDuration).TieTo(Object());
    PlayFor(Object(), {&hideWindowAnim, 1}, "leave", 0);
    co_await Engine::Ask<>([&](auto answer) {
        animatedCard->PlayReturnAnimation(content.place(*content.cards.front()), answer, content.landed);
    });
    Finish();
}

Engine::Routine MergeCardsWindow::ReturnCards() {
    constexpr float WholeSeconds = 1.4f;
    const float small = 1 / cardsRoot->LocalScale().x;
    const bool isWhole = views.size() > 1;
    if (isWhole) PlayFor(Object(), {&hideCardsAnim, 1}, "leave", 0);
    Engine::Sequence way = Engine::NewSequence();
    way.Insert(0, Engine::FadeTo(*backdrop, 0, isWhole ? WholeSeconds : fadeInFadeOutDuration));
    for (std::size_t i = 0; i < views.size(); ++i) {
        Engine::SceneObject& card = views[i]->Object();
        views[i]->SetAway(false);
        if (isWhole) { // the album still has these cards in place
            way.Insert(0, Engine::FadeTo(card.GetOrAdd<Engine::CanvasGroup>(), 0, WholeSeconds));
            continue;
        }
        way.Insert(0, Engine::MoveTo(card, content.place(*content.cards[i]), cardMoveDuration).SetEase(moveCurve));
        way.Insert(0, Engine::ScaleTo(card, {small, small, 1}, cardMoveDuration).SetEase(scaleCurve));
    }
    co_await way.TieTo(Object());
    Finish();
}

void MergeCardsWindow::SetReady(bool newIsReady) {
    isReady = newIsReady;
    for (const auto& view : views) view->SetPressable(isReady);
}

void MergeCardsWindow::Close() {
    if (!isReady) return;
    SetReady(false);
    PlaySound(views.size() > 1 ? "ui_winScreen_cashFlow" : "ui_meta_click_close");
    StopRoutines(); // the cards may still be arriving
    coming.Kill();
    StartRoutine(ReturnCards());
    if (content.leaving) content.leaving();
}

void MergeCardsWindow::Finish() {
    const auto closed = std::exchange(content.closed, {});
    Ui().HideActiveFrame(*this);
    Rewind(Object());
    if (closed) closed();
}

} // namespace Dodi

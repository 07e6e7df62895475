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
    const Base::TimeSpan left = std::max(end - board.Now(), Base::TimeSpan()); // a held bubble bursts later
    return Dodi::GetTimeString(left, {.forceShowMinutes = true});
}

/// Returns the remaining time in the form "00:01:58".
static std::string ClockUntil(Base::DateTime end, const BoardLogic& board) {
    const int left = std::max(0, static_cast<int>((end - board.Now()).TotalSeconds()));
    const auto two = [](int number) { return (number < 10 ? "0" : "") + std::to_string(number); };
    return two(left / 3600 % 24) + ":" + two(left / 60 % 60) + ":" + two(left % 60);
}

// --- offers

static std::optional<ItemOffer> OfferFor(const ObjectLogic& item, TimedGeneratorAddon* timed) {
    using enum ItemOffer::Kind;
    if (!item.Cell || item.Cell->ChildBlocker) return {};
    if (auto* bubble = item.Get<BubbleAddon>(); bubble && bubble->IsBubbled())
        return ItemOffer{Bubble, bubble->GetBubblePoppingPrice(), [bubble] { return bubble->PopBubble(); },
                         bubble->BubbleFinishTime()};
    if (timed && timed->CooldownActive())
        return ItemOffer{Recharge, timed->GetCurrentRechargeCost(), [timed] { return timed->Recharge(); },
                         timed->CooldownFinishTime()};
    return {};
}

std::optional<ItemOffer> ItemOffer::For(const ObjectLogic* item) {
    return item ? OfferFor(*item, item->Get<TimedGeneratorAddon>()) : std::nullopt;
}

std::optional<ItemOffer> ItemOffer::BesideItem(const ObjectLogic* item) {
    if (!item || !item->IsWebbed()) return item ? OfferFor(*item, item->FindResting()) : std::nullopt;
    return ItemOffer{Kind::Web, item->WebRemovePrice(), [item] { return item->Board.TryBuyWeb(*item); }, {}};
}

const char* ItemOffer::Term() const {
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
    for (const auto& button : {deleteButton, restoreButton})
        connections += button->Clicked.Subscribe([this, isRestoring = button == restoreButton] {
            if (!IsPlaying()) return;
            if (const ObjectLogic* item = game->Control().SelectedObject()) deleted = {item->Type, item->Stage()};
            game->Control().OnRemoveButtonPressed();
            if (isRestoring) game->PlaySound("object_delete"); // for deleteButton, the board does it
            Refresh();
        });
    connections += buyButton->Clicked.Subscribe([this] {
        if (!IsPlaying()) return;
        game->Board().Happened.Raise(EventType::BuyBubbleTap, nullptr);
        if (const auto offer = ItemOffer::For(game->Control().SelectedObject()); offer && !offer->buy())
            BankRequested.Raise();
        Refresh();
    });
    connections += infoButton->Clicked.Subscribe([this] {
        if (!IsPlaying()) return;
        const ObjectLogic* const item = game->Control().SelectedObject();
        if (item || game->Control().CanUndo())
            InfoRequested.Raise(item ? KnownObjectInfo{item->Type, item->Stage()} : deleted);
    });
}

void BottomPanel::Show(MergeController& newGame) {
    game = &newGame;
    news.Clear();
    news += game->Control().SelectionChanged.Subscribe([this](const ObjectLogic*) { Refresh(); });
    news += game->Control().PickedUp.Subscribe([this](const ObjectLogic&) { Refresh(); });
    news += game->Board().ObjectsStateChanged.Subscribe([this] { Refresh(); });
    news += game->Board().Changed.Subscribe([this](ObjectLogic&, ItemChange) { Refresh(); });
    Object().SetActive(false);
    Refresh();
}

void BottomPanel::Appear() {
    if (Object().IsActive()) return;
    Object().SetActive(true);
    Engine::PopIn(Object(), 0.3f, Object().LocalScale().x);
}

void BottomPanel::SetButtonsEnabling(const BottomPanelButtonsEnableInfo& info) {
    enabled = info;
    deleteButton->SetInteractable(info.Delete);
    restoreButton->SetInteractable(info.Restore);
    infoButton->SetInteractable(info.Info);
    buyButton->SetInteractable(info.Buy);
}

void BottomPanel::ShowTargets(const ObjectLogic* item) {
    const auto* piggy = item ? item->Get<MultiMergeAddon>() : nullptr;
    const auto wanted = piggy ? piggy->ToldTargets() : std::vector<MultiMergeAddon::MergeTargetStatus>();
    while (targetsRoot->ChildCount() > wanted.size()) targetsRoot->Child(0).DestroyNow();
    if (targetsRoot->ChildCount() == 0) clicks.Clear();
    while (targetsRoot->ChildCount() < wanted.size())
        clicks +=
            Engine::Copy(*targetTemplate, targetsRoot.Get()).Pressed.Subscribe([this](const KnownObjectInfo& info) {
                if (enabled.TargetInfo) InfoRequested.Raise(info);
            });
    std::size_t i = 0;
    for (TargetItem* target : targetsRoot->GetAllBelow<TargetItem>()) {
        const auto& [type, stage, merged, count] = wanted[i++];
        target->Show(game->Board().Config, {type, stage, count}, merged);
    }
}

const ObjectLogic* BottomPanel::ShownItem() const {
    if (!game->Board().IsMainTutorialCompleted) return nullptr; // hidden during the main tutorial
    const ObjectLogic* const held = game->Control().MovingObject();
    return held ? held : game->Control().SelectedObject();
}

void BottomPanel::Refresh() {
    if (!IsPlaying()) return;
    const ObjectLogic* const item = ShownItem();
    const auto offer = ItemOffer::For(item);
    const bool isDeleted = game->Control().CanUndo();
    const KnownObjectInfo shown = item ? KnownObjectInfo{item->Type, item->Stage()} : deleted;
    icon->Object().SetActive(item || isDeleted);
    if (item || isDeleted) icon->Show(game->Board().Config, shown.type, shown.stage);
    if (const int now = item ? item->RuntimeId : -1; std::exchange(shownItem, now) != now)
        Engine::Pulse(icon->Object());
    if (item) {
        itemName->SetText(Engine::Translate(item->Skin().itemNameKey));
        const auto* timed = item->Get<TimedGeneratorAddon>();
        const bool isResting = offer && offer->kind == ItemOffer::Kind::Recharge;
        const std::string told = isResting ? timed->CooldownDescriptionKey() : item->Skin().itemDefaultDescriptionKey;
        description->SetText(Engine::Translate(!told.empty()             ? told
                                               : item->IsBubbled()       ? "merge_game_bubbled_item"
                                               : item->IsFinalStage()    ? "merge_item_is_last"
                                               : item->Get<MergeAddon>() ? "merge_item_merges"
                                                                         : "merge_game_generator_description"));
    } else {
        const ObjectStagesConfig* const chain = game->Board().Config.Find(deleted.type);
        itemName->SetText(Engine::Translate(
            isDeleted && chain ? chain->GetSkinsData(deleted.stage, game->Board().Config.SkinType).itemNameKey
                               : "merge_game_tap_an_item"));
        description->SetText(
            Engine::Translate(isDeleted ? "merge_game_removed_item_title_undo" : "merge_game_tap_an_item_tip"));
    }
    if (item || isDeleted) Appear();
    ShowTargets(item);
    buyButton->Object().SetActive(offer.has_value());
    if (offer) buyText->SetText(Engine::Translate(offer->Term()));
    // The contents of boxes are still a secret.
    const bool isOpen = item && (!item->Cell->ChildBlocker || item->IsWebbed());
    const ObjectStagesConfig* const chain = isOpen || isDeleted ? game->Board().Config.Find(shown.type) : nullptr;
    infoButton->Object().SetActive(chain && chain->Stages[std::size_t(shown.stage)].showInChainsPopup);
    deleteButton->Object().SetActive(item && item->CanBeDeleted());
    restoreButton->Object().SetActive(isDeleted && !item);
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
    home = body->LocalPosition();
    connections += buyButton->Clicked.Subscribe([this] {
        const ObjectLogic* const item = Shown();
        const auto offer = ItemOffer::BesideItem(item);
        if (!offer) return;
        if (offer->kind == ItemOffer::Kind::Bubble) item->Board.Happened.Raise(EventType::BuyBubbleTap, nullptr);
        if (!offer->buy()) BankRequested.Raise();
    });
}

const ObjectLogic* ItemBubble::Shown() const {
    return game && game->GameStarted() ? game->Board().GetObjectById(shown) : nullptr;
}

void ItemBubble::Place() {
    constexpr float Corner = 60, LeastText = 267, AroundText = 52, AroundButton = 48, Margin = 15;
    const float text = std::max(skipText->PreferredSize().x, LeastText);
    skipText->Object().Rectangle()->SetWidth(text);
    buyButton->Object().Rectangle()->SetWidth(text + AroundText);
    body->Rectangle()->SetWidth(text + AroundText + AroundButton);
    const Base::Rect room = Object().Parent()->Rectangle()->OwnRect(), own = body->Rectangle()->OwnRect();
    const Base::Vector3 at = Object().LocalPosition();
    const float half = own.width / 2 + Margin;
    const float aside = std::clamp(at.x, room.x + half, std::max(room.x + half, room.Max().x - half)) - at.x;
    const float down = std::min(0.0f, room.Max().y - own.height / 2 - (at.y + home.y));
    body->SetLocalPosition({aside, home.y + down, 0});
    const Base::Vector3 tip = pointer->LocalPosition();
    const float reach = own.width / 2 - Corner;
    pointer->SetLocalPosition({std::clamp(-aside, -reach, reach), tip.y, tip.z});
}

void ItemBubble::Hide() {
    if (std::exchange(shown, -1) >= 0) SetThere(*body, false);
}

void ItemBubble::Follow(MergeController& newGame, const ObjectLogic* item, Base::Vector3 place) {
    game = &newGame;
    const auto offer = ItemOffer::BesideItem(item);
    if (!offer) return Hide();
    if (std::exchange(shown, item->RuntimeId) != item->RuntimeId) SetThere(*body, true);
    Object().SetPosition(place);
    const bool isWeb = offer->kind == ItemOffer::Kind::Web;
    header->Object().SetActive(isWeb);
    if (isWeb) header->SetText(Engine::Translate("merge_tooltip_web"));
    skipText->SetText(Engine::Translate(offer->Term()));
    ShowCost(*price, offer->price);
    timer->Object().SetActive(offer->end.has_value());
    if (offer->end) timer->SetText(ClockUntil(*offer->end, item->Board));
    Place();
}

// --- piggies

void PiggyBubble::Describe(Base::Fields& f) { FIELDS(f, firstWish, secondWish); }

void PiggyBubble::Say(const ObjectLogic& piggy, PiggySpeech now) {
    if (std::exchange(said, now) != now) {
        saying.Kill();
        saying = now.isEnding ? Engine::ScaleTo(Object(), {0, 0, 1}, PiggySpeech::EndingSeconds)
                                    .SetEase(Engine::Ease::InBack)
                                    .TieTo(Object())
                              : Engine::PopIn(Object()).TieTo(Object());
    }
    std::vector<std::shared_ptr<Engine::Sprite>> wishes;
    for (const auto& wish : piggy.Get<MultiMergeAddon>()->ToldTargets())
        wishes.push_back(wish.IsFull() ? nullptr : IconOf(piggy.Board.Config, wish.Type, wish.Stage));
    wishes.resize(2);
    for (const auto& place : {firstWish, secondWish}) {
        const auto& wish = wishes[place == secondWish];
        place->Object().SetActive(wish != nullptr);
        place->SetSprite(wish);
    }
}

void PiggyBubbles::Follow(const MergeController& game) {
    constexpr float Ears = 0.5f; // distance from the middle of the piggy
    auto silent = std::exchange(bubbles, {});
    for (auto& piggy : game.Board().ObjectsList()) {
        const PiggySpeech now = piggy->Busy ? PiggySpeech() : game.Pigs().SpeechOf(*piggy);
        const ObjectView* const view = now ? game.View().ViewOf(*piggy) : nullptr;
        if (!view) continue;
        const auto known = silent.extract(piggy->RuntimeId);
        auto& bubble = bubbles[piggy->RuntimeId];
        bubble = known ? known.mapped() : Engine::Ref(&Engine::Copy(*bubbleTemplate, &Object()));
        bubble->Say(*piggy, now);
        bubble->Object().SetPosition(OnWindow(game, *this, view->Object().LocalToWorld({0, Ears, 0})));
    }
    for (const auto& [id, bubble] : silent) bubble->Object().Destroy();
}

void PiggyBubbles::Hide() {
    for (const auto& [id, bubble] : std::exchange(bubbles, {})) bubble->Object().Destroy();
}

} // namespace MergeGame

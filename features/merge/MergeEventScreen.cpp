#include "features/merge/MergeEventScreen.h"

#include "base/Numbers.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/drawing/Sprite.h"
#include "engine/motion/Moves.h"
#include "engine/scene/Copy.h"
#include "engine/text/Languages.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"
#include "engine/ui/LayoutPart.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/UiMoves.h"
#include "features/common/EventWidget.h"
#include "ui/frames/UiManager.h"
#include "ui/rewards/RewardView.h"
#include "ui/tutorials/Tips.h"
#include "ui/widgets/Buttons.h"
#include "ui/widgets/Tooltips.h"
#include "widgets/Effects.h"
#include "widgets/Vibrations.h"

namespace Dodi {

using Base::Vector3;
using Engine::App;
using Engine::Ease;

// --- a card

void MergeCollectionCard::Describe(Base::Fields& f) {
    f("cardImage", cardImage)("face", face)("rareBorder", rareBorder)("question", question);
    f("nameText", nameText)("button", button);
}

void MergeCollectionCard::Created() {
    connections += button->Clicked.Subscribe([this] { Pressed.Raise(); });
}

void MergeCollectionCard::Show(const CardConfig& card, bool isCollected) {
    shown = &card;
    cardImage->SetSprite(App().content.Load<Engine::Sprite>(card.Image));
    nameText->SetText(Engine::Translate(card.NameKey));
    face->SetActive(isCollected);
    question->SetActive(!isCollected);
    rareBorder->SetActive(card.Rarity == CardRarity::Rare);
}

Engine::Sequence MergeCollectionCard::Flip(const CardConfig& card) {
    const float width = Object().LocalScale().x;
    Engine::Sequence flip = Engine::NewSequence();
    flip.Append(Engine::ScaleAxisTo(Object(), 0, 0, 0.16f).SetEase(Ease::InSine));
    flip.Append([this, &card] { Show(card, true); });
    flip.Append(Engine::ScaleAxisTo(Object(), 0, width, 0.28f).SetEase(Ease::OutBack));
    return flip;
}

// --- a stage

void MergeEventScreenRewardItem::Describe(Base::Fields& f) {
    f("prize", prize)("claimButton", claimButton)("way", way)("card", card)("glow", glow)("check", check);
    f("lock", lock)("pointsNumber", pointsNumber)("row", row)("content", content)("flight", flight);
    f("cardBackground", cardBackground)("collectedItemAlpha", collectedItemAlpha);
    f("treasureAnnouncerVibrationSequence", treasureAnnouncerVibrationSequence);
}

void MergeEventScreenRewardItem::Created() {
    connections += claimButton->Clicked.Subscribe([this] { Claimed.Raise(); });
    connections += row->Clicked.Subscribe([this] { Explain(); });
}

void MergeEventScreenRewardItem::Explain() {
    if (claimButton->Object().IsActive()) return;
    const char* term = card->IsActive() ? "merge.eventscreen.collectpoints.card" : "merge.eventscreen.collectpoints";
    if (check->IsActive()) term = "merge.tooltip.reward_already_claimed";
    if (lock->Object().IsActive()) ShakeLock(lock->Object());
    Explained.Raise(Base::Format(Engine::Translate(term), pointsNumber->GetText()));
}

void MergeEventScreenRewardItem::Show(const EventInstance& event, int stage, float points, RewardListTooltip* tooltip) {
    const EventRewardsStage& config = event.Stage(stage);
    const float end = static_cast<float>(event.PointsFor(stage)),
                length = static_cast<float>(std::max(1, config.PointsRequired));
    const bool isReached = points >= end, isClaimed = event.IsClaimed(stage);
    if (std::exchange(shown, stage) != stage) {
        prize->Show({config.PackRewardViewId, config.Rewards}, tooltip);
        card->SetActive(config.IsGivingCard);
        row->Object().Get<Engine::Image>()->SetColor(config.IsGivingCard ? cardBackground : Base::Color::White);
        pointsNumber->SetText(Base::ToText(event.PointsFor(stage)));
        lock->Object().SetActive(!isReached);
    }
    lock->Enable(!isReached);
    content->SetAlpha(isClaimed ? collectedItemAlpha : 1);
    way->SetFillAmount(Base::Clamp01(1 - (end - points) / length));
    claimButton->Object().SetActive(isReached && !isClaimed);
    glow->SetActive(isReached && !isClaimed);
    check->SetActive(isClaimed);
}

void MergeEventScreenRewardItem::PlayUnlock() {
    Engine::PunchScale(Object(), {0.08f, 0.08f, 0}, 0.4f, 4);
    PlayEffect("ui/Sparks", lock->Object());
    for (const char* sound : {"ui_meta_treasure_announcer", "chain_unlock"}) PlaySound(sound);
    StartVibrationSequence(treasureAnnouncerVibrationSequence);
}

float MergeEventScreenRewardItem::Filled() const { return way->FillAmount(); }

void MergeEventScreenRewardItem::LetRise(std::span<const RewardInfo> rewards) const {
    ShowRewards(*flight, "ui/Reward", rewards);
    Dodi::LetRise(*flight);
}

// --- the screen

void MergeEventScreen::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    f("title", title)("pointsText", pointsText)("groupName", groupName)("groupProgress", groupProgress);
    f("list", list)("stagesRoot", stagesRoot)("cardsRoot", cardsRoot)("stageSample", stageSample);
    f("cardSample", cardSample)("tooltip", tooltip)("explanation", explanation);
    f("previousButton", previousButton)("nextButton", nextButton);
    f("tutorial", tutorial)("animationDelay", animationDelay)("progressDurationForPoints", progressDurationForPoints);
    f("progressDurationForMaxPoints", progressDurationForMaxPoints);
    f("maxPointsThresholdForDuration", maxPointsThresholdForDuration);
}

void MergeEventScreen::OnInitialize() {
    clicks += previousButton->Clicked.Subscribe([this] { ShowGroup(group - 1); });
    clicks += nextButton->Clicked.Subscribe([this] { ShowGroup(group + 1); });
}

void MergeEventScreen::Show(EventInstance& newEvent) {
    event = &newEvent;
    title->SetText(Engine::Translate(event->Config.NameKey));
    tooltip->Hide(true);
    explanation->Hide(true);
    stages.clear();
    while (stagesRoot->ChildCount() > 0) stagesRoot->Child(0).DestroyNow();
    ShowStages(static_cast<float>(event->Save.LastShownQuestPoints));
    const auto& groups = event->Config.CardsGroups;
    ShowGroup(groups.empty() ? 0 : static_cast<int>(event->CurrentCardsGroup() - groups.data()));
    if (!std::exchange(event->Save.EventScreenFirstOpenTutorialShown, true)) StartRoutine(ShowTutorial());
    FillBar();
}

void MergeEventScreen::OnHide() {
    filling.Kill();
    event = nullptr;
}

void MergeEventScreen::ShowStages(float points) {
    const float before = std::exchange(shownPoints, points);
    pointsText->SetText(Base::ToText(Base::Round(points)));
    const int count = event->StagesCount();
    for (int i = static_cast<int>(stages.size()); i < count; ++i) {
        auto& item = Engine::Copy(*stageSample, stagesRoot.Get());
        item.Claimed.Subscribe([this, i] { OnClaim(i); }).Release();
        item.Explained
            .Subscribe([this, &item](const std::string& text) {
                explanation->SetContent(text);
                explanation->ShowTooltip(item.Object().Position(), TooltipAlign::Down, 70);
            })
            .Release();
        stages.emplace_back(&item);
    }
    for (int i = 0; i < count; ++i) {
        auto& item = *stages[static_cast<std::size_t>(i)];
        item.Show(*event, i, points, tooltip.Get());
        const auto end = static_cast<float>(event->PointsFor(i));
        if (before < end && points >= end) item.PlayUnlock();
    }
}

/// From what the player has last seen to what he has now.
void MergeEventScreen::FillBar() {
    const int now = event->Save.questPoints, before = std::exchange(event->Save.LastShownQuestPoints, now);
    // The list has no height before it was laid out.
    Engine::CallAfter(0, *this, [this] { FollowBar(); });
    if (before == now) return;
    const float seconds = static_cast<float>(now - before) < maxPointsThresholdForDuration
                              ? progressDurationForPoints
                              : progressDurationForMaxPoints;
    filling = Engine::Animate([this] { return shownPoints; },
                              [this](float points) {
                                  if (!event) return;
                                  ShowStages(points);
                                  FollowBar();
                              },
                              static_cast<float>(now), seconds)
                  .SetEase(Ease::InOutSine)
                  .SetDelay(animationDelay)
                  .OnStart([] { PlaySound("ui_meta_progressbar_fill"); })
                  .TieTo(Object());
}

void MergeEventScreen::FollowBar() {
    if (!event || stages.empty()) return;
    float end = 0; // in stages
    for (const auto& item : stages) end += item->Filled();
    const float rows = static_cast<float>(stages.size());
    const Engine::RectTransform &content = *list->Content(), &seen = list->Viewport();
    const float hidden = content.Height() - seen.Height();
    if (hidden <= 0) return;
    list->SetPosition(Engine::Axis::Vertical,
                      1 - Base::Clamp01((end / rows * content.Height() - seen.Height() / 2) / hidden));
}

void MergeEventScreen::ShowGroup(int index) {
    const auto& groups = event->Config.CardsGroups;
    cardsRoot->Parent()->SetActive(!groups.empty());
    if (groups.empty()) return;
    group = std::clamp(index, 0, static_cast<int>(groups.size()) - 1);
    previousButton->Object().SetActive(group > 0);
    nextButton->Object().SetActive(group + 1 < std::ssize(groups));
    const CardsGroupConfig& shown = groups[static_cast<std::size_t>(group)];
    cardClicks.Clear();
    while (cardsRoot->ChildCount() > 0) cardsRoot->Child(0).DestroyNow();
    int collected = 0;
    for (auto& card : shown.Cards) {
        const bool isCollected = event->IsCardCollected(shown, card);
        collected += isCollected;
        auto& view = Engine::Copy(*cardSample, cardsRoot.Get());
        view.Show(card, isCollected);
        if (isCollected)
            cardClicks += view.Pressed.Subscribe([this, &card] { MergeCardsWindow::Open(Ui(), {.cards = {&card}}); });
    }
    groupName->SetText(Engine::Translate(shown.NameKey));
    groupProgress->SetText(Base::Format("{0}/{1}", collected, shown.Cards.size()));
}

void MergeEventScreen::Claimed(int stage, std::span<const RewardInfo> rewards, bool hasNewCard,
                               std::function<void()> done) {
    if (!event) return done();
    ShowStages(shownPoints);
    const MergeEventScreenRewardItem& item = *stages[static_cast<std::size_t>(stage)];
    if (!rewards.empty()) item.LetRise(rewards);
    if (hasNewCard)
        for (const CardsGroupConfig& owner : event->Config.CardsGroups)
            for (const CardConfig& card : owner.Cards)
                if (owner.FullId(card) == event->Save.CollectedCards.back())
                    return PresentCard(card, owner, item.CardPlace(), std::move(done));
    done();
}

/// It flies to its place in the album. When that has completed the collection, all cards of it are shown.
void MergeEventScreen::PresentCard(const CardConfig& card, const CardsGroupConfig& owner, Vector3 from,
                                   std::function<void()> done) {
    const int index = static_cast<int>(&owner - event->Config.CardsGroups.data());
    ShowGroup(index);
    Engine::Ref<MergeCollectionCard> place;
    for (auto* view : cardsRoot->GetAllBelow<MergeCollectionCard>())
        if (view->Card() == &card) place = view;
    if (place) place->Show(card, false); // until it has come
    const auto finish = [this, self = Engine::Ref(this), &owner, index, done = std::move(done)] {
        if (!self || !event) return done();
        ShowGroup(index);
        if (!event->IsComplete(owner)) return done();
        std::vector<const CardConfig*> all;
        for (auto& one : owner.Cards) all.push_back(&one);
        MergeCardsWindow::Open(
            Ui(), {.titleTerm = "merge.collection.complete", .cards = std::move(all), .closed = [this, self, done] {
                       if (self && event)
                           ShowGroup(static_cast<int>(event->CurrentCardsGroup() - event->Config.CardsGroups.data()));
                       done();
                   }});
    };
    const auto slot = [place, root = cardsRoot] { return place ? place->Object().Position() : root->Position(); };
    MergeCardsWindow::Open(Ui(), {"merge.card.new", {&card}, from, slot, finish});
}

Engine::Routine MergeEventScreen::ShowTutorial() {
    co_await Engine::Seconds(0.5); // the screen comes first
    if (!stages.empty())
        co_await tutorial->Tell({.text = "merge.eventscreen.tutorial.rewards",
                                 .spots = {SpotOf(stages.front()->Object())},
                                 .look = {.Arrow = TutorialArrowDirection::Up}});
    if (cardsRoot->Parent()->IsActive())
        co_await tutorial->Tell({.text = "merge.eventscreen.tutorial.cards", .spots = {SpotOf(*cardsRoot->Parent())}});
}

// --- cards, large

void MergeCardsWindow::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    f("title", title)("cardsRoot", cardsRoot)("cardSample", cardSample)("touchButton", touchButton);
}

void MergeCardsWindow::Open(UiManager& ui, Content content) {
    ui.Popups->Show("MergeCardsWindow", [content = std::move(content)](BaseFrame* frame) {
        if (auto* window = dynamic_cast<MergeCardsWindow*>(frame)) window->Show(content);
    });
}

void MergeCardsWindow::OnInitialize() {
    connections += touchButton->Clicked.Subscribe([this] { Close(); });
}

void MergeCardsWindow::Show(Content newContent) {
    content = std::move(newContent);
    title->SetText(content.titleTerm.empty() ? Engine::Translate(content.cards.front()->NameKey)
                                             : Engine::Translate(content.titleTerm));
    while (cardsRoot->ChildCount() > 0) cardsRoot->Child(0).DestroyNow();
    cardsRoot->SetLocalScale(Vector3::One * (content.cards.size() == 1 ? 2.4f : 1.0f));
    const bool isCollection = content.cards.size() > 1;
    float delay = 0;
    for (const CardConfig* card : content.cards) {
        auto& view = Engine::Copy(*cardSample, cardsRoot.Get());
        view.Show(*card, !content.from);
        if (content.from) return PresentNewCard(view);
        view.Pressed.Subscribe([this] { Close(); }).Release();
        Engine::PopIn(view.Object(), 0.35f).SetDelay(delay);
        if (isCollection) Engine::CallAfter(delay, *this, [] { PlaySound("Ticket_appear"); });
        delay += 0.1f;
    }
    if (!isCollection) PlaySound("ui_meta_tab_switch");
}

/// Nobody has to touch it: it comes, turns, can be looked at for a moment, and goes home.
void MergeCardsWindow::PresentNewCard(MergeCollectionCard& card) {
    constexpr float FlySeconds = 0.5f, CardShowDuration = 0.9f;
    const float small = 1 / cardsRoot->LocalScale().x;
    Engine::SceneObject& object = card.Object();
    object.GetOrAdd<Engine::LayoutElement>().SetIgnored(true);
    object.SetPosition(*content.from);
    object.SetLocalScale({small / 2, small / 2, 1});
    PlaySound("ui_meta_roulette_reward");
    Engine::NewSequence()
        .Append(Engine::MoveLocalTo(object, {}, FlySeconds).SetEase(Ease::OutCubic))
        .Join(Engine::ScaleTo(object, Vector3::One, FlySeconds).SetEase(Ease::OutBack))
        .Append([this, card = Engine::Ref(&card)] {
            if (card) card->Flip(*content.cards.front()).TieTo(card->Object());
        })
        .AppendPause(CardShowDuration)
        .Append([this, object = Engine::Ref(&object), small] {
            if (!object) return;
            PlaySound("ui_meta_shop_items_appear_slide");
            Engine::MoveTo(*object, content.to(), FlySeconds).SetEase(Ease::InOutCubic);
            Engine::ScaleTo(*object, {small, small, 1}, FlySeconds).SetEase(Ease::InOutCubic);
        })
        .AppendPause(FlySeconds)
        .Append([this] { Close(); })
        .TieTo(object);
}

void MergeCardsWindow::Close() {
    if (content.cards.size() > 1) PlaySound("ui_winScreen_cashFlow");
    Ui().HideActiveFrame(*this);
    if (const auto closed = std::exchange(content.closed, {})) closed();
}

} // namespace Dodi

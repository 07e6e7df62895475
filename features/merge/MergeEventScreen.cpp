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
#include "engine/ui/Image.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/UiMoves.h"
#include "features/common/EventWidget.h"
#include "ui/frames/UiManager.h"
#include "ui/tutorials/Tips.h"
#include "ui/widgets/Tooltips.h"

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
    cardImage->SetSprite(App().content.Load<Engine::Sprite>(card.Image));
    nameText->SetText(Engine::Translate(card.NameKey));
    face->SetActive(isCollected);
    question->SetActive(!isCollected);
    rareBorder->SetActive(card.Rarity == CardRarity::Rare);
}

Engine::Tween MergeCollectionCard::Flip(const CardConfig& card) {
    Show(card, false);
    const Vector3 scale = Object().LocalScale();
    Engine::Sequence flip = Engine::NewSequence();
    flip.AppendPause(0.5f).Append(Engine::ScaleTo(Object(), {0, scale.y, 1}, 0.18f).SetEase(Ease::InSine));
    flip.Append([this, &card] { Show(card, true); });
    flip.Append(Engine::ScaleTo(Object(), scale, 0.3f).SetEase(Ease::OutBack));
    flip.TieTo(Object());
    return flip;
}

// --- a stage

void MergeEventScreenRewardItem::Describe(Base::Fields& f) {
    f("prize", prize)("claimButton", claimButton)("way", way)("card", card)("glow", glow)("check", check);
    f("lock", lock)("pointsNumber", pointsNumber)("row", row);
}

void MergeEventScreenRewardItem::Created() {
    connections += claimButton->Clicked.Subscribe([this] { Claimed.Raise(); });
    connections += row->Clicked.Subscribe([this] { Explain(); });
}

void MergeEventScreenRewardItem::Explain() {
    if (claimButton->Object().IsActive()) return;
    const char* term = card->IsActive() ? "merge.eventscreen.collectpoints.card" : "merge.eventscreen.collectpoints";
    if (check->IsActive()) term = "merge.tooltip.reward_already_claimed";
    if (lock->IsActive()) ShakeLock(*lock);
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
        pointsNumber->SetText(Base::ToText(event.PointsFor(stage)));
    }
    way->SetFillAmount(Base::Clamp01(1 - (end - points) / length));
    claimButton->Object().SetActive(isReached && !isClaimed);
    glow->SetActive(isReached && !isClaimed);
    check->SetActive(isClaimed);
    lock->SetActive(!isReached);
}

void MergeEventScreenRewardItem::PlayUnlock() { Engine::PunchScale(Object(), {0.08f, 0.08f, 0}, 0.4f, 4); }

// --- the screen

void MergeEventScreen::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    f("title", title)("pointsText", pointsText)("groupName", groupName)("groupProgress", groupProgress);
    f("list", list)("stagesRoot", stagesRoot)("cardsRoot", cardsRoot)("stageSample", stageSample);
    f("cardSample", cardSample)("tooltip", tooltip)("explanation", explanation);
    f("previousButton", previousButton)("nextButton", nextButton);
    f("tutorial", tutorial);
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

/// From what the player has last seen to what he has now, and the list follows.
void MergeEventScreen::FillBar() {
    const int now = event->Save.questPoints;
    const int reached = [&] {
        int stage = 0;
        while (event->IsReached(stage) && stage + 1 < event->StagesCount()) ++stage;
        return stage;
    }();
    const float last = static_cast<float>(std::max(1, event->StagesCount() - 1));
    Engine::ScrollTo(*list, Engine::Axis::Vertical, 1 - static_cast<float>(reached) / last, 0.8f);
    if (std::exchange(event->Save.LastShownQuestPoints, now) == now) return;
    filling = Engine::Animate([this] { return shownPoints; },
                              [this](float points) {
                                  if (event) ShowStages(points);
                              },
                              static_cast<float>(now), 1.5f)
                  .SetDelay(0.5f)
                  .TieTo(Object());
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
            cardClicks += view.Pressed.Subscribe([this, &card] { MergeCardsWindow::Open(Ui(), {"", {&card}}); });
    }
    groupName->SetText(Engine::Translate(shown.NameKey));
    groupProgress->SetText(Base::Format("{0}/{1}", collected, shown.Cards.size()));
}

void MergeEventScreen::Claimed(bool hasNewCard) {
    if (!event) return;
    ShowStages(shownPoints);
    if (!hasNewCard) return;
    const std::string& id = event->Save.CollectedCards.back();
    const auto& groups = event->Config.CardsGroups;
    for (auto& owner : groups)
        for (auto& card : owner.Cards) {
            if (owner.FullId(card) != id) continue;
            const auto show = [this, index = static_cast<int>(&owner - groups.data())] {
                if (event) ShowGroup(index);
            };
            const auto showAll = [this, &owner, show] {
                show();
                if (!event || !event->IsComplete(owner)) return;
                std::vector<const CardConfig*> all;
                for (auto& one : owner.Cards) all.push_back(&one);
                MergeCardsWindow::Open(Ui(), {"merge.collection.complete", std::move(all), false, show});
            };
            return MergeCardsWindow::Open(Ui(), {"merge.card.new", {&card}, true, showAll});
        }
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
    float delay = 0;
    for (const CardConfig* card : content.cards) {
        auto& view = Engine::Copy(*cardSample, cardsRoot.Get());
        view.Show(*card, true);
        view.Pressed.Subscribe([this] { Close(); }).Release();
        if (content.isNew) {
            view.Flip(*card);
        } else {
            view.Object().SetLocalScale(Vector3::Zero);
            Engine::ScaleTo(view.Object(), Vector3::One, 0.35f).SetEase(Ease::OutBack).SetDelay(delay += 0.08f);
        }
    }
    Ui().SoundManager().Play("UiSuccess");
}

void MergeCardsWindow::Close() {
    Ui().HideActiveFrame(*this);
    if (const auto closed = std::exchange(content.closed, {})) closed();
}

} // namespace Dodi

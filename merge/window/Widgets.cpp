#include "merge/window/Widgets.h"

#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/drawing/Sprite.h"
#include "engine/motion/Moves.h"
#include "engine/text/Languages.h"
#include "engine/text/Text.h"
#include "engine/ui/Build.h"
#include "engine/ui/Image.h"
#include "merge/rules/Generators.h"

#include <cmath>

namespace MergeGame {

using Base::Vector2;
using Base::Vector3;

namespace {

std::string Translate(const std::string& term) { return Engine::App().languages.GetLocalizedText(term); }

std::shared_ptr<Engine::Sprite> Load(const std::string& sprite) {
    return Engine::App().content.Load<Engine::Sprite>(sprite);
}

void Bounce(Engine::SceneObject& object) {
    Engine::App().tweens.KillAll(object);
    object.SetLocalScale(Vector3::One);
    Engine::PunchScale(object, {0.15f, 0.15f, 0}, 0.3f, 4).SetTag(object);
}

} // namespace

std::string TimerConverter::ConvertSecondsToTimeString(int seconds) {
    const Base::TimeSpan span = Base::TimeSpan::FromSeconds(std::max(0, seconds));
    const auto write = [](int large, const char* largeTerm, int small, const char* smallTerm) {
        return Base::Format("{0}{1} {2:D2}{3}", large, Translate(largeTerm), small, Translate(smallTerm));
    };
    if (span.Days()) return write(span.Days(), "timer.days", span.Hours(), "timer.hours");
    if (span.Hours()) return write(span.Hours(), "timer.hours", span.Minutes(), "timer.minutes");
    return write(span.Minutes(), "timer.minutes", span.Seconds(), "timer.seconds");
}

void FlyIcons(Engine::SceneObject& over, std::shared_ptr<Engine::Sprite> sprite, Vector3 from, Vector3 to, int amount,
              float delay, std::function<void(int)> landed) {
    constexpr int Most = 8;
    const Vector3 start = over.WorldToLocal(from), end = over.WorldToLocal(to);
    const int count = std::min(amount, Most);
    for (int i = 0; i < count; ++i) {
        auto& image = Engine::AddChild<Engine::Image>(over, "Flying", {96, 96});
        image.takesTouches = false;
        image.SetKeepsAspect(true);
        image.SetSprite(sprite);
        Engine::SceneObject& object = image.Object();
        const int portion = amount / count + (i < amount % count ? 1 : 0);
        // They burst apart first, and follow each other to their goal.
        const float angle = 2 * Base::Pi * static_cast<float>(i) / static_cast<float>(count);
        const Vector3 burst = start + Vector3(std::cos(angle), std::sin(angle)) * (count > 1 ? 90.0f : 0.0f);
        object.SetLocalPosition(start);
        object.SetLocalScale({0, 0, 1});
        Engine::ScaleTo(object, Vector3::One, 0.25f).SetEase(Engine::Ease::OutBack).SetDelay(delay);
        Engine::NewSequence()
            .AppendPause(delay)
            .Append(Engine::MoveLocalTo(object, burst, 0.25f).SetEase(Engine::Ease::OutCubic))
            .AppendPause(0.06f * static_cast<float>(i))
            .Append(Engine::MoveLocalTo(object, end, 0.5f).SetEase(Engine::Ease::InCubic))
            .OnEnd([object = Engine::Ref(&object), landed, portion] {
                if (object) object->Destroy();
                landed(portion); // also when the window has been closed meanwhile
            });
    }
}

// --- currencies

void CurrencyBar::Describe(Base::Fields& f) {
    f("amount", amount)("timer", timer)("fill", fill)("icon", icon)("button", button);
}

void CurrencyBar::Created() {
    if (button) connections += button->Clicked.Subscribe([this] { Pressed.Raise(); });
}

void CurrencyBar::SetValue(int value, int maximum, int secondsToNext) {
    if (value != shown || maximum != shownMaximum) {
        amount->SetText(maximum ? Base::Format("{0}/{1}", value, maximum) : std::to_string(value));
        if (fill) fill->SetFillAmount(maximum ? static_cast<float>(value) / static_cast<float>(maximum) : 0);
    }
    shown = value;
    shownMaximum = maximum;
    if (!timer) return;
    const bool isWaiting = value < maximum && secondsToNext >= 0;
    timer->Object().SetActive(isWaiting);
    if (isWaiting) timer->SetText(TimerConverter::ConvertSecondsToTimeString(secondsToNext));
}

void CurrencyBar::PlayFillPortion() { Bounce(icon->Object()); }

Vector3 CurrencyBar::FlyTarget() const { return icon->Object().Position(); }

std::shared_ptr<Engine::Sprite> CurrencyBar::Picture() const { return icon->GetSprite(); }

// --- the stack

void StackPanel::Describe(Base::Fields& f) { f("button", button)("icon", icon)("counter", counter)("count", count); }

void StackPanel::Created() {
    connections += button->Clicked.Subscribe([this] {
        if (game && game->GameStarted()) game->Stack().OnStackClicked();
    });
}

Vector3 StackPanel::FlyTarget() const { return Object().Position(); }

void StackPanel::Show(MergeController& newGame) {
    game = &newGame;
    news = game->Stack().Changed.Subscribe([this] { Refresh(); });
    Refresh();
}

void StackPanel::Refresh() {
    const StackLogic& stack = game->Stack();
    const MainConfig& config = game->Board().Config;
    const int now = stack.CountInStack();
    icon->Object().SetActive(now > 0);
    counter->SetActive(now > 1);
    count->SetText(std::to_string(now));
    if (const StackItemInfo* top = stack.TryPeek())
        if (const ObjectStagesConfig* chain = config.Find(top->Type))
            icon->SetSprite(Load(chain->GetSkinsData(top->ObjectStage, config.SkinType).icon));
    if (now != std::exchange(shown, now)) Bounce(icon->Object());
}

// --- the selected item

void BottomPanel::Describe(Base::Fields& f) {
    f("itemName", itemName)("description", description)("timer", timer)("icon", icon);
    f("buyButton", buyButton)("buyText", buyText)("price", price);
    f("deleteButton", deleteButton)("restoreButton", restoreButton);
}

void BottomPanel::Created() {
    for (const auto& button : {deleteButton, restoreButton})
        connections += button->Clicked.Subscribe([this] {
            if (!game || !game->GameStarted()) return;
            game->Control().OnRemoveButtonPressed();
            Refresh();
        });
    connections += buyButton->Clicked.Subscribe([this] {
        if (!game || !game->GameStarted()) return;
        if (const auto offer = FindOffer(); offer && !offer->buy()) BankRequested.Raise();
        Refresh();
    });
}

void BottomPanel::Show(MergeController& newGame) {
    game = &newGame;
    news.Clear();
    news += game->Control().SelectionChanged.Subscribe([this](const ObjectLogic*) { Refresh(); });
    news += game->Board().ObjectsStateChanged.Subscribe([this] { Refresh(); });
    news += game->Board().Changed.Subscribe([this](ObjectLogic&, ItemChange) { Refresh(); });
    Refresh();
}

std::optional<BottomPanel::Offer> BottomPanel::FindOffer() const {
    const ObjectLogic* const item = game->Control().SelectedObject();
    if (!item) return {};
    if (item->IsWebbed())
        return Offer{item->WebRemovePrice(), "merge_game_remove_web", [item] { return item->Board.TryBuyWeb(*item); }};
    if (auto* bubble = item->Get<BubbleAddon>(); bubble && bubble->IsBubbled())
        return Offer{bubble->GetBubblePoppingPrice(), "merge_game_remove_bubble",
                     [bubble] { return bubble->PopBubble(); }};
    if (auto* timed = item->Get<TimedGeneratorAddon>(); timed && timed->CooldownActive())
        return Offer{timed->GetCurrentRechargeCost(), "merge_game_accelerate_spawner",
                     [timed] { return timed->Recharge(); }};
    return {};
}

void BottomPanel::Refresh() {
    if (!game || !game->GameStarted()) return;
    const ObjectLogic* const item = game->Control().SelectedObject();
    const auto offer = FindOffer();
    const bool isDeleted = game->Control().CanUndo();
    icon->Object().SetActive(item);
    if (item) {
        icon->SetSprite(Load(item->Skin().icon));
        itemName->SetText(Translate(item->Skin().itemNameKey));
        const auto* timed = item->Get<TimedGeneratorAddon>();
        const std::string& told =
            timed && timed->CooldownActive() ? timed->CooldownDescriptionKey() : item->Skin().itemDefaultDescriptionKey;
        description->SetText(Translate(!told.empty()             ? told
                                       : item->IsFinalStage()    ? "merge_item_is_last"
                                       : item->Get<MergeAddon>() ? "merge_item_merges"
                                                                 : "merge_game_generator_description"));
    } else {
        itemName->SetText(Translate(isDeleted ? "merge_game_removed_item_title_undo" : "merge_game_tap_an_item"));
        description->SetText(isDeleted ? "" : Translate("merge_game_tap_an_item_tip"));
    }
    buyButton->Object().SetActive(offer.has_value());
    if (offer) {
        buyText->SetText(Translate(offer->term));
        price->SetText(offer->price > 0 ? std::to_string(offer->price) : Translate("merge_game_tutor_bank_free"));
    }
    deleteButton->Object().SetActive(item && !offer && item->CanBeDeleted());
    restoreButton->Object().SetActive(isDeleted);
    ShowTimer();
}

void BottomPanel::ShowTimer() {
    if (!game || !game->GameStarted()) return;
    const ObjectLogic* const item = game->Control().SelectedObject();
    std::optional<Base::DateTime> end;
    if (item && !item->IsWebbed()) {
        if (const auto* timed = item->Get<TimedGeneratorAddon>(); timed && timed->CooldownActive())
            end = timed->CooldownFinishTime();
        if (const auto* bubble = item->Get<BubbleAddon>(); bubble && bubble->IsBubbled())
            end = bubble->BubbleFinishTime();
    }
    timer->Object().SetActive(end.has_value());
    if (!end) return;
    const double seconds = (*end - game->Board().Now()).TotalSeconds();
    timer->SetText(TimerConverter::ConvertSecondsToTimeString(Base::Truncate(seconds)));
}

} // namespace MergeGame

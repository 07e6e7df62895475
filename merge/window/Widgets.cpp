#include "merge/window/Widgets.h"

#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/drawing/Sprite.h"
#include "engine/motion/Moves.h"
#include "engine/scene/Copy.h"
#include "engine/text/Languages.h"
#include "engine/text/Text.h"
#include "engine/ui/Image.h"
#include "ui/frames/UiManager.h"
#include "ui/widgets/TimeStringBuilder.h"
#include "ui/widgets/Tooltips.h"

namespace MergeGame {

using Base::Vector2;
using Base::Vector3;

namespace {

std::shared_ptr<Engine::Sprite> Load(const std::string& sprite) {
    return Engine::App().content.Load<Engine::Sprite>(sprite);
}

void Bounce(Engine::SceneObject& object) {
    Engine::App().tweens.KillAll(object);
    object.SetLocalScale(Vector3::One);
    Engine::PunchScale(object, {0.15f, 0.15f, 0}, 0.3f, 4).SetTag(object);
}

} // namespace

std::shared_ptr<Engine::Sprite> IconOf(const MainConfig& config, ObjectType type, int stage) {
    const ObjectStagesConfig* const chain = config.Find(type);
    return chain ? Load(chain->GetSkinsData(stage, config.SkinType).icon) : nullptr;
}

void SkinnedPart::Apply(Engine::SceneObject& root, const MergeController& game) {
    for (SkinnedPart* part : root.GetAllBelow<SkinnedPart>(Engine::Inactive::Too))
        part->Object().SetActive(std::ranges::count(part->skins, game.Board().Config.SkinType) > 0);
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
    if (isWaiting)
        timer->SetText(Dodi::GetTimeString(Base::TimeSpan::FromSeconds(secondsToNext), {.forceShowMinutes = true}));
}

void CurrencyBar::SetState(bool isVisible, bool isInteractable) {
    Object().SetActive(isVisible);
    if (button) button->SetInteractable(isInteractable);
}

void CurrencyBar::PlayFillPortion() { Bounce(icon->Object()); }

Engine::SceneObject& CurrencyBar::FlyTarget() const { return icon->Object(); }

std::shared_ptr<Engine::Sprite> CurrencyBar::Picture() const { return icon->GetSprite(); }

void AlbumButton::Describe(Base::Fields& f) {
    f("bar", bar)("level", level)("levelRoot", levelRoot)("timeLeft", timeLeft)("badge", badge)("badgeText", badgeText);
}

void AlbumButton::Refresh(const BoardLogic& board) {
    const SpScoreData score = board.Host.CurrentScoreData();
    const int waiting = board.Host.UnclaimedRewardAmount();
    // What still flies there has not been counted yet.
    if (score.TargetValue > 0)
        bar->SetValue(std::max(0, score.CurrentValue - board.Cameras.ReservedAmount()), score.TargetValue);
    else
        bar->SetValue(board.Cameras.Amount());
    levelRoot->SetActive(score.TargetValue > 0);
    level->SetText(std::to_string(board.Host.CurrentProgressLevel()));
    timeLeft->SetText(Dodi::GetTimeString(board.Host.TimeLeft()));
    badge->SetActive(waiting > 0 && board.IsMainTutorialCompleted);
    badgeText->SetText(std::to_string(waiting));
    if (!badge->IsActive() || board.Now() < nextReminder) return;
    nextReminder = board.Now() + Base::TimeSpan::FromSeconds(30);
    Dodi::TextTooltip::ShowFor(2.5, Object(), Engine::App().languages.GetLocalizedText("merge.album.reminder"),
                               Dodi::TooltipAlign::Down);
}

// --- the stack

void StackPanel::Describe(Base::Fields& f) { f("button", button)("icon", icon)("counter", counter)("count", count); }

void StackPanel::Created() {
    connections += button->Clicked.Subscribe([this] {
        if (game && game->GameStarted()) game->Stack().OnStackClicked();
    });
}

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
    if (const StackItemInfo* top = stack.TryPeek()) icon->SetSprite(IconOf(config, top->Type, top->ObjectStage));
    if (now != std::exchange(shown, now)) Bounce(icon->Object());
}

// --- targets

void TargetItem::Describe(Base::Fields& f) {
    f("icon", icon)("check", check)("count", count)("shop", shop)("button", button);
}

void TargetItem::Created() {
    connections += button->Clicked.Subscribe([this] { Pressed.Raise(KnownObjectInfo(shown)); });
}

void TargetItem::Show(const MainConfig& config, const QuestTarget& target, int there, bool isInShop) {
    shown = {target.Type, target.Stage};
    icon->SetSprite(IconOf(config, target.Type, target.Stage));
    const bool isMet = there >= target.Count;
    check->SetActive(isMet);
    shop->SetActive(isInShop && !isMet);
    count->Object().SetActive(!isMet && target.Count > 1);
    count->SetText(Base::Format("{0}/{1}", there, target.Count));
}

// --- windows

void MergePopup::Close() { Ui().HideActiveFrame(*this); }

} // namespace MergeGame

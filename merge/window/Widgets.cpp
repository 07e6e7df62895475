#include "merge/window/Widgets.h"

#include "base/Numbers.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/content/Content.h"
#include "engine/drawing/Sprite.h"
#include "engine/motion/Animator.h"
#include "engine/motion/Moves.h"
#include "engine/particles/ParticleEffect.h"
#include "engine/scene/Copy.h"
#include "engine/text/Languages.h"
#include "engine/text/Text.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"
#include "engine/ui/UiMoves.h"
#include "ui/frames/UiManager.h"
#include "ui/widgets/TimeStringBuilder.h"
#include "ui/widgets/Tooltips.h"
#include "widgets/Effects.h"

namespace MergeGame {

using Base::Vector2;
using Base::Vector3;

namespace {

std::shared_ptr<Engine::Sprite> Load(const std::string& sprite) {
    return Engine::App().content.Load<Engine::Sprite>(sprite);
}

} // namespace

std::shared_ptr<Engine::Sprite> IconOf(const MainConfig& config, ObjectType type, int stage) {
    const ObjectStagesConfig* const chain = config.Find(type);
    return chain ? Load(chain->GetSkinsData(stage, config.SkinType).icon) : nullptr;
}

std::shared_ptr<Engine::Sprite> ShadowOf(const MainConfig& config, ObjectType type, int stage) {
    const ObjectStagesConfig* const chain = config.Find(type);
    const std::string own = chain ? chain->GetSkinsData(stage, config.SkinType).iconShadow : "";
    return own.empty() ? nullptr : Load(own);
}

Vector3 OnWindow(const MergeController& game, const Engine::Component& part, Vector3 placeOnBoard) {
    const Engine::View window = Engine::ViewOf(part.Object().GetAbove<Engine::Canvas>()->GetCamera());
    const Vector3 seen = game.Camera().GetView().WorldToViewport(placeOnBoard);
    return window.ViewportToWorld({seen.x, seen.y, window.DepthOf(part.Object().Position())});
}

void SetThere(Engine::SceneObject& object, bool isThere, bool atOnce) {
    Engine::App().tweens.KillAll(object);
    if (atOnce) {
        object.SetLocalScale(Vector3::One);
        object.SetActive(isThere);
    } else if (isThere) {
        object.SetActive(true);
        Engine::PopIn(object).SetTag(object);
    } else if (!object.IsLive()) {
        object.SetActive(false);
    } else {
        Engine::ScaleTo(object, Vector3::Zero, 0.2f)
            .SetEase(Engine::Ease::InBack)
            .SetTag(object)
            .TieTo(object)
            .OnComplete([&object] {
                object.SetActive(false);
                object.SetLocalScale(Vector3::One); // flights to it need the normal size
            });
    }
}

void ShowCost(Engine::Text& price, int coins, bool saysFree) {
    const bool isFree = coins < 1 && saysFree;
    price.SetText(isFree ? Engine::Translate("merge_game_tutor_bank_free") : std::to_string(coins));
    if (Engine::SceneObject* coin = price.Object().Parent()->FindChild("Coin")) coin->SetActive(!isFree);
}

void ItemPicture::Describe(Base::Fields& f) { FIELDS(f, icon, shadow); }

void ItemPicture::Show(const MainConfig& config, ObjectType type, int stage) {
    Show(IconOf(config, type, stage), ShadowOf(config, type, stage));
}

void ItemPicture::Show(std::shared_ptr<Engine::Sprite> picture, std::shared_ptr<Engine::Sprite> itsShadow) {
    shadow->SetSprite(itsShadow ? std::move(itsShadow) : picture);
    icon->SetSprite(std::move(picture));
}

// --- currencies

void CurrencyBar::Describe(Base::Fields& f) {
    FIELDS(f, amount, timer, fill, fillRange, fillSeconds, fillHaptic, energyRestoreFX, icon, button,
           interactableImages);
}

void CurrencyBar::Created() {
    if (button) connections += button->Clicked.Subscribe([this] { Pressed.Raise(); });
}

void CurrencyBar::SetValue(int value, int maximum, int secondsToNext) {
    if (value != shown || maximum != shownMaximum) {
        amount->SetText(maximum ? Base::Format("{0}/{1}", value, maximum) : std::to_string(value));
        if (fill) {
            const float share = maximum ? Base::Clamp01(static_cast<float>(value) / static_cast<float>(maximum)) : 1;
            Engine::App().tweens.KillAll(fill->Object());
            fillAmount = Base::Mix(fillRange.x, fillRange.y, share);
            Engine::FillTo(*fill, fillAmount, shown < 0 ? 0 : fillSeconds).SetTag(fill->Object());
        }
    }
    shown = value;
    shownMaximum = maximum;
    if (!timer) return;
    timer->Object().SetActive(value < maximum);
    if (secondsToNext >= 0) // otherwise more is still on its way
        timer->SetText(Dodi::GetTimeString(Base::TimeSpan::FromSeconds(secondsToNext), {.forceShowMinutes = true}));
}

void CurrencyBar::SetLifted(bool isLifted) {
    if (auto* own = Object().Get<Engine::Canvas>())
        isLifted ? own->SetOwnOrder(OverrideHudOrder) : own->ResetOwnOrder();
}

void CurrencyBar::SetInteractable(bool value) {
    if (button) button->SetInteractable(value);
    for (const auto& image : interactableImages) image->SetEnabled(value);
}

void CurrencyBar::PlayFillPortion() {
    Engine::Pulse(icon->Object());
    Dodi::PlayEffect("merge/Landed", icon->Object());
    if (fillHaptic) Engine::App().haptics.Play(*fillHaptic);
}

void CurrencyBar::PlayFX() {
    Engine::Pulse(icon->Object());
    if (energyRestoreFX.size() > 1 && energyRestoreFX[1]->IsPlaying()) return;
    for (const auto& effect : energyRestoreFX) {
        effect->Stop(); // an effect that still plays would go on
        effect->Play();
    }
}

Engine::SceneObject& CurrencyBar::FlyTarget() const { return icon->Object(); }

std::shared_ptr<Engine::Sprite> CurrencyBar::Picture() const { return icon->GetSprite(); }

void AlbumButton::Describe(Base::Fields& f) {
    FIELDS(f, bar, level, levelRoot, timeLeft, badge, badgeText, circleGreenBack, circleRedBack, readyToOpenRoot,
           tooltip, tooltipRepeatDelaySec);
}

void AlbumButton::Refresh(const BoardLogic& board) {
    timeLeft->SetText(Dodi::GetTimeString(board.Host.TimeLeft()));
    if (board.Cameras.ReservedAmount() > 0) return; // updated when the photos have arrived
    ShowScore(board);
    const int waiting = board.Host.UnclaimedRewardAmount();
    circleGreenBack->SetActive(waiting > 0);
    circleRedBack->SetActive(waiting == 0);
    badge->SetActive(waiting > 0);
    badgeText->SetText(std::to_string(waiting));
    readyToOpenRoot->SetActive(waiting > 0);
    Remind(board, waiting > 0);
}

/// Updates the progress. After a new level the bar stays full until the player has seen the level's window.
void AlbumButton::ShowScore(const BoardLogic& board) {
    const bool hasNewLevel = board.Host.IsRewardWindowAvailable() && shownLevel >= 0 && shown.TargetValue > 0;
    if (hasNewLevel) {
        shown.CurrentValue = shown.TargetValue;
    } else {
        shown = board.Host.CurrentScoreData();
        shownLevel = board.Host.CurrentProgressLevel();
    }
    const float before = bar->FillAmount();
    if (shown.TargetValue > 0)
        bar->SetValue(shown.CurrentValue, shown.TargetValue);
    else
        bar->SetValue(board.Cameras.Amount());
    if (const float now = bar->FillAmount(); now != before)
        Engine::Log::Message(Base::Format("[MRG] currentFillValue = {0} / newFillValue = {1}", before, now));
    level->SetText(std::to_string(shownLevel));
}

void AlbumButton::Remind(const BoardLogic& board, bool hasRewards) {
    const bool isFirst = std::exchange(reminder.isDue, false), hasPaused = reminder.next.has_value();
    if (reminder.isOver || (hasPaused && board.Now() < *reminder.next)) return;
    reminder.isOver = hasPaused && !hasRewards;
    if (!hasRewards) return;
    reminder.next = board.Now() + Base::TimeSpan::FromSeconds(tooltipRepeatDelaySec);
    const bool isBeginner = shown.CurrentValue == 0 && shownLevel <= 1;
    if (isBeginner || (!isFirst && !hasPaused)) return;
    constexpr float Arrival = 1; // seconds until the button has appeared
    Engine::CallAfter(isFirst ? Arrival : 0, *this, [this] {
        if (IsLive()) tooltip->Show();
    });
}

// --- the stack

void StackPanel::Describe(Base::Fields& f) { FIELDS(f, button, icon, counter, count); }

void StackPanel::Created() {
    connections += button->Clicked.Subscribe([this] {
        if (game && game->GameStarted()) game->Stack().OnStackClicked();
    });
}

void StackPanel::Show(MergeController& newGame) {
    game = &newGame;
    news = game->Stack().Changed.Subscribe([this] { Refresh(); });
    Refresh(true);
}

void StackPanel::Refresh(bool atOnce) {
    const StackLogic& stack = game->Stack();
    const int now = stack.CountInStack(), before = std::exchange(shown, now);
    const bool isThere = now > 0;
    // The first item has arrived when the stack appears, so there is no animation.
    if (atOnce || isThere != (before > 0)) SetThere(Object(), isThere, atOnce || isThere);
    counter->SetActive(now > 1);
    count->SetText(std::to_string(now));
    if (const StackItemInfo* top = stack.TryPeek()) icon->Show(game->Board().Config, top->Type, top->ObjectStage);
    if (atOnce || !isThere || now == before) return;
    Engine::Pulse(icon->Object());
    if (now > before) Dodi::PlayEffect("merge/Landed", icon->Object());
}

// --- targets

void TargetItem::Describe(Base::Fields& f) {
    FIELDS(f, icon, activeBack, inactiveBack, check, count, shop, button, disableOnTutorialGO, disableOnTutorialButtons,
           animator, notCollectedStateName, collectedStateName, collectingStateName);
}

void TargetItem::Created() {
    connections += button->Clicked.Subscribe([this] { Pressed.Raise(KnownObjectInfo(shown)); });
}

void TargetItem::Show(const MainConfig& config, const QuestTarget& target, int available, bool isInShop) {
    shown = {target.Type, target.Stage};
    icon->Show(config, target.Type, target.Stage);
    const bool isMet = available >= target.Count;
    if (std::exchange(isCollected, isMet) != isMet) Play(isMet ? collectedStateName : notCollectedStateName);
    activeBack->SetActive(isMet);
    if (inactiveBack) inactiveBack->SetActive(!isMet);
    check->SetActive(isMet);
    shop->SetActive(isInShop);
    count->Object().SetActive(true);
    count->SetText(Base::Format("{0}/{1}", available, target.Count));
}

void TargetItem::SetTutorialAffectedActive(bool isActive) const {
    for (const auto& part : disableOnTutorialGO)
        if (part) part->SetActive(isActive);
    for (const auto& each : disableOnTutorialButtons)
        if (each) each->SetEnabled(isActive);
}

void TargetItem::HideMarks() {
    check->SetActive(false);
    count->Object().SetActive(false);
}

void TargetItem::Play(const std::string& state) const {
    if (animator) animator->Play(state);
}

void TargetItem::PlayCollected() {
    Play(collectingStateName);
    check->SetActive(true);
}

void TargetItem::PlayReact() { Dodi::PlayEffect("merge/Landed", Object()); }

std::vector<Engine::SceneObject*> BackgroundReflectionsPanel::QuestReflections() const {
    std::vector<Engine::SceneObject*> all;
    for (std::size_t i = 0; i < questPanelsReflections->ChildCount(); ++i)
        if (auto* reflection = questPanelsReflections->Child(i).FindChild("Reflection")) all.push_back(reflection);
    return all;
}

void BackgroundReflectionsPanel::DisableAll() const {
    for (Engine::SceneObject* reflection : QuestReflections()) reflection->SetActive(false);
    for (const auto& reflection : {albumReflection, stackReflection}) reflection->SetActive(false);
}

void BackgroundReflectionsPanel::SetActiveReflectionAt(int index, bool active) const {
    const auto all = QuestReflections();
    if (index >= 0 && index < std::ssize(all)) all[std::size_t(index)]->SetActive(active);
}

// --- messages

void NotEnoughSpaceLabel::Describe(Base::Fields& f) { FIELDS(f, text, localizationKey); }

void NotEnoughSpaceLabel::Show(const MergeController& game, const std::string& ownText,
                               std::function<void()> newOnHide) {
    constexpr float ShownFor = 1.4f, FadeSeconds = 0.4f;
    if (Object().IsActive()) return;
    game.PlaySound("spawner_not_enough_space");
    text->SetText(ownText.empty() ? Engine::Translate(localizationKey) : ownText);
    onHide = std::move(newOnHide);
    Object().SetActive(true);
    Object().SetLocalScale({0.6f, 0.6f, 1});
    Engine::ScaleTo(Object(), Vector3::One, 0.25f).SetEase(Engine::Ease::OutBack);
    Object().GetOrAdd<Engine::CanvasGroup>().SetAlpha(1);
    Engine::FadeTo(Object().GetOrAdd<Engine::CanvasGroup>(), 0, FadeSeconds)
        .SetDelay(ShownFor)
        .TieTo(Object())
        .OnComplete([this] {
            Object().SetActive(false);
            if (const auto hidden = std::exchange(onHide, {})) hidden();
        });
}

// --- windows

void MergePopup::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    FIELDS(f, closingSound);
}

void MergePopup::Created() {
    connections += closeButton->Clicked.Subscribe([this] { Close(); });
}

void MergePopup::Close() {
    if (game && !closingSound.empty()) game->PlaySound(closingSound);
    Ui().HideActiveFrame(*this);
}

} // namespace MergeGame

/*
 * Provides the small parts of the merge windows: item pictures, bars for currencies, the album
 * button, the stack, quest targets, short messages and the closing of popups. The parts are handed
 * values, a board or a game. The bar, the album button, the stack and the targets remember what
 * they showed last, and by this they decide what to animate or keep. Presses leave a bar or a
 * target as a signal, while the stack passes its own on to the game. Showing, hiding and filling
 * first stop the earlier animation of the same object.
 */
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
#include "engine/ui/Ui.h"
#include "engine/ui/UiMoves.h"
#include "ui/frames/UiManager.h"
#include "ui/widgets/TimeStringBuilder.h"
#include "ui/widgets/Tooltips.h"
#include "widgets/Effects.h"

#include <algorithm>

namespace MergeGame {

using Base::Vector2;
using Base::Vector3;

namespace {

std::shared_ptr<Engine::Sprite> LoadSprite(const std::string& sprite) {
    return Engine::App().content.Load<Engine::Sprite>(sprite);
}

} // namespace

std::shared_ptr<Engine::Sprite> IconOf(const MainConfig& config, ObjectType type, int stage) {
    const ObjectStagesConfig* const chain = config.Find(type);
    return chain ? LoadSprite(chain->GetSkinsData(stage, config.SkinType).icon) : nullptr;
}

std::shared_ptr<Engine::Sprite> ShadowOf(const MainConfig& config, ObjectType type, int stage) {
    const ObjectStagesConfig* const chain = config.Find(type);
    const std::string shadow = chain ? chain->GetSkinsData(stage, config.SkinType).iconShadow : "";
    // ItemPicture::Show replaces a missing shadow with the picture itself.
    return shadow.empty() ? nullptr : LoadSprite(shadow);
}

Vector3 ToWindowPosition(const MergeController& game, const Engine::Component& part, Vector3 boardPosition) {
    const Engine::View window = Engine::ViewOf(part.Object().GetAbove<Engine::Canvas>()->GetCamera());
    // The board and the window have cameras of their own, so the point passes through the
    // viewport, as a fraction that both understand. The depth of `part` then puts it on the plane
    // of that part.
    const Vector3 viewportPoint = game.Camera().GetView().WorldToViewport(boardPosition);
    return window.ViewportToWorld({viewportPoint.x, viewportPoint.y, window.DepthOf(part.Object().Position())});
}

void SetVisible(Engine::SceneObject& object, bool isVisible, bool isInstant) {
    // Has to come first: a shrinking that is still under way would otherwise switch the object off
    // after it has been shown again.
    Engine::App().tweens.KillAll(object);
    if (isInstant) {
        // An animation stopped halfway may have left any size.
        object.SetLocalScale(Vector3::One);
        object.SetActive(isVisible);
    } else if (isVisible) {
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
    // Without saysFree a price of 0 is written as "0" and keeps its coin.
    const bool isFree = coins < 1 && saysFree;
    price.SetText(isFree ? Engine::Translate("merge_game_tutor_bank_free") : std::to_string(coins));
    if (Engine::SceneObject* coin = price.Object().Parent()->FindChild("Coin")) coin->SetActive(!isFree);
}

void ItemPicture::Describe(Base::Fields& f) { FIELDS(f, icon, shadow); }

void ItemPicture::Show(const MainConfig& config, ObjectType type, int stage) {
    Show(IconOf(config, type, stage), ShadowOf(config, type, stage));
}

void ItemPicture::Show(std::shared_ptr<Engine::Sprite> sprite, std::shared_ptr<Engine::Sprite> shadowSprite) {
    // The shadow takes its copy of the pointer first; after the move below, `sprite` is empty.
    shadow->SetSprite(shadowSprite ? std::move(shadowSprite) : sprite);
    icon->SetSprite(std::move(sprite));
}

// --- currencies

void CurrencyBar::Describe(Base::Fields& f) {
    FIELDS(f, amount, timer, fill, fillRange, fillSeconds, fillHaptic, energyRestoreFX, icon, button,
           interactableImages);
}

void CurrencyBar::Created() {
    if (button) connections += button->Clicked.Subscribe([this] { Pressed.Raise(); });
}

// A maximum of 0 stands for a currency without a limit: only the number is written, and the bar is
// full. A negative secondsToNext leaves the text of the timer as it is.
void CurrencyBar::SetValue(int value, int maximum, int secondsToNext) {
    if (value != shownValue || maximum != shownMaximum) {
        amount->SetText(maximum ? Base::Format("{0}/{1}", value, maximum) : std::to_string(value));
        if (fill) {
            const float fraction = maximum ? Base::Clamp01(static_cast<float>(value) / static_cast<float>(maximum)) : 1;
            Engine::App().tweens.KillAll(fill->Object());
            // With 30 of 100 and a fillRange from 0.1 to 0.9 the bar goes to 0.34.
            fillAmount = Base::Mix(fillRange.x, fillRange.y, fraction);
            // While shownValue is still below 0 the bar jumps instead of filling slowly.
            Engine::FillTo(*fill, fillAmount, shownValue < 0 ? 0 : fillSeconds).SetTag(fill->Object());
        }
    }
    shownValue = value;
    shownMaximum = maximum;
    if (!timer) return;
    timer->Object().SetActive(value < maximum);
    if (secondsToNext >= 0) // otherwise more is still on its way
        timer->SetText(Dodi::GetTimeString(Base::TimeSpan::FromSeconds(secondsToNext), {.forceShowMinutes = true}));
}

void CurrencyBar::SetLifted(bool isLifted) {
    if (auto* canvas = Object().Get<Engine::Canvas>()) {
        if (isLifted)
            canvas->SetOwnOrder(OverrideHudOrder);
        else
            canvas->ResetOwnOrder();
    }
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
    // The second effect decides for all: while it plays, only the icon pulses. With fewer than two
    // effects, they start again at each call.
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

// The time is written at each call, but while photos are on their way the rest keeps its old
// state, so the score and the reward marks change together.
void AlbumButton::Refresh(const BoardLogic& board) {
    timeLeft->SetText(Dodi::GetTimeString(board.Host.TimeLeft()));
    if (board.Cameras.ReservedAmount() > 0) return; // updated when the photos have arrived
    ShowScore(board);
    const int unclaimed = board.Host.UnclaimedRewardAmount();
    circleGreenBack->SetActive(unclaimed > 0);
    circleRedBack->SetActive(unclaimed == 0);
    badge->SetActive(unclaimed > 0);
    badgeText->SetText(std::to_string(unclaimed));
    readyToOpenRoot->SetActive(unclaimed > 0);
    if (!board.Host.IsRewardWindowAvailable()) Remind(board, unclaimed > 0); // a new level's window would cover it
}

/// Updates the progress. After a new level the bar stays full until the player has seen the level's window.
void AlbumButton::ShowScore(const BoardLogic& board) {
    // The level and the target stay frozen meanwhile. If 40/50 at level 3 was shown, a new level
    // gives 50/50 and still level 3; once the window is no longer available, the true values
    // follow, say 5/80 at level 4.
    const bool hasNewLevel = board.Host.IsRewardWindowAvailable() && shownLevel >= 0 && shownScore.TargetValue > 0;
    if (hasNewLevel) {
        shownScore.CurrentValue = shownScore.TargetValue;
    } else {
        shownScore = board.Host.CurrentScoreData();
        shownLevel = board.Host.CurrentProgressLevel();
    }
    const float previous = bar->FillAmount();
    if (shownScore.TargetValue > 0)
        bar->SetValue(shownScore.CurrentValue, shownScore.TargetValue);
    else
        bar->SetValue(board.Cameras.Amount());
    if (const float current = bar->FillAmount(); current != previous)
        Engine::Log::Message(Base::Format("[MRG] currentFillValue = {0} / newFillValue = {1}", previous, current));
    level->SetText(std::to_string(shownLevel));
}

// Shows the tooltip at the first call if there are rewards, and again after each pause while there
// are some. With a delay of 60 seconds, rewards that exist at the start are announced after 1
// second and then every 60 seconds at the earliest; later ones wait for 60 seconds first.
// Beginners get no tooltip, but their pause starts all the same. If a pause ends without rewards,
// isOver stops the reminders.
void AlbumButton::Remind(const BoardLogic& board, bool hasRewards) {
    const bool isFirst = std::exchange(reminder.isDue, false), hasPaused = reminder.next.has_value();
    if (reminder.isOver || (hasPaused && board.Now() < *reminder.next)) return;
    reminder.isOver = hasPaused && !hasRewards;
    if (!hasRewards) return;
    // Is set even if no tooltip appears now, because the next call tells by it that a pause has
    // begun.
    reminder.next = board.Now() + Base::TimeSpan::FromSeconds(tooltipRepeatDelaySec);
    const bool isBeginner = shownScore.CurrentValue == 0 && shownLevel <= 1;
    if (isBeginner || (!isFirst && !hasPaused)) return;
    constexpr float Arrival = 1; // seconds until the button has appeared
    Engine::CallAfter(isFirst ? Arrival : 0, *this, [this] {
        // The button may have been hidden while the call was waiting.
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
    stackChanged = game->Stack().Changed.Subscribe([this] { Refresh(); });
    Refresh(true);
}

void StackPanel::Refresh(bool isInstant) {
    const StackLogic& stack = game->Stack();
    const int current = stack.CountInStack(), previous = std::exchange(shownCount, current);
    const bool isVisible = current > 0;
    // The first item has arrived when the stack appears, so there is no animation.
    if (isInstant || isVisible != (previous > 0)) SetVisible(Object(), isVisible, isInstant || isVisible);
    counter->SetActive(current > 1);
    count->SetText(std::to_string(current));
    // An empty stack leaves the last picture in place, so it is still seen while the stack shrinks
    // away.
    if (const StackItemInfo* top = stack.TryPeek()) icon->Show(game->Board().Config, top->Type, top->ObjectStage);
    // A stack that was merely redrawn or has just emptied doesn't pulse; the landing effect is for
    // a growing stack only.
    if (isInstant || !isVisible || current == previous) return;
    Engine::Pulse(icon->Object());
    if (current > previous) Dodi::PlayEffect("merge/Landed", icon->Object());
}

// Lays out the row at once, puts the buttons back to where they were and lets them slide to their
// new places. The old positions have to be read before the layout, which moves the places together
// with their buttons.
void StackPanel::MakeRoom() const {
    Engine::SceneObject* const row = Object().Parent();
    if (!game || !game->GameStarted() || !row || !row->IsLive()) return;
    std::vector<std::pair<Engine::SceneObject*, Vector3>> buttons; // with their old positions
    // The first child of a place slides, not the place itself, whose position is set by the
    // layout. Empty places have nothing to move.
    for (auto& place : row->Children())
        if (place.get() != &Object() && place->IsActive() && place->ChildCount() > 0)
            buttons.emplace_back(&place->Child(0), place->Child(0).Position());
    Engine::Ui::LayOut(*row);
    // Players often tap once more than there are items: no other button may be there yet.
    const float delay = Object().IsActive() ? 0 : 0.5f;
    for (auto& [button, oldPosition] : buttons) {
        button->SetPosition(oldPosition);
        // Only sideways, since the button may be coming up.
        Engine::MoveLocalAxisTo(*button, 0, 0, 0.25f).SetEase(Engine::Ease::OutQuad).SetDelay(delay);
    }
}

// --- targets

void TargetItem::Describe(Base::Fields& f) {
    FIELDS(f, icon, activeBack, inactiveBack, check, count, shop, button, disableOnTutorialGO, disableOnTutorialButtons,
           animator, notCollectedStateName, collectedStateName, collectingStateName);
}

void TargetItem::Created() {
    connections += button->Clicked.Subscribe([this] { Pressed.Raise(KnownObjectInfo(shownItem)); });
}

void TargetItem::Show(const MainConfig& config, const QuestTarget& target, int available, bool isInShop) {
    shownItem = {target.Type, target.Stage};
    icon->Show(config, target.Type, target.Stage);
    const bool isMet = available >= target.Count;
    // Plays a state only if it has changed, so repeated calls don't restart the animation.
    if (std::exchange(isCollected, isMet) != isMet) Play(isMet ? collectedStateName : notCollectedStateName);
    activeBack->SetActive(isMet);
    if (inactiveBack) inactiveBack->SetActive(!isMet);
    check->SetActive(isMet);
    shop->SetActive(isInShop);
    count->Object().SetActive(true);
    // The amount isn't capped: 5 items for a target of 3 give "5/3".
    count->SetText(Base::Format("{0}/{1}", available, target.Count));
}

void TargetItem::SetTutorialAffectedActive(bool isActive) const {
    for (const auto& part : disableOnTutorialGO)
        if (part) part->SetActive(isActive);
    for (const auto& tutorialButton : disableOnTutorialButtons)
        if (tutorialButton) tutorialButton->SetEnabled(isActive);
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

// Panels without a "Reflection" are left out, so an index counts reflections and not panels: if
// only the second panel has none, index 1 belongs to the third.
std::vector<Engine::SceneObject*> BackgroundReflectionsPanel::QuestReflections() const {
    std::vector<Engine::SceneObject*> reflections;
    for (std::size_t i = 0; i < questPanelsReflections->ChildCount(); ++i)
        if (auto* reflection = questPanelsReflections->Child(i).FindChild("Reflection"))
            reflections.push_back(reflection);
    return reflections;
}

void BackgroundReflectionsPanel::DisableAll() const {
    for (Engine::SceneObject* reflection : QuestReflections()) reflection->SetActive(false);
    for (const auto& reflection : {albumReflection, stackReflection}) reflection->SetActive(false);
}

void BackgroundReflectionsPanel::SetActiveReflectionAt(int index, bool active) const {
    const auto reflections = QuestReflections();
    if (index >= 0 && index < std::ssize(reflections)) reflections[std::size_t(index)]->SetActive(active);
}

// --- messages

void NotEnoughSpaceLabel::Describe(Base::Fields& f) { FIELDS(f, text, localizationKey); }

void NotEnoughSpaceLabel::Show(const MergeController& game, const std::string& customText,
                               std::function<void()> newOnHide) {
    constexpr float FadeSeconds = 0.4f;
    // Ignores a message while another is visible, together with its callback, which then isn't
    // called.
    if (Object().IsActive()) return;
    game.PlaySound("spawner_not_enough_space");
    const std::string message = customText.empty() ? Engine::Translate(localizationKey) : customText;
    // Words are counted by their spaces: 3 words give 1.9 seconds, and from 5 words on the limit
    // of 2.5 applies.
    const auto words = 1 + std::ranges::count(message, ' ');
    // Not longer, because another message can only be shown after this one.
    const float readingSeconds = std::min(1 + 0.3f * static_cast<float>(words), 2.5f);
    text->SetText(message);
    onHide = std::move(newOnHide);
    Object().SetActive(true);
    Object().SetLocalScale({0.6f, 0.6f, 1});
    Engine::ScaleTo(Object(), Vector3::One, 0.25f).SetEase(Engine::Ease::OutBack);
    // The last fading has left the label transparent.
    Object().GetOrAdd<Engine::CanvasGroup>().SetAlpha(1);
    fading.Kill(); // if the last message was hidden early
    fading = Engine::FadeTo(Object().GetOrAdd<Engine::CanvasGroup>(), 0, FadeSeconds)
                 .SetDelay(readingSeconds)
                 .TieTo(Object())
                 .OnComplete([this] {
                     // The label is switched off and onHide emptied before the callback runs, so
                     // the callback may call Show with a new message at once.
                     Object().SetActive(false);
                     if (const auto callback = std::exchange(onHide, {})) callback();
                 });
}

// --- windows

void MergePopup::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    FIELDS(f, closingSound);
}

void MergePopup::Created() {
    // Close is virtual, so the button runs the version of the derived window, such as the shop's,
    // and not just the one below.
    connections += closeButton->Clicked.Subscribe([this] { Close(); });
}

void MergePopup::Close() {
    if (game && !closingSound.empty()) game->PlaySound(closingSound);
    Ui().HideActiveFrame(*this);
}

} // namespace MergeGame

/*
 * Shows one start booster and turns taps into selecting, buying or a hint. Redraw() asks the meta
 * game for the current state and picks exactly one of the views. The views also serve as memory:
 * Update() and Tap() read from endlessPoint and lockPoint what was drawn last. Init() must come
 * before taps and IsSelected(), which use the meta game without a check.
 */
#include "match3/screen/boosters/BoosterItemView.h"

#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/input/Input.h"
#include "engine/motion/Moves.h"
#include "engine/scene/SceneObject.h"
#include "engine/text/Languages.h"
#include "engine/text/Text.h"
#include "engine/time/Clock.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "match3/screen/windows/UIWindowControlBase.h"
#include "match3/session/BrixMetaGame.h"
#include "sdk/device/Culture.h"
#include "widgets/Effects.h"

namespace Puzzle::Match3 {

void BoosterItemView::Describe(Base::Fields& f) {
    f("button", button, {.child = "."});
    FIELDS(f, icon, counterText, backEnabled, backDisabled, backSelected, selectedPoint, addPoint, counterPoint,
           lockPoint, hint, hintText, endlessPoint, endlessTimer, endlessText);
}

void BoosterItemView::Init(IBrixMetaGame& newMetaGame, StartBoosterType newType, TryBuy newTryBuy) {
    metaGame = &newMetaGame;
    type = newType;
    tryBuy = std::move(newTryBuy);
    // The type and the meta game are set by now, since Redraw() needs both.
    refresh = metaGame->NeedRefresh.Subscribe([this] { Redraw(); });
    Redraw();
}

void BoosterItemView::Created() {
    connections += button->Clicked.Subscribe([this] { Tap(); });
}

bool BoosterItemView::IsSelected() const { return metaGame->IsStartBoosterSelected(type); }

void BoosterItemView::Redraw() {
    const bool canBuy = metaGame->GetStartBoosterLotInfo(type).CanBuy;
    const int count = metaGame->GetStateBoostersNumber(type);
    const StartBoosterStatus status = metaGame->GetStartBoosterStatus(type);
    icon->SetSprite(metaGame->GetStartBoosterIcon(type, canBuy));
    counterText->SetText(Dodi::NumbersExtensions::ToStringSeparateThousands(count));
    endlessText->SetText(status.EndlessTime);
    hintText->SetText(Base::Format(Engine::Translate("m3_pregame_booster_access_hint"),
                                   Dodi::NumbersExtensions::ToStringSeparateThousands(status.UnlockLevel)));
    // The order of these checks is the priority of the states. A booster with an UnlockLevel of 12
    // looks locked even if the player has 3, and one that can't be bought looks disabled even if
    // it is unlimited.
    if (status.UnlockLevel > 0) return SetLockedView();
    if (!canBuy) return SetDisabledView();
    // Unlimited with a remaining time shows the timer and always looks selected. Without a time,
    // the look follows the stored selection.
    if (status.IsEndless) return status.EndlessTime.empty() ? SetInfinityView(IsSelected()) : SetInfinityForTimeView();
    if (count > 0)
        SetDefaultView(IsSelected());
    else
        SetEmptyView();
}

/// Also resets everything for the other states, which begin with this call.
void BoosterItemView::SetDisabledView() {
    for (auto& part : {lockPoint, endlessPoint, endlessTimer, selectedPoint, counterPoint, addPoint})
        part->SetActive(false);
    icon->Object().SetActive(true);
    button->SetInteractable(true);
    ShowBackground(backDisabled);
}

// The button stays interactable, because a tap on a locked booster shows the hint.
void BoosterItemView::SetLockedView() {
    SetDisabledView();
    icon->Object().SetActive(false);
    lockPoint->SetActive(true);
}

void BoosterItemView::SetEmptyView() {
    SetDisabledView();
    addPoint->SetActive(true);
    ShowBackground(backEnabled);
}

void BoosterItemView::SetDefaultView(bool isSelected) {
    SetDisabledView();
    (isSelected ? selectedPoint : counterPoint)->SetActive(true);
    ShowBackground(isSelected ? backSelected : backEnabled);
}

void BoosterItemView::SetInfinityForTimeView() {
    SetInfinityView(true);
    endlessTimer->SetActive(true);
}

void BoosterItemView::SetInfinityView(bool isSelected) {
    SetDisabledView();
    endlessPoint->SetActive(true);
    button->SetInteractable(false);
    ShowBackground(isSelected ? backSelected : backEnabled);
}

void BoosterItemView::ShowBackground(const Engine::Ref<Engine::SceneObject>& visible) const {
    // Compares references, so the argument must be one of these three; with another one, no
    // background would be left.
    for (auto& background : {backEnabled, backDisabled, backSelected}) background->SetActive(background == visible);
}

/// Hides the hint at the next touch, and updates the remaining time of an unlimited booster. In the last second the
/// text is empty although the booster is still unlimited; the button stays as it is then.
void BoosterItemView::Update() {
    const Engine::Input& input = Engine::App().input;
    if (isHintShown && input.WentDown() && !input.IsTooQuickFor(hintShownAt)) SetHintShown(false);
    // Update() may run before Init(), when there is no meta game yet.
    if (!metaGame || !endlessPoint->IsActive()) return;
    const StartBoosterStatus status = metaGame->GetStartBoosterStatus(type);
    const bool hasNewTime = !status.EndlessTime.empty() && status.EndlessTime != endlessText->GetText();
    // Redraws only if the unlimited time is over or its text differs from the one shown, not in
    // each frame.
    if (!status.IsEndless || hasNewTime) Redraw();
}

void BoosterItemView::SetHintShown(bool isShown) {
    isHintShown = isShown;
    hintShownAt = Engine::App().clock.SteadyNow();
    // Ends a running move first. Otherwise the end of an earlier hiding would switch off a hint
    // that has just been shown again. The tag set on both moves is what lets them be found here.
    Engine::App().tweens.KillAll(*hint);
    hint->SetActive(true);
    if (isShown) {
        Engine::PopIn(*hint).SetTag(*hint);
        return;
    }
    Engine::ScaleTo(*hint, {}, 0.15f).SetEase(Engine::Ease::InBack).SetTag(*hint).TieTo(*hint).OnComplete([this] {
        // Only now does the hint become inactive. Until then, Tap() sees it as active and doesn't
        // show it again.
        hint->SetActive(false);
    });
}

void BoosterItemView::Tap() {
    if (lockPoint->IsActive() && !hint->IsActive()) SetHintShown(true);
    const bool isEndless = endlessPoint->IsActive();
    const bool canBuy = metaGame->GetStartBoosterLotInfo(type).CanBuy;
    // Taken before the selection changes. An unlimited booster needs no stock, but it must be
    // allowed by CanBuy like the others.
    const bool hasSome = canBuy && (isEndless || metaGame->GetStateBoostersNumber(type) > 0);
    if (hasSome) metaGame->SelectStartBooster(type, !IsSelected());
    // IsSelected() is asked again after the change. Tapping an unselected booster with 2 in stock
    // selects it and plays the first sound; the next tap deselects it and plays the second.
    Dodi::PlaySound(isEndless || (hasSome && IsSelected()) ? "BoosterToggleIsOn" : "BoosterToggleOff");
    Redraw();
    // Comes last, after the view is up to date. With none in stock the selection wasn't touched,
    // and the tap becomes an offer to buy.
    if (canBuy && !hasSome) CallIfSet(tryBuy, type);
}

} // namespace Puzzle::Match3

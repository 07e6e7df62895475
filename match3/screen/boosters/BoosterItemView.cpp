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
#include "match3/session/BrixMetaGame.h"
#include "sdk/device/Culture.h"
#include "widgets/Effects.h"

namespace Puzzle::Match3 {

void BoosterItemView::Describe(Base::Fields& f) {
    f("button", button, {.child = "."});
    FIELDS(f, icon, counterText, backEnabled, backDisabled, backSelected, selectedPoint, addPoint, counterPoint,
           lockPoint, hint, hintText, endlessPoint, endlessText);
}

void BoosterItemView::Init(IBrixMetaGame& newMetaGame, StartBoosterType newType, TryBuy newTryBuy) {
    metaGame = &newMetaGame;
    type = newType;
    tryBuy = std::move(newTryBuy);
    refresh = metaGame->NeedRefresh.Subscribe([this] { Redraw(); });
    Redraw();
}

void BoosterItemView::Created() {
    connections += button->Clicked.Subscribe([this] { Tap(); });
}

bool BoosterItemView::IsSelected() const { return metaGame->IsStartBoosterSelected(type); }

void BoosterItemView::Redraw() {
    const bool isSelected = IsSelected();
    const bool canBuy = metaGame->GetStartBoosterLotInfo(type).CanBuy;
    const int count = metaGame->GetStateBoostersNumber(type);
    const StartBoosterNote note = metaGame->GetStartBoosterNote(type);
    const bool isEndless = canBuy && !note.EndlessTime.empty();
    lockPoint->SetActive(note.UnlockLevel > 0);
    hintText->SetText(Base::Format(Engine::Translate("m3_ingame_booster_access_hint"),
                                   Dodi::NumbersExtensions::ToStringSeparateThousands(note.UnlockLevel)));
    endlessPoint->SetActive(isEndless);
    button->SetInteractable(!isEndless); // there is nothing to choose
    endlessText->SetText(note.EndlessTime);
    icon->Object().SetActive(note.UnlockLevel == 0);
    icon->SetSprite(metaGame->GetStartBoosterIcon(type, canBuy));
    counterText->SetText(Dodi::NumbersExtensions::ToStringSeparateThousands(count));
    backEnabled->SetActive(canBuy && !isSelected && !isEndless);
    backSelected->SetActive(canBuy && (isSelected || isEndless));
    backDisabled->SetActive(!canBuy);
    selectedPoint->SetActive(canBuy && isSelected && !isEndless);
    counterPoint->SetActive(canBuy && !isSelected && !isEndless && count > 0);
    addPoint->SetActive(canBuy && !isEndless && count == 0);
}

/// Time runs for endless ones.
void BoosterItemView::Update() {
    if (isHintShown && Engine::App().input.WentDown()) ShowHint(false);
    untilRedraw -= Engine::App().clock.Delta();
    if (untilRedraw > 0 || !metaGame) return;
    untilRedraw = 1;
    if (endlessPoint->IsActive()) Redraw();
}

void BoosterItemView::ShowHint(bool isShown) {
    isHintShown = isShown;
    Engine::App().tweens.KillAll(*hint);
    hint->SetActive(true);
    if (isShown) return void(Engine::PopIn(*hint).SetTag(*hint));
    Engine::ScaleTo(*hint, {}, 0.15f).SetEase(Engine::Ease::InBack).SetTag(*hint).TieTo(*hint).OnComplete([this] {
        hint->SetActive(false);
    });
}

void BoosterItemView::Tap() {
    if (lockPoint->IsActive()) ShowHint(true);
    const bool canBuy = metaGame->GetStartBoosterLotInfo(type).CanBuy;
    const bool hasSome = canBuy && metaGame->GetStateBoostersNumber(type) > 0;
    if (hasSome) metaGame->SelectStartBooster(type, !IsSelected());
    Dodi::PlaySound(hasSome && IsSelected() ? "BoosterToggleIsOn" : "BoosterToggleOff");
    Redraw();
    if (const TryBuy call = tryBuy; call && canBuy && !hasSome) call(type);
}

} // namespace Puzzle::Match3

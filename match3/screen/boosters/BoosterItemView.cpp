#include "match3/screen/boosters/BoosterItemView.h"

#include "engine/scene/SceneObject.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "match3/session/BrixMetaGame.h"

namespace Puzzle::Match3 {

void BoosterItemView::Describe(Base::Fields& f) {
    f("button", button, {.child = "."})("icon", icon)("counterText", counterText);
    f("backEnabled", backEnabled)("backDisabled", backDisabled)("backSelected", backSelected);
    f("selectedPoint", selectedPoint)("addPoint", addPoint)("counterPoint", counterPoint);
}

void BoosterItemView::Init(IBrixMetaGame& newMetaGame, StartBoosterType newType, TryBuy newTryBuy) {
    metaGame = &newMetaGame;
    type = newType;
    tryBuy = std::move(newTryBuy);
    isSelected = false;
    refresh = metaGame->NeedRefresh.Subscribe([this] { Redraw(); });
    Redraw();
}

void BoosterItemView::Created() {
    connections += button->Clicked.Subscribe([this] { Tap(); });
}

void BoosterItemView::Redraw() {
    const bool canBuy = metaGame->GetStartBoosterLotInfo(type).CanBuy;
    const int count = metaGame->GetStateBoostersNumber(type);
    icon->SetSprite(metaGame->GetStartBoosterIcon(type, canBuy));
    counterText->SetText(std::to_string(count));
    backEnabled->SetActive(canBuy && !isSelected);
    backSelected->SetActive(canBuy && isSelected);
    backDisabled->SetActive(!canBuy);
    selectedPoint->SetActive(canBuy && isSelected);
    counterPoint->SetActive(canBuy && !isSelected && count > 0);
    addPoint->SetActive(canBuy && count == 0);
}

void BoosterItemView::Tap() {
    if (!metaGame->GetStartBoosterLotInfo(type).CanBuy) return;
    if (metaGame->GetStateBoostersNumber(type) == 0) {
        if (const TryBuy call = tryBuy) call(type);
        return;
    }
    isSelected = !isSelected;
    Redraw();
}

} // namespace Puzzle::Match3

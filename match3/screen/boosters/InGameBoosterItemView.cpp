/*
 * Keeps one booster button in step with the player's stock and turns a tap into one of four
 * callbacks. Init() has to run before the other calls, since they read the host and the stock that
 * it stores. A rise in the stock only raises a flag; DoUpdate() redraws once no window covers the
 * button and then counts the number up frame by frame. Selection and the free state are pushed in
 * from outside and redraw the button at once.
 */
#include "match3/screen/boosters/InGameBoosterItemView.h"

#include "engine/motion/Animator.h"
#include "engine/motion/Moves.h"
#include "engine/scene/SceneObject.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "match3/rules/boosters/BoosterHelp.h"
#include "match3/rules/boosters/MetaGameComponent.h"
#include "match3/session/BrixMetaGame.h"
#include "match3/view/feedback/Feedback.h"
#include "puzzle/board/Board.h"
#include "widgets/Effects.h"

#include <utility>

namespace Puzzle::Match3 {

void InGameBoosterItemView::Describe(Base::Fields& f) {
    f("button", button, {.child = "."});
    FIELDS(f, icon, iconShadow);
    f("animator", animator, {.child = "."});
    FIELDS(f, backEnabled, backSelected, backDisabled, counterPoint, addPoint, infinityPoint, lock, glow, shade);
    f("counterText", counterText)("infinityText", infinityText)("msCountIncrement", count.stepMs);
    FIELDS(f, buyTickVfx, buyFinalVfx);
}

void InGameBoosterItemView::Created() {
    // Made once for the life of the button, unlike the subscriptions in `events`, which Init()
    // replaces for each level.
    connections += button->Clicked.Subscribe([this] { Tap(); });
}

void InGameBoosterItemView::Init(IBrixMetaGame& newMetaGame, const Board& board, InGameBoosterType newType,
                                 const std::string& freeText, IFeedback* newFeedback) {
    metaGame = &newMetaGame;
    type = newType;
    feedback = newFeedback;
    isSelected = isInfinity = hasNewBoosters = false;
    lastCount = -1;
    // Init() can run again for another level. Without this the button would go on reacting to the
    // previous board.
    events.Clear();
    infinityText->SetText(freeText);
    stock = board.GetComponent<IMetaGameBoardComponent>();
    events += stock->BoosterCountChanged.Subscribe([this](InGameBoosterType changed, int) {
        if (changed == type) OnCountChanged();
    });
    if (const auto* help = board.GetComponent<IBoosterHelpHighlightingBoardComponent>()) {
        // A proposal for another booster switches this button's highlight off, so the highlight
        // moves along without a disable event in between.
        events += help->OnEnableBoosterHelp.Subscribe([this](InGameBoosterType proposed) {
            Highlight(proposed == type && metaGame->IsInGameBoosterAvailable(type));
        });
        events += help->OnDisableBoosterHelp.Subscribe([this] { Highlight(false); });
    }
    Highlight(false);
    // Must precede UpdateState(), which sets the number: the starting stock then appears at once
    // instead of being counted up from the last level's.
    count.SkipCounting();
    UpdateState();
}

void InGameBoosterItemView::SetInteractable(bool value) { button->SetInteractable(value); }

void InGameBoosterItemView::OnCountChanged() {
    // Example: after Init() lastCount is -1, so a first report of 3 is shown directly. A report of
    // 5 then sets the flag, as 3 < 5, and the redraw waits for DoUpdate(). A drop to 4 before that
    // leaves the flag set.
    const int previousCount = std::exchange(lastCount, stock->GetBoosterCount(type));
    if (previousCount >= 0)
        hasNewBoosters |= previousCount < lastCount;
    else
        count.SkipCounting(); // boosters from before the level are not counted up
    if (!hasNewBoosters) UpdateState();
}

void InGameBoosterItemView::UpdateSelected(IBoostersPanelControl::Choice booster) {
    isSelected = booster == type;
    UpdateState();
}

void InGameBoosterItemView::UpdateInfinitySelection(IBoostersPanelControl::Choice booster) {
    isInfinity = booster == type;
    UpdateState();
}

void InGameBoosterItemView::UpdateState() {
    const int number = stock->GetBoosterCount(type);
    const bool isAvailable = isInfinity || metaGame->IsInGameBoosterAvailable(type); // a free one always is
    icon->SetSprite(metaGame->GetInGameBoosterIcon(type, isAvailable));
    icon->Object().SetActive(isAvailable && icon->GetSprite());
    iconShadow->SetSprite(metaGame->GetInGameBoosterShadow(type));
    iconShadow->Object().SetActive(isAvailable && iconShadow->GetSprite());
    shade->SetActive(!isSelected);
    backEnabled->SetActive(isAvailable && !isSelected);
    backSelected->SetActive(isSelected);
    backDisabled->SetActive(!isAvailable);
    lock->SetActive(!isAvailable);
    glow->SetActive(isSelected);
    // At most one of the three badges is on. An unlocked booster shows the counter with 3 in stock
    // and the plus with 0; a free one shows the infinity sign whatever the stock. Selecting hides
    // the counter and the infinity sign.
    counterPoint->SetActive(isAvailable && number > 0 && !isInfinity && !isSelected);
    addPoint->SetActive(isAvailable && number == 0 && !isInfinity);
    infinityPoint->SetActive(isAvailable && isInfinity && !isSelected);
    if (isInfinity || !isAvailable) count.SkipCounting();
    count.Set(number);
}

void InGameBoosterItemView::DoUpdate(DeltaTime dTime, bool isCovered) {
    // The order of the test matters: while the button is covered the exchange is not reached, so
    // the flag survives until the window has closed.
    if (!isCovered && std::exchange(hasNewBoosters, false)) {
        if (feedback) feedback->Play("BoosterCounterUpdated");
        UpdateState();
    }
    const std::optional<int> value = count.Tick(dTime);
    if (!value) return;
    counterText->SetText(std::to_string(*value));
    // A number that falls or is set directly only changes the text; the pulse and the effects
    // belong to a rise.
    if (!count.IsRising()) return;
    Engine::Pulse(*counterPoint);
    const std::string& effect = count.HasReachedTarget() ? buyFinalVfx : buyTickVfx;
    if (!effect.empty()) Dodi::PlayEffect(effect, icon->Object());
}

void InGameBoosterItemView::Tap() {
    // The order decides overlapping cases. A selected booster is put back even if it is free, a
    // free one skips the lock and the stock, and a locked one shows its hint even if the player
    // owns some.
    if (isSelected)
        Unselected();
    else if (isInfinity)
        Selected(type);
    else if (!metaGame->IsInGameBoosterAvailable(type)) {
        Engine::Pulse(*lock); // the hint may be open already
        ShowHint(*this);
    } else if (stock->GetBoosterCount(type) > 0)
        Selected(type);
    else
        TryBuy(type);
}

void InGameBoosterItemView::Highlight(bool isOn) {
    // The trigger is sent only on a change, so repeated calls do not restart the animation.
    if (std::exchange(isHighlighted, isOn) != isOn) animator->SetTrigger(isOn ? "Help" : "Idle");
}

} // namespace Puzzle::Match3

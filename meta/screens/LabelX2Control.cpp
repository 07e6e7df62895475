/*
 * Asks a source for values at a fixed pace and mirrors them into the label's parts. Follow stores
 * the source and draws the first state at once; Update then repeats Refresh whenever its turn
 * comes. Everything else reads the copy in `shown`, so the tooltip and the layout of the goals
 * reflect the last refresh, not the source itself.
 */
#include "meta/screens/LabelX2Control.h"

#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/drawing/Sprite.h"
#include "engine/motion/Moves.h"
#include "engine/scene/SceneObject.h"
#include "engine/text/Text.h"
#include "engine/time/Clock.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "match3/rules/objectives/LevelType.h"
#include "match3/screen/goals/LevelGoalsVisualsUpdater.h"
#include "match3/screen/windows/DifficultySkin.h"
#include "ui/rewards/RewardView.h"
#include "ui/widgets/Tooltips.h"

namespace Dodi {

void LabelX2Control::Describe(Base::Fields& f) {
    FIELDS(f, coinReward, coinRewardText, multiplier, doubledIcon, x2MultiplyText, timerText, forLevelText, tooltip,
           tooltipItem);
}

void LabelX2Control::Created() {
    connections += multiplier->Clicked.Subscribe([this] { ShowTooltip(); });
}

void LabelX2Control::Follow(std::function<Values()> source) {
    getValues = std::move(source);
    Object().SetActive(true);
    Refresh();
    // Needs the difficulty that Refresh has just read. Later refreshes don't apply the skin again.
    Puzzle::Match3::DifficultySkin::Apply(Object(), static_cast<Puzzle::Match3::DifficultyType>(shown.difficulty));
    // Refresh has decided which parts are active, so a reward of coins with a factor of 1 pops in
    // the coins alone.
    for (auto* part : {coinReward.Get(), &multiplier->Object()})
        if (part->IsActive()) Engine::PopIn(*part);
}

void LabelX2Control::UpdateGoalsVisuals(const Engine::SceneObject& window) const {
    for (const auto* goals : window.GetAllBelow<Puzzle::Match3::LevelGoalsVisualsUpdater>())
        goals->UpdateVisuals(IsX2Active());
}

void LabelX2Control::Update() {
    if (!updates.TakeTurn(Engine::App().clock.UtcNow())) return;
    const bool hadTime = !shown.timeLeft.empty();
    Refresh();
    // Only a change from some time to none hides the label. Coins without a time limit have an
    // empty text from the start, so they stay.
    if (hadTime && shown.timeLeft.empty()) Object().SetActive(false);
}

void LabelX2Control::Refresh() {
    if (getValues) shown = getValues();
    coinReward->SetActive(shown.coins > 0);
    coinRewardText->SetText(Base::Format("+{0}", shown.coins));
    multiplier->Object().SetActive(shown.factor > 1);
    doubledIcon->Object().SetActive(!shown.collected.empty());
    multiplier->SetEnabled(!shown.collected.empty()); // else there is nothing to explain
    // The old sprite stays when the list is empty, because front() needs at least one element.
    if (!shown.collected.empty()) doubledIcon->SetSprite(shown.collected.front());
    x2MultiplyText->SetText(Base::Format("x{0}", shown.factor));
    timerText->SetText(shown.timeLeft);
    timerText->Object().SetActive(!shown.timeLeft.empty());
    forLevelText->Object().SetActive(shown.isForLevel);
}

void LabelX2Control::ShowTooltip() const {
    ListItems(*tooltip, *tooltipItem, shown.collected, Base::Format("x{0}", shown.factor));
    tooltip->ShowTooltip();
}

} // namespace Dodi

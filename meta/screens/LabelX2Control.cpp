#include "meta/screens/LabelX2Control.h"

#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/drawing/Sprite.h"
#include "engine/motion/Moves.h"
#include "engine/scene/SceneObject.h"
#include "engine/text/Languages.h"
#include "engine/text/Text.h"
#include "engine/time/Clock.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "match3/screen/goals/LevelGoalsVisualsUpdater.h"
#include "ui/rewards/RewardView.h"
#include "ui/widgets/Tooltips.h"

namespace Dodi {

void LabelX2Control::Describe(Base::Fields& f) {
    FIELDS(f, coinReward, coinRewardText, multiplier, doubledIcon, factorText, multiplierText, tooltip, tooltipItem);
}

void LabelX2Control::Created() {
    connections += multiplier->Clicked.Subscribe([this] { ShowTooltip(); });
}

void LabelX2Control::Follow(std::function<Values()> newValues) {
    values = std::move(newValues);
    Refresh();
    for (auto* part : {coinReward.Get(), &multiplier->Object()})
        if (part->IsActive()) Engine::PopIn(*part);
}

void LabelX2Control::UpdateGoalsVisuals(const Engine::SceneObject& window) const {
    for (const auto* goals : window.GetAllBelow<Puzzle::Match3::LevelGoalsVisualsUpdater>())
        goals->UpdateVisuals(IsX2Active());
}

void LabelX2Control::Update() {
    if (updates.IsDue(Engine::App().clock.UtcNow())) Refresh();
}

void LabelX2Control::Refresh() {
    if (values) shown = values();
    coinReward->SetActive(shown.coins > 0);
    coinRewardText->SetText(Base::Format("+{0}", shown.coins));
    multiplier->Object().SetActive(shown.factor > 1);
    if (!shown.collected.empty()) doubledIcon->SetSprite(shown.collected.front());
    factorText->SetText(Base::Format("x{0}", shown.factor));
    multiplierText->SetText(shown.timeLeft.empty() ? Engine::Translate("match3.briefing.ads.x2label") : shown.timeLeft);
}

void LabelX2Control::ShowTooltip() const {
    if (shown.collected.empty()) return;
    ListItems(*tooltip, *tooltipItem, shown.collected, Base::Format("x{0}", shown.factor));
    tooltip->ShowTooltip();
}

} // namespace Dodi

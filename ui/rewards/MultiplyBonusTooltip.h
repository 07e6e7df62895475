#pragma once

#include "app/economy/MultiplierManager.h"
#include "ui/rewards/RewardView.h"
#include "ui/widgets/Tooltips.h"

namespace Dodi {

/// Explains a multiplier: the things that the player gets more of, in lines, each with the number.
class MultiplyBonusTooltip final : public Tooltip {
public:
    /// Beside what was touched, over all else in its frame. Where nothing is collected there is nothing to say.
    static void ShowFor(Engine::SceneObject& touched, const RewardInfo& multiplier);

    void Setup(const MultiplyBonusTooltipContext& context);

    void Describe(Base::Fields& f) override;

private:
    void AddLine() const;

    Engine::Ref<Engine::SceneObject> levelsRoot;   // of the lines
    Engine::Ref<Engine::SceneObject> lineTemplate; // none: the first line is copied
    Engine::Ref<RewardView> itemTemplate;          // a template
    int lineItemsCapacity = 4;
};

} // namespace Dodi

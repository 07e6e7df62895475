#pragma once

#include "app/economy/MultiplierManager.h"
#include "ui/rewards/RewardView.h"
#include "ui/widgets/Tooltips.h"

namespace Dodi {

/// Tooltip that explains a multiplier: icons of what the player gets more of, each with the factor.
class MultiplyBonusTooltip final : public Tooltip {
public:
    /// Shows the tooltip beside the touched object, above everything else in its frame. Does nothing while no event
    /// collects anything.
    static void ShowFor(Engine::SceneObject& touched, const RewardInfo& multiplier);

    void Setup(const MultiplyBonusTooltipContext& context);

    void Describe(Base::Fields& f) override;

private:
    void AddLine() const;

    Engine::Ref<Engine::SceneObject> levelsRoot;   // parent of the lines
    Engine::Ref<Engine::SceneObject> lineTemplate; // null: the first line is copied
    Engine::Ref<RewardView> itemTemplate;          // icon with its factor
    int lineItemsCapacity = 4;
};

} // namespace Dodi

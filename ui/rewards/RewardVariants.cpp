/*
 * Hides the views of all variants, then shows the one with the highest limit below the amount, or
 * none if no limit is below it.
 */
#include "ui/rewards/RewardVariants.h"

#include "engine/scene/SceneObject.h"
#include "engine/text/Text.h"

namespace Dodi {

void RewardViewVariantsSelector::SelectForAmount(int amount) const {
    const RewardVariantLimitConfig* best = nullptr;
    for (const auto& variant : variants) {
        variant.RewardView->SetActive(false);
        // With limits 0, 10 and 50, an amount of 50 takes the view of 10.
        if (variant.MaxAmount < amount && (!best || variant.MaxAmount > best->MaxAmount)) best = &variant;
    }
    if (!best) return;
    best->RewardView->SetActive(true);
    if (best->AmountText) best->AmountText->SetText(std::to_string(amount));
}

} // namespace Dodi

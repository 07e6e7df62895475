#pragma once

#include "engine/scene/Component.h"
#include "engine/scene/Ref.h"

#include <vector>

namespace Engine {
class Text;
}

namespace Dodi {

/// Shows one of several views of a reward, by its amount.
class RewardViewVariantsSelector final : public Engine::Component {
public:
    void SelectForAmount(int amount) const;
    void Describe(Base::Fields& f) override { FIELDS(f, variants); }

private:
    struct RewardVariantLimitConfig {
        std::int32_t MaxAmount = 0; // a lower limit, despite its name: the view is for larger amounts
        Engine::Ref<Engine::SceneObject> RewardView;
        Engine::Ref<Engine::Text> AmountText; // may be missing
        void Describe(Base::Fields& f) { FIELDS(f, MaxAmount, RewardView, AmountText); }
    };
    std::vector<RewardVariantLimitConfig> variants;
};

} // namespace Dodi

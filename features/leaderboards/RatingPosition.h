#pragma once

#include "engine/scene/Component.h"
#include "engine/scene/Ref.h"
#include "engine/scene/SceneObject.h"

#include <vector>

namespace Engine {
class Text;
}

namespace Dodi {

/// Badge with a place in a rating. The first places have badges of their own, all others share one.
class RatingPositionVariantSelector final : public Engine::Component {
public:
    /// Does nothing if `position` is below 1.
    void SelectForPosition(int position);
    void Describe(Base::Fields& f) override { FIELDS(f, leadersPlacements, commonPlacement); }

private:
    struct RatingPositionVariantConfig {
        Engine::Ref<Engine::SceneObject> PlacementView;
        Engine::Ref<Engine::Text> PositionText; // may be missing
        void Describe(Base::Fields& f) { FIELDS(f, PlacementView, PositionText); }
    };
    std::vector<RatingPositionVariantConfig> leadersPlacements;
    RatingPositionVariantConfig commonPlacement;
};

} // namespace Dodi

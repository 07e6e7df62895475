#pragma once

#include "engine/scene/Component.h"
#include "engine/scene/Ref.h"
#include "engine/scene/SceneObject.h"

#include <vector>

namespace Engine {
class Text;
}

namespace Dodi {

/// A place in a rating: the first ones have badges of their own, all others share one.
class RatingPositionVariantSelector final : public Engine::Component {
public:
    /// There is nothing before the first one.
    void SelectForPosition(int position);
    void Describe(Base::Fields& f) override { FIELDS(f, leadersPlacements, commonPlacement); }

private:
    struct RatingPositionVariantConfig {
        Engine::Ref<Engine::SceneObject> PlacementView;
        Engine::Ref<Engine::Text> PositionText; // not all say which it is
        void Describe(Base::Fields& f) { FIELDS(f, PlacementView, PositionText); }
    };
    std::vector<RatingPositionVariantConfig> leadersPlacements;
    RatingPositionVariantConfig commonPlacement;
};

} // namespace Dodi

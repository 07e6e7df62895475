#pragma once

#include "engine/scene/Component.h"

#include <span>

namespace Engine {
class Image;
class Text;
} // namespace Engine

namespace Puzzle::Match3 {

class ILevelObjective;
class IObjectIconFactory;

/// A goal of the level and how far the player has got with it.
class PartiallyCompletedGoalItem final : public Engine::Component {
public:
    void Init(const ILevelObjective& objective, IObjectIconFactory& iconFactory);

    /// Puts an item for each goal below the root, in place of what stood there.
    static void AddAll(Engine::SceneObject& root, const PartiallyCompletedGoalItem& original,
                       std::span<const ILevelObjective* const> objectives, IObjectIconFactory& iconFactory);

    void Describe(Base::Fields& f) override;

private:
    Engine::Ref<Engine::Text> progressText;
    Engine::Ref<Engine::Image> icon;
    Engine::Ref<Engine::SceneObject> point;
};

} // namespace Puzzle::Match3

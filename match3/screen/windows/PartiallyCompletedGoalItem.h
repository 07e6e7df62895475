#pragma once

#include "engine/scene/Component.h"

namespace Engine {
class Image;
class Text;
} // namespace Engine

namespace Puzzle::Match3 {

class ILevelObjective;
class IObjectIconFactory;

/// Goal of the level, with the player's progress or a mark if it is completed.
class PartiallyCompletedGoalItem final : public Engine::Component {
public:
    void Init(const ILevelObjective& objective, IObjectIconFactory& iconFactory);

    void Describe(Base::Fields& f) override;

private:
    Engine::Ref<Engine::Text> progressText;
    Engine::Ref<Engine::Image> icon;
    Engine::Ref<Engine::SceneObject> point;
};

} // namespace Puzzle::Match3

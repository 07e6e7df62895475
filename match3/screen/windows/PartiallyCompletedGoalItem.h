#pragma once

#include "base/Signal.h"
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
    /// Shows a goal and follows its progress: pieces can still arrive while a window is open.
    void Init(const ILevelObjective& objective, IObjectIconFactory& iconFactory);

    void Describe(Base::Fields& f) override;

private:
    void ShowProgress(const ILevelObjective& objective) const;

    Engine::Ref<Engine::Text> progressText;
    Engine::Ref<Engine::Image> icon;
    Engine::Ref<Engine::SceneObject> point;
    Base::Connection following;
};

} // namespace Puzzle::Match3

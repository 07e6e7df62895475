#pragma once

#include "base/Signal.h"
#include "engine/scene/Component.h"

namespace Engine {
class Image;
class Sprite;
class Text;
} // namespace Engine

namespace Puzzle {
class IEntityData;
}

namespace Puzzle::Match3 {

class ILevelObjective;
class IObjectIconFactory;
struct LevelObjectiveUpdateData;

/// A goal with what is left of it, and a mark in its place when nothing is.
class GoalItemView : public Engine::Component {
public:
    /// Follows the goal from now on, and none from before.
    virtual void Setup(IObjectIconFactory& iconFactory, const ILevelObjective& newObjective);

    /// Counts pieces that no goal of the rules asks for.
    void Setup(std::shared_ptr<Engine::Sprite> picture);

    /// What is left, for somebody who knows better than the goal what the player has seen arrive.
    void Show(int progress, bool isCompleted);
    /// After the level: whether he has reached it.
    void ShowResult();
    void StopFollowing() { following.Disconnect(); }

    /// Whether pieces of this kind count for the goal.
    bool IsObjective(const IEntityData& data) const;
    Engine::SceneObject& IconTransform() const;

    void Describe(Base::Fields& f) override;

protected:
    virtual void OnUpdated(const ILevelObjective& objective, const LevelObjectiveUpdateData* data);

private:
    Engine::Ref<Engine::Image> icon, shadow;
    Engine::Ref<Engine::SceneObject> point, missed; // marks
    Engine::Ref<Engine::Text> counter;
    const ILevelObjective* objective = nullptr;
    Base::Connection following;
};

} // namespace Puzzle::Match3

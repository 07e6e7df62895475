#pragma once

#include "base/Math.h"
#include "base/Signal.h"
#include "engine/scene/Component.h"
#include "engine/text/TextLayout.h"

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

/// Where the parts of a goal are, in units of the canvas from its middle, and where all goals stand together. The fewer
/// there are, the larger each is.
struct GoalItemViewData {
    Base::Vector2 size, iconPosition, iconSize, counterPosition, counterSize, checkPosition, checkSize{92, 83};
    float counterFontSize = 60;
    Engine::TextAlign counterAlignment = Engine::TextAlign::Center;
    Base::Vector2 groupPosition, groupSize, groupSpacing;

    void Describe(Base::Fields& f);
};

/// A goal with what is left of it, and a mark in its place when nothing is.
class GoalItemView final : public Engine::Component {
public:
    /// Pieces that arrive shortly after one another come in a burst. A single one is its end.
    enum class Arrival { First, Next, Last };

    /// Follows the goal from now on, and none from before.
    void Setup(IObjectIconFactory& iconFactory, const ILevelObjective& newObjective);

    /// Counts pieces that no goal of the rules asks for.
    void Setup(std::shared_ptr<Engine::Sprite> picture);

    void SetData(const GoalItemViewData& data);

    /// What is left, for somebody who knows better than the goal what the player has seen arrive.
    void Show(int progress, bool isCompleted);
    /// Before a level that wants no number, but all that he can get.
    void HideNumber() const;
    /// After the level: whether he has reached it.
    void ShowResult();
    void StopFollowing() { following.Disconnect(); }
    /// It is reached.
    void Celebrate() const;

    void PlayArrival(Arrival arrival);

    /// Whether pieces of this kind count for the goal.
    bool IsObjective(const IEntityData& data) const;
    bool IsObjective(const ILevelObjective& other) const;
    Engine::SceneObject& IconTransform() const;

    void Describe(Base::Fields& f) override;

private:
    Engine::Ref<Engine::Image> icon, shadow;
    Engine::Ref<Engine::SceneObject> point, missed; // marks
    bool ignoreAutoSettings = false;                // all stays where the template has it
    Engine::Ref<Engine::Text> counter;
    std::string firstUpdateVfx, lastUpdateVfx, completeVfx; // none: nothing is shown then
    const ILevelObjective* objective = nullptr;
    bool hasNumber = true; // else it wants all that come
    Base::Connection following;
};

} // namespace Puzzle::Match3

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

/// Layout of a goal, in units of the canvas from its middle, and of the group of all goals. There are several: the
/// fewer goals a level has, the larger they are.
struct GoalItemViewData {
    Base::Vector2 size, iconPosition, iconSize, counterPosition, counterSize, checkPosition, checkSize{92, 83};
    float counterFontSize = 60;
    Engine::TextAlign counterAlignment = Engine::TextAlign::Center;
    Base::Vector2 groupPosition, groupSize, groupSpacing;

    void Describe(Base::Fields& f);
};

/// Goal of a level with the number of pieces that are left, or a mark once it is reached.
class GoalItemView final : public Engine::Component {
public:
    /// Place of an arriving piece in a burst of pieces that arrive shortly after one another. A single piece is the
    /// last one.
    enum class Arrival { First, Next, Last };

    /// Shows a goal and follows its progress from now on, instead of any goal before.
    void Setup(IObjectIconFactory& iconFactory, const ILevelObjective& newObjective);

    /// Shows a counter for pieces that are no goal, such as coins.
    void Setup(std::shared_ptr<Engine::Sprite> sprite);

    void SetData(const GoalItemViewData& data);

    /// Shows another progress than that of the goal, for callers that wait until collected pieces have arrived.
    void Show(int progress, bool isCompleted);
    /// Hides the number before a level whose goal has no limit.
    void HideNumber() const;
    /// Shows after the level whether the goal was reached.
    void ShowResult();
    void StopFollowing() { following.Disconnect(); }
    /// Plays the effect of a reached goal.
    void Celebrate() const;

    void PlayArrival(Arrival arrival);

    /// Whether pieces of this kind count for the goal.
    bool IsObjective(const IEntityData& data) const;
    bool IsObjective(const ILevelObjective& other) const;
    Engine::SceneObject& IconTransform() const;

    void Describe(Base::Fields& f) override;

private:
    Engine::Ref<Engine::Image> icon, shadow;
    Engine::Ref<Engine::SceneObject> point, missed; // marks of a goal that was reached, and of one that was not
    bool ignoreAutoSettings = false;                // true: SetData() changes nothing
    Engine::Ref<Engine::Text> counter;
    std::string firstUpdateVfx, lastUpdateVfx, completeVfx; // effects; empty = none
    const ILevelObjective* objective = nullptr;
    bool hasNumber = true; // false: the goal has no limit
    Base::Connection following;
};

} // namespace Puzzle::Match3

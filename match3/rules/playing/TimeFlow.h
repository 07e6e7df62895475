#pragma once

#include "puzzle/game/Features.h"

#include <vector>

namespace Puzzle::Match3 {

/// Object of the simulation that is updated in each tick, without being a component or a piece.
class ITimeFlowComponent {
public:
    virtual void DoUpdate(DeltaTime dTime) = 0;

protected:
    ~ITimeFlowComponent() = default;
};

class TimeFlowBoardComponentData : public BoardComponentData<TimeFlowBoardComponentData> {
public:
    static constexpr std::string_view Name = "TimeFlow", Guid = "3C879DC6-D5A9-4C63-A35F-113FF72C0188";
};

/// Updates the objects that wait for something, such as delayed pieces.
class ITimeFlowBoardComponent : public BoardComponent<TimeFlowBoardComponentData> {
public:
    /// Raised in each tick after all ITimeFlowComponents have been updated. For views.
    mutable Base::Signal<DeltaTime> Updated;

    using BoardComponent::BoardComponent;

    /// Objects that are added during a tick are still updated in it. If an object removes itself during its update, the
    /// next one in the list is skipped until the next tick.
    void AddComponent(ITimeFlowComponent& component) { components.push_back(&component); }
    void RemoveComponent(ITimeFlowComponent& component);

    void Tick(DeltaTime dt) override;

private:
    std::vector<ITimeFlowComponent*> components;
};

class TimeFlowBoardComponentFeature
    : public BoardComponentFeature<TimeFlowBoardComponentFeature, ITimeFlowBoardComponent> {
public:
    static constexpr std::string_view Guid = "F50F1176-4FE1-4FB5-9924-E5E3758D6D0E";
};

} // namespace Puzzle::Match3

#pragma once

#include "puzzle/game/Features.h"

#include <vector>

namespace Puzzle::Match3 {

/// Something in the rules that is no part of the board, and still goes by the time of the game.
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

/// Hands each step of the game to those who wait for something: delayed births and deaths, effects.
class ITimeFlowBoardComponent : public BoardComponent<TimeFlowBoardComponentData> {
public:
    /// For views, which must not come between the components of the rules.
    mutable Base::Signal<DeltaTime> Updated;

    using BoardComponent::BoardComponent;

    /// Those who come are updated in this very tick. When one goes, the next one after it waits for the next tick.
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

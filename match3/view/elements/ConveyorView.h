#pragma once

#include "match3/view/pieces/CellObjectView.h"

#include <map>

namespace Engine {
class Sprite;
}

namespace Puzzle::Match3 {

class CollectViewComponent;
class IConveyorCellObject;

/// A belt with a piece of its own in each cell, and the parcels that it carries.
class ConveyorView final : public CellObjectView {
public:
    void Tap() override;
    bool SmartDestroy() override { return false; }
    void Describe(Base::Fields& f) override;

protected:
    void OnInit() override;
    void OnUpdate(DeltaTime dTime) override;
    void OnBeforeDestroy() override;
    bool CanBeShaken() const override { return false; }

private:
    using Node = Engine::Ref<Engine::SceneObject>;
    struct Parcel {
        Node View;
        std::size_t Segment = 0; // from which it comes
    };

    const IConveyorCellObject& Conveyor() const;
    Base::Vector3 PlaceOf(std::size_t segment) const;
    void ShowGrades();
    void PlaceParcels();
    void GoAway();

    // --- what the designer sets
    Node belt, parcel;                                   // templates; the belt runs to the right
    std::vector<std::shared_ptr<Engine::Sprite>> grades; // of parcels, from an empty one on
    Node opened, gone;                                   // effects
    int deathDelayMs = 100;

    std::vector<Node> pieces;
    std::map<int, Parcel> parcels;
    float moved = 0; // 0 to 1
    bool isMoving = false;
    Base::Connections events;
};

/// What a mechanism makes for its goal. It flies there as soon as it counts.
class GoalTokenView final : public CellObjectView {
public:
    bool SmartDestroy() override;

protected:
    void BuildViewComponents(ViewComponents& components) override;
    bool CanBeShaken() const override { return false; }

private:
    CollectViewComponent* collecting = nullptr;
};

} // namespace Puzzle::Match3

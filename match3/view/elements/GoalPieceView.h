#pragma once

#include "match3/view/animation/AnimationFactories.h"
#include "match3/view/pieces/CellObjectView.h"

namespace Engine {
class Sprite;
}

namespace Puzzle::Match3 {

class CollectViewComponent;

/// View of an element from which pieces of a goal come.
class IGoalSourceView {
public:
    /// Returns where the next piece appears, relative to the cell of the element.
    virtual Base::Vector3 NextPieceOffset() const = 0;
    /// Returns the sprite of the next piece, or null if all pieces look the same.
    virtual std::shared_ptr<Engine::Sprite> NextPieceSprite() const { return nullptr; }

protected:
    ~IGoalSourceView() = default;
};

/// Returns the view of the element from which a piece comes, that is, the one in the same cell. Returns null if there
/// is none.
const IGoalSourceView* FindGoalSource(const CellObjectViewBinding& piece);

/// View of a piece that exists only to be counted by a goal: it pops out of its element, and flies to the goal when it
/// dies.
class GoalPieceView final : public CellObjectView {
public:
    void Describe(Base::Fields& f) override;

protected:
    bool OutlivesObject() const override;
    void BuildViewComponents(ViewComponents& components) override;
    void OnInit() override;
    void OnChangedCell() override;
    bool CanBeShaken() const override { return false; }

private:
    // --- fields of the template
    Engine::Ref<Engine::SceneObject> body;
    Engine::Ref<Engine::SceneObject> trail; // effect during the flight
    /// Flights to the goal. If there are two, the second one is for the last column of the board. Empty: the default
    /// one.
    std::vector<CollectTransformAnimationFactory> flights;
    bool flightIsSilent = false; // no sound at the start of the flight
    bool grows = false;          // for pieces that were not seen in their element before

    CollectViewComponent* collecting = nullptr;
};

} // namespace Puzzle::Match3

#pragma once

#include "match3/view/animation/AnimationFactories.h"
#include "match3/view/pieces/CellObjectView.h"

namespace Engine {
class Sprite;
}

namespace Puzzle::Match3 {

class CollectViewComponent;

/// A view of an element that gives off pieces of a goal.
class IGoalSourceView {
public:
    /// Where the next one comes out, from the element's own cell.
    virtual Base::Vector3 GoalPlace() const = 0;
    /// Null: all of them look alike.
    virtual std::shared_ptr<Engine::Sprite> GoalLook() const { return nullptr; }

protected:
    ~IGoalSourceView() = default;
};

/// Of the element in whose cell such a piece appears; null if that has none.
const IGoalSourceView* FindGoalSource(const CellObjectViewBinding& piece);

/// A piece that is there only to be counted: it pops out of its source, and flies to the goal when it dies.
class GoalPieceView final : public CellObjectView {
public:
    void Describe(Base::Fields& f) override;

protected:
    bool GoesLater() const override;
    void BuildViewComponents(ViewComponents& components) override;
    void OnInit() override;
    void OnChangedCell() override;
    bool CanBeShaken() const override { return false; }

private:
    // --- what the designer sets
    Engine::Ref<Engine::SceneObject> body;
    Engine::Ref<Engine::SceneObject> trail; // an effect, as it flies
    /// Its own ways to the goal: one, or two of which the second is for the last column of the board.
    std::vector<CollectTransformAnimationFactory> flights;
    bool flightIsSilent = false; // as it sets off

    CollectViewComponent* collecting = nullptr;
};

} // namespace Puzzle::Match3

#pragma once

#include "match3/view/elements/GoalPieceView.h"
#include "match3/view/elements/StateBasedCellObjectView.h"

/// The views of boxes with pieces of a goal in them.
namespace Puzzle::Match3 {

/// The first hit takes its cover away. Then one piece after the other leaves its place, the last one first.
class FilledBoxView : public StateBasedCellObjectView, public IGoalSourceView {
public:
    Base::Vector3 GoalPlace() const override;
    std::shared_ptr<Engine::Sprite> GoalLook() const override;

    void Describe(Base::Fields& f) override;

protected:
    void OnInit() override;
    const std::vector<Engine::Ref<Engine::SceneObject>>& Content() const { return content; }

private:
    void ShowContent(int health);
    const Engine::SceneObject* LastPiece() const;

    // --- what the designer sets
    Engine::Ref<Engine::SceneObject> cover; // may be empty
    std::vector<Engine::Ref<Engine::SceneObject>> content;
    Engine::Ref<Engine::SceneObject> coverFx, pieceFx;
};

/// The glasses on a bar, with a drink of its colour in each.
class ColorBarView final : public FilledBoxView {
public:
    void Describe(Base::Fields& f) override;

protected:
    void OnInit() override;

private:
    void ShowColor();

    // --- what the designer sets
    std::vector<std::shared_ptr<Engine::Sprite>> glasses; // by colour; the last one is for none
    int shiftDelayMs = 250;                               // until a new colour is seen
};

} // namespace Puzzle::Match3
